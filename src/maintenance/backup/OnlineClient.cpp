#include "maintenance/backup/OnlineClient.h"

#include "foundation/installation/Language.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "maintenance/zip/Zip.h"
#include "platform/Translation.h"
#include "platform/network/Http.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

#include <QElapsedTimer>

#include <zlib.h>

namespace {

constexpr qsizetype LongestErrorText = 1024;
constexpr qint64 LongestAnswer = 1 << 20;

constexpr const char *StepCaptions[] = {
    QT_TR_NOOP("Pas d'action"),
    QT_TR_NOOP("Envoi d'une requête d'initialisation"),
    QT_TR_NOOP("Envoi du fichier à sauvegarder"),
    QT_TR_NOOP("Enregistrement de la sauvegarde"),
    QT_TR_NOOP("Abandon de la sauvegarde."),
};

/// The service has answered, and hasn't said yes.
struct Refusal : Error {
    Refusal(qint64 code, const QString &text) : Error(text), code(code) {}
    qint64 code;
};

QString unreadableAnswer(const QString &detail = {})
{
    return (tr("Impossible de lire la réponse du serveur HTTP !") + '\n' + detail).trimmed();
}

QString describe(const NetworkError &error, bool isUpload)
{
    if (error.phase == NetworkError::HttpStatus)
        return error.message();
    if (error.phase == NetworkError::Connecting)
        return tr("Impossible d'accéder à internet !") + '\n' + tr("Veuillez vérifier votre connexion.") +
               '\n' + error.message();
    return isUpload ? tr("Impossible de continuer le transfert FTP !") + '\n' + error.message()
                    : unreadableAnswer(error.message());
}

QDateTime nowToTheMillisecond()
{
    return now().addMSecs(QTime::currentTime().msec());
}

} // namespace

quint32 FileCRC32(const QString &fileName, const std::function<void()> &keepGoing)
{
    constexpr qint64 BlockSize = 1 << 20;
    QFile file(fileName);
    if (!file.exists())
        return 0;
    if (!file.open(QIODevice::ReadOnly))
        throw readFailure(fileName, file.errorString());
    QByteArray block(BlockSize, Qt::Uninitialized);
    quint32 crc = 0;
    while (const qint64 count = file.read(block.data(), BlockSize)) {
        if (count < 0)
            throw readFailure(fileName, file.errorString());
        crc = crc32(crc, reinterpret_cast<const Bytef *>(block.constData()), count);
        if (keepGoing)
            keepGoing();
    }
    return crc;
}

void TObxBackupInit::SetFileName(const QString &fileName, const QDateTime &moment,
                                 const std::function<void()> &keepGoing)
{
    ArchiveFile = fileName;
    FileCRC = QString::number(FileCRC32(fileName, keepGoing));
    FileSize = QFileInfo(fileName).size();
    // The service's names have no hour.
    RemoteFileName = "VelSvg-" + formatDateTime(moment, "yyyymmddnnsszzz") +
                     (fileName.isEmpty() ? ".zip" : extensionOf(fileName));
}

double UploadProgress::kilobytesPerSecond() const
{
    const double seconds = std::chrono::duration<double>(elapsed).count();
    return seconds > 0 ? double(sent) / 1024 / seconds : 0;
}

