#include "maintenance/backup/OnlineTarget.h"

#include "foundation/installation/ProgramFacts.h"
#include "foundation/installation/VersionInfo.h"
#include "foundation/options/Options.h"
#include "maintenance/backup/OnlineClient.h"
#include "maintenance/backup/RunLog.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId OnlineError{1310};
constexpr TextId FailedStep{1311};
constexpr int StepCount = 3;

void takeProxies(TObxBackupObject &run, const TAppOptions &options)
{
    run.FTPPassive = options.FTPPassiveMode();
    if (options.FTPUseProxy()) {
        run.FTPProxyHost = options.FTPProxyAddress().trimmed();
        run.FTPProxyPort = options.FTPProxyPort();
        run.FTPProxyType = options.FTPProxyType();
        if (options.FTPUseProxyID()) {
            run.ProxyUserName = options.FTPProxyUsername();
            run.ProxyPassword = options.FTPProxyPassword();
        }
    }
    if (options.HTTPUseProxy()) {
        run.HTTPProxyHost = options.HTTPProxyAddress().trimmed();
        run.HTTPProxyPort = options.HTTPProxyPort();
        if (options.HTTPUseProxyID()) {
            run.ProxyUserName = options.HTTPProxyUsername();
            run.ProxyPassword = options.HTTPProxyPassword();
        }
    }
}

TObxBackupInit announcementOf(BackupParts parts, const OnlineTarget &target, const TAppOptions &options)
{
    return {.AccountNumber = options.SaveAccountNumber(),
            .AccountPassword = options.SaveAccountPassword(),
            .AccountKey1 = options.SaveAccountKey1(),
            .AccountKey2 = options.SaveAccountKey2(),
            .Country = "ES",
            .Version = VersionToStr(TVersionInfo().GetFileVersion()),
            .Application = GetAppVars().BackupProductCode,
            .BackupType = parts == BackupPart::Reports ? TObxBackupInit::ReportsOnly : TObxBackupInit::Normal,
            .BackupTitle = target.title,
            .BackupDescription = target.description,
            .BackupPassword = target.partnerPassword,
            .BackupEMail = options.SaveEmail()};
}

QString timeAndSpeedOf(const UploadProgress &upload)
{
    return tr("Temps restant : ") + upload.timeLeft() + " - " +
           tr("Vitesse de transfert : %1 KB/s").arg(formatNumber(upload.kilobytesPerSecond(), "0.00"));
}

} // namespace

bool SendOnline(const QString &archiveFile, BackupParts parts, const OnlineTarget &target, RunLog &log)
{
    TObxBackupObject run;
    run.Init = announcementOf(parts, target, GetAppOptions());
    run.UserAgentPrefix = run.Init.Version + '/' + GetAppVars().ProductTitle;
    takeProxies(run, GetAppOptions());

    RunProgress progress{.online = true};
    run.OnStatus = [&](const QString &text) {
        if (text == run.StepCaption() || text == run.finalisingText())
            log.add(text);
        progress.totalPercent = 100 * run.Step / StepCount;
    };
    run.OnLog = [&log](const QString &line) { log.add(line); };
    run.OnFileProgress = [&progress](const UploadProgress &upload) {
        progress.file = timeAndSpeedOf(upload);
        progress.filePercent = int(100 * upload.sent / std::max<qint64>(upload.size, 1));
    };
    run.OnQueryCancel = [&] { return log.OnProgress && !log.OnProgress(progress); };

    const QString rule = '*' + QString(50, '-') + '*';
    log.add(rule);
    const bool sent = run.Run(archiveFile);
    if (!sent) {
        log.add(FormatText(FailedStep, run.StepCaption(), int(run.Step)));
        log.add(FormatText(OnlineError, run.ErrorCode, run.ErrorText));
    }
    log.add(rule);
    return sent;
}
