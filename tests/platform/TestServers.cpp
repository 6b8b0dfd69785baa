#include "tests/platform/TestServers.h"

#include "platform/files/Files.h"
#include "tests/support/Test.h"

PythonServer::PythonServer(const QString &script, const QStringList &arguments)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("PYTHONPATH", sourcePath("tests/platform/servers"));
    process_.setProcessEnvironment(environment);
    process_.setWorkingDirectory(folder_.path());
    process_.setStandardErrorFile(path("errors"));
    writeFile(path("notes"), {});
    // The system's Python, for which the packages are installed.
    process_.start("/usr/bin/python3", QStringList{"-B", sourcePath(script)} + arguments);
    while (!process_.canReadLine() && process_.waitForReadyRead()) {
    }
    port_ = process_.readLine().trimmed().toInt();
    if (port_ == 0)
        throw Error(script + " didn't start: " + readFile(path("errors")));
}

PythonServer::~PythonServer()
{
    stop();
}

void PythonServer::stop()
{
    process_.closeWriteChannel();
    process_.waitForFinished();
}

QString PythonServer::host() const
{
    return "127.0.0.1:" + QString::number(port_);
}

QStringList PythonServer::notes() const
{
    return QString::fromUtf8(readFile(path("notes"))).split('\n', Qt::SkipEmptyParts);
}

void PythonServer::misbehave(const QString &operation, const QByteArray &fault) const
{
    writeFile(path("fault-" + operation), fault);
}

bool ProxyServer::hasReached(const PythonServer &server) const
{
    const QByteArray log = readFile(path("log"));
    return log.contains("Established connection") && log.contains(server.host().toUtf8());
}
