#include "business/RecordTypes.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/grids/ListGrid.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/installation/Paths.h"
#include "printing/letters/MailingWizard.h"
#include "screens/MainCommands.h"
#include "tests/documents/Transformations.h"
#include "tests/platform/StatementProbe.h"
#include "tests/printing/PrintShop.h"
#include "tests/reports/Letters.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QDesktopServices>
#include <QPushButton>

namespace {

/// ANA has a turnover of 800, BEA of 500, CAR only a quote; PRO is a prospect with BEA's name.
struct MailingShop : TradeShop {
    MailingShop()
    {
        PrintShop::registerScreens();
        customer("ANA", {{"clNom", "Zapatos Ana"}, {"clCP", "08221"}, {"clAdr1", "Calle del Sol, 1"}});
        customer("BEA", {{"clNom", "Bea"}, {"clCP", "28005"}});
        customer("CAR", {{"clNom", "Álvarez"}});
        prospect("PRO", {{"clNom", "Bea"}});
        article("NAIL", {{"arSuiviStk", false}});
        article("BOOK", {{"arSuiviStk", false}});
        invoice("ANA", {{"NAIL", 1, "1000.00"_eur}});
        credit("ANA", {{"NAIL", 1, "200.00"_eur}});
        invoice("BEA", {{"BOOK", 1, "100.00"_eur}, {"BOOK", 1, "100.00"_eur}, {"NAIL", 1, "300.00"_eur}});
        quote("CAR", {{"BOOK", 1, "700.00"_eur}});
        scriptedPrompts().reset();
    }
};

QString codesIn(const TEADODataSet &rows)
{
    QStringList codes;
    for (int row = 0; row < rows.rowCount(); ++row)
        codes << rows.value(row, rows.requireField("ID")).toString();
    return codes.join(' ');
}

QString selected(const MailingCriteria &criteria)
{
    TMailMergeManagerClt manager;
    const QString error = errorOf([&] { manager.Run(criteria); });
    return error.isEmpty() ? codesIn(manager.DataSet()) : error.startsWith("Ningún") ? "nobody" : error;
}

MailingCriteria turnover(int from, int to, const MailingCriteria::Range &articles = {}, int year = 2010)
{
    return {.prospects = false,
            .articles = articles,
            .turnover = {{Currency(from), Currency(to), {{year, 1, 1}, {year, 3, 15}}}}};
}

void press(Desk &desk, WizardButton button, int times = 1)
{
    while (times-- > 0) {
        QTest::mouseClick(&desk.front<TfrmWizard>().wizard().button(button), Qt::LeftButton);
        desk.settle();
    }
}

QString told()
{
    return scriptedPrompts().takeShown().join('\n');
}

} // namespace

class MailingTest : public QObject {
    Q_OBJECT

public slots:
    void open(const QUrl &url) { opened_ = url.toLocalFile(); }

private slots:
    /// The desktop has an application for .odt only.
    void initTestCase()
    {
        qputenv("XDG_DATA_DIRS", QDir::currentPath().toUtf8());
        ForceFolders("applications");
        writeFile("applications/mimeinfo.cache",
                  "[MIME Cache]\napplication/vnd.oasis.opendocument.text=a.desktop;\n");
        QDesktopServices::setUrlHandler("file", this, "open");
    }

    void cleanupTestCase() { QDesktopServices::unsetUrlHandler("file"); }

    void selectsTheAddressees()
    {
        const MailingShop shop;
        QCOMPARE(selected({}), "CAR BEA PRO ANA");
        QCOMPARE(selected({.customers = false}), "PRO");
        QCOMPARE(selected({.codes = {"bea", "O'Neil"}}), "CAR BEA");
        QCOMPARE(selected({.postCodes = {"08000", "08999"}}), "ANA");
        QCOMPARE(selected({.families = {"A"}}), "nobody");
        QCOMPARE(selected({.articles = {"BOOK", "BOOK"}}), "CAR BEA");

        QCOMPARE(selected(turnover(600, 0)), "ANA");
        QCOMPARE(selected(turnover(0, 600)), "BEA");
        QCOMPARE(selected(turnover(500, 800)), "BEA ANA");
        QCOMPARE(selected(turnover(0, 0, {}, 2009)), "nobody");
        QCOMPARE(selected(turnover(501, 0, {"BOOK", "BOOK"})), "nobody");
        QCOMPARE(selected(turnover(500, 0, {"BOOK", "BOOK"})), "BEA");
    }

