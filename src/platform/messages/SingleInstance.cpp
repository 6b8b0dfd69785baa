#include "platform/messages/SingleInstance.h"

#include "platform/messages/Prompts.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QLocalServer>
#include <QLocalSocket>
#include <QLockFile>
#include <QPointer>
#include <QStandardPaths>
#include <QThread>

SingleInstance::SingleInstance(const QString &name)
{
    const QString base = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + '/' + name;
    socketPath_ = base + ".socket";
    lock_ = std::make_unique<QLockFile>(base);
    lock_->setStaleLockTime(0);
    // Where no lock can be made at all, starting is better than never starting.
    first_ = lock_->tryLock() || lock_->error() != QLockFile::LockFailedError;
    if (!lock_->isLocked())
        return;

    QLocalServer::removeServer(socketPath_);
    server_ = std::make_unique<QLocalServer>();
    server_->listen(socketPath_);
    QObject::connect(server_.get(), &QLocalServer::newConnection, [this] { accept(); });
}

SingleInstance::~SingleInstance() = default;

void SingleInstance::accept()
{
    const QPointer<QLocalSocket> socket = server_->nextPendingConnection();
    QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
    QObject::connect(socket, &QLocalSocket::readyRead, socket, [this, socket] {
        QDataStream stream(socket);
        QStringList arguments;
        stream.startTransaction();
        stream >> arguments;
        if (!stream.commitTransaction())
            return;
        const auto handle = [this, socket, arguments] {
            if (onHandOver)
                onHandOver(arguments);
        };
        const auto answer = [socket] {
            if (socket) {
                socket->write("done");
                socket->flush();
            }
        };
        // Queued, since the handler may run dialogs during which the socket goes.
        QMetaObject::invokeMethod(
            server_.get(),
            [this, handle, answer] {
                whenFree(server_.get(), [handle, answer] {
                    const auto answered = qScopeGuard(answer);
                    handle();
                });
            },
            Qt::QueuedConnection);
    });
}

bool SingleInstance::handOver(const QStringList &arguments) const
{
    // The first instance may hold its lock and not listen yet.
    QLocalSocket socket;
    const QDeadlineTimer deadline(5000);
    for (socket.connectToServer(socketPath_); !socket.waitForConnected(1000);
         socket.connectToServer(socketPath_)) {
        if (deadline.hasExpired())
            return false;
        QThread::msleep(50);
    }
    QDataStream stream(&socket);
    stream << arguments;
    socket.flush();
    return socket.waitForReadyRead(-1);
}
