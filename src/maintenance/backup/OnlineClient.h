#pragma once

#include "maintenance/backup/Soap.h"
#include "platform/network/Ftp.h"

#include <QDateTime>

/// The CRC-32 of zip files; 0 for a file that doesn't exist. `keepGoing` is called between blocks, and may
/// throw.
quint32 FileCRC32(const QString &fileName, const std::function<void()> &keepGoing = {});

/// What the service is told about an archive, and where it wants it.
struct TObxBackupInit {
    QString ArchiveFile;
    QString FileCRC;
    qint64 FileSize = 0;
    QString RemoteFileName;
    /// Fills these four for an archive that is sent at `moment`.
    void SetFileName(const QString &fileName, const QDateTime &moment,
                     const std::function<void()> &keepGoing = {});

    // From the caller
    int AccountNumber = -1;
    QString AccountPassword;
    QString AccountKey1;
    QString AccountKey2;
    QString Country = "FR";
    QString Version;
    QString Application;
    enum { Normal, ReportsOnly } BackupType = Normal;
    QString BackupTitle;
    QString BackupDescription;
    QString BackupPassword;
    QString BackupEMail;

    // From the service's first answer
    QString Cargo;
    QString ServerDir;
    QString ServerUserId;
    QString ServerAddress;
    QString ServerPassword;
    QString ServerProtocol;
    qint64 ServerPort = -1; ///< the upload goes to the run's `FTPPort` all the same
    qint64 ServerId = -1;
    qint64 AvailStorageSize = -1;
};

struct UploadProgress {
    qint64 size = 0;
    qint64 sent = 0;
    std::chrono::milliseconds elapsed{};

    double kilobytesPerSecond() const;
    /// Hours, minutes and seconds: " 0: 0:36".
    QString timeLeft() const;
};

/// Sends one archive to the service for online backups: announces it, uploads it by FTP and has it
/// registered, each only when the step before has succeeded. It shows nothing, and no text that it gives
/// holds a password or a key.
class TObxBackupObject {
public:
    enum RunStep { NoStep, InitStep, UploadStep, RegisterStep, CancelStep };

    TObxBackupObject();

    TObxBackupInit Init;
    QString UserAgentPrefix;
    int LanguageId;
    QString ServiceURL; ///< with the port
    int FTPPort = 21;
    bool FTPPassive = false;
    QString HTTPProxyHost; ///< each proxy is used when it has a host
    int HTTPProxyPort = 80;
    QString FTPProxyHost;
    int FTPProxyPort = 21;
    int FTPProxyType = 0;  ///< a `FtpProxyType`; any other number is none
    QString ProxyUserName; ///< for either proxy
    QString ProxyPassword;
    std::chrono::milliseconds patience = TransferWatch().patience;

    /// Hears the captions of the steps, `finalisingText`, and the dialogue with the servers.
    std::function<void(const QString &text)> OnStatus;
    std::function<void(const QString &line)> OnLog;
    std::function<void(const UploadProgress &)> OnFileProgress;
    /// Asked many times a second, until it says yes.
    std::function<bool()> OnQueryCancel;

    /// After a failure `Step` is the one that failed, or `CancelStep`, and the two errors say why.
    bool Run(const QString &archiveFile);

    RunStep Step = NoStep;
    qint64 ErrorCode = 0;
    QString ErrorText;
    QString StatusText;
    QString StepCaption() const;
    bool Cancelled() const { return Step == CancelStep; }
    static QString finalisingText();

private:
    void announce();
    void upload();
    void registerArchive();
    /// Throws unless the service agrees.
    SoapAnswer call(const QString &operation, const SoapValues &values);

    void begin(RunStep step);
    void showStatus(const QString &text);
    bool isCancelAsked() const { return OnQueryCancel && OnQueryCancel(); }
    void keepGoing() const;
    TransferWatch watch();
    QStringList secrets() const;
    void FillLastError();
};