    void aCorrectedSaleCountsAsCorrected()
    {
        const MailingShop shop;
        const Doc corrective =
            turn(shop.invoice("CAR", {{"NAIL", 1, "100.00"_eur}}), DocType::SalesCorrective);
        const auto document = shop.reopen(corrective);
        shop.addLine(*document, {"NAIL", -1, "10.00"_eur});
        shop.post(*document);
        QCOMPARE(selected(turnover(90, 90)), "CAR");
    }

    void theWizardSelectsAndOpensTheLetters()
    {
        const MailingShop shop;
        Desk desk;
        desk.inDialog([&] {
            const auto previewed = [&] { return codesIn(*desk.control<TEdxDBGrid>("grdPreview").DataSet()); };
            desk.picture("mailing-1");
            press(desk, WizardButton::Next);
            desk.picture("mailing-2");
            desk.click("chkClient");
            desk.click("chkProspect");
            press(desk, WizardButton::Next);
            VERIFY_HOLDS(told(), "Marque");
            desk.click("chkClient");
            press(desk, WizardButton::Next);

            QVERIFY(!desk.control("curMontantDe").isEnabled());
            desk.click("rbtCA");
            desk.fill({{"curMontantDe", "600"}, {"dteDeb", "01/01/2011"}});
            QCOMPARE(desk.text("dteFin"), "01/01/2011");
            desk.fill({{"dteDeb", "01/01/2010"}});
            desk.picture("mailing-3");
            {
                StatementProbe probe(GetAppDatabase().GetConnection());
                probe.failOn("PceVenEnt");
                press(desk, WizardButton::Next);
                VERIFY_HOLDS(told(), "failure forced");
            }
            press(desk, WizardButton::Next);
            QCOMPARE(previewed(), "ANA");

            press(desk, WizardButton::Back, 2);
            desk.click("chkProspect");
            press(desk, WizardButton::Next);
            QVERIFY(!desk.control("rbtCA").isEnabled() && !desk.control("dteFin").isEnabled());
            press(desk, WizardButton::Next);
            QCOMPARE(previewed(), "CAR BEA PRO ANA");
            desk.picture("mailing-4");
            press(desk, WizardButton::Next);
            desk.picture("mailing-5");

            scriptedPrompts().typed = {sampleLetter("odt")};
            press(desk, WizardButton::Finish);
            VERIFY_HOLDS(desk.text("lblTerminer"), "están listas");
            desk.picture("mailing-6");
            press(desk, WizardButton::Finish);
        });
        mainCommands().customerMailing();
        QCOMPARE(told(), "");
        QVERIFY(QFile::exists(opened_));
        VERIFY_HOLDS(QString(partOf(opened_, "content.xml")), "Calle del Sol, 1");
        QVERIFY(!(QFile::permissions(folderOf(opened_)) & (QFile::ReadGroup | QFile::ReadOther)));
    }

    void theWizardTriesAgainAndAsksWhereToKeepTheLetters()
    {
        const MailingShop shop;
        const QString letter = QDir::current().absoluteFilePath("Carta.docx");
        writeFile(letter, readFile(sampleLetter("docx")));
        Desk desk;
        desk.inDialog([&] {
            const auto finishWith = [&](const QStringList &files) {
                scriptedPrompts().typed = files;
                press(desk, WizardButton::Finish);
                return desk.text("lblTerminer").contains("están listas") ? "done" : told();
            };
            press(desk, WizardButton::Next, 4);
            QCOMPARE(finishWith({}), "");
            VERIFY_HOLDS(finishWith({letter + 'x'}), "cartas.\nDocument file not found");
            VERIFY_HOLDS(finishWith({sourcePath("README.md")}), "dañada");
            scriptedPrompts().cancelProgress = true;
            QCOMPARE(finishWith({letter, "kept.docx"}), "");
            scriptedPrompts().cancelProgress = false;
            QCOMPARE(finishWith({letter}), "");
            VERIFY_HOLDS(finishWith({letter, letter}), "carta original");
            QVERIFY(!QFile::exists("kept.docx"));
            QCOMPARE(finishWith({letter, "kept.docx"}), "done");
            press(desk, WizardButton::Finish);
        });
        ShowMailingWizard();
        VERIFY_HOLDS(QString(partOf("kept.docx", "word/document.xml")), "Álvarez");
        QCOMPARE(readFile(letter), readFile(sampleLetter("docx")));
    }

private:
    QString opened_;
};

TARVOS_TEST(MailingTest)
#include "MailingTest.moc"
