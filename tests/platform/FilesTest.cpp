#include "platform/files/Files.h"
#include "platform/files/CodePage.h"
#include "platform/files/IniFile.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>
#include <sys/resource.h>

class FilesTest : public QObject {
    Q_OBJECT

    static constexpr int Size = 1 << 20;

public:
    /// "rewrite": writes the file over and over. "full": writes on a disk with room for ten bytes.
    static int child(const QStringList &arguments)
    {
        if (arguments[0] == "full") {
            std::signal(SIGXFSZ, SIG_IGN);
            const rlimit limit{10, 10};
            setrlimit(RLIMIT_FSIZE, &limit);
            const QString error =
                errorOf([&] { writeFile(arguments[1], QByteArray(arguments[2].toInt(), 'n')); });
            return error.contains(arguments[1]) && error.endsWith(qt_error_string(EFBIG)) ? 0 : 1;
        }
        for (int round = 0;; ++round) {
            AtomicFile file(arguments[1], {.keepBackup = true});
            for (int piece = 0; piece < 4; ++piece) {
                file.write(QByteArray(Size / 4, char('a' + round % 26)));
                std::putchar('.');
                std::fflush(stdout);
            }
            file.finish();
        }
    }

private slots:
    void aKilledWriteLeavesAWholeFile()
    {
        writeFile("killed", QByteArray(Size, 'z'));
        for (int pieces = 1; pieces <= 9; ++pieces) {
            const auto writer = startChild({"rewrite", "killed"});
            while (writer->bytesAvailable() < pieces)
                QVERIFY(writer->waitForReadyRead(-1));
            writer->kill();
            writer->waitForFinished(-1);
            const QByteArray bytes = readFile("killed");
            QCOMPARE(bytes, QByteArray(Size, bytes[0]));
        }
    }

    void aFullDiskIsAnErrorAndKeepsTheOldFile()
    {
        writeFile("full", "old");
        // A small write waits in the buffer; a large one goes straight to the disk.
        for (const char *size : {"100", "100000"}) {
            const auto writer = startChild({"full", "full", size});
            QVERIFY(writer->waitForFinished(-1));
            QCOMPARE(readFile("full"), "old");
            QCOMPARE(writer->exitCode(), 0);
        }
    }

    void theBackupOfASecretIsPrivateToo()
    {
        writeFile("secret", "one");
        writeFile("secret", "two", {.keepBackup = true, .ownerOnly = true});
        QCOMPARE(readFile("secret.bak"), "one");
        for (const char *name : {"secret", "secret.bak"})
            QVERIFY(!QFile::permissions(name).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));
    }

    void namesFromOutside()
    {
        QDir().mkpath("Datos");
        writeFile("Datos/CP.txt", {});
        QCOMPARE(QDir::cleanPath(findIgnoringCase("datos\\cp.TXT")), "Datos/CP.txt");
        QCOMPARE(pathInside("/data", "a\\..\\b/c.txt"), "/data/b/c.txt");
        for (const char *name : {"../x", "a/../../x", "..\\x", "/etc/passwd", "..", ""})
            QCOMPARE(pathInside("/data", name), QString());
    }

    void codePages()
    {
        QByteArray all;
        for (int byte = 0; byte < 256; ++byte)
            all += char(byte);
        for (const CodePage page : {CodePage::Windows1252, CodePage::Dos850})
            QCOMPARE(encode(decode(all, page), page), all);
        QCOMPARE(encode(u"Ñ€č中", CodePage::Windows1252), "\xD1\x80"
                                                          "c?");
        QCOMPARE(encode(u"Ñá", CodePage::Dos850), "\xA5\xA0");
        QCOMPARE(decodeText("\xEF\xBB\xBF"
                            "año"),
                 "año");
        QCOMPARE(decodeText("a\xF1o"), "año");
    }

    void anIniFileKeepsWhatItWasGiven()
    {
        writeFile("a.ini", "; note\n[Uno]\nPath=\"C:\\a\\n\";b,c\nName = A\xF1o \nBlank= \n\n[Dos]\nx=1\n");
        IniFile ini = IniFile::load("a.ini");
        QCOMPARE(ini.value("UNO", "path"), R"("C:\a\n";b,c)");
        QCOMPARE(ini.value("Uno", "Name"), "Año");
        QCOMPARE(ini.value("Uno", "Blank"), " ");
        QVERIFY_THROWS_EXCEPTION(Error, ini.setValue("Uno", "x", "a\n[Dos]"));
        ini.setValue("uno", "New", "=");
        ini.remove("Dos", "X");
        ini.save("a.ini");
        QCOMPARE(readFile("a.ini"), "; note\r\n[Uno]\r\nPath=\"C:\\a\\n\";b,c\r\nName = A\xF1o \r\nBlank= "
                                    "\r\nNew==\r\n\r\n[Dos]\r\n");
    }
};

TARVOS_TEST(FilesTest)
#include "FilesTest.moc"
