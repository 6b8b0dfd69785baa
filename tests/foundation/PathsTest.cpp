#include "foundation/installation/Paths.h"
#include "foundation/installation/DesktopServices.h"
#include "platform/files/Files.h"
#include "tests/foundation/Installation.h"
#include "tests/support/Test.h"

#include <QDesktopServices>
#include <QSettings>

/// Stands for the desktop and keeps what it was asked to open.
class Desktop : public QObject {
    Q_OBJECT

public:
    Desktop()
    {
        for (const char *scheme : Schemes)
            QDesktopServices::setUrlHandler(scheme, this, "open");
    }
    ~Desktop() override
    {
        for (const char *scheme : Schemes)
            QDesktopServices::unsetUrlHandler(scheme);
    }

    QStringList opened;

public slots:
    void open(const QUrl &url) { opened << url.toString(); }

private:
    static constexpr const char *Schemes[] = {"https", "mailto", "file", "smb"};
};

class PathsTest : public QObject {
    Q_OBJECT

private slots:
    void joinsPaths_data()
    {
        QTest::addColumn<QString>("folder");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("path");
        QTest::newRow("plain") << "/a"
                               << "b"
                               << "/a/b";
        QTest::newRow("both separators") << "C:\\a\\"
                                         << "\\b"
                                         << "C:/a/b";
        QTest::newRow("no folder") << ""
                                   << "\\b"
                                   << "b";
        QTest::newRow("no name") << "/a"
                                 << ""
                                 << "/a/";
        QTest::newRow("nothing resolved") << "/a//"
                                          << "..\\b"
                                          << "/a//../b";
    }

    void joinsPaths()
    {
        QFETCH(const QString, folder);
        QFETCH(const QString, name);
        QTEST(JoinPath(folder, name), "path");
    }

    void makesFoldersAndFindsFreeNames()
    {
        const Installation installation;
        QVERIFY(ForceFolders("x.d\\y\\report1.txt\\"));
        QVERIFY(!ForceFolders("") && !ForceFolders("\\\\server") && !ForceFolders("C:\\x"));
        const QString report = installation.write("x.d/y/report.txt", "new");
        QVERIFY(!ForceFolders(report));
        QCOMPARE(UniqueFileName(report), installation.path("x.d/y/report2.txt"));
        QCOMPARE(UniqueFileName("x.d/y"), "x.d/y1");

        installation.write("x.d/y/report.bak", "old");
        QVERIFY(CopyToBak(report) && !CopyToBak("none.txt"));
        QCOMPARE(installation.read("x.d/y/report.bak"), "new");
        QVERIFY(IsOnFixedDrive(report) && !IsOnFixedDrive("\\\\server\\share\\a.mdb"));
    }

    void checksAndOpensFolders()
    {
        const Installation installation;
        ForceFolders("empty");
        QVERIFY(CheckFolderAccess("empty", true) && QDir("empty").isEmpty());
        QVERIFY(GrantUsersAccess("empty") && QFile::permissions("empty").testFlag(QFile::WriteGroup));
        QVERIFY(!CheckFolderAccess("none", false) && !GrantUsersAccess("none"));
        QCOMPARE(scriptedPrompts().takeShown().size(), 2);
    }

    void asksUntilTheNameWillDo()
    {
        const Installation installation;
        const QString taken = installation.write("sets/taken.emu");
        scriptedPrompts().typed = {"", "*?", "taken", "../a:b.EMU", "taken"};
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QCOMPARE(AskNewFileName("Name", taken).value_or(""), installation.path("sets/..ab.EMU"));
        QCOMPARE(AskNewFileName("Name", taken).value_or(""), taken);
        QVERIFY(!AskNewFileName("Name", taken));
        QCOMPARE(toNameFilters("Textos (*.txt)|*.txt;*.csv|Todos|*.*"), "Textos (*.txt *.csv);;Todos (*)");
    }

    void desktopGetsOnlyLinksAndFiles()
    {
        const Installation installation;
        Desktop desktop;
        const QString letter = installation.write("letter.txt", "Dear customer");
        QFile::setPermissions(letter, QFile::ReadOwner | QFile::ExeOwner);
        for (const QString &target : QStringList{"HTTPS://a.example/x", "mailto:a@a.example", letter})
            QVERIFY(ShellOpenFile(target));
        for (const QString &target : QStringList{"", "smb://a/b", "file://" + letter, "none.txt"})
            QVERIFY(!ShellOpenFile(target));
        QCOMPARE(desktop.opened,
                 QStringList({"https://a.example/x", "mailto:a@a.example", "file://" + letter}));
    }

    void programsAreFoundByName()
    {
        const Installation installation;
        QVERIFY(ShellOpenFile("Touch.exe", '"' + installation.path("a b; c") + '"'));
        QTRY_VERIFY(installation.has("a b; c"));
    }

    void shortcutOpensTheCompany()
    {
        const Installation installation;
        const QString desktop = GetSpecialFolder(SpecialFolder::Desktop);
        ForceFolders(desktop);
        QVERIFY(!CreateShortcut("none.egd", {}, true, false));
        const QString company = installation.write("100% $ur.egd");
        QVERIFY(CreateShortcut(company, {}, true, false));
        const QString icon = desktop + "/100% $ur.desktop";
        QVERIFY(readFile(icon).endsWith("/100%% \\\\$ur.egd\"\n"));
        redirectDesktopShortcuts(company, installation.path("the \"new\" one/100% $ur.egd"));
        QVERIFY(readFile(icon).endsWith("/the \\\\\"new\\\\\" one/100%% \\\\$ur.egd\"\n"));
        QVERIFY(QFileInfo(icon).isExecutable());
        QVERIFY(DeleteDesktopShortcut("/moved/100% $ur.egd") && !QFile::exists(icon));
    }

    void releasesSortAsTexts()
    {
        const Installation installation;
        QSettings::setPath(QSettings::NativeFormat, QSettings::SystemScope, installation.path("etc"));
        installation.write("etc/Vel/Applications.conf", "[Pay]\n9.0\\path=/opt/9\n10.0\\path=/opt/10\n");
        QCOMPARE(GetLatestApplicationPath("Pay"), "/opt/9");
        QCOMPARE(GetLatestApplicationPath("None"), "");
    }
};

TARVOS_TEST(PathsTest)
#include "PathsTest.moc"
