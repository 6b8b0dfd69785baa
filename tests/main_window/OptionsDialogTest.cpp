#include "screens/options/OptionsDialog.h"
#include "business/company/ProductParameters.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/TextEdits.h"
#include "documents/articles/VatChange.h"
#include "foundation/options/ProductOptions.h"
#include "main_window/Program.h"
#include "platform/files/Files.h"
#include "tests/documents/StockShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QLabel>

namespace {

constexpr int AddressPage = 100, IdentifiersPage = 101, LabelsPage = 103, VatPage = 106, ArticlesPage = 118,
              SalesNumbersPage = 124;

struct Office {
    StockShop shop;
    Desk desk;

    TModalResult inOptions(int page, const std::function<void()> &steps)
    {
        desk.inDialog(steps);
        return ShowOptionsDialog(page);
    }
    /// From the first VAT page.
    void typeUsualRate(const QString &rate)
    {
        for (int code = 0; code < 3; ++code)
            desk.press(Qt::Key_Down);
        desk.fill({{"tvTaux3", rate}});
    }
    QString stored(const QString &name) const
    {
        return shop.select("SELECT soValue FROM Societe WHERE soField='" + name + "'");
    }
    QString prices() const { return shop.select("SELECT arPV, arPVTTC FROM Article ORDER BY arID"); }
    QString locks() const { return shop.select("SELECT COUNT(*) FROM AppLock"); }
};

/// The heading of each page that `key` leads through.
QStringList walk(Desk &desk, Qt::Key key)
{
    QStringList pages;
    while (pages.isEmpty() || pages.last() != desk.text("lblPage")) {
        pages << desk.text("lblPage");
        if (key == Qt::Key_Down)
            desk.picture(QString("options-%1").arg(pages.size(), 2, 10, QChar('0')));
        desk.press(key);
    }
    return pages;
}

} // namespace

class OptionsDialogTest : public QObject {
    Q_OBJECT

private slots:
    void init()
    {
        registerProgram();
        scriptedPrompts().reset();
    }

    void withoutACompanyOnlyTheInstallationHasPages()
    {
        Desk desk;
        desk.inDialog(
            [&] { QCOMPARE(walk(desk, Qt::Key_Down).join('|'), "General|Carpetas|Cuadro de mando|Idioma"); });
        ShowOptionsDialog();
    }

    void lookingAtEveryPageChangesNothing()
    {
        Office office;
        const QStringList before = contentOf(office.shop.db(), {});
        const TModalResult result = office.inOptions(OptionsPage::None, [&] {
            QCOMPARE(walk(office.desk, Qt::Key_Down).size(), 39);
            QCOMPARE(walk(office.desk, Qt::Key_Up).last(), "General");
            QCOMPARE(ShowOptionsDialog(OptionsPage::BackupDays), mrNone);
            QCOMPARE(office.desk.text("lblPage"), "Copias de seguridad › Días de aviso");
            office.desk.press(Qt::Key_Escape);
        });
        QCOMPARE(result, mrOk);
        QCOMPARE(scriptedPrompts().shown, QStringList());
        QCOMPARE(contentOf(office.shop.db(), {}), before);
    }

    void optionsAndParametersAreSavedTogether()
    {
        Office office;
        Desk &desk = office.desk;
        const QString longPassword = "more than ten letters";
        GetAppOptions().SetHTTPProxyPassword(longPassword);
        GetAppOptions().SetFTPProxyPort(2121);
        office.inOptions(OptionsPage::General, [&] {
            desk.press(Qt::Key_Tab);
            desk.press(Qt::Key_Space);
            ShowOptionsDialog(OptionsPage::FtpProxy);
            QVERIFY(!desk.control("FTPProxyPort").isEnabled());
            desk.click("FTPUseProxy");
            desk.fill({{"FTPProxyPort", "abc"}});
            ShowOptionsDialog(OptionsPage::BackupDays);
            desk.click("chkSaveLundi");
            ShowOptionsDialog(SalesNumbersPage);
            desk.fill({{"acPiece_11", "F2010001"}});
            desk.click("btnApply");
            QCOMPARE(office.stored("acPiece_11"), "F2010001");
            QCOMPARE(desk.text("FTPProxyPort"), "21");

            ShowOptionsDialog(ArticlesPage);
            desk.fill({{"soMarque", "95"}});
            ShowOptionsDialog(LabelsPage);
            desk.fill({{"soLibTransBanque", "x"}});
            desk.click("btnReinitMacros");
            QCOMPARE(desk.text("soLibTransBanque"), "{6} {7}");
            QCOMPARE(desk.control<TEEdit>("soSitePassword").echoMode(), QLineEdit::Password);
            desk.click("btnOk");
        });
        QCOMPARE(scriptedPrompts().shown, QStringList());
        QCOMPARE(GetAppParams().number("soMarque"), 90.9008);
        QCOMPARE(office.locks(), "0");

        const auto saved = create<TAppOptionsVy>();
        saved->SaveOnDestroy = false;
        saved->LoadFromFile();
        QVERIFY(!saved->OpenLastFile() && saved->FTPUseProxy() && !saved->BackupDays().testFlag(abdMonday));
        QVERIFY(saved->BackupDays().testFlag(abdSunday) && saved->PathUseDefault());
        QCOMPARE(saved->ShowSideBar(), ssbRight);
        QCOMPARE(saved->FTPProxyPort(), 21);
        QCOMPARE(saved->HTTPProxyPassword(), longPassword);
    }

