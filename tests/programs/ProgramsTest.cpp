// Makes the package, unpacks it and uses its two programs as somebody would who has just installed it.

#include "platform/files/Files.h"
#include "tests/support/Test.h"

#include <QDirIterator>
#include <QProcess>
#include <QTemporaryDir>

namespace {

/// Every file below the folder, with its size and time.
QStringList inventory(const QString &folder)
{
    QStringList files;
    for (QDirIterator entry(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         entry.hasNext();) {
        const QFileInfo file(entry.next());
        files << file.filePath() + ' ' + QString::number(file.size()) +
                     file.lastModified().toString(Qt::ISODateWithMs);
    }
    files.sort();
    return files;
}

} // namespace

class ProgramsTest : public QObject {
    Q_OBJECT

    const QString build_ = QDir::cleanPath(QCoreApplication::applicationDirPath() + "/..");
    const QTemporaryDir package_;
    QStringList shipped_;
    const QString data_ = QDir::homePath() + "/.local/share/Vel";
    const QString leave_ =
        "close ChartWidget;click Cancelar"; ///< the home page's window, then the offered backup

    static void run(const QString &program, const QStringList &arguments, const QString &steps = {})
    {
        QProcess process;
        auto environment = QProcessEnvironment::systemEnvironment();
        if (!steps.isEmpty())
            environment.insert("QT_QPA_GENERIC_PLUGINS", "hand:" + steps);
        process.setProcessEnvironment(environment);
        process.start(program, arguments);
        QVERIFY(process.waitForFinished(-1));
        // Without a display, Qt itself says this of each window.
        const QByteArray errors =
            process.readAllStandardError().replace("This plugin does not support propagateSizeHints()\n", "");
        QVERIFY2(process.exitStatus() == QProcess::NormalExit, "it crashed: " + errors);
        QVERIFY2(process.exitCode() == 0, errors);
        if (!steps.isEmpty())
            QCOMPARE(errors, "");
    }

private slots:
    void initTestCase()
    {
        qputenv("QT_PLUGIN_PATH", QFile::encodeName(build_ + "/plugins"));
        run("cpack", {"--config", build_ + "/CPackConfig.cmake", "-B", package_.path()});
        const QStringList made = QDir(package_.path()).entryList({"*.deb"});
        QCOMPARE(made.size(), 1);
        run("dpkg-deb", {"--extract", package_.filePath(made.first()), package_.path()});
        shipped_ = inventory(package_.path());
    }

    /// Nothing is written beside the programs.
    void cleanup() { QCOMPARE(inventory(package_.path()), shipped_); }

    void aNewUserTriesTheDemo()
    {
        run(package_.filePath("usr/bin/tarvos"), {}, "click Abrir la empresa de demostración;" + leave_);
    }

    void aCompanyOfTheOlderProductMovesIn()
    {
        const QString demo = package_.filePath("usr/lib/tarvos/Demo/DovozirevUdadovodariz0100");
        QVERIFY(QDir().mkpath(data_ + "/Ostrel/Data"));
        writeFile(data_ + "/Ostrel/Ostrel.ini", "object TAppOptions\r\n  PathUseDefault = True\r\nend\r\n");
        writeFile(data_ + "/Ostrel/Data/Sol.ant",
                  readFile(demo + ".egd").replace("DovozirevUdadovodariz0100", "Sol"));
        writeFile(data_ + "/Ostrel/Data/Sol.mdb", readFile(demo + ".mdb"));

        run(package_.filePath("usr/bin/tarvos-migration"), {},
            "click Siguiente >;click Finalizar;click Terminado");
        run(package_.filePath("usr/bin/tarvos"), {data_ + "/Merxa/Data/Sol.egd"}, "click Cerrar;" + leave_);
    }
};

TARVOS_TEST(ProgramsTest)
#include "ProgramsTest.moc"
