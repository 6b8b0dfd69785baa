#include "tests/maintenance/BackupService.h"

#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/network/Ftp.h"

BackupService::BackupService()
    : soap("tests/maintenance/backup_service.py", {ftp.root(), FtpServer::User, FtpServer::Password})
{
    GetAppVars().BackupHost = soap.host();
    TAppOptions &options = GetAppOptions();
    options.SetSaveAccountNumber(77);
    options.SetSaveAccountPassword("cuenta-s3cret");
    options.SetSaveAccountKey1("key-one");
    options.SetSaveAccountKey2("key-two");
    options.SetFTPUseProxy(true);
    options.SetFTPProxyType(int(FtpProxyType::Transparent));
    options.SetFTPProxyAddress("127.0.0.1");
    options.SetFTPProxyPort(ftp.port());
}

QString BackupService::registered(const QString &name) const
{
    for (const QString &line : soap.notes()) {
        if (line.startsWith(name + '='))
            return line.section('=', 1);
    }
    return {};
}
