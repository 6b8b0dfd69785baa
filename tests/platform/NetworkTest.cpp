#include "platform/files/Files.h"
#include "platform/network/Ftp.h"
#include "platform/network/Http.h"
#include "tests/platform/TestServers.h"
#include "tests/support/Test.h"

#include <QRandomGenerator>
#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

constexpr char Echo[] = "tests/platform/servers/stand_in.py";
constexpr char ScriptedFtp[] = "tests/platform/servers/scripted_ftp.py";

/// More than the system's buffers hold, with every kind of line end.
QString bigFile()
{
    if (!QFile::exists("big")) {
        QByteArray bytes(12 << 20, Qt::Uninitialized);
        std::ranges::generate(bytes, QRandomGenerator(1));
        writeFile("big", bytes);
    }
    return "big";
}

FtpUpload uploadTo(const PythonServer &server)
{
    return {.server = {"127.0.0.1", server.port(), FtpServer::User, FtpServer::Password},
            .file = bigFile(),
            .remoteFolder = "in",
            .remoteName = "año 1%20#.zip",
            .passive = true};
}

/// "done", "cancelled", or the phase and the code.
QString outcomeOf(const std::function<void()> &transfer)
{
    try {
        transfer();
        return "done";
    } catch (const EAbort &) {
        return "cancelled";
    } catch (const NetworkError &error) {
        return QStringList{"connecting", "transferring", "status"}[error.phase] + ' ' +
               QString::number(error.code);
    }
}

QString with(const char *phase, int code)
{
    return phase + (' ' + QString::number(code));
}

} // namespace

class NetworkTest : public QObject {
    Q_OBJECT

private slots:
    void aRequestEndsWhateverTheServerDoes_data()
    {
        QTest::addColumn<QString>("outcome");
        QTest::newRow("500") << "status 500";
        QTest::newRow("redirect") << "status 307";
        QTest::newRow("cut") << with("transferring", ECONNRESET);
        QTest::newRow("endless") << with("transferring", EMSGSIZE);
        QTest::newRow("drip") << with("transferring", ETIMEDOUT);
        QTest::newRow("silent") << with("transferring", ETIMEDOUT);
        QTest::newRow("down") << with("connecting", ECONNREFUSED);
    }

    void aRequestEndsWhateverTheServerDoes()
    {
        QFETCH(QString, outcome);
        const QByteArray fault = QTest::currentDataTag();
        PythonServer server(Echo);
        fault == "down" ? server.stop() : server.misbehave("POST", fault);
        HttpRequest request{.url = server.url(), .body = "<a/>", .longestAnswer = 1 << 20};
        TransferWatch watch;
        if (fault == "drip")
            request.timeLimit = 1s;
        if (fault == "silent")
            watch.patience = 1s;
        QCOMPARE(outcomeOf([&] { httpPost(request, watch); }), outcome);
    }

    void onlyTheCallersProxyIsUsed()
    {
        const PythonServer server(Echo);
        const ProxyServer proxy;
        qputenv("http_proxy", "http://127.0.0.1:1");
        const auto tidy = qScopeGuard([] { qunsetenv("http_proxy"), qunsetenv("no_proxy"); });
        HttpRequest request{.url = server.url(), .body = QByteArray("a\0ñ", 4).repeated(1000)};
        QCOMPARE(httpPost(request), request.body);

        qputenv("no_proxy", "*");
        request.proxy = {"127.0.0.1", proxy.port()};
        QCOMPARE(outcomeOf([&] { httpPost(request); }), "status 407");
        request.proxy = proxy.account();
        QStringList trace;
        QCOMPARE(httpPost(request, {.trace = [&](const QString &line) { trace << line; }}), request.body);
        QVERIFY(proxy.hasReached(server));
        QCOMPARE(trace.filter("Proxy-Authorization"), QStringList("->> Proxy-Authorization: ***********"));
    }

    void aFileArrivesWhole_data()
    {
        QTest::addColumn<QString>("command");
        QTest::newRow("passive") << "PASV";
        QTest::newRow("active") << "PORT";
        QTest::newRow("tunnel") << "PASV";
    }

    void aFileArrivesWhole()
    {
        QFETCH(QString, command);
        const QByteArray way = QTest::currentDataTag();
        const FtpServer server;
        const ProxyServer proxy;
        FtpUpload upload = uploadTo(server);
        upload.passive = way == "passive";
        upload.proxy = proxy.account();
        upload.proxyType = way == "tunnel" ? FtpProxyType::HttpTunnel : FtpProxyType::None;
        qint64 sent = 0;
        ftpUpload(upload, {.keepGoing = [&](qint64 bytes) { return sent = bytes, true; }});
        QVERIFY(readFile(server.root() + "/in/" + upload.remoteName) == readFile(upload.file));
        QCOMPARE(sent, QFileInfo(upload.file).size());
        QVERIFY(server.notes().contains(command));
        QCOMPARE(proxy.hasReached(server), way == "tunnel");
    }

