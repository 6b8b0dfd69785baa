#include "foundation/options/Options.h"
#include "maintenance/backup/OnlineClient.h"
#include "maintenance/backup/Restore.h"
#include "maintenance/backup/RunLog.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "tests/maintenance/BackupService.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/support/Test.h"

#include <QRegularExpression>

using namespace std::chrono_literals;

namespace {

const QRegularExpression AnySecret("s3cret|key-one|key-two", QRegularExpression::CaseInsensitiveOption);

QString envelope(const QString &body)
{
    return "<s:Envelope><s:Body>" + body + "</s:Body></s:Envelope>";
}

QString sendTo(const QString &address, const QString &password, const QString &folder = "/in")
{
    return envelope(QString("<ServerDir>%1</ServerDir><ServerAddress>%2</ServerAddress><ServerUserId>%3"
                            "</ServerUserId><ServerPassword>%4</ServerPassword>")
                        .arg(folder, address, FtpServer::User, password));
}

/// A run that goes straight to the service, and keeps all that it says.
struct DirectRun : TObxBackupObject {
    explicit DirectRun(const BackupService &service)
    {
        Init = {.AccountNumber = 77,
                .AccountPassword = "cuenta-s3cret",
                .AccountKey1 = "key-one",
                .AccountKey2 = "key-two",
                .BackupPassword = "partner-s3cret"};
        FTPPort = service.ftp.port();
        OnStatus = OnLog = [this](const QString &text) { said << text; };
        writeFile("copia.zip", MaintenanceShop::noise(100'000).repeated(120));
    }
    bool Run() { return TObxBackupObject::Run("copia.zip"); }

    QStringList said;
};

} // namespace

class OnlineBackupTest : public QObject {
    Q_OBJECT

private slots:
    void anArchiveIsDescribed()
    {
        writeFile("a.zip", "123456789");
        TObxBackupInit init;
        init.SetFileName("a.zip", wallTime({2026, 12, 26}, {14, 5, 9, 123}));
        QCOMPARE(init.RemoteFileName, "VelSvg-202612260509123.zip");
        QCOMPARE(init.FileCRC, "3421780262");
        QCOMPARE(FileCRC32("missing"), 0u);

        const UploadProgress progress{10 << 20, 1 << 20, 4s};
        QCOMPARE(progress.kilobytesPerSecond(), 256);
        QCOMPARE(progress.timeLeft(), "0:00:36");
        QCOMPARE((UploadProgress{10LL << 30, 5LL << 30, 32h}.timeLeft()), "32:00:00");
    }

    void whatTheServerReceivedRestores()
    {
        MaintenanceShop shop;
        const BackupService service;
        const ProxyServer proxy;
        TAppOptions &options = GetAppOptions();
        options.SetHTTPUseProxy(true);
        options.SetHTTPProxyAddress("127.0.0.1");
        options.SetHTTPProxyPort(proxy.port());
        const QStringList before = shop.content();
        const BackupPlan plan{.companyFile = shop.fileName(),
                              .online = OnlineTarget{"Peña <& %1>", "Cierre", "partner-s3cret"}};
        RunLog refused;
        QVERIFY(!runBackup(plan, refused));
        QCOMPARE(refused.lines().filter("Error 407").size(), 1);

        options.SetHTTPUseProxy(false);
        RunLog log;
        QVERIFY2(runBackup(plan, log), qPrintable(log.lines().join('\n')));
        QCOMPARE(service.registered("BackupTitle"), "Peña <& %1>");
        QCOMPARE(service.registered("BackupPassword"), "partner-s3cret");
        QCOMPARE(service.registered("VelLangID") + service.registered("VelCountry"), "1034ES");
        QCOMPARE(service.registered("BackupType"), "0");
        const QString saved = readFile(options.PathBackup() + "/Backup.Log");
        QVERIFY(saved.contains("Registro de la copia") && !saved.contains(AnySecret));
        const QString temporary = log.lines().filter("VelTempZip.zip").first().section(": ", 1);
        QVERIFY(!QFileInfo(temporary).dir().exists());
        QCOMPARE(options.LastZipNameSaved(), "");

        QVERIFY(runRestore({.archiveFile = service.registeredFile(),
                            .parts = BackupPart::Data,
                            .dataFolder = shop.path("otra")},
                           log));
        shop.db().Open(shop.path("otra/Empresa.egd"));
        QCOMPARE(shop.content(), before);
    }

    void aFailedTransferLeavesTheArchiveOnDisk()
    {
        MaintenanceShop shop;
        const BackupService service;
        GetAppOptions().SetSaveAccountPassword("wrong-s3cret");
        BackupPlan plan = shop.plan();
        plan.online.emplace();
        RunLog log;
        QVERIFY(!runBackup(plan, log));
        QVERIFY(log.lines().contains("Envío detenido: Conexión con el servicio de copias (paso 1)"));
        QVERIFY(log.lines().contains("Error 10: Unknown account ***********"));
        QVERIFY(QFile::exists(shop.archive()));

        GetAppOptions().SetSaveAccountPassword("cuenta-s3cret");
        QVERIFY(runBackup(plan, log));
        QVERIFY(readFile(service.registeredFile()) == readFile(shop.archive()));
    }

