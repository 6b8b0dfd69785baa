#pragma once

#include "tests/platform/TestServers.h"

/// The service for online backups, with its FTP server. The installation gets an account there.
///
/// The program uploads to port 21, which a test can't have. So the options name the FTP server as a
/// transparent proxy.
class BackupService {
public:
    BackupService();

    FtpServer ftp;
    PythonServer soap;

    /// A value of the request that registered a backup; empty while none is registered.
    QString registered(const QString &name) const;
    QString registeredFile() const { return ftp.root() + "/in/" + registered("FileName"); }
};
