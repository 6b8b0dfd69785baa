#pragma once

// Real servers for the tests of whatever talks to the network. Each is a process on a free port of 127.0.0.1,
// which ends with its object, and also when the test dies.

#include "platform/network/Transfer.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QUrl>

/// Runs a script that is built on servers/stand_in.py. Throws when it doesn't start.
///
///     PythonServer shop("tests/webshop/shop_platform.py", {"secret"});
///     shop.misbehave("200", "cut");
class PythonServer {
public:
    /// `script` is a path below the root of the source tree.
    explicit PythonServer(const QString &script, const QStringList &arguments = {});
    ~PythonServer();
    Q_DISABLE_COPY_MOVE(PythonServer)

    int port() const { return port_; }
    /// "127.0.0.1:port"
    QString host() const;
    QUrl url(const QString &path = "/") const { return "http://" + host() + path; }
    /// A file in the server's own folder, which is its current one.
    QString path(const QString &name) const { return folder_.filePath(name); }
    /// The lines that it has noted, oldest first.
    QStringList notes() const;
    /// From now on it meets that operation with that fault; its script says which there are. Empty: none.
    void misbehave(const QString &operation, const QByteArray &fault) const;
    /// Its port then refuses connections.
    void stop();

private:
    QTemporaryDir folder_;
    QProcess process_;
    int port_ = 0;
};

/// An FTP server, active and passive, with one account. It notes the commands, without their arguments. The
/// faults of "STOR" are "full" and "drop", both after the first megabyte.
class FtpServer : public PythonServer {
public:
    static constexpr char User[] = "cliente", Password[] = "ftp-s3cret";

    FtpServer() : PythonServer("tests/platform/servers/ftp.py", {User, Password}) {}
    NetworkServer account() const { return {"127.0.0.1", port(), User, Password}; }
    /// The folder of the log-in, which has a folder "in".
    QString root() const { return path("files"); }
};

/// An HTTP proxy that asks for a password, and also makes tunnels.
class ProxyServer : public PythonServer {
public:
    static constexpr char User[] = "oficina", Password[] = "proxyS3cret";

    ProxyServer() : PythonServer("tests/platform/servers/proxy.py", {User, Password}) {}
    NetworkServer account() const { return {"127.0.0.1", port(), User, Password}; }
    /// Whether it has connected to that server for somebody.
    bool hasReached(const PythonServer &server) const;
};
