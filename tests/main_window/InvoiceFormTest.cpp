#include "controls/edits/ListEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "main_window/Program.h"
#include "main_window/frame/MainWindow.h"
#include "platform/values/Clock.h"
#include "screens/windows/RecordForm.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

#include <QLabel>
#include <QScrollArea>
#include <QScrollBar>
#include <QTabWidget>

class InvoiceFormTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void anInvoiceIsTypedOnASmallScreenAndFoundInItsList()
    {
        applyLook();
        registerProgram();
        const auto closeFrame = qScopeGuard(FreeMainWindow);
        // 1366 by 768, less the desktop's panel and the title of the window
        MainWindow().showNormal();
        MainWindow().setFixedSize(1366, 700);
        TradeShop shop;
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}});
        shop.article("NAIL", {{"arPV", toValue("10.00"_eur)}, {"arSuiviStk", false}});
        Desk desk(navigatorArea());

        TfrmNavigator &form = desk.open(DocType::SalesInvoice, {.append = true});
        desk.type("ANA\nNAIL\n\n3\n");
        desk.picture("invoice-small-screen");
        const auto *page = qobject_cast<QScrollArea *>(form.findChild<QTabWidget *>()->currentWidget());
        QCOMPARE(page->verticalScrollBar()->maximum() + page->horizontalScrollBar()->maximum(), 0);
        QVERIFY(!desk.control<TEdxTreeList>("lines").cellRect(5, 0).isNull());

        desk.inDialog([&] {
            const QWidget &last = desk.control("veIRPF");
            QCOMPARE(last.visibleRegion().boundingRect(), last.rect());
        });
        desk.click("actComplement");

        // With an impossible date it isn't issued under another one, unless the user says so.
        desk.focus("veDate");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.type(asHere("31/11/2026"));
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.db().value("SELECT COUNT(*) FROM PceVenEnt").toInt(), 0);
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_F8);

        desk.open(Screen::SalesDocuments, {.filterId = DocType::SalesInvoice});
        QVERIFY2(desk.rows().contains("Ferretería Ana Ruiz") && desk.rows().contains(asHere("36,30")),
                 qPrintable(desk.rows()));
    }

    void linesAndTotalAreSeenTogether_data()
    {
        QTest::addColumn<QSize>("size");
        // What a desktop's panel and the window's title leave of them
        QTest::newRow("1366 by 768 at 125 %") << QSize(1366, 700) * 0.8;
        QTest::newRow("1920 by 1080 at 150 %") << QSize(1920, 1000) / 1.5;
    }

    void linesAndTotalAreSeenTogether()
    {
        applyLook();
        registerProgram();
        const auto closeFrame = qScopeGuard(FreeMainWindow);
        MainWindow().showNormal();
        QFETCH(const QSize, size);
        MainWindow().setFixedSize(size);
        TradeShop shop;
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}});
        Desk desk(navigatorArea());
        desk.open(DocType::SalesInvoice, {.append = true});
        desk.type("ANA\n");
        desk.picture(QString("invoice-%1").arg(size.width()));
        const QWidget &total = desk.control("veNetPayer");
        QCOMPARE(total.visibleRegion().boundingRect(), total.rect());
        auto &lines = desk.control<TEdxTreeList>("lines");
        QCOMPARE(lines.visibleRegion().boundingRect(), lines.rect());
        QVERIFY(!lines.cellRect(1, 0).isNull());
    }

    void aWarningTakesNoKeyFromFastTyping()
    {
        registerProgram();
        const auto closeFrame = qScopeGuard(FreeMainWindow);
        MainWindow().showNormal();
        TradeShop shop;
        shop.customer("ANA", {{"clBloque", true}});
        shop.supplier("MILL");
        shop.article(
            "NAIL", {{"arPV", toValue("10.00"_eur)}, {"arSuiviStk", true}, {"arCodeBarre", "8412345678905"}});
        shop.article("SCREW", {{"arPV", toValue("1.00"_eur)}, {"arSuiviStk", false}});
        Desk desk(navigatorArea());
        desk.open(DocType::SalesInvoice, {.append = true});
        auto &lines = desk.control<TEdxTreeList>("lines");
        const auto notice = [&lines] {
            const auto *label = lines.findChild<QLabel *>("notice");
            return label && label->isVisible() ? label->text() : QString();
        };

        desk.type("ANA\nNAIL\n\n3");
        QCOMPARE(desk.control<QLabel>("standing").text(), "Este cliente está bloqueado.");
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Home);
        desk.type("SCREW");
        desk.picture("stock-notice");
        QVERIFY2(notice().contains("NAIL"), qPrintable(notice()));
        desk.type("\n\n4");
        desk.press(Qt::Key_Down);
        QCOMPARE(notice(), "");
        desk.press(Qt::Key_Home);
        desk.type("8412345678905\n8412345678905\nNUT\nTuerca\n2");
        QVERIFY2(notice().contains("artículo"), qPrintable(notice()));
        QCOMPARE(scriptedPrompts().takeShown(), {});
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        for (int attempt = 0; attempt < 2; ++attempt) {
            desk.press(Qt::Key_F8);
            QVERIFY(scriptedPrompts().takeShown().value(0).startsWith("Este cliente está bloqueado.\n"));
        }
        QStringList stored;
        for (const QVariantList &row : shop.db().rows("SELECT vlarID, vlQte FROM PceVenLig ORDER BY vlOrdre"))
            stored << row[0].toString() + row[1].toString();
        QCOMPARE(stored, QStringList({"NAIL3", "SCREW4", "NAIL1", "NAIL1", "NUT2"}));

        shop.setParameter("cpUnLockDocTransfCpta", true);
        shop.db().execute("UPDATE PceVenEnt SET veTransCpta=-1");
        scriptedPrompts().reset();
        desk.open(DocType::SalesInvoice, {.key = shop.db().value("SELECT veID FROM PceVenEnt")});
        desk.press(Qt::Key_Right);
        desk.press(Qt::Key_Right);
        desk.type(asHere("12,5\n"));
        QVERIFY(desk.text("standing").contains("contabilidad"));
        QCOMPARE(scriptedPrompts().takeShown(), {});
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        for (const char *inAccounts : {"True", "False"}) {
            desk.press(Qt::Key_S, Qt::ControlModifier);
            QVERIFY(scriptedPrompts().takeShown().value(0).contains("\nEste documento ya se ha traspasado"));
            QCOMPARE(shop.select("SELECT veTransCpta FROM PceVenEnt"), inAccounts);
        }

        shop.insert(
            "ArticleTarifFr",
            {{"atID", 1}, {"atarID", "NAIL"}, {"atNumTarif", 1}, {"atfoID", "MILL"}, {"atQteMini", 10}});
        desk.open(DocType::PurchaseOrder, {.append = true});
        desk.type("MILL\nM-27\nNAIL\n\n5\n");
        const QString minimum = desk.control<TEdxTreeList>("lines").findChild<QLabel *>("notice")->text();
        QVERIFY2(minimum.endsWith("serían 10."), qPrintable(minimum));
        QCOMPARE(scriptedPrompts().takeShown(), {});
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.db().value("SELECT alRefFrn || alarID || alQte FROM PceAchLig").toString(),
                 "M-27NAIL5.0");
    }

    void aNoticeLeavesWithItsCustomer()
    {
        registerProgram();
        TradeShop shop;
        shop.customer("ANA", {{"clBloque", true}});
        shop.customer("BEA");
        shop.article("NAIL");
        const Doc invoice = shop.invoice("BEA", {{"NAIL", 1, "10.00"_eur}});
        Desk desk;
        TfrmNavigator &form = desk.open(invoice.type, {.key = invoice.key});
        desk.fill({{"veTiersID", "ANA"}});
        QVERIFY(desk.text("standing").contains("bloqueado"));
        scriptedPrompts().answers = {Answer::Yes};
        form.CancelEdit();
        QCOMPARE(desk.text("veTiersID"), "BEA");
        QCOMPARE(desk.text("standing"), "");
    }

    void aWrongCodeIsAskedAboutBeforeTheFormerCustomerIsBilled()
    {
        registerProgram();
        TradeShop shop;
        shop.customer("ANA");
        shop.customer("BEA");
        shop.article("NAIL", {{"arPV", toValue("10.00"_eur)}, {"arSuiviStk", false}});
        Desk desk;
        desk.open(DocType::SalesInvoice, {.append = true});
        desk.fill({{"veTiersID", "BEA"}, {"veTiersID", "ANB"}});
        desk.focus("lines");
        desk.type("NAIL\n\n3");
        QCOMPARE(scriptedPrompts().takeShown(), {});
        scriptedPrompts().answers = {Answer::No};
        desk.press(Qt::Key_F8);
        const QString asked = scriptedPrompts().takeShown().value(0);
        QVERIFY2(asked.startsWith("«ANB» no se ha aceptado en Cliente; queda BEA."), qPrintable(asked));
        QCOMPARE(desk.focused(), "veTiersID");

        desk.type("AN");
        desk.press(Qt::Key_Return);
        QCOMPARE(desk.focused(), "veTiersID");
        desk.type("AN");
        desk.press(Qt::Key_F4);
        desk.press(Qt::Key_Return);
        QCOMPARE(scriptedPrompts().takeShown(), {});
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.db().value("SELECT veTiersID FROM PceVenEnt").toString(), "ANA");
    }

    void aPaidInvoiceIsAskedAboutBeforeItLosesItsPayment()
    {
        registerProgram();
        TradeShop shop;
        shop.customer("ANA");
        shop.article("NAIL", {{"arSuiviStk", false}});
        const Doc invoice = shop.invoice("ANA", {{"NAIL", 1, "10.00"_eur}});
        shop.pay(invoice, "12.10"_eur);
        scriptedPrompts().reset();
        Desk desk;
        desk.open(invoice.type, {.key = invoice.key});
        desk.press(Qt::Key_Right);
        desk.press(Qt::Key_Right);
        desk.type(asHere("2\n\n7,5\n"));
        QVERIFY(desk.text("standing").contains("dejará de tener cobros"));
        QCOMPARE(scriptedPrompts().takeShown(), {});

        scriptedPrompts().answers = {Answer::No};
        desk.press(Qt::Key_F8);
        const QString asked = scriptedPrompts().takeShown().value(0);
        QVERIFY2(asked.contains("dejará de tener cobros"), qPrintable(asked));
        QCOMPARE(shop.headerOf(invoice, "veMontTTC"), "12.1");
        scriptedPrompts().answers = {Answer::Yes};
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.headerOf(invoice, "veMontTTC"), "18.15");
    }

    void aDeclinedProspectIsAskedAboutBeforeTheFormerCustomerIsBilled()
    {
        registerProgram();
        TradeShop shop;
        shop.customer("BEA");
        shop.prospect("PRO");
        Desk desk;
        desk.open(DocType::SalesInvoice, {.append = true});
        scriptedPrompts().answers = {Answer::No, Answer::No};
        desk.fill({{"veTiersID", "BEA"}, {"veTiersID", "PRO"}});
        scriptedPrompts().takeShown();
        desk.press(Qt::Key_F8);
        const QString asked = scriptedPrompts().takeShown().value(0);
        QVERIFY2(asked.startsWith("«PRO» no se ha aceptado en Cliente; queda BEA."), qPrintable(asked));
    }

    void whatIsUnfinishedIsAskedAbout()
    {
        registerProgram();
        const auto closeFrame = qScopeGuard(FreeMainWindow);
        MainWindow().showNormal();
        TradeShop shop;
        shop.customer("ANA");
        shop.insert("ModeReg", {{"mrID", 1}, {"mrLibelle", "Contado"}});
        Desk desk(navigatorArea());
        const auto &form = desk.open<TfrmNDForm>(DocType::SalesInvoice, {.append = true});
        const auto saved = [&shop] { return shop.db().value("SELECT COUNT(*) FROM PceVenEnt").toInt(); };

        desk.type("ANA\n");
        scriptedPrompts().answers = {Answer::No};
        desk.press(Qt::Key_F8);
        QVERIFY2(scriptedPrompts().takeShown().join("").contains("no tiene líneas"), "");
        QCOMPARE(saved(), 0);

        // Keys that were meant for the lines change nothing above them.
        desk.focus("lines");
        for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Up, Qt::Key_Up, Qt::Key_Down, Qt::Key_Return})
            desk.press(key);
        QVERIFY(!QApplication::activePopupWidget());
        QCOMPARE(desk.control<TEImageEdit>("vemrID").Value(), "");

        desk.focus("lines");
        desk.type("\n\n\n3\n");
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        desk.press(Qt::Key_F8);
        const QString question = scriptedPrompts().takeShown().join("");
        QVERIFY2(question.contains("La línea 1 tiene cantidad"), qPrintable(question));
        QCOMPARE(saved(), 0);
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(saved(), 1);

        // What he has agreed to doesn't lead him away from his work again.
        auto &lines = form.objectAs<TVyPce>().Lines();
        desk.focus("lines");
        lines.SetFocusedNode(lines.Item(1));
        lines.SetFocusedColumn(form.objectAs<TVyPce>().pl().LibCom);
        desk.type("Montaje");
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(lines.FocusedNode()->Index(), 1);

        // All that one save has to ask stands in one box.
        shop.db().execute("UPDATE PceVenEnt SET veDate=?", {toValue(today().addDays(9))});
        desk.open(DocType::SalesInvoice, {.append = true});
        desk.type("ANA\n");
        scriptedPrompts().takeShown();
        scriptedPrompts().answers = {Answer::No};
        desk.press(Qt::Key_F8);
        const QStringList asked = scriptedPrompts().takeShown();
        QCOMPARE(asked.size(), 1);
        for (const char *doubt : {"no tiene líneas", "anterior a la del último documento"})
            QVERIFY2(asked.first().contains(doubt), qPrintable(asked.first()));
        QCOMPARE(saved(), 1);
    }

    void aQuantityThatReplacesTheDescriptionIsAskedAbout()
    {
        registerProgram();
        TradeShop shop;
        shop.customer("ANA");
        shop.supplier("ANA");
        for (const char *code : {"NAIL", "3008"}) // the second is called so, too
            shop.article(code, {{"arLib", code}, {"arSuiviStk", false}});
        Desk desk;
        for (const int type : {DocType::SalesInvoice, DocType::SalesQuote, DocType::PurchaseInvoice}) {
            auto &form = desk.open<TfrmNDForm>(type, {.append = true});
            auto &document = form.objectAs<TVyPce>();
            desk.fill({{document.pe().TiersID.name(), "ANA"}});
            const auto typeArticle = [&](const QString &keys) {
                form.focusControl(desk.control("lines"));
                document.Lines().SetFocusedColumn(document.pl().arID);
                desk.type(keys);
            };
            const auto asksAbout4 = [&](const QList<Answer> &answers) {
                scriptedPrompts().reset();
                scriptedPrompts().answers = answers;
                desk.press(Qt::Key_S, Qt::ControlModifier);
                return scriptedPrompts().takeShown().join("").contains(
                    "línea 2 es solo un número, «4», y su cantidad es");
            };
            typeArticle("3008\n");
            QVERIFY(!asksAbout4({}));
            document.Lines().SetFocusedNode(document.Lines().Item(1));
            typeArticle("NAIL\n4");
            QVERIFY(asksAbout4({Answer::No}));
            // Who corrects only the quantity still sells a "4".
            document.Lines().Item(1)->SetValue(document.pl().Qte, 4);
            QVERIFY(asksAbout4({Answer::Yes}));
            // It is stored so.
            document.Lines().Item(1)->SetValue(document.pl().MontHT, 5);
            QVERIFY(!asksAbout4({}));
            QVERIFY(!form.IsModified());
        }
    }

    void whoKnowsTheNameFindsTheRecord()
    {
        registerProgram();
        const auto closeFrame = qScopeGuard(FreeMainWindow);
        MainWindow().showNormal();
        TradeShop shop;
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}});
        shop.customer("RUBIO", {{"clNom", "Eva Rubio"}});
        shop.article("NAIL", {{"arLib", "Clavo"}, {"arPV", toValue("10.00"_eur)}, {"arSuiviStk", false}});
        shop.article("SCREW", {{"arLib", "Tornillo"}, {"arPV", toValue("1.00"_eur)}, {"arSuiviStk", false}});
        Desk desk(navigatorArea());
        auto &invoice = desk.open(DocType::SalesInvoice, {.append = true});

        desk.type("ruiz");
        desk.press(Qt::Key_F4);
        QVERIFY2(desk.rows().contains("Ana Ruiz") && !desk.rows().contains("Eva"), qPrintable(desk.rows()));
        desk.press(Qt::Key_Escape);
        QCOMPARE(desk.text("veTiersID"), "ruiz");
        QCOMPARE(desk.focused(), "veTiersID");
        desk.press(Qt::Key_F4);
        desk.press(Qt::Key_Return);
        QCOMPARE(desk.text("veTiersID") + desk.text("veNom"), "ANAFerretería Ana Ruiz");
        QCOMPARE(scriptedPrompts().takeShown(), {});

        // A code that begins so comes before a name that contains it; a complete one hides nobody.
        for (const auto &[typed, found] :
             {std::pair("ru", "RUBIO"), std::pair("ANA", "ANA"), std::pair("", "ANA")}) {
            desk.focus("veTiersID");
            desk.press(Qt::Key_A, Qt::ControlModifier);
            desk.press(Qt::Key_Delete);
            desk.type(typed);
            desk.press(Qt::Key_F4);
            QCOMPARE(desk.front().GetKey(), found);
            QCOMPARE(desk.rows().count('|'), QString(found) == "RUBIO" ? 0 : 1);
            desk.press(Qt::Key_Escape);
            desk.control<QLineEdit>("veTiersID").setText("ANA");
        }

        desk.focus("lines");
        desk.type("torn");
        desk.press(Qt::Key_F4);
        QVERIFY2(desk.rows().contains("SCREW") && !desk.rows().contains("NAIL"), qPrintable(desk.rows()));
        desk.press(Qt::Key_Escape);
        const auto &lines = desk.control<TEdxTreeList>("lines");
        const auto *editor = qobject_cast<QLineEdit *>(lines.InplaceEditor());
        QVERIFY(editor);
        QCOMPARE(editor->text(), "TORN");

        // Into no other cell, to which the user has gone meanwhile.
        desk.press(Qt::Key_F4);
        TfrmNavigator &list = desk.front();
        invoice.Show();
        desk.press(Qt::Key_Right);
        list.Show();
        desk.press(Qt::Key_Escape);
        QVERIFY(!lines.InplaceEditor());
        desk.press(Qt::Key_Left);
        desk.type("torn");
        desk.press(Qt::Key_F4);
        desk.press(Qt::Key_Return);
        QCOMPARE(scriptedPrompts().shown, {});
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.db().value("SELECT vlarID FROM PceVenLig"), "SCREW");
    }
};

TARVOS_TEST(InvoiceFormTest)
#include "InvoiceFormTest.moc"