    void bothStepsGoThroughAProxyWithAPassword()
    {
        const MaintenanceShop shop;
        const BackupService service;
        const ProxyServer proxy;
        DirectRun run(service);
        run.HTTPProxyHost = run.FTPProxyHost = "127.0.0.1";
        run.HTTPProxyPort = run.FTPProxyPort = proxy.port();
        run.FTPProxyType = int(FtpProxyType::HttpTunnel);
        run.ProxyUserName = ProxyServer::User;
        run.ProxyPassword = ProxyServer::Password;
        QVERIFY2(run.Run(), qPrintable(run.ErrorText));
        QVERIFY(proxy.hasReached(service.soap) && proxy.hasReached(service.ftp));
        QCOMPARE(run.Init.AvailStorageSize, 1LL << 40);
        QVERIFY(!run.said.join(' ').contains(AnySecret));
    }

    void aFailureNamesItsStep_data()
    {
        constexpr int Any = -1;
        QTest::addColumn<QString>("operation");
        QTest::addColumn<QString>("fault");
        QTest::addColumn<int>("step");
        QTest::addColumn<int>("code");
        QTest::addColumn<QString>("text");
        const QString init = "BackupInit", last = "BackupRegister",
                      unreadable = "No se puede leer la respuesta";
        const QString broken = "No se puede continuar la transferencia", unreached = "No se puede acceder";
        const QString fault = envelope("<s:Fault><faultstring>Bad key-one</faultstring></s:Fault>");

        QTest::newRow("refused") << "down"
                                 << "" << 1 << ECONNREFUSED << unreached;
        QTest::newRow("500") << init << "500" << 1 << 500 << "Internal Server Error";
        QTest::newRow("cut") << init << "cut" << 1 << ECONNRESET << unreadable;
        QTest::newRow("endless") << init << "endless" << 1 << EMSGSIZE << unreadable;
        QTest::newRow("silent") << init << "silent" << 1 << ETIMEDOUT << "a tiempo";
        QTest::newRow("no folder") << init << envelope("") << 1 << 0 << unreadable;
        QTest::newRow("no number") << init << envelope("<ErrorCode>s3cret</ErrorCode>") << 1 << 0
                                   << unreadable;
        QTest::newRow("wrong password") << init << sendTo("127.0.0.1", "other-s3cret") << 2 << 530 << "530";
        QTest::newRow("more than a host")
            << init << sendTo("a@127.0.0.1", FtpServer::Password) << 2 << EINVAL << "dirección";
        QTest::newRow("line break") << init << sendTo("127.0.0.1", FtpServer::Password, "in&#13;&#10;NOOP")
                                    << 2 << EINVAL << "salto";
        QTest::newRow("dropped") << "STOR"
                                 << "drop" << 2 << Any << broken;
        QTest::newRow("full") << "STOR"
                              << "full" << 2 << Any << broken;
        QTest::newRow("fault") << last << fault << 3 << 0 << "Bad ***";
        QTest::newRow("a web page") << last << "<html><body>Hotel</body></html>" << 3 << 0 << unreadable;
        QTest::newRow("no XML") << last << "OK" << 3 << 0 << unreadable;
        QTest::newRow("declined") << last
                                  << envelope(
                                         "<ErrorCode/><m:errorcode>9</m:errorcode><ErrorMsg>No</ErrorMsg>")
                                  << 3 << 9 << "No";
        QTest::newRow("no code is no failure") << last << envelope("") << 0 << 0 << "";
    }

    void aFailureNamesItsStep()
    {
        QFETCH(QString, operation);
        QFETCH(QString, fault);
        QFETCH(int, step);
        QFETCH(int, code);
        QFETCH(QString, text);
        const Installation installation;
        BackupService service;
        if (operation == "down")
            service.soap.stop();
        (operation == "STOR" ? service.ftp : service.soap).misbehave(operation, fault.toUtf8());
        DirectRun run(service);
        if (fault == "silent")
            run.patience = 1s;

        QCOMPARE(run.Run(), step == 0);
        QCOMPARE(int(run.Step), step);
        QVERIFY2(code < 0 ? run.ErrorCode != 0 : run.ErrorCode == code, QByteArray::number(run.ErrorCode));
        QVERIFY2(run.ErrorText.contains(text), qPrintable(run.ErrorText));
        QVERIFY(!(run.said << run.ErrorText).join(' ').contains(AnySecret));
        QCOMPARE(run.said.contains("Registro de la copia"), operation == "BackupRegister");
    }

    void cancelEndsAnyStep()
    {
        const Installation installation;
        const BackupService service;
        service.soap.misbehave("BackupRegister", "silent");
        for (const int step : {1, 2, 3}) {
            DirectRun run(service);
            run.OnQueryCancel = [&] {
                return run.Step == step && run.StatusText.startsWith(step == 3 ? "->>" : "");
            };
            QVERIFY(!run.Run());
            QVERIFY(run.Cancelled());
            QCOMPARE(run.ErrorCode, 4);
            QCOMPARE(run.ErrorText, "Copia cancelada.");
        }
        QCOMPARE(service.soap.notes(), QStringList());
    }
};

TARVOS_TEST(OnlineBackupTest)
#include "OnlineBackupTest.moc"
