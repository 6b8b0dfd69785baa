#include "controls/edits/ButtonEdits.h"
#include "controls/pickers/PeriodPicker.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/catalogue/ProductPrintScreen.h"
#include "printing/output/MailProgram.h"
#include "printing/output/PrinterDevice.h"
#include "printing/window/PagePreview.h"
#include "reports/export/FileDevices.h"
#include "tests/platform/Office.h"
#include "tests/printing/PrintShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QAbstractButton>
#include <QPrinter>
#include <QProcess>
#include <QScopedValueRollback>
#include <QSpinBox>

namespace {

constexpr int Invoices = DocType::SalesInvoice;
const Items OneNail{{"NAIL", 1, "1000.00"_eur}};

struct Postbox : TEMapi {
    static inline QList<MailMessage> sent;
    void SendMail(const MailMessage &message) override { sent << message; }
};

/// The numbers of the documents that a screen prints, in their order.
QString numbersIn(const QString &text)
{
    QStringList numbers;
    for (const QRegularExpressionMatch &match :
         QRegularExpression(R"((\S+) \d\d/\d\d/2010 (ANA|O'NEIL))").globalMatch(text))
        numbers << match.captured(1);
    return numbers.join(' ');
}

/// Invoices 4 (10 March), 5 (15 March, in the evening) and 6 (20 March, to O'Neil), and quote 5.
struct Office : PrintShop {
    Office()
    {
        customer("O'NEIL", {{"clmrID", "30-60"}});
        const auto add = [this](int type, const char *party, const char *number, int day) {
            const Doc document = enter(type, party, OneNail);
            db().execute("UPDATE PceVenEnt SET veNumero=?, veDate=? WHERE veID=?",
                         {number, QDateTime(QDate(2010, 3, day), QTime(18, 30), Qt::UTC), document.key});
        };
        add(Invoices, "ANA", "4", 10);
        add(Invoices, "ANA", "5", 15);
        add(Invoices, "O'NEIL", "6", 20);
        add(DocType::SalesQuote, "ANA", "5", 15);
        scriptedPrompts().reset();
    }
    ~Office() { QDir(GetAppOptions().PathReport()).removeRecursively(); }

    /// The user's own model, made from the shipped one.
    static void changeModel(TfrmNPrint &screen, const std::function<void(ReportDataView &)> &change)
    {
        TEpReport report;
        report.LoadFromFile(screen.ModelFile());
        change(*report.dataViews().first());
        report.SaveToFile(screen.ModelFile());
    }
};

/// Stands for the form of a later room.
class InvoiceForm : public TfrmNavigator {
public:
    static constexpr int FormId = Invoices;
};

/// Declares whatever a test gives it, and tells its conditions as a WHERE text.
class Probe : public TfrmNPVy {
public:
    explicit Probe(const QList<PrintScreenRow::Selection> &criteria) : criteria_(criteria)
    {
        row_.criteria = criteria_;
    }

    QString where()
    {
        UseWhereText = true;
        ApplyCriteria(nullptr);
        return WhereText;
    }

protected:
    const PrintScreenRow &definition() const override { return row_; }
    void SaveFormProperties() override {}

private:
    QList<PrintScreenRow::Selection> criteria_;
    PrintScreenRow row_{.folder = {print_screens::DocumentsFolder}};
};

} // namespace

