#pragma once

#include <QString>

/// The proxies that the desktop names in `http_proxy`, `https_proxy`, `ftp_proxy`, `gopher_proxy` or
/// `all_proxy`. They are only ever proposed to the user: a transfer takes its proxy from the options.
class TObxProxySettingsObject {
public:
    enum { Unknown = -1, Direct = 1, ThroughProxy = 3 };

    explicit TObxProxySettingsObject(bool readFromSystem = false);

    QString FtpHost;
    QString HttpHost;
    QString HttpsHost;
    QString GopherHost;
    int FtpPort = 0;
    int HttpPort = 0;
    int HttpsPort = 0;
    int GopherPort = 0;
    QString Bypass; ///< the hosts of `no_proxy`, separated by ";"
    int AccessType = 0;

    /// What isn't named, or can't be read, stays as it was. Always true, since there is no library to miss.
    bool ReadSystemSettings();
};
