#include "foundation/installation/Language.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/SystemProxy.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/options/ResellerTuning.h"
#include "foundation/options/ScreenSettings.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "tests/foundation/Installation.h"
#include "tests/support/Test.h"

namespace {

const QString Data = "user/Vel/Merxa/";
const QString File = Data + "Tarvos.ini";

QByteArray optionsText(const QByteArray &line)
{
    return "object TAppOptions\r\n  " + line + "\r\nend\r\n";
}

/// Ends the program, which saves what was changed, and starts it again.
TAppOptionsVy &restart()
{
    endProcessWideObjects();
    return GetAppOptionsVy();
}

} // namespace

class OptionsTest : public QObject {
    Q_OBJECT

private slots:
    void firstStartReadsAndWritesNothing()
    {
        const Installation installation;
        QCOMPARE(GetAppOptions().PathData(), installation.path(Data + "Data"));
        QCOMPARE(GetAppOptions().PathHelp(), installation.path("program/Help"));
        QVERIFY(!restart().Modified());
        QVERIFY(!installation.has(File));
        QCOMPARE(scriptedPrompts().shown, QStringList());

        installation.write("IsDebug.txt");
        QVERIFY(!GetAppOptions().IsDebug());
        QVERIFY(restart().IsDebug());
    }

    void fileHoldsWhatDiffersAndSurvivesARestart()
    {
        const Installation installation;
        TAppOptionsVy &options = GetAppOptionsVy();
        int notified = 0;
        options.OnChange = [&](TAppOptions &) { ++notified; };
        options.SetBackupDays(abdMonday | abdFriday);
        options.SetMRUList({"/año/a.egd", "b.egd"});
        options.SetShowSideBar(ssbLeft);
        options.SetShowMessageOnQteInfMini(false);
        options.WallPaper()->SetFit(false);
        TAppStyle *style = options.Styles()->Add("AppStyle2");
        style->SetDescription("Not stored");
        style->SetFontColor(QColor(Qt::red));
        style->SetBackColor(QColor(1, 2, 3));
        options.Styles()->Add("Plain")->SetFontName("ms sans serif");
        QCOMPARE(notified, 1);

        const QByteArray expected = QByteArray(R"(object TAppOptionsVy
  BackupDays = [abdMonday, abdFriday]
  LastBaseID = 0
  MRUList.Strings = (
    '/año/a.egd'
    'b.egd')
  RTFFontName = 'Arial'
  ShowSideBar = ssbLeft
  Styles = <
    item
      Name = 'AppStyle2'
      BackColor = 197121
      FontColor = clRed
    end
    item
      Name = 'Plain'
    end>
  WallPaper.Fit = False
  PeriodeGraphCA = 13
  ShowMessageOnQteInfMini = False
end
)")
                                        .replace("\n", "\r\n");
        TAppOptionsVy &again = restart();
        QCOMPARE(installation.read(File), expected);
        QCOMPARE(writeObjectText(again).toUtf8(), expected);
        QVERIFY(!again.Modified());
        QVERIFY(
            !QFile::permissions(installation.path(File)).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));

