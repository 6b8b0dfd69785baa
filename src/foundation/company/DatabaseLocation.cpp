#include "foundation/company/DatabaseLocation.h"

#include "foundation/SharedTexts.h"
#include "foundation/company/SoleUse.h"
#include "foundation/dictionary/EngineConnector.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/DatabaseFile.h"
#include "platform/database/Statistics.h"
#include "platform/files/Files.h"
#include "platform/files/ObjectText.h"
#include "platform/files/ObjectTree.h"
#include "platform/files/Sharing.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QDateTime>
#include <QDeadlineTimer>
#include <QDir>
#include <QNetworkDatagram>
#include <QUdpSocket>

#include <typeinfo>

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

/// The full path of the company file itself, where the name is a link to it.
QString realCompanyFile(const QString &fileName)
{
    const QFileInfo info(findIgnoringCase(fileName));
    if (fileName.isEmpty())
        return {};
    return info.isSymLink() && info.exists() ? info.canonicalFilePath() : info.absoluteFilePath();
}

/// Nobody is there to answer a silent command: what is installed then only declines.
bool canAsk()
{
    const Prompts &installed = prompts();
    return typeid(installed) != typeid(Prompts);
}

/// The folder of a database and when it was last changed, in a line of their own.
QString placeOf(const QString &database)
{
    const QFileInfo info(findIgnoringCase(database));
    return '\n' + QDir::toNativeSeparators(database) + '\n' +
           (info.isFile() ? Format(::tr("modifiée le %s"), formatDateTime(info.lastModified()))
                          : ::tr("inaccessible pour le moment"));
}

/// For company files that couldn't take the answer: the database that is meant.
QHash<QString, QString> &answersKept()
{
    static QHash<QString, QString> answers;
    return answers;
}

} // namespace

void TAppDatabaseADO::SetDatabaseName(const QString &name)
{
    const bool isBareFileName =
        type_ != adtSQLServer && folderOf(name).isEmpty() && !extensionOf(name).isEmpty();
    databaseName_ = isBareFileName ? JoinPath(folderOf(realCompanyFile(FileName())), name) : name;
    ignoredDatabase_.clear();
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
    SetIgnoredDatabase(source.ignoredDatabase_);
    SetAddress(source.address_);
    SetUserName(source.userName_);
    SetServer(source.server_);
    SetNetwork(source.network_);
    SetPassword(source.password_);
}

void TAppDatabaseADO::LoadFromFile(const QString &fileName)
{
    // Read apart first, so that a damaged file changes nothing.
    const auto company = GetAppDatabaseClass()();
    auto &described = dynamic_cast<TAppDatabaseADO &>(*company);
    described.SetFileName(fileName.isEmpty() ? FileName() : fileName);
    described.TAppDatabase::LoadFromFile();
    if (described.type_ == adtAccess && (described.RelocateDataFile() || described.chooseDatabaseFile())) {
        try {
            described.SaveToFile();
        } catch (const Error &) {
            answersKept()[realCompanyFile(described.FileName())] = described.databaseName_;
        }
    }
    ResetConnectorProgress();
    Assign(described);
    loadedFrom_ = described.FileName();
}

/// Follows a database file that was moved from the maker's former data folder to the present one.
bool TAppDatabaseADO::RelocateDataFile()
{
    const QString folder = QDir::cleanPath(withForwardSlashes(folderOf(databaseName_)));
    if (folder.compare(dataFolderOf(TAppVars::GetOldCompanyFolder()), Qt::CaseInsensitive) != 0)
        return false;
    const QString moved = findIgnoringCase(
        JoinPath(dataFolderOf(GetAppVarsClass().GetCompanyFolder()), fileNameOf(databaseName_)));
    if (!isFile(moved))
        return false;
    SetDatabaseName(moved);
    return true;
}

/// A file of the same name as the database or the company, if it isn't the database that the company file
/// names.
QString TAppDatabaseADO::databaseBeside() const
{
    const QString companyFile = realCompanyFile(FileName());
    for (const QString &name : {fileNameOf(databaseName_), withExtension(fileNameOf(companyFile), ".mdb")}) {
        const QString file = findIgnoringCase(JoinPath(folderOf(companyFile), name));
        if (isFile(file) && !isOneFile(file, databaseName_) && !isOneFile(file, ignoredDatabase_))
            return file;
    }
    return {};
}

/// True for an answer that is to be written into the company file.
bool TAppDatabaseADO::chooseDatabaseFile()
{
    const QString beside = databaseBeside();
    if (beside.isEmpty() || !canAsk())
        return false;
    const QString kept = answersKept().value(realCompanyFile(FileName()));
    if (kept == databaseName_ || kept == beside) {
        SetDatabaseName(kept);
        return false;
    }
    const Answer answer = ask(
        {.text = Format(::tr("Le dossier « %s » utilise cette base de données :%s\n\nMais une autre est à "
                             "côté de son fichier :%s\n\nUtiliser celle qui est à côté du fichier ?"),
                        fileNameOf(FileName()), placeOf(databaseName_), placeOf(beside)),
         .buttons = Answer::Yes | Answer::No | Answer::Cancel,
         .defaultAnswer = Answer::Cancel});
    if (answer == Answer::Yes)
        SetDatabaseName(beside);
    else if (answer == Answer::No)
        SetIgnoredDatabase(beside);
    else
        throw EAbort();
    return true;
}

QString companyFileText(const TAppDatabase &company, const QString &path)
{
    ObjectNode described = parseObjectTree(writeObjectText(company));
    for (PropertyNode &property : described.properties) {
        QString &value = property.value.text;
        if (property.name == "DatabaseName" && !extensionOf(value).isEmpty() &&
            isOneFile(folderOf(value), folderOf(realCompanyFile(path))))
            value = fileNameOf(value);
    }
    return printObjectTree(described);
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
    // Only a company that is being made has no file yet. Without this test the previous company would open
    // under the missing one's name.
    if (active && !GetConnected() && !FileName().isEmpty() && !isFile(FileName()) &&
        (databaseName_.isEmpty() || !loadedFrom_.isEmpty()) && !guarded([this] { LoadFromFile(); }))
        return;
    TAppDatabase::SetActive(active);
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
        const bool isInUse = error.kind() == DatabaseError::InUse;
        const QString holder = isInUse ? holderOfWholeFile(findIgnoringCase(databaseName_)) : QString();
        recordFailure(holder.isEmpty() ? error : DatabaseError(DatabaseError::InUse, holder));
        if (error.kind() == DatabaseError::Cancelled)
            return;
        reason = isInUse ? (LoadText(DatabaseInUse) + "\n\n" + holder).trimmed() : error.message();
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
