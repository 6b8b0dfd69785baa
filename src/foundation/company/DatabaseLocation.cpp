#include "foundation/company/DatabaseLocation.h"

#include "foundation/SharedTexts.h"
#include "foundation/dictionary/EngineConnector.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/SqlText.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/DatabaseFile.h"
#include "platform/database/Statistics.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QNetworkDatagram>
#include <QUdpSocket>

namespace {

constexpr TextId TypeNotSupported{96};
constexpr TextId ConnectionFailed{99};
constexpr TextId DatabaseInUse{100};

QString dataFolderOf(const QString &makerFolder)
{
    const QString productFolder =
        JoinPath(JoinPath(GetCommonAppDataFolder(), makerFolder), GetAppVarsClass().GetProductFolder());
    return QDir::cleanPath(JoinPath(productFolder, "Data"));
}

bool isFile(const QString &path)
{
    return QFileInfo(findIgnoringCase(path)).isFile();
}

} // namespace

void TAppDatabaseADO::SetDatabaseName(const QString &name)
{
    const bool isBareFileName =
        type_ != adtSQLServer && folderOf(name).isEmpty() && !extensionOf(name).isEmpty();
    databaseName_ = isBareFileName ? JoinPath(folderOf(FileName()), name) : name;
    loadedFrom_.clear();
}

void TAppDatabaseADO::closeAndSet(QString &property, const QString &value)
{
    if (property == value)
        return;
    Close();
    property = value;
}

void TAppDatabaseADO::Assign(const TAppDatabaseADO &source)
{
    SetDatabaseType(source.type_);
    SetDatabaseName(source.databaseName_);
    SetAddress(source.address_);
    SetUserName(source.userName_);
    SetServer(source.server_);
    SetNetwork(source.network_);
    SetPassword(source.password_);
}

void TAppDatabaseADO::LoadFromFile(const QString &fileName)
{
    // Read apart first, so that a damaged file changes nothing.
    const auto described = create<TAppDatabaseADO>();
    described->SetFileName(fileName.isEmpty() ? FileName() : fileName);
    described->TAppDatabase::LoadFromFile();
    ResetConnectorProgress();
    Assign(*described);
    loadedFrom_ = described->FileName();
}

QString TAppDatabaseADO::BuildConnectionString(const QString &name) const
{
    const QString &database = name.isEmpty() ? databaseName_ : name;
    switch (type_) {
    case adtAccess:
        return connectionStringFor(FileSource{
            .fileName = database, .userName = userName_, .password = password_, .exclusive = Exclusive()});
    case adtSQLServer:
        return connectionStringFor(ServerSource{.server = server_,
                                                .database = database,
                                                .address = address_,
                                                .network = network_,
                                                .userName = userName_,
                                                .password = password_});
    case adtFoxPro: break;
    }
    return {};
}

void TAppDatabaseADO::SetActive(bool active)
{
    if (active && !GetConnected() && !FileName().isEmpty()) {
        if (isFile(FileName())) {
            RelocateDataFile();
        } else if (databaseName_.isEmpty() || !loadedFrom_.isEmpty()) {
            // Only a company that is being made has no file yet. Without this test the previous company would
            // open under the missing one's name.
            if (!guarded([this] { LoadFromFile(); }))
                return;
        }
    }
    TAppDatabase::SetActive(active);
}

/// Follows a database file that was moved from the maker's former data folder to the present one.
void TAppDatabaseADO::RelocateDataFile()
{
    const auto company = create<TAppDatabaseADO>();
    company->LoadFromFile(FileName());
    const QString folder = QDir::cleanPath(withForwardSlashes(folderOf(company->databaseName_)));
    if (company->type_ != adtAccess ||
        folder.compare(dataFolderOf(TAppVars::GetOldCompanyFolder()), Qt::CaseInsensitive) != 0)
        return;
    const QString moved = findIgnoringCase(
        JoinPath(dataFolderOf(GetAppVarsClass().GetCompanyFolder()), fileNameOf(company->databaseName_)));
    if (!isFile(moved))
        return;
    Assign(*company);
    SetDatabaseName(moved);
    SaveToFile();
}

