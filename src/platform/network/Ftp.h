#pragma once

#include "platform/network/Transfer.h"

/// How a proxy is told of the server. The numbers are stored in the options.
///
/// A proxy that has a user is first logged in to, except with `JoinedLogin` and `HttpTunnel`; `Site` and
/// `Open` log in anonymously to one that has none.
enum class FtpProxyType {
    None,
    UserAtHost,  ///< USER user@host
    Site,        ///< SITE host, then the log-in
    Open,        ///< OPEN host, then the log-in
    JoinedLogin, ///< USER user@proxyuser@host, PASS password@proxypassword
    Transparent, ///< the plain log-in
    HttpTunnel,  ///< CONNECT, and always passive
};

struct FtpUpload {
    NetworkServer server;
    QString file;
    QString remoteFolder; ///< empty: that of the log-in
    QString remoteName;
    bool passive = false;
    NetworkServer proxy;
    FtpProxyType proxyType = FtpProxyType::None;
};

/// Stores the file, in binary, and returns only when the server has confirmed all of it. A value with a line
/// break is refused before anything is sent. See Transfer.h for the rest.
void ftpUpload(const FtpUpload &upload, const TransferWatch &watch = {});