    void eachKindOfProxyHasItsDialogue_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QString>("proxyUser");
        QTest::addColumn<QString>("dialogue");
        QTest::newRow("user") << 1 << "px"
                              << "USER px|PASS pw|USER ana@far.example|PASS 123";
        QTest::newRow("user, open proxy") << 1 << ""
                                          << "USER ana@far.example|PASS 123";
        QTest::newRow("site") << 2 << "px"
                              << "USER px|PASS pw|SITE far.example|USER ana|PASS 123";
        QTest::newRow("open") << 3 << "px"
                              << "USER px|PASS pw|OPEN far.example|USER ana|PASS 123";
        QTest::newRow("open, open proxy")
            << 3 << ""
            << "USER anonymous|PASS ftp@example.com|OPEN far.example|USER ana|PASS 123";
        QTest::newRow("joined") << 4 << "px"
                                << "USER ana@px@far.example|PASS 123@pw";
        QTest::newRow("transparent") << 5 << "px"
                                     << "USER px|PASS pw|USER ana|PASS 123";
        QTest::newRow("transparent, open proxy") << 5 << ""
                                                 << "USER ana|PASS 123";
    }

    void eachKindOfProxyHasItsDialogue()
    {
        QFETCH(int, type);
        QFETCH(QString, proxyUser);
        QFETCH(QString, dialogue);
        const PythonServer proxy(ScriptedFtp);
        // A proxy has no folder before it knows the server.
        proxy.misbehave("PWD", "530 Not connected");
        ftpUpload({.server = {"far.example", 21, "ana", "123"},
                   .file = bigFile(),
                   .remoteFolder = "/a/b",
                   .remoteName = "c.zip",
                   .passive = true,
                   .proxy = {"127.0.0.1", proxy.port(), proxyUser, "pw"},
                   .proxyType = FtpProxyType(type)});
        QCOMPARE(proxy.notes().join('|').remove("|PWD"), dialogue + "|CWD /a/b|PASV|TYPE I|STOR c.zip|QUIT");
    }

    void outsideTextChangesNeitherAddressNorCommands()
    {
        const PythonServer server(ScriptedFtp);
        const QList<std::function<void(FtpUpload &)>> tricks{
            [](auto &upload) { upload.remoteFolder = "in\r\nDELE all"; },
            [](auto &upload) { upload.remoteName = "a\nDELE all"; },
            [](auto &upload) { upload.server.user = "a\rDELE all"; },
            [](auto &upload) { upload.server.password = "a\r\nDELE all"; },
            [](auto &upload) { upload.server.host = "127.0.0.1\n"; },
            [](auto &upload) { upload.server.host = "other@127.0.0.1"; },
            [](auto &upload) { upload.server.host = "file:///tmp"; },
            [](auto &upload) { upload.server.host.clear(); },
            [&](auto &upload) { upload.server.host = server.host() + "/other"; },
        };
        for (const auto &trick : tricks) {
            FtpUpload upload = uploadTo(server);
            trick(upload);
            QCOMPARE(outcomeOf([&] { ftpUpload(upload); }), with("connecting", EINVAL));
        }
        QCOMPARE(server.notes(), QStringList());
    }

    void aRefusalIsToldWithoutThePassword()
    {
        const PythonServer server(ScriptedFtp);
        server.misbehave("PASS", QByteArray("530 No key1, no ") + FtpServer::Password);
        QStringList told;
        const TransferWatch watch{.trace = [&](const QString &line) { told << line; }, .secrets = {"key1"}};
        told << errorOf([&] { ftpUpload(uploadTo(server), watch); });
        QCOMPARE(told.last(), "El servidor ha respondido: 530 No ***********, no ***********");
        QVERIFY(told.contains("->> PASS ***********") && !told.join(' ').contains(FtpServer::Password));
    }

    void anUploadIsDoneOnlyWhenConfirmed_data()
    {
        QTest::addColumn<QString>("operation");
        QTest::addColumn<QString>("fault");
        QTest::addColumn<QString>("outcome");
        QTest::newRow("no greeting") << "HELLO"
                                     << "silent" << with("connecting", ETIMEDOUT);
        QTest::newRow("endless greeting") << "HELLO"
                                          << "endless" << with("connecting", ETIMEDOUT);
        QTest::newRow("no such folder") << "CWD"
                                        << "550 No"
                                        << "transferring 550";
        QTest::newRow("stalls") << "DATA"
                                << "silent" << with("transferring", ETIMEDOUT);
        QTest::newRow("no confirmation") << "END"
                                         << "silent" << with("transferring", ETIMEDOUT);
        QTest::newRow("over quota") << "END"
                                    << "552 Full"
                                    << "transferring 552";
        QTest::newRow("no farewell") << "QUIT"
                                     << "silent"
                                     << "done";
    }

    void anUploadIsDoneOnlyWhenConfirmed()
    {
        QFETCH(QString, operation);
        QFETCH(QString, fault);
        QFETCH(QString, outcome);
        const PythonServer server(ScriptedFtp);
        server.misbehave(operation, fault.toUtf8());
        QCOMPARE(outcomeOf([&] { ftpUpload(uploadTo(server), {.patience = 1500ms}); }), outcome);
    }

    void cancelDoesNotWaitForTheServer_data()
    {
        QTest::addColumn<QString>("script");
        QTest::newRow("POST") << Echo;
        for (const char *operation : {"HELLO", "DATA", "END", "QUIT"})
            QTest::newRow(operation) << ScriptedFtp;
    }

    void cancelDoesNotWaitForTheServer()
    {
        QFETCH(QString, script);
        const PythonServer server(script);
        server.misbehave(QTest::currentDataTag(), "silent");
        QElapsedTimer sinceCancel;
        const TransferWatch watch{.keepGoing = [&, beats = 0](qint64) mutable {
            sinceCancel.start();
            return ++beats < 10;
        }};
        QCOMPARE(outcomeOf([&] {
                     script == Echo ? void(httpPost({.url = server.url()}, watch))
                                    : ftpUpload(uploadTo(server), watch);
                 }),
                 "cancelled");
        QVERIFY(sinceCancel.elapsed() < 1000);
    }
};

TARVOS_TEST(NetworkTest)
#include "NetworkTest.moc"