class PrintScreenTest : public QObject {
    Q_OBJECT

private slots:
    void criteriaSelect_data()
    {
        QTest::addColumn<FieldValues>("criteria");
        QTest::addColumn<QString>("numbers");
        QTest::newRow("all") << FieldValues{} << "4 5 6";
        QTest::newRow("not the quote of that number")
            << FieldValues{{"DocDu", "5"}, {"DocAu", "5"}, {"DateDu", -700000}, {"DateAu", -1}} << "5";
        QTest::newRow("from a day on") << FieldValues{{"DateDu", QDate(2010, 3, 15)}} << "5 6";
        QTest::newRow("the whole last day") << FieldValues{{"DateAu", QDate(2010, 3, 15)}} << "4 5";
        QTest::newRow("apostrophe") << FieldValues{{"ClientDu", "O'Neil"}} << "6";
        QTest::newRow("leading apostrophe") << FieldValues{{"FournDu", "'x"}} << "";
        QTest::newRow("a name of another screen") << FieldValues{{"PaysDu", "FR"}} << "4 5 6";
    }
    void criteriaSelect()
    {
        QFETCH(FieldValues, criteria);
        const Office office;
        QTEST(numbersIn(office.printed(Invoices, criteria)), "numbers");
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());
    }

    void theModelsOwnCriteriaHoldAsAWhole()
    {
        const Office office;
        const auto screen = office.screen(Invoices, {{"DateDu", QDate(2010, 3, 12)}});
        office.changeModel(*screen, [](ReportDataView &view) {
            view.Criteria = {{"PceVenEnt", "veNumero", ViewCriterion::Equal, "4"},
                             {.Operator = ViewCriterion::Or},
                             {"PceVenEnt", "veNumero", ViewCriterion::Equal, "6"}};
        });
        QCOMPARE(numbersIn(office.printed(*screen)), "6");
    }

    void eachKindOfCriterionGivesItsCondition()
    {
        const PrintShop shop;
        const auto where = [](PrintScreenRow::Selection selection, const FieldValues &values) {
            const auto probe = create<Probe>(QList{selection});
            probe->CreateEx({}, -1, -1);
            for (const auto &[name, value] : values)
                probe->SetProperty(name, value);
            if (auto *days = probe->findChild<QSpinBox *>())
                days->setValue(30);
            return probe->where();
        };
        QCOMPARE(where({Criterion::OneCustomer, "Client", "clID"}, {{"ClientDu", "'A"}}),
                 "(Client.clID >= '''A') AND (Client.clID <= '''A')");
        QCOMPARE(where({Criterion::PurchaseKinds, "PceAchEnt", "aeType"},
                       {{"DocTypeDevis", false}, {"DocTypeBL", false}}),
                 "(PceAchEnt.aeType IN (53,55,56,57,64))");
        QCOMPARE(where({Criterion::DueState, "Echeance"}, {}), "");
        QCOMPARE(where({Criterion::DueState, "Echeance"}, {{"CheckEchReglees", true}}),
                 "(Echeance.ehSoldeDu = 0) AND (Echeance.ehSoldee <> 0)");
        QCOMPARE(where({Criterion::DueLimit, "Echeance", "ehDate"}, {{"DateEchu", QDate(2010, 3, 31)}}),
                 "(Echeance.ehDate <= #2010-03-01 23:59:59#)");
        QCOMPARE(where({Criterion::QuoteState, "PceVenEnt", "veEtat"}, {{"EtatDevis", "3"}}),
                 "(PceVenEnt.veEtat = 3)");
        QCOMPARE(where({Criterion::DormantArticles, "Article", "arSommeil"}, {{"CheckArSommeil", false}}),
                 "(Article.arSommeil = 0)");
        QVERIFY(errorOf([&] {
                    where({Criterion::Remittances, "CSB19", "csID"}, {{"RemiseCSB19Du", "x"}});
                }).contains('x'));
    }

    void drivenByTheKeyboard()
    {
        const Office office;
        Desk desk;
        QVERIFY(ShowPrintScreen(Invoices));
        auto &screen = desk.front<TfrmNPrint>();
        QVERIFY(!desk.offers("actNavTiers") && desk.offers("actDesign"));
        desk.focus("sortDescending");
        desk.type(" \t\t\t\t\t1003\t");
        QCOMPARE(screen.DateAu(), QDate(2010, 3, 10));
        desk.type("3103\tana\t");
        QCOMPARE(desk.text("ClientAu"), "ana");
        QVERIFY(desk.offers("actNavTiers"));
        desk.picture("criteria");
        QCOMPARE(numbersIn(office.printed(screen)), "5 4");

        desk.click("actPreview");
        const TEpViewer &viewer = screen.Viewer();
        QCOMPARE(viewer.PageCount(), 2);
        desk.picture("preview");
        desk.press(Qt::Key_End);
        QCOMPARE(viewer.PageNumber(), 2);
        desk.fill({{"cueZoom", "20"}});
        desk.press(Qt::Key_Minus);
        QCOMPARE(viewer.ZoomPercentage(), 20);
        desk.press(Qt::Key_Plus);
        QCOMPARE(desk.text("cueZoom"), "30 %");

        auto &tabs = desk.control<QTabWidget>("pacMain");
        tabs.setCurrentIndex(0);
        tabs.setCurrentIndex(1);
        QCOMPARE(viewer.PageNumber(), 2);
        tabs.setCurrentIndex(0);
        desk.control<TEPickDateList>("Date").SelectPeriod(Period::Today);
        tabs.setCurrentIndex(1);
        QCOMPARE(viewer.PageCount(), 1);
    }

    void aReusedScreenHoldsTheNewValuesAlone()
    {
        const Office office;
        Desk desk;
        GetAppOptions().SetRealMDI(false);
        TfrmNavigator *first =
            OpenPrintScreen(Invoices, pmList, {"ClientDu", "DateDu"}, {"ANA", QDate(2010, 3, 1)});
        QCOMPARE(OpenPrintScreen(printFormId(Invoices), pmRecord, {"DocDu", "DocAu"}, {"6", "6"}), first);
        QCOMPARE(numbersIn(office.printed(desk.front<TfrmNPrint>())), "6");
        QVERIFY(!ShowPrintScreen(1999));
        QVERIFY(wasShown(497));
    }

    void aReusedScreenForgetsItsDaysOfDelay()
    {
        const PrintShop shop;
        const auto probe =
            create<Probe>(QList{PrintScreenRow::Selection{Criterion::DueLimit, "Echeance", "ehDate"}});
        probe->CreateEx({}, -1, -1);
        probe->findChild<QSpinBox *>()->setValue(30);
        QVERIFY(probe->SetProperties({"DateEchu"}, {QDate(2010, 3, 31)}));
        QCOMPARE(probe->where(), "(Echeance.ehDate <= #2010-03-31 23:59:59#)");
    }

    void aNumberOpensTheFormOfItsOwnKind()
    {
        const Office office;
        Desk desk;
        RegisterNavigatorClass<InvoiceForm>();
        const auto unregister = qScopeGuard([] { UnregisterNavigatorClass(classOf<InvoiceForm>()); });
        OpenPrintScreen(Invoices, pmList, {"DocDu"}, {"6"});
        desk.settle();
        desk.control("DocDu").findChildren<QAbstractButton *>().first()->click();
        QCOMPARE(desk.front().objectName(), "InvoiceForm");
    }

    void closingStopsAPreviewWhosePagesAreNotPrinted()
    {
        const Office office;
        Desk desk;
        ShowPrintScreen(Invoices);
        auto &screen = desk.front<TfrmNPrint>();
        const auto closing = connect(&screen.Viewer(), &TEpViewer::changed, [&] {
            if (screen.Viewer().PageCount() == 1 && !screen.CanClose())
                screen.close();
        });
        screen.Preview();
        disconnect(closing);
        QVERIFY(screen.isOpen());
        QCOMPARE(screen.Viewer().PageCount(), 1);

        const QScopedValueRollback chooser(printerChooser(), {[](QPrinter &printer, QWidget *) {
                                               printer.setOutputFileName("paper.pdf");
                                               printer.setPrintRange(QPrinter::PageRange);
                                               printer.setFromTo(2, 3);
                                               return true;
                                           }});
        QVERIFY(screen.Print(true));
        QCOMPARE(QProcess::execute("pdftotext", {"-layout", "paper.pdf"}), 0);
        QCOMPARE(numbersIn(QString(readFile("paper.txt")).simplified()), "5 6");
    }

    void paperAndFilesAskAboutARefusedDate()
    {
        const Office office;
        Desk desk;
        ShowPrintScreen(Invoices);
        auto &screen = desk.front<TfrmNPrint>();
        desk.fill({{"DateDu", asHere("10/03/2010")}, {"DateAu", asHere("31/02/2010")}});
        screen.Preview();
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());

        const QScopedValueRollback chooser(printerChooser(), {[](QPrinter &printer, QWidget *) {
                                               printer.setOutputFileName("refused.pdf");
                                               return true;
                                           }});
        scriptedPrompts().answers = {Answer::No, Answer::No, Answer::Yes};
        QVERIFY(!screen.Print(true));
        QCOMPARE(desk.focused(), "DateAu");
        QCOMPARE(screen.ExportTo("refused", "PDF"), QStringList());
        QVERIFY(!QFile::exists("refused.pdf"));
        QVERIFY(scriptedPrompts().takeShown().value(1).contains(asHere("«31/02/2010» no se ha aceptado")));
        QCOMPARE(screen.ExportTo("agreed", "PDF").size(), 1);
        QCOMPARE(screen.ExportTo("again", "PDF").size(), 1);
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
    }

    void aFileIsReplacedOnlyWithConsentAndByACompleteOne()
    {
        const Office office;
        const auto screen = office.screen(Invoices);
        writeFile("old.pdf", "old");
        QCOMPARE(screen->ExportTo("old", "PDF"), QStringList());
        QVERIFY(scriptedPrompts().takeShown().value(0).contains("old.pdf"));

        QCOMPARE(screen->ExportTo("page", "JPG").size(), 3);
        QCOMPARE(screen->ExportTo("page", "JPG"), QStringList());
        QVERIFY(scriptedPrompts().takeShown().value(0).contains("page-0001.jpg"));

        scriptedPrompts().typed = {"pages.xyz"};
        screen->SaveAs();
        PageStore archived;
        readArchive("pages.xyz", archived);
        QCOMPARE(archived.pageCount(), 3);

        writeFile(screen->ModelFile(), "object Broken");
        scriptedPrompts().answers = {Answer::Yes};
        QCOMPARE(screen->ExportTo("old", "PDF"), QStringList());
        QVERIFY(scriptedPrompts().takeShown().value(1).contains("Factura"));
        QCOMPARE(readFile("old.pdf"), "old");
    }

    void anOfficeSuiteReadsTheExports_data()
    {
        QTest::addColumn<QString>("format");
        QTest::addColumn<QString>("filter");
        QTest::addColumn<QString>("total");
        // Without their formats, so that only a real number gives the bare total.
        const QString bareCsv = "csv:Text - txt - csv (StarCalc):124,34,76,1,,1033,false,true,false";
        QTest::newRow("xls") << "EXCEL" << bareCsv << "|1210";
        QTest::newRow("wk1") << "Lotus" << bareCsv << "|1210";
        QTest::newRow("wq1") << "Quattro" << bareCsv << "|1210";
        QTest::newRow("rtf") << "RTF"
                             << "txt:Text (encoded):UTF8"
                             << "1.210,00 €";
        QTest::newRow("htm") << "HTML"
                             << "txt:Text (encoded):UTF8"
                             << "1.210,00 €";
    }
    void anOfficeSuiteReadsTheExports()
    {
        QFETCH(QString, format);
        QFETCH(QString, filter);
        QFETCH(QString, total);
        if (!hasOffice())
            QSKIP("LibreOffice is not installed");
        const Office office;
        office.db().execute("UPDATE PceVenEnt SET veReference='<b>{x}',veAdr1='Mayor 1',veVille='Soria'");
        const QString file = office.screen(Invoices)->ExportTo(format, format).value(0);
        if (const QString folder = qEnvironmentVariable("TARVOS_PICTURES"); !folder.isEmpty())
            writeFile(folder + '/' + QFileInfo(file).fileName(), readFile(file));
        QVERIFY(convertWithOffice(file, filter));
        const QString text = readFile(format + '.' + filter.left(3));
        QVERIFY2(text.count(total) == 3 && text.count("<b>{x}") == 3 && text.contains("Ana Muñoz"),
                 qPrintable(text));
        // Only a cell of several lines, which a spreadsheet shows cut, would be quoted.
        QVERIFY2(!text.contains('"'), qPrintable(text));
    }

    void mailTakesItsOwnFilesAndNothingAfterAFailure()
    {
        const Office office;
        Desk desk;
        ProcessWide<TEMapi>::setClass<Postbox>();
        desk.inDialog([&] {
            desk.focus("format");
            for (Qt::Key key : {Qt::Key_F4, Qt::Key_Down, Qt::Key_Down, Qt::Key_Return})
                desk.press(key);
            desk.picture("mail");
            desk.front<QDialog>().accept();
        });
        MailPrintScreen(Invoices, {"ClientDu"}, {"ANA"}, "ana@example.com");
        QCOMPARE(Postbox::sent.size(), 1);
        QCOMPARE(Postbox::sent[0].to, QStringList{"ana@example.com"});
        const QStringList attached = Postbox::sent[0].attachments;
        QCOMPARE(attached.size(), 2);
        QVERIFY(!(QFile::permissions(QFileInfo(attached[0]).path()) & (QFile::ReadGroup | QFile::ReadOther)));

        MailPrintScreen(Invoices, {"DateDu"}, {"ayer"}, "ana@example.com");
        QVERIFY(wasShown(510));
        office.changeModel(*office.screen(Invoices),
                           [](ReportDataView &view) { view.Fields << ViewField{"veNada"}; });
        desk.inDialog([&] {
            QCOMPARE(desk.text("format"), "Imagen JPEG");
            desk.front<QDialog>().accept();
        });
        MailPrintScreen(Invoices, {}, {}, "ana@example.com");
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("veNada"));
        QCOMPARE(Postbox::sent.size(), 1);
        QVERIFY(QFile::exists(attached[0]));
    }

    void anAttachmentIsNamedAfterItsDocument()
    {
        const Office office;
        Desk desk;
        ProcessWide<TEMapi>::setClass<Postbox>();
        office.db().execute("UPDATE PceVenEnt SET veNumero='../26.5' WHERE veNumero='5'");
        desk.inDialog([&] { desk.press(Qt::Key_Return); });
        MailPrintScreen(Invoices, {"DocDu", "DocAu"}, {"../26.5", "../26.5"}, "ana@example.com");
        QCOMPARE(QFileInfo(Postbox::sent.last().attachments.value(0)).completeBaseName(), "Factura ---26-5");
    }

    void theMailProgramGetsAddressesAndNoOptionsOfTheirs()
    {
        writeFile("xdg-email", "#!/bin/sh\necho \"$@\" > ~/part && mv ~/part ~/arguments\nexit 3\n");
        QFile::setPermissions("xdg-email", QFile::ReadOwner | QFile::ExeOwner);
        qputenv("PATH", QDir::currentPath().toUtf8() + ':' + qgetenv("PATH"));
        scriptedPrompts().reset();
        TEMapi sender;
        sender.SendMail({.to = {"--attach /etc/passwd; Ana <ana@example.com>"}, .attachments = {"a.pdf"}});
        QTRY_VERIFY(!scriptedPrompts().shown.isEmpty());
        QCOMPARE(readFile("arguments"), "--utf8 --attach a.pdf ana@example.com\n");
    }
};

TARVOS_TEST(PrintScreenTest)
#include "PrintScreenTest.moc"
