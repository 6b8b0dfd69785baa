#include "controls/edits/ListEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "document_screens/Registration.h"
#include "document_screens/forms/DocumentFormKinds.h"
#include "document_screens/forms/TradeForm.h"
#include "document_screens/payments/PaymentForm.h"
#include "document_screens/payments/SettlementScreens.h"
#include "documents/trade/Deposits.h"
#include "foundation/company/Database.h"
#include "foundation/options/Options.h"
#include "screens/lists/ListWindow.h"
#include "settlements/payments/ProductPayments.h"
#include "tests/controls/Dragging.h"
#include "tests/documents/Transformations.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

#include <QDir>
#include <QMdiArea>
#include <QTabWidget>

namespace {

class ArticleList : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Article);
};

/// A user who sells nails and screws to Ana.
struct Office {
    Office()
    {
        registerDocumentScreens();
        RegisterNavigatorClass<ArticleList>();
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}, {"clAdr1", "Calle Mayor, 12"}});
        shop.supplier("ACME");
        for (const QString code : {"NAIL", "SCREW"})
            shop.article(code, {{"arPV", toValue("10.00"_eur)}, {"arSuiviStk", false}});
    }

    TfrmNDFPce &start(int type) { return desk.open<TfrmNDFPce>(type, {.append = true}); }
    TfrmNDFPce &open(Doc document) { return desk.open<TfrmNDFPce>(document.type, {.key = document.key}); }
    TVyPce &document() const { return desk.front<TfrmNDFPce>().document(); }
    Doc stored() const { return {document().kind().type, document().key()}; }
    bool enabled(const QString &field) const { return desk.control(field).isEnabled(); }
    void control(Qt::Key key) { desk.press(key, Qt::ControlModifier); }
    void choose(const QString &menuItem)
    {
        QMetaObject::invokeMethod(desk.control("lines").parentWidget()->findChild<QMenu *>(), "aboutToShow");
        desk.front().findChild<TEAction *>(menuItem)->Execute();
    }

    TradeShop shop;
    Desk desk;
};

} // namespace

class DocumentFormsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        applyLook();
        scriptedPrompts().unplannedFails = true;
    }

    void anInvoiceIsTypedWithoutTheMouse()
    {
        Office office;
        Desk &desk = office.desk;
        office.start(DocType::SalesInvoice);
        QCOMPARE(desk.front().windowTitle(), "Factura cliente (alta)");
        desk.type("ana\n");
        QCOMPARE(desk.focused(), "lines");
        QCOMPARE(desk.text("veNom"), "Ferretería Ana Ruiz");

        desk.type("nail\n");
        desk.picture("invoice-designation");
        desk.type("\n3\n");
        QCOMPARE(desk.text("veMontTTC"), "36,30");
        desk.press(Qt::Key_Escape);
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Home);
        desk.type("screw\n\n2\n\n12,5");
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Home);
        desk.type("nail\n\n4");
        office.control(Qt::Key_S);

        QVERIFY(!desk.front().IsModified());
        QCOMPARE(desk.front().windowTitle(), "Factura cliente " + desk.text("veNumero"));
        QCOMPARE(office.shop.linesOf(office.stored(), "vlarID,vlQte,vlPV"),
                 "NAIL,3,10|SCREW,2,12.5|NAIL,4,10");
        QCOMPARE(office.shop.owedBy("ANA"), "114.95"_eur);
        QCOMPARE(office.document().Lines().FocusedNode()->Index(), 2);
        QVERIFY(!office.enabled("veNumero"));
    }

    void aClickBesideTheLinesLeavesThemTheKeyboard()
    {
        Office office;
        Desk &desk = office.desk;
        office.start(DocType::SalesInvoice);
        desk.type("ana\nnail\n\n3");
        QTest::mouseClick(desk.control("lines").parentWidget(), Qt::LeftButton, {}, {1, 1});
        desk.settle();
        QCOMPARE(desk.text("veMontTTC"), "36,30");
        QCOMPARE(desk.focused(), "lines");
        office.control(Qt::Key_S);
        QVERIFY(!desk.front().IsModified());
    }

    void typingStaysOffAColleaguesLine_data()
    {
        QTest::addColumn<int>("hisPlace");
        QTest::addColumn<bool>("onFreeRow");
        QTest::addColumn<QString>("lines");
        QTest::newRow("he moved mine") << -5 << false << "NAIL,77|SCREW,3";
        QTest::newRow("he took the free row") << 9 << true << "NAIL,3|NAIL,77|SCREW,1";
    }
    void typingStaysOffAColleaguesLine()
    {
        QFETCH(int, hisPlace);
        QFETCH(bool, onFreeRow);
        Office office;
        office.open(office.shop.quote("ANA", {{"NAIL", 3}}));
        office.desk.focus("lines");
        if (onFreeRow)
            office.desk.press(Qt::Key_Down);
        GetAppDatabase().execute(
            "INSERT INTO PceVenLig (vlID, vlveID, vlOrdre, vlarID, vlType, vlQte, "
            "vlLibCom) SELECT 99, vlveID, ?, vlarID, vlType, 77, vlLibCom FROM PceVenLig",
            {hisPlace});
        GetAppDatabase().execute("UPDATE PceVenEnt SET veEditCntr=veEditCntr+1");
        office.desk.type("screw\n");
        office.control(Qt::Key_S);
        QTEST(office.shop.linesOf(office.stored(), "vlarID,vlQte"), "lines");
    }

    void eachKindShowsWhatIsItsOwn()
    {
        Office office;
        Desk &desk = office.desk;
        for (const DocumentFormKind &row : DocumentFormKinds) {
            const DocumentKind &kind = *findDocumentKind(row.type);
            TfrmNDFPce &form = office.start(row.type);
            form.document().pe().TiersID.set(kind.family == DocFamily::Sales ? "ANA" : "ACME");
            if (kind.isDeposit())
                desk.fill({{"vlAcTTC", "121"}});
            else
                TradeShop::addLine(form.document(), {"NAIL", 3, "1250.00"_eur});
            QCOMPARE(form.controlOf("veValidite") != nullptr, row.type == DocType::SalesQuote);
            QCOMPARE(form.controlOf("dueDates") != nullptr, kind.is(DocRole::Invoice, DocRole::Corrective));
            QCOMPARE(form.ActionList().Find("actSsTotal") != nullptr,
                     kind.family != DocFamily::Stock && !kind.isDeposit());

            auto *pages = form.findChild<QTabWidget *>();
            for (int page = 0; page < pages->count(); ++page) {
                pages->setCurrentIndex(page);
                desk.picture(QString("kind-%1-%2").arg(row.type).arg(page));
            }
            form.document().Cancel();
            QVERIFY(form.close());
        }
    }

    void aLockedDocumentLeavesNoTraceOnTheNext()
    {
        Office office;
        const Doc locked = office.shop.invoice("ANA", {{"NAIL", 1}}),
                  free = office.shop.invoice("ANA", {{"NAIL", 2}});
        GetAppDatabase().execute("UPDATE PceVenEnt SET veTransCpta=? WHERE veID=?", {true, locked.key});

        TfrmNDFPce &form = office.open(locked);
        office.desk.picture("locked");
        QVERIFY(!office.enabled("veNom") && !office.enabled("veRemise") && office.enabled("vemrID"));
        for (const char *action : {"actLigne", "actDelete", "actColler", "actPermutTxTVA"})
            QVERIFY2(!office.desk.offers(action), action);
        office.desk.type("x");
        QVERIFY(!form.IsModified());

        office.control(Qt::Key_G);
        QCOMPARE(office.document().Lines().Item(0)->Type(), LineType::PageBreak);
        QVERIFY(form.Post());
        office.control(Qt::Key_Delete);
        QVERIFY(form.Post());
        QCOMPARE(office.shop.linesOf(locked, "vlarID"), "NAIL");

        QVERIFY(form.showRecord(free.key));
        QCOMPARE(form.windowTitle(), "Factura cliente " + office.shop.headerOf(free, "veNumero"));
        QVERIFY(office.enabled("veNom") && office.enabled("veRemise") && office.desk.offers("actLigne"));
        QVERIFY(!office.enabled("veNumero") && !office.enabled("veNetPayer"));
    }

    void linesOutliveTheFormTheyWereCutFrom()
    {
        Office office;
        Desk &desk = office.desk;
        const Doc quote = office.shop.quote("ANA", {{"NAIL", 1}, {"SCREW", 2}, {"NAIL", 3}});
        office.open(quote);
        desk.press(Qt::Key_Down, Qt::ShiftModifier);
        office.control(Qt::Key_X);
        desk.press(Qt::Key_F8);
        QCOMPARE(office.shop.linesOf(quote, "vlQte"), "3");

        office.start(DocType::SalesInvoice);
        desk.type("ANA\n");
        office.control(Qt::Key_V);
        QCOMPARE(desk.text("veMontHT"), "30,00");

        TVyTreeListPce &lines = office.document().Lines();
        const int count = lines.Count();
        office.control(Qt::Key_End);
        desk.press(Qt::Key_Down);
        QCOMPARE(lines.FocusedNode()->Index(), count);
        QVERIFY(desk.front().Post());
    }

    void anArticleIsPickedFromItsList()
    {
        Office office;
        office.start(DocType::SalesQuote);
        office.desk.type("ANA\n");
        office.desk.press(Qt::Key_F4);
        office.desk.press(Qt::Key_Down);
        office.desk.press(Qt::Key_Return);
        office.control(Qt::Key_S);
        QCOMPARE(office.shop.linesOf(office.stored(), "vlarID,vlPV"), "SCREW,10");
    }

    void aFormClosesInTheMiddleOfADesignation()
    {
        Office office;
        const Doc quote = office.shop.quote("ANA", {{"NAIL", 1}});
        for (const auto &[answer, kept] : {std::pair{Answer::No, false}, {Answer::Yes, true}}) {
            TfrmNDFPce &form = office.open(quote);
            office.desk.press(Qt::Key_Right);
            office.desk.type("Clavo");
            scriptedPrompts().answers << answer;
            QVERIFY(form.close());
            office.desk.settle();
            QCOMPARE(office.shop.linesOf(quote, "vlLibCom").contains("Clavo"), kept);
        }
    }

    void aFreeLineBecomesAnArticle()
    {
        Office office;
        office.start(DocType::SalesQuote);
        office.desk.type("ANA\n");
        office.control(Qt::Key_Y);
        QVERIFY(!office.desk.control("veNom").isVisible());
        office.desk.press(Qt::Key_Right);
        office.desk.type("Tuerca\n2\n\n7\n");
        office.desk.click("actSaveToBiblio");
        office.desk.click("actFullScreen");
        QVERIFY(office.desk.control("veNom").isVisible());
        office.control(Qt::Key_S);
        QCOMPARE(office.shop.select("SELECT arPV FROM Article JOIN PceVenLig ON vlarID=arID"), "7");
    }

    void aContactGivesItsDetails()
    {
        Office office;
        office.open(office.shop.quote("ANA", {{"NAIL", 1}}));
        GetAppDatabase().execute(
            "INSERT INTO Contact (coID,coType,coTiersID,coNom,coTel) VALUES ('LUIS','C','ANA','Luis','600')");
        office.desk.inDialog([&] {
            scriptedPrompts().answers << Answer::No << Answer::Yes;
            office.desk.type("LUIS\t");
            QCOMPARE(office.desk.text("veTel"), "");
            office.desk.click("actCopyContact");
            QCOMPARE(office.desk.text("veTel"), "600");
            office.desk.press(Qt::Key_Escape);
        });
        office.desk.click("actComplement");
        QVERIFY(office.desk.front().Post());
    }

    void anOpenInvoiceShowsThatItWasPaid()
    {
        Office office;
        const Doc invoice = office.shop.invoice("ANA", {{"NAIL", 10, "10.00"_eur}});
        office.open(invoice);
        for (const auto &[amount, state] : {std::pair{"21.00"_eur, "Parcial"}, {"100.00"_eur, "Pagado"}}) {
            office.shop.pay(invoice, amount);
            screensOf(salesSide()).announcePayments({});
            QTRY_COMPARE(office.desk.text("veDocPaye"), state);
        }
    }

    void aCreditNoteIsShortenedWithoutAQuestion()
    {
        Office office;
        const Doc invoice = office.shop.invoice("ANA", {{"NAIL", 10}});
        office.open(turn(invoice, DocType::SalesCreditNote));
        scriptedPrompts().reset();
        for (const auto &[quantity, open] : {std::pair(4, "72.6"), {2, "96.8"}}) {
            TVyPce &credit = office.document();
            QVERIFY(credit.EnsureEditing(false));
            credit.Lines().articleLines().first()->SetValue(credit.pl().Qte, quantity);
            office.desk.focus("veNotes");
            office.control(Qt::Key_S);
            office.desk.settle();
            QCOMPARE(office.desk.focused(), "veNotes");
            QVERIFY(!office.desk.front().IsModified());
            QCOMPARE(office.desk.text("standing"), "");
            QCOMPARE(office.shop.select("SELECT SUM(ehSoldeDu) FROM Echeance"), open);
        }
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());
    }

    void theMoneyThatASaveFreesIsNamedThoughCreditTakesItsPlace()
    {
        Office office;
        const Doc invoice = office.shop.invoice("ANA", {{"NAIL", 10}});
        office.shop.pay(invoice, 50);
        const Doc corrective = turn(invoice, DocType::SalesCorrective);
        office.shop.pay(corrective, 71);
        office.open(corrective);
        QVERIFY(office.document().EnsureEditing(false));
        office.document().Lines().articleLines().first()->SetValue(office.document().pl().Qte, 8);
        scriptedPrompts().answers = {Answer::Yes};
        office.control(Qt::Key_S);
        office.desk.settle();
        QCOMPARE(office.shop.select("SELECT SUM(ehSoldeDu) FROM Echeance"), "46.8");
        QVERIFY2(office.desk.text("standing").contains("71,00"), qPrintable(office.desk.text("standing")));
    }

    void anOpenDocumentFollowsWhatBecomesOfItElsewhere()
    {
        Office office;
        const Doc note = office.shop.deliver("ANA", {{"NAIL", 1}});
        office.open(note);
        QCOMPARE(office.desk.text("standing"), "");

        const Doc invoice = turn(note, DocType::SalesInvoice);
        screensOf(salesSide()).announceBalances({});
        QTRY_VERIFY(!office.enabled("veNom"));
        QVERIFY(office.desk.text("standing").endsWith(office.shop.headerOf(invoice, "veNumero")));
    }

    void draggedLinesKeepTheFocus()
    {
        Office office;
        office.open(office.shop.invoice("ANA", {{"NAIL", 1}, {"SCREW", 2}, {"NAIL", 3}}));
        auto &view = static_cast<TEdxTreeList &>(office.desk.control("lines"));
        const auto drag = [&](QPoint from, QPoint to) {
            dragMouse(*view.viewport(), from, *view.viewport(), to);
        };

        drag(view.cellRect(2, 0).center(), view.cellRect(2, 1).center());
        QVERIFY(!wasShown(11860) && !office.desk.front().IsModified());

        drag(view.cellRect(2, 0).center(), view.cellRect(0, 0).center());
        QCOMPARE(office.document().Lines().FocusedNode()->Index(), 0);
        QVERIFY(office.desk.front().Post());
        QCOMPARE(office.shop.linesOf(office.stored(), "vlQte"), "3|1|2");

        // With Ctrl, the line that is already selected is copied.
        QWidget *cells = view.viewport();
        const QPoint first = view.cellRect(0, 0).center(), third = view.cellRect(2, 0).center();
        office.document().Lines().Item(0)->SetSelected(true);
        QTest::mousePress(cells, Qt::LeftButton, Qt::ControlModifier, first);
        QMouseEvent move(QEvent::MouseMove, third, cells->mapToGlobal(third), Qt::NoButton, Qt::LeftButton,
                         Qt::ControlModifier);
        QCoreApplication::sendEvent(cells, &move);
        QTest::mouseRelease(cells, Qt::LeftButton, Qt::ControlModifier, third);
        QVERIFY(office.desk.front().Post());
        QCOMPARE(office.shop.linesOf(office.stored(), "vlQte"), "3|1|3|2");
    }

    void anInvoiceIsSplit_data()
    {
        QTest::addColumn<bool>("withMouse");
        QTest::addColumn<bool>("newOneFirst"); // is saved
        QTest::newRow("keys") << false << false;
        QTest::newRow("keys, the new one first") << false << true;
        QTest::newRow("mouse") << true << false;
        QTest::newRow("mouse, the new one first") << true << true;
    }
    void anInvoiceIsSplit()
    {
        QFETCH(bool, withMouse);
        QFETCH(bool, newOneFirst);
        Office office;
        Desk &desk = office.desk;
        office.shop.article("ROPE", {{"arPV", toValue("10.00"_eur)}});
        const Doc invoice =
            turn(office.shop.deliver("ANA", {{"NAIL", 1}, {"ROPE", 5}}), DocType::SalesInvoice);
        TfrmNDFPce &first = office.open(invoice);
        if (!withMouse) {
            desk.focus("lines");
            desk.press(Qt::Key_Down);
            desk.press(Qt::Key_Down);
            office.control(Qt::Key_X);
            if (!newOneFirst)
                office.control(Qt::Key_S);
        }
        TfrmNDFPce &second = office.start(DocType::SalesInvoice);
        desk.type("ANA\n");
        if (!withMouse) {
            office.control(Qt::Key_V);
        } else {
            navigatorArea()->tileSubWindows();
            desk.settle();
            auto &from = *first.findChild<TEdxTreeList *>("lines");
            auto &to = *second.findChild<TEdxTreeList *>("lines");
            dragMouse(*from.viewport(), from.cellRect(2, 0).center(), *to.viewport(),
                      to.cellRect(0, 0).center(), [&] { desk.picture("split-by-mouse"); });
            if (!newOneFirst) {
                office.control(Qt::Key_Delete);
                office.control(Qt::Key_S);
            }
            second.Show();
        }

        if (newOneFirst)
            scriptedPrompts().answers = {Answer::Yes}; // the first bill loses the line
        office.control(Qt::Key_S);
        desk.picture("split");
        QVERIFY(!first.IsModified() && !second.IsModified());
        QCOMPARE(office.shop.linesOf(invoice, "vlarID,vlQte"), "-,0|NAIL,1");
        QCOMPARE(office.shop.linesOf(office.stored(), "vlarID,vlQte,vlQteBL"), "ROPE,5,5");
        QCOMPARE(office.shop.onHand("ROPE"), -5);
    }

    void aTypedReductionStandsWhileTheLinesComeToTheSame()
    {
        Office office;
        office.open(office.shop.invoice("ANA", {{"NAIL", 1, "70000.00"_eur}}));
        office.desk.fill({{"veRemiseHT", "100"}, {"veDPPHT", "50"}, {"veReference", "x"}});
        const auto reductions = [&] {
            return office.desk.text("veRemiseHT") + ' ' + office.desk.text("veDPPHT");
        };

        office.document().Prix().linesChanged();
        QCOMPARE(reductions(), "100,00 50,00");
        office.document().Lines().Item(0)->SetValue(office.document().pl().Qte, 2);
        QCOMPARE(reductions(), "200,06 97,86");
        office.document().Cancel();
    }

    void aFirstDepositAsksForOnePayment()
    {
        Office office;
        Desk &desk = office.desk;
        TfrmNDFPce &form = office.open(office.shop.purchase("ACME", {{"NAIL", 10, "50.00"_eur}}));
        desk.fill({{"aeAcompte", "100"}});
        office.control(Qt::Key_S);
        QCOMPARE(desk.front<TfrmNDFRgl>().payment().field("rgTiersID").Value(), "ACME");
        desk.press(Qt::Key_F8);
        QCOMPARE(office.shop.owedTo("ACME"), "505.00"_eur);

        form.Show();
        desk.fill({{"aeReference", "A-17"}});
        office.control(Qt::Key_S);
        QVERIFY(!form.IsModified());
        QCOMPARE(desk.captions().size(), 1);
    }

    void aDepositIsMadeForAnOrderAndOnlyViewedFromThere()
    {
        Office office;
        Desk &desk = office.desk;
        TfrmNDFPce &order = office.open(office.shop.order("ANA", {{"NAIL", 100}}));
        desk.focus("deposits");
        office.control(Qt::Key_F);
        QCOMPARE(desk.text("veTiersID"), "ANA");
        desk.focus("vlAcTTC");
        office.control(Qt::Key_A);
        desk.type("121");
        desk.inDialog([&] { desk.press(Qt::Key_F8); }); // its payment
        office.control(Qt::Key_S);

        QCOMPARE(&desk.front(), &order);
        QCOMPARE(desk.text("veNetPayer"), "1.089,00");
        desk.picture("deposits");
        static_cast<TVyPceAchVte &>(order.document())
            .Acomptes()
            .SetFocusedNode(static_cast<TVyPceAchVte &>(order.document()).Acomptes().Item(0));
        desk.click("actVisuAcpte");
        QVERIFY(!office.enabled("vlAcTTC"));
        QVERIFY(order.Post());
    }

    void aDepositIsPaidWhileItsInvoiceHoldsItsOwnDueDates()
    {
        Office office;
        Desk &desk = office.desk;
        TfrmNDFPce &invoice = office.open(office.shop.invoice("ANA", {{"NAIL", 100}}));
        desk.focus("deposits");
        office.control(Qt::Key_F);
        desk.fill({{"vlAcTTC", "121"}});
        desk.inDialog([&] {
            QCOMPARE(desk.text("rgMontant").remove(",00"), "121");
            desk.press(Qt::Key_F8);
        });
        office.control(Qt::Key_S);
        QVERIFY(invoice.Post());
        QCOMPARE(office.shop.owedBy("ANA"), 1089);
    }

    void anOpenDepositShowsThatItWasPaid()
    {
        Office office;
        const Doc deposit = office.shop.deposit("ANA", 121);
        office.open(deposit);
        office.shop.pay(deposit, 121);
        screensOf(salesSide()).announcePayments({});
        QTRY_COMPARE(office.desk.text("veDocPaye"), "Pagado");
    }

    void dueDatesAreEditedOnTheirPage()
    {
        Office office;
        const Doc invoice = office.shop.invoice("ANA", {{"NAIL", 10}});
        office.open(invoice);
        office.desk.focus("dueDates");
        office.control(Qt::Key_Insert);
        QCOMPARE(office.desk.control<TEdxTreeList>("dueDates").lineCount(), 2);
        QCOMPARE(office.document().GetLastLine()->Index(), 0);
        office.control(Qt::Key_Delete);
        QCOMPARE(office.desk.control<TEdxTreeList>("dueDates").lineCount(), 1);
        office.document().Cancel();
    }

    void carriageTakesTheVatOfTheLinesOnce()
    {
        Office office;
        TfrmNDFPce &form = office.open(office.shop.invoice("ANA", {{"NAIL", 10}}));
        const int code = office.document().Lines().articleLines().first()->TVA();
        QVERIFY(code != 0);
        const auto *notice = form.findChild<QLabel *>("untaxedCarriage");
        office.desk.fill({{"vePortHT", "10"}});
        QCOMPARE(office.document().pe().PortTvID.integer(), code);
        QVERIFY(!notice->isVisible());

        // Whoever wants none is reminded, but keeps it.
        office.document().pe().PortTvID.set(0);
        QTRY_VERIFY(notice->isVisible());
        office.desk.fill({{"vePortHT", "0"}});
        office.desk.fill({{"vePortHT", "12"}});
        QCOMPARE(office.document().pe().PortTvID.integer(), 0);
        QVERIFY(form.Post());
    }

    void vatCodesAreExchangedAndRatesUpdated()
    {
        Office office;
        Desk &desk = office.desk;
        office.open(office.shop.invoice("ANA", {{"NAIL", 10}}));
        desk.inDialog([&] {
            desk.focus("code3");
            desk.type("10");
            desk.picture("vat-exchange");
            scriptedPrompts().answers << Answer::Yes;
            desk.front<QDialog>().accept();
        });
        desk.click("actPermutTxTVA");
        QCOMPARE(desk.text("veMontTTC"), "110,00");
        QVERIFY(desk.front().Post());

        const auto *notice = desk.front().findChild<QLabel *>("formerRates");
        QVERIFY(!notice->isVisible());
        office.shop.setParameter("tvTaux2", 8);
        desk.front().Refresh();
        QVERIFY(notice->isVisible() && notice->text().contains(LoadText(TextId{12779})));
        desk.picture("vat-changed");
        desk.inDialog([&] {
            desk.picture("vat-recap");
            desk.inDialog([&] {
                desk.picture("vat-update");
                scriptedPrompts().answers << Answer::Yes;
                desk.front<QDialog>().accept();
            });
            desk.click("actMajTVA");
            const RowList &recap = desk.control<TEdxTreeList>("recap").rows();
            QCOMPARE(recap.Item(7)->GetAsCurrency(recap.ColumnByName("MontTVA")), "8.00"_eur);
            desk.press(Qt::Key_Escape);
        });
        desk.click("actTVA");
        QCOMPARE(desk.text("veMontTTC"), "108,00");
        QVERIFY(!notice->isVisible());
        QVERIFY(desk.front().Post());
    }

    void theComplementWritesIntoTheDocument()
    {
        Office office;
        Desk &desk = office.desk;
        for (const Doc document :
             {office.shop.invoice("ANA", {{"NAIL", 10}}), office.shop.deposit("ANA", "121.00"_eur),
              office.shop.purchase("ACME", {{"NAIL", 10, "5.00"_eur}})}) {
            office.open(document);
            const QString phone = office.document().MapFieldEnt("veTel");
            desk.inDialog([&] {
                desk.picture("complement-" + QString::number(document.type));
                desk.focus(phone);
                desk.type("915550100");
                desk.press(Qt::Key_Escape);
            });
            desk.click("actComplement");
            desk.press(Qt::Key_F8);
            QCOMPARE(office.shop.headerOf(document, "veTel"), "915550100");
        }
    }

    void columnsAreSavedUnderTheirWholeName()
    {
        Office office;
        Desk &desk = office.desk;
        const auto saveAs = [&](const QString &name) {
            desk.inDialog([&] {
                desk.type(name);
                desk.front<QDialog>().accept();
            });
            office.choose("ColSaveAs");
        };
        const auto showsMargins = [&] { return office.document().pl().Marge->Visible(); };
        const QDir folder(GetAppOptions().GetPathGrid() + "/11");

        office.start(DocType::SalesInvoice);
        saveAs("v1.2/a");
        office.choose("ColFactSimple");
        scriptedPrompts().answers << Answer::Yes;
        saveAs("v1.2a");
        QCOMPARE(folder.entryList(QDir::Files), QStringList{"v1.2a.cfc"});
        office.choose("ColDefault");
        desk.front().close();

        office.start(DocType::SalesInvoice);
        QVERIFY(showsMargins());
        scriptedPrompts().answers << Answer::Yes;
        office.choose("ColDelete");
        desk.front().close();
        office.start(DocType::SalesInvoice);
        QVERIFY(!showsMargins());
    }
};

TARVOS_TEST(DocumentFormsTest)
#include "DocumentFormsTest.moc"