    void aSaveThatStopsKeepsTheDialogOpen()
    {
        Office office;
        const TModalResult result = office.inOptions(IdentifiersPage, [&] {
            office.desk.fill({{"soNII", "FR123"}});
            office.desk.press(Qt::Key_Escape); // both boxes propose Yes: to save, to correct the number
            QCOMPARE(scriptedPrompts().takeShown().size(), 2);
            QCOMPARE(office.desk.front<QWidget>().windowTitle(), "Opciones *");
            scriptedPrompts().answers = {Answer::No};
            office.desk.press(Qt::Key_Escape);
        });
        QCOMPARE(result, mrCancel);
        QCOMPARE(GetAppParams().text("soNII"), "");
        QCOMPARE(office.locks(), "0");
    }

    void anUnknownCountryIsQuestioned()
    {
        Office office;
        office.inOptions(AddressPage, [&] {
            office.desk.fill({{"sopaID", "ZZ"}});
            scriptedPrompts().answers = {Answer::No}; // it is to stay
            office.desk.click("btnOk");
        });
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("ZZ"));
    }

    void withAColleagueOnlyLocalOptionsChange()
    {
        Office office;
        const auto colleague = office.shop.colleague();
        office.inOptions(AddressPage, [&] {
            QVERIFY(!office.desk.control("soNom").isEnabled());
            ShowOptionsDialog(OptionsPage::BackupDays);
            office.desk.click("chkSaveMardi");
            QVERIFY(office.desk.control<TECheckBox>("chkSaveMardi").Checked());
            ShowOptionsDialog(OptionsPage::OnlineBackup);
            office.desk.fill({{"SaveEmail", "ana@sol.example"},
                              {"SaveAccountNumber", "7x7"},
                              {"SaveAccountKey2", "a-long-account-key"}});
            office.desk.picture("options-online-backup");
            office.desk.click("btnOk");
        });
        QCOMPARE(scriptedPrompts().shown.size(), 2);
        QVERIFY(scriptedPrompts().shown[0].contains("Usuario BEA (BEA)"));
        QCOMPARE(GetAppOptions().SaveEmail(), "ana@sol.example");
        QCOMPARE(GetAppOptions().SaveAccountNumber(), 77);
        QCOMPARE(GetAppOptions().SaveAccountKey2(), "a-long-account-key");
        QVERIFY(!readFile(GetAppOptions().OptionsFile()).contains("account-key"));
        QVERIFY(!GetAppParams().field("soNom").GetReadOnly());
    }

    void pricesFollowANewRate_data()
    {
        QTest::addColumn<QString>("fixed");
        QTest::addColumn<QString>("prices");
        QTest::newRow("price without VAT stays") << "H"
                                                 << "100,104|100,121";
        QTest::newRow("price with VAT stays") << "T"
                                              << "100,104|97.52,118";
    }
    void pricesFollowANewRate()
    {
        QFETCH(QString, fixed);
        Office office;
        office.shop.article("BREAD", {{"artvID", 1}, {"arPV", 100}});
        office.shop.article("NAIL", {{"arPV", 100}});
        // Neither a lost picture nor a shared bar code stands in the way.
        office.shop.db().execute("UPDATE Article SET arImage='lost.png', arCodeBarre='84'");
        office.shop.setParameter("soEltMAJTVA", fixed);
        office.desk.open(Screen::listOf(RecordType::Article));
        office.inOptions(VatPage, [&] {
            QVERIFY(!office.desk.control("tvTaux0").isEnabled());
            office.typeUsualRate("21");
            office.desk.focus("TreeList");
            office.desk.press(Qt::Key_Down);
            office.desk.click("chkDefaultTx4");
            office.desk.click("chkDefaultTx4");
            office.desk.click("btnOk");
        });
        QTEST(office.prices(), "prices");
        QCOMPARE(office.stored("tvTaux3") + ' ' + office.stored("soTVAIdDef"), "21 4");
        QCOMPARE(office.desk.captions(), QStringList());
        QCOMPARE(office.locks(), "0");
    }

    void aWindowThatStaysOrALockedArticleKeepsTheOldRate()
    {
        Office office;
        office.shop.article("NAIL", {{"arPV", 100}});
        office.desk.open(RecordType::Unit, {.append = true});
        office.desk.fill({{"unID", "KG"}});
        // Of a program that nobody can tell to have ended.
        office.shop.db().execute("INSERT INTO AppLock (lkID, lkUtilisat) VALUES ('Article¤NAIL¤', 'BEA')");

        office.inOptions(VatPage, [&] {
            QCOMPARE(scriptedPrompts().shown, QStringList());
            office.typeUsualRate("21");
            for (const Answer saveTheUnit : {Answer::Cancel, Answer::No}) {
                scriptedPrompts().answers = {saveTheUnit};
                office.desk.click("btnOk");
                QCOMPARE(office.stored("tvTaux3") == "21", false);
                QCOMPARE(office.prices(), "100,118");
            }
            QVERIFY(scriptedPrompts().shown.last().contains("NAIL"));
            QVERIFY(office.shop.db().removeLockRows("BEA"));
            office.desk.click("btnOk");
        });
        QCOMPARE(office.prices(), "100,121");
    }

    void ratesAndPricesChangeTogetherOrNotAtAll()
    {
        Office office;
        office.shop.article("NAIL", {{"arPV", 100}});
        office.shop.article("SAW", {{"arPV", 10}});
        TAppParamsVy &params = GetAppParamsVy();
        params.field("tvTaux3").SetAsFloat(21);
        const auto change = [&] {
            return UpdateArticlePricesAfterVATChange(office.shop.db(), {}, [&] { return params.Post(); });
        };
        QCOMPARE(failEachStatement(office.shop.db(), change), "");
        QCOMPARE(office.stored("tvTaux3") + ' ' + office.prices(), "21 100,121|10,12.1");
    }
};

TARVOS_TEST(OptionsDialogTest)
#include "OptionsDialogTest.moc"
