#pragma once

// What HTTP requests (Http.h) and FTP uploads (Ftp.h) share.
//
// A transfer is a call that returns when it is over. A worker thread talks to the network meanwhile, and the
// calling thread, which may be any, is called back. A transfer follows no redirect, takes no proxy from the
// environment, and isn't encrypted. It throws `NetworkError` when it fails, and `EAbort` when it was
// cancelled; what a callback throws ends it too, and reaches the caller.

#include "platform/Error.h"

#include <QStringList>

#include <chrono>

struct NetworkServer {
    QString host; ///< a name or an address, and nothing else; for a proxy, empty means none
    int port = 0;
    QString user; ///< for a proxy, empty means that it asks for no log-in
    QString password;
};

/// How the caller follows a transfer.
struct TransferWatch {
    /// Hears the bytes sent so far: before the start, twenty times a second whatever the server does, and at
    /// the end. False cancels at once.
    std::function<bool(qint64 sent)> keepGoing;
    /// Hears the commands and headers ("->> " sent, "<<- " received), never a body or a password.
    std::function<void(const QString &line)> trace;
    /// What a server might repeat and no error or trace may show, beside the transfer's own passwords.
    QStringList secrets;
    /// For how long the server may get no further.
    std::chrono::milliseconds patience = std::chrono::seconds(60);
};

/// Its message gives the reason in words for the user, without any secret.
class NetworkError : public Error {
public:
    enum Phase {
        Connecting,   ///< the server wasn't reached, or didn't let us in
        Transferring, ///< it went wrong afterwards
        HttpStatus,   ///< the answer came, with another status than 2xx
    };

    NetworkError(Phase phase, int code, const QString &reason) : Error(reason), phase(phase), code(code) {}

    Phase phase;
    int code; ///< the HTTP status, the FTP reply, or else the system's error number; never 0
};

/// `text` with asterisks in the place of each of `secrets`.
QString withoutSecrets(QString text, QStringList secrets);

/// "libcurl/7.88.1", for a user agent.
QString networkLibraryVersion();
