// The life of the database object: registration, company file, opening and closing.

#include "foundation/company/Database.h"

#include "foundation/ProcessWide.h"
#include "foundation/company/CrashRecovery.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/company/LockTable.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/SchemaConnector.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/TextTools.h"
#include "platform/Translation.h"
#include "platform/database/SessionClaim.h"
#include "platform/database/Statistics.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/files/ObjectText.h"
#include "platform/files/Sharing.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr TextId IdleStatus{50};
constexpr TextId UpdatingStatus{600};
constexpr TextId CompanyFileMissing{601};
constexpr TextId OpeningStatus{602};
constexpr TextId ClosingStatus{604};

TAppDatabase *currentDatabase = nullptr;
TAppDatabase::Event createdHandler;
TAppDatabase::Event destroyingHandler;

bool isPrivate(const QString &path)
{
    return !QFile::permissions(path).testAnyFlags(QFile::ReadGroup | QFile::ReadOther);
}

/// Those that a new file gets in the same folder.
void giveUsualRights(const QString &path)
{
    QFile sample(path + ".new");
    if (sample.open(QIODevice::WriteOnly | QIODevice::NewOnly)) {
        QFile::setPermissions(path, sample.permissions());
        sample.remove();
    }
}

} // namespace

AppDatabaseClass &GetAppDatabaseClass()
{
    static AppDatabaseClass registered = [] { return create<TAppDatabaseADO>(); };
    return registered;
}

AppDictionaryClass &GetAppDictionaryClass()
{
    static AppDictionaryClass registered = [] { return create<TAppDictionary>(); };
    return registered;
}

void SetAppDatabaseCreatedHandler(TAppDatabase::Event handler)
{
    createdHandler = std::move(handler);
}

void SetAppDatabaseDestroyingHandler(TAppDatabase::Event handler)
{
    destroyingHandler = std::move(handler);
}

TAppDatabase &GetAppDatabase()
{
    if (!currentDatabase) {
        currentDatabase = GetAppDatabaseClass()().release();
        atProcessEnd(FreeAppDatabase);
        currentDatabase->OnCreated = createdHandler;
        currentDatabase->OnDestroying = destroyingHandler;
        if (createdHandler)
            createdHandler(*currentDatabase);
    }
    return *currentDatabase;
}

bool AppDatabaseExists()
{
    return currentDatabase != nullptr;
}

void FreeAppDatabase()
{
    // Its handlers still reach it while it closes.
    delete currentDatabase;
    currentDatabase = nullptr;
}

TAppDatabase::TAppDatabase(QObject *owner)
    : QObject(owner), dictionaryClass_(GetAppDictionaryClass()),
      locks_(std::make_unique<LockTable>(connection_))
{
}

TAppDatabase::~TAppDatabase() = default;

void TAppDatabase::opening()
{
    Creatable::opening();
    RegisterUserRightCheck([this](int id, int mask, bool silent) { return CheckRight(id, mask, silent); },
                           this);
}

void TAppDatabase::closing()
{
    const auto unregister = qScopeGuard([this] { UnregisterUserRightCheck(this); });
    Close();
    if (OnDestroying)
        OnDestroying(*this);
    Creatable::closing();
}

TAppDictionary &TAppDatabase::GetDictionary()
{
    if (!dictionary_)
        dictionary_ = dictionaryClass_();
    return *dictionary_;
}

TroDictionary &TAppDatabase::GetDatabaseDictionary()
{
    if (!databaseDictionary_)
        databaseDictionary_ = create<TroDictionary>();
    return *databaseDictionary_;
}

TroDicoConnector &TAppDatabase::GetConnector()
{
    if (!connector_) {
        connector_ = CreateConnector();
        connector_->SetDictionary(&GetDictionary());
        connector_->SetDatabaseDictionary(&GetDatabaseDictionary());
        connector_->OnStep = [](TroDicoConnector &connector) {
            ShowDatabaseStatus(
                FormatText(UpdatingStatus, progressBar(connector.StepPosition(), connector.StepCount())));
        };
    }
    return *connector_;
}

void TAppDatabase::ResetConnectorProgress()
{
    if (connector_)
        connector_->ResetProgress();
}

void TAppDatabase::SetFileName(const QString &fileName)
{
    if (fileName == fileName_)
        return;
    Close();
    fileName_ = fileName;
}

void TAppDatabase::SetExclusive(bool exclusive)
{
    if (exclusive == exclusive_)
        return;
    Close();
    exclusive_ = exclusive;
}

void TAppDatabase::LoadFromFile(const QString &fileName)
{
    const QString path = findIgnoringCase(fileName.isEmpty() ? fileName_ : fileName);
    if (!QFileInfo(path).isFile())
        throw Error(FormatText(CompanyFileMissing, QDir::toNativeSeparators(path)));
    ResetConnectorProgress();
    const QString text = decodeText(readFile(path));
    try {
        readObjectText(text, *this);
    } catch (const Error &error) {
        throw Error(
            ::tr("Le fichier de société « %1 » est endommagé. Restaurez une sauvegarde, ou refaites-le.")
                .arg(QDir::toNativeSeparators(path)) +
            "\n\n" + error.message());
    }
}