        again.Styles()->GetItem(0)->SetFontBold(true);
        QVERIFY(restart().Styles()->GetItem(0)->FontBold());
        QCOMPARE(installation.read(File + ".bak"), expected);
    }

    void passwordsAreScrambledAndKeptWhole()
    {
        const Installation installation;
        for (const QString password : {"secret", "SECRET", "a-long-pass-phrase!", ""}) {
            GetAppOptions().SetFTPProxyPassword(password);
            QCOMPARE(restart().FTPProxyPassword(), password);
            QVERIFY(password.isEmpty() || !installation.read(File).contains(password.toUtf8()));
            GetAppOptions().SetFTPProxyPassword(password);
            QVERIFY(!GetAppOptions().Modified());
        }
    }

    void chosenFoldersAreStoredUntilTheDefaultsReturn()
    {
        const Installation installation;
        GetAppOptions().SetPathUseDefault(false);
        GetAppOptions().SetPathTemplate("/srv\\models");
        QCOMPARE(restart().GetPathForm(), "/srv/models/Form");
        QCOMPARE(installation.read(File).count("  Path"), 7);
        GetAppOptions().SetPathUseDefault(true);
        QCOMPARE(restart().PathTemplate(), installation.path(Data + "Template"));
        QVERIFY(!installation.read(File).contains("Path"));
    }

    void damagedFileGivesWayToItsBackup()
    {
        const Installation installation;
        const QString name = installation.write(File, optionsText("Unknown = 1"));
        installation.write(File + ".bak", optionsText("LastUser = 'ANA'"));

        QCOMPARE(GetAppOptions().LastUser(), "ANA");
        QCOMPARE(scriptedPrompts().takeShown(), QStringList{LoadText(TextId{551}) + ": " + name});
        QCOMPARE(installation.read(Data + "Tarvos00.pbl"), optionsText("Unknown = 1"));
        QCOMPARE(restart().LastUser(), "ANA");
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());
        QCOMPARE(installation.read(File + ".bak"), optionsText("LastUser = 'ANA'"));

        installation.write(File, "");
        installation.write(File + ".bak", "object");
        QCOMPARE(restart().LastUser(), "");
        QCOMPARE(scriptedPrompts().takeShown().value(1), FormatText(TextId{1965}, name + ".bak"));
        QVERIFY(installation.has(Data + "Tarvos01.pbl"));
    }

    void backupAloneIsEnough()
    {
        const Installation installation;
        QVERIFY(errorOf([] { GetAppOptions().LoadFromFile(); }).contains("LoadFromFile"));
        installation.write(File + ".bak", optionsText("MRUMax = 9"));
        QCOMPARE(restart().MRUMax(), 9);
    }

    void numberedCopiesStartAgainAfterAHundred()
    {
        const Installation installation;
        const QString name = installation.write("a.ini.d/T.ini", "x");
        const auto copies = [&] { return QDir(folderOf(name)).entryList({"*.pbs"}); };
        for (int i = 0; i < 100; ++i)
            QVERIFY(GetAppOptions().SaveFaultyCopy(name, false));
        QCOMPARE(copies().value(99), "T99.pbs");
        GetAppOptions().SaveFaultyCopy(name, false);
        QCOMPARE(copies(), QStringList{"T00.pbs"});
    }

    void failedSaveIsAnErrorAndKeepsTheOldFile()
    {
        const Installation installation;
        installation.write(File, optionsText("MRUMax = 9"));
        installation.write(File + ".bak/in the way");
        GetAppOptions().SetMRUMax(2);
        QVERIFY(!GetAppOptions().SaveToFile());
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QCOMPARE(installation.read(File), optionsText("MRUMax = 9"));
        QVERIFY(installation.has(Data + "Tarvos00.pbs"));
    }

    void installerDecidesWhereThingsAre_data()
    {
        QTest::addColumn<QString>("folder");
        QTest::newRow("portable") << "program";
        QTest::newRow("for all users") << "system/Vel/Merxa";
    }

    void installerDecidesWhereThingsAre()
    {
        QFETCH(const QString, folder);
        const Installation installation;
        installation.write(folder + "/Tarvos.ini", optionsText("MRUMax = 9"));
        QCOMPARE(GetAppOptions().GetPathExport(), installation.path(folder + "/Export"));
        QCOMPARE(GetAppOptions().PathData(), installation.path(Data + "Data"));

        installation.write(folder + "/TarvosInst.ini");
        QCOMPARE(restart().PathData(), installation.path(folder + "/Data"));
        QCOMPARE(restart().PathData(), installation.path(folder + "/Data"));
        QVERIFY(!installation.has(folder + "/TarvosInst.ini"));

        GetAppOptions().SetPathUseDefault(true);
        QCOMPARE(GetAppOptions().SettingsPath(), installation.path(folder));
    }

    void macrosAreExpanded()
    {
        const Installation installation;
        const TAppOptions &options = GetAppOptions();
        QCOMPARE(options.PathWithOutJoker("$(APP)\\a\\$(App)"), installation.path("program/a/$(App)"));
        QCOMPARE(options.PathWithOutJoker("$(AppData)\\Backup", "/srv/"), "/srv/Backup");
        QCOMPARE(options.PathWithJoker(options.PathBackup()), "$(AppData)/Backup");

        GetAppVars().SitePassword = "a b&c";
        QCOMPARE(options.ExpandURL("p=%PWDSITE%&c=%Country%"), "p=a%20b%26c&c=ES");
        QVERIFY(
            options.ExpandURL(GetAppVars().LinkSupport).contains("?type=100001&shortname=Tarvos&version=1"));
    }

    void tuningBrandsTheProduct()
    {
        const Installation installation;
        const QString tool = installation.write("program/Tarvos.cus/tool");
        const QString picture = installation.write("program/Tarvos.cus/Fondo.png");
        installation.write(
            "program/Tarvos.cus/Custom.ini",
            "[Application]\nTitle=Gestión "
            "Sur\nIcon=missing.ico\n[Services]\nBackupHost=copias.sur.example:81\n"
            "WebShopHost=tiendas.sur.example:82\n"
            "[Menu1]\nCaption=Ayuda\nAction=2\nCommand=tool\nParam=-x\n[Menu3]\nCaption=Never\n"
            "[Wallpaper]\nImage=fondo.png\nFit=0\n");
        const TAppTuning &tuning = GetAppTuning();
        QCOMPARE(GetAppVars().ProductTitle, "Gestión Sur");
        QCOMPARE(GetAppVars().BackupHost, "copias.sur.example:81");
        QCOMPARE(GetAppVars().WebShopHost, "tiendas.sur.example:82");
        QCOMPARE(tuning.Icon, "");
        QCOMPARE(tuning.Menus.size(), 1);
        QCOMPARE(tuning.Menus[0].Command, tool);
        QCOMPARE(tuning.Menus[0].Param, "-x");
        QCOMPARE(GetAppOptions().WallPaper()->FileName(), picture);
        QVERIFY(!GetAppOptions().WallPaper()->Fit());

        QFile::remove(picture);
        restart();
        QVERIFY(GetAppTuning().WallPaper.Fit());
    }

    void theDesktopsProxiesAreRead()
    {
        const auto read = [](const QHash<QByteArray, QByteArray> &variables) {
            for (const QByteArray name : {"ftp_proxy", "http_proxy", "all_proxy"}) {
                qunsetenv(name.toUpper());
                qputenv(name, variables.value(name));
            }
            TObxProxySettingsObject system;
            system.ReadSystemSettings();
            return Format("%s:%d %s:%d", system.HttpHost, system.HttpPort, system.FtpHost, system.FtpPort);
        };
        QCOMPARE(read({{"http_proxy", "http://ana:clave@web:3128/"}, {"ftp_proxy", "ftp:2121"}}),
                 "web:3128 ftp:2121");
        QCOMPARE(read({{"all_proxy", "all:8080"}}), "all:8080 all:21");
        QCOMPARE(read({{"http_proxy", "web:port"}, {"all_proxy", "socks5://all:1080"}}), ":80 :21");
        QCOMPARE(read({}), ":80 :21");
    }

    void listSettingsAreKeptByScreen()
    {
        const Installation installation;
        TListProperties list;
        list.ID = 12;
        QVERIFY(!errorOf([&] { list.LoadFromFile(); }).isEmpty());
        list.SetCategoriesWidth(10);
        list.SetCategoriesWidth(500);
        QVERIFY(!list.Modified);
        list.SetCategoriesWidth(499);
        list.SetFilters({"b.emu", "A.emu", "B.emu"});
        QVERIFY(list.Modified);
        list.SaveToFile();
        QVERIFY(installation.has(Data + "Template/Form/12." + GetAppVars().DataFileExt));

        TListProperties other;
        other.Assign(list);
        other.SetDefaultOrder("not in the file");
        other.LoadFromFile();
        QCOMPARE(other.Filters(), QStringList({"A.emu", "b.emu"}));
        QCOMPARE(writeObjectText(other), writeObjectText(list));
        QVERIFY(!other.Modified);
    }

    void chosenLanguageHoldsFromTheNextStart()
    {
        const Installation installation;
        const char *caption = "La ressource %s est introuvable.";
        QCOMPARE(GetTranslationDictionary().GetCurrentLocale(), 1034);
        restart();
        QVERIFY(installation.read(Data + "Tarvos.int").contains("Locale=1034"));

        GetTranslationDictionary().SetSavedLocale(IIntrnlDictionary::NativeLanguage);
        QVERIFY(::tr(caption) != caption);
        restart();
        QCOMPARE(GetTranslationDictionary().GetLanguageIndex(), 0);
        QCOMPARE(::tr(caption), caption);

        installation.write("program/Tarvos.ini", optionsText("MRUMax = 9"));
        installation.write("program/Tarvos.int", "[General]\nLocale=2057\n");
        restart();
        QCOMPARE(GetTranslationDictionary().GetCurrentLocale(), 1034);
        QCOMPARE(GetTranslationDictionary().GetSavedLocale(), 2057);
    }
};

TARVOS_TEST(OptionsTest)
#include "OptionsTest.moc"