void TAppDatabaseADO::Connect()
{
    QString reason;
    try {
        if (type_ == adtFoxPro) {
            reason = LoadText(TypeNotSupported);
        } else if (type_ == adtAccess) {
            const QString file = findIgnoringCase(databaseName_);
            DatabaseFile::refuseEmpty(file);
            GetConnection().open(BuildConnectionString(file));
        } else {
            GetConnection().open(BuildConnectionString({}));
        }
    } catch (const DatabaseError &error) {
        recordFailure(error);
        if (error.kind() == DatabaseError::Cancelled)
            return;
        reason = error.kind() == DatabaseError::InUse ? LoadText(DatabaseInUse) : error.message();
    }
    if (GetConnected())
        ApplySQLDialect(*this);
    else
        showError(LoadText(ConnectionFailed) + '\n' + reason);
}

std::unique_ptr<TroDicoConnector> TAppDatabaseADO::CreateConnector()
{
    auto connector = create<TroDicoConnectorADO>();
    connector->SetConnection(&GetConnection());
    return connector;
}

bool TAppDatabaseADO::CreateDatabaseFile()
{
    if (type_ == adtFoxPro)
        throw Error(LoadText(TypeNotSupported));
    auto *connector = dynamic_cast<TroCustomDicoConnectorADO *>(&GetConnector());
    if (!connector)
        return false;
    return type_ == adtAccess ? connector->CreateAccessDatabase(databaseName_)
                              : connector->CreateSQLServerDatabase(databaseName_, server_, userName_,
                                                                   password_, network_, address_);
}

bool TAppDatabaseADO::CompactDatabase()
{
    if (type_ != adtAccess)
        return true;
    CHECK_INVARIANT(!GetConnection().inTransaction());
    const bool wasConnected = GetConnected();
    const QString file = wasConnected ? GetConnection().fileName() : findIgnoringCase(databaseName_);
    GetConnection().close();

    const bool compacted = attempt([&] { DatabaseFile::compact(file); });
    const bool reopened = !wasConnected || attempt([this] { GetConnection().reopen(); });
    if (!reopened)
        ShowLastError();
    else if (!compacted)
        showWarning(LoadText(Text::CompactFailed) + '\n' + LastErrorText());
    else if (wasConnected)
        attempt([this] { updateStatistics(GetConnection(), Surveyed::All); }); // it works without them
    return compacted && reopened;
}

bool TAppDatabaseADO::IsLocalDatabase() const
{
    return type_ == adtAccess && IsOnFixedDrive(databaseName_);
}

TAppDatabaseADO &GetAppDatabaseADO()
{
    return dynamic_cast<TAppDatabaseADO &>(GetAppDatabase());
}

void ApplySQLDialect(const TAppDatabaseADO &database)
{
    if (database.DatabaseType() != adtFoxPro)
        SetSQLDialect(database.DatabaseType() == adtAccess ? sdAccess : sdSQLServer);
}

QStringList serverNamesIn(const QByteArray &answer)
{
    // Three bytes of header, then for each instance "ServerName;HOST;InstanceName;NAME;…;;".
    constexpr char AnswerMark = 5;
    QStringList names;
    if (!answer.startsWith(AnswerMark))
        return names;
    for (const QString &instance : QString::fromLatin1(answer.mid(3)).split(";;")) {
        const QStringList words = instance.split(';');
        if (words.size() >= 4 && words[0] == "ServerName" && words[2] == "InstanceName")
            names << (words[3] == "MSSQLSERVER" ? words[1] : words[1] + '\\' + words[3]);
    }
    return names;
}

QStringList GetOLEDBProviders(std::chrono::milliseconds wait)
{
    constexpr quint16 BrowserPort = 1434;
    const QByteArray listInstances(1, 2);

    QUdpSocket socket;
    QStringList names;
    if (!socket.bind(QHostAddress::AnyIPv4))
        return names;
    socket.writeDatagram(listInstances, QHostAddress::Broadcast, BrowserPort);
    for (const QDeadlineTimer deadline(wait);
         !deadline.hasExpired() && socket.waitForReadyRead(int(deadline.remainingTime()));) {
        while (socket.hasPendingDatagrams())
            names << serverNamesIn(socket.receiveDatagram().data());
    }
    names.removeDuplicates();
    names.sort(Qt::CaseInsensitive);
    return names;
}