void TAppDatabase::LoadFromStream(QIODevice &stream)
{
    ResetConnectorProgress();
    readObjectText(decodeText(stream.readAll()), *this);
}

void TAppDatabase::SaveToFile(const QString &fileName) const
{
    const QString path = findIgnoringCase(fileName.isEmpty() ? fileName_ : fileName);
    const bool isNew = !QFileInfo::exists(path);
    writeFile(path, companyFileText(*this, path).toUtf8(), {.ownerOnly = holdsPassword()});
    if (holdsPassword())
        return;
    // A file that is replaced keeps its rights, also those that a password once called for, but not its
    // group.
    const bool hadRights = !isNew && !isPrivate(path);
    if (!hadRights)
        giveUsualRights(path);
    if (!hadRights || QFile::permissions(path).testFlag(QFile::WriteGroup))
        shareWithFolder(path);
}

void TAppDatabase::SaveToStream(QIODevice &stream) const
{
    const QByteArray text = writeObjectText(*this).toUtf8();
    if (stream.write(text) != text.size())
        throw Error(stream.errorString());
}

bool TAppDatabase::CreateDatabase()
{
    const QScopedValueRollback state(State, dbCreating);
    return CreateDatabaseFile();
}

bool TAppDatabase::Open(const QString &fileName)
{
    if (!fileName.isEmpty())
        SetFileName(fileName);
    SetActive(true);
    return GetConnected();
}

void TAppDatabase::SetActive(bool active)
{
    if (active == GetConnected() && !linkIsDown())
        return;
    const QScopedValueRollback state(State);
    const auto idle = qScopeGuard([] { ShowDatabaseStatus({}); });
    if (!active || linkIsDown())
        shutDown();
    if (active)
        connectAndAdmit();
}

void TAppDatabase::connectAndAdmit()
{
    State = dbOpening;
    ShowDatabaseStatus(FormatText(OpeningStatus, QDir::toNativeSeparators(fileName_)));
    if (!fileName_.isEmpty() && QFileInfo(findIgnoringCase(fileName_)).isFile())
        LoadFromFile();
    Connect();
    if (!GetConnected())
        return;

    companyIsOpen_ = true;
    bool admitted = false;
    guarded([&] { admitted = admit(); });
    if (!admitted)
        shutDown();
}

bool TAppDatabase::admit()
{
    readStructure();
    if (!IgnoreApplicationLock && GetDatabaseDictionary().FindTable("AppLock")) {
        if (OnLogin)
            offerCrashRecovery(*this);
        // A row that can't be removed is told as a conflict.
        attempt([this] { locks_->removeIfLeftBehind(applicationLockID()); });
        if (ReadLockInfo(applicationLockID()) || lastFailed_) {
            ShowLockConflict();
            return false;
        }
    }
    if (CheckVersion && !UpgradeDatabase(ukOpening))
        return false;
    try {
        updateStatistics(GetConnection(), Surveyed::Grown);
    } catch (const DatabaseError &) {
        // A company that is busy or read-only works without them, and the next opening tries again.
    }
    return !OnLogin || OnLogin(*this);
}

void TAppDatabase::readStructure()
{
    GetConnector().SyncDatabaseDictionary();
    ReadAppInfo();
    GetDictionary().MergeUserObjects(GetDatabaseDictionary());
    GetDictionary().LoadUserColumnsText(UserDictionaryText);
}

void TAppDatabase::shutDown()
{
    State = dbClosing;
    ShowDatabaseStatus(FormatText(ClosingStatus, QDir::toNativeSeparators(fileName_)));
    while (connection_.inTransaction())
        connection_.rollback();

    locks_->giveUpAllBut(applicationLockID());
    settleLocks();
    // The user must know: his next log-in will be refused.
    if (!Logout())
        showError(::tr("La fin de votre session n'a pas pu être enregistrée.") + "\n\n" + LastErrorText());

    // Nothing of this company may reach the next one.
    locks_->forgetUnsettled();
    codesRolledBack_.clear();
    forgetUser();
    companyIsOpen_ = false;
    Disconnect();
    DoClosed();
}

void TAppDatabase::Disconnect()
{
    if (dictionary_)
        dictionary_->RemoveUserObjects();
    connector_.reset();
    connection_.close();
}

void TAppDatabase::DoClosed()
{
    if (OnClosed)
        OnClosed(*this);
}

void TAppDatabase::ShowDatabaseStatus(const QString &text)
{
    SendMessageToMainForm(WM_SHOWSTATUS{text.isEmpty() ? LoadText(IdleStatus) : text});
}

QString TAppDatabase::progressBar(int position, int count)
{
    constexpr int Width = 50;
    return ProgressBarText(position, std::max(count, 1), Width);
}

QString TAppDatabase::FormatElapsed(std::chrono::seconds duration)
{
    const auto seconds = std::abs((duration % std::chrono::days(1)).count());
    return QString("%1 m %2 s").arg(seconds / 60).arg(seconds % 60);
}

double DotStrToFloat(const QString &text)
{
    const double number = text.toDouble();
    return std::isfinite(number) ? number : 0;
}