QString UploadProgress::timeLeft() const
{
    const double speed = kilobytesPerSecond();
    const auto seconds = qint64(speed > 0 ? double(size - sent) / 1024 / speed : 0);
    return Format("%d:%.2d:%.2d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

TObxBackupObject::TObxBackupObject()
    : LanguageId(GetTranslationDictionary().GetCurrentLocale()),
      ServiceURL("http://" + GetAppVars().BackupHost + "/BackupIntf.asp"),
      StatusText(tr("Chargement des paramètres de la sauvegarde."))
{
}

QString TObxBackupObject::StepCaption() const
{
    return tr(StepCaptions[Step]);
}

QString TObxBackupObject::finalisingText()
{
    return tr("Finalisation de la sauvegarde.");
}

// The steps

bool TObxBackupObject::Run(const QString &archiveFile)
{
    ErrorCode = 0;
    ErrorText.clear();
    try {
        begin(InitStep);
        Init.SetFileName(archiveFile, nowToTheMillisecond(), [this] { keepGoing(); });
        announce();
        begin(UploadStep);
        upload();
        begin(RegisterStep);
        registerArchive();
        Step = NoStep;
        return true;
    } catch (const Error &) {
        FillLastError();
        return false;
    }
}

void TObxBackupObject::announce()
{
    const SoapAnswer answer = call("BackupInit", {{"FileSize", QString::number(Init.FileSize)},
                                                  {"Application", Init.Application},
                                                  {"Version", Init.Version},
                                                  {"BackupType", QString::number(Init.BackupType)}});
    Init.Cargo = answer.text("VelCargo");
    Init.ServerDir = answer.text("ServerDir");
    Init.ServerUserId = answer.text("ServerUserId");
    Init.ServerAddress = answer.text("ServerAddress");
    Init.ServerPassword = answer.text("ServerPassword");
    Init.ServerProtocol = answer.text("ServerProtocol");
    Init.ServerPort = answer.integer("ServerPort").value_or(-1);
    Init.ServerId = answer.integer("ServerID").value_or(-1);
    Init.AvailStorageSize = answer.integer("AvailStorageSize").value_or(-1);
    if (Init.ServerDir.isEmpty())
        throw Refusal(0, unreadableAnswer(withoutSecrets(answer.text("ErrorMsg"), secrets())));
}

void TObxBackupObject::upload()
{
    const auto show = [this](const UploadProgress &progress) {
        if (OnFileProgress)
            OnFileProgress(progress);
    };
    QElapsedTimer clock;
    TransferWatch watching = watch();
    watching.keepGoing = [&](qint64 sent) {
        // The log-in doesn't count towards the speed.
        if (sent == 0)
            clock.start();
        show({Init.FileSize, sent, std::chrono::milliseconds(clock.elapsed())});
        return !isCancelAsked();
    };
    const bool isKnownType = FTPProxyType >= 0 && FTPProxyType <= int(FtpProxyType::HttpTunnel);
    ftpUpload({.server = {Init.ServerAddress, FTPPort, Init.ServerUserId, Init.ServerPassword},
               .file = Init.ArchiveFile,
               .remoteFolder = Init.ServerDir,
               .remoteName = Init.RemoteFileName,
               .passive = FTPPassive,
               .proxy = {FTPProxyHost, FTPProxyPort, ProxyUserName, ProxyPassword},
               .proxyType = isKnownType ? FtpProxyType(FTPProxyType) : FtpProxyType::None},
              watching);
    show({Init.FileSize, Init.FileSize});
    showStatus(finalisingText());
}

void TObxBackupObject::registerArchive()
{
    call("BackupRegister", {{"ServerID", QString::number(Init.ServerId)},
                            {"Application", Init.Application},
                            {"Version", Init.Version},
                            {"BackupType", QString::number(Init.BackupType)},
                            {"FileName", Init.RemoteFileName},
                            {"FileNameOrg", fileNameOf(Init.ArchiveFile)},
                            {"FileSize", QString::number(Init.FileSize)},
                            {"FileCRC", Init.FileCRC},
                            {"BackupPassword", Init.BackupPassword},
                            {"BackupTitle", Init.BackupTitle},
                            {"BackupDescription", Init.BackupDescription},
                            {"BackupEMail", Init.BackupEMail}});
}

SoapAnswer TObxBackupObject::call(const QString &operation, const SoapValues &values)
{
    const SoapValues sender{{"AccountNumber", QString::number(Init.AccountNumber)},
                            {"AccountPassword", Init.AccountPassword},
                            {"AccountKey1", Init.AccountKey1},
                            {"AccountKey2", Init.AccountKey2},
                            {"VelCountry", Init.Country},
                            {"VelLangID", QString::number(LanguageId)},
                            {"VelCargo", Init.Cargo}};
    const SoapAnswer answer(httpPost(
        {.url = ServiceURL,
         .body = soapRequest(operation, sender + values),
         .contentType = R"(text/xml; charset="UTF-8")",
         .userAgent = UserAgentPrefix.trimmed() + "  /  " + networkLibraryVersion() + "  Qt/" + qVersion(),
         .proxy = {HTTPProxyHost, HTTPProxyPort, ProxyUserName, ProxyPassword},
         .longestAnswer = LongestAnswer},
        watch()));

    const auto told = [&](const char *name) {
        return withoutSecrets(answer.text(name), secrets() << answer.text("ServerPassword"));
    };
    const std::optional<qint64> code = answer.integer("ErrorCode");
    if (!code && !answer.isRegular())
        throw Refusal(0, unreadableAnswer(told("faultstring")));
    if (code.value_or(0) != 0)
        throw Refusal(*code, told("ErrorMsg"));
    return answer;
}

// What the caller hears

void TObxBackupObject::begin(RunStep step)
{
    keepGoing();
    Step = step;
    showStatus(StepCaption());
}

void TObxBackupObject::showStatus(const QString &text)
{
    if (std::exchange(StatusText, text) != text && OnStatus)
        OnStatus(text);
}

void TObxBackupObject::keepGoing() const
{
    if (isCancelAsked())
        throw EAbort();
}

TransferWatch TObxBackupObject::watch()
{
    return {.keepGoing = [this](qint64) { return !isCancelAsked(); },
            .trace = [this](const QString &line) { showStatus(line); },
            .secrets = secrets(),
            .patience = patience};
}

QStringList TObxBackupObject::secrets() const
{
    return {Init.AccountPassword, Init.AccountKey1,    Init.AccountKey2,
            Init.BackupPassword,  Init.ServerPassword, ProxyPassword};
}

/// From the exception that is being handled.
void TObxBackupObject::FillLastError()
{
    bool isUnexpected = true;
    try {
        throw;
    } catch (const EAbort &) {
        ErrorCode = Step = CancelStep;
        ErrorText = StepCaption();
        isUnexpected = false;
    } catch (const Refusal &refusal) {
        ErrorCode = refusal.code;
        ErrorText = refusal.message();
        isUnexpected = false;
    } catch (const NetworkError &error) {
        ErrorCode = error.code;
        ErrorText = describe(error, Step == UploadStep);
        isUnexpected = Step == UploadStep;
    } catch (const EConvertError &) {
        ErrorText = unreadableAnswer();
    } catch (const Error &error) {
        ErrorText = error.message();
    }
    ErrorText.truncate(LongestErrorText);
    if (isUnexpected && OnLog)
        OnLog(tr("Une erreur inattendue est survenue !"));
}
