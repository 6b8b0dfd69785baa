// The version row, and bringing a database to the dictionary.

#include "foundation/SharedTexts.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/company/StoredVersion.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/SchemaConnector.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"

#include <QScopeGuard>

namespace {

constexpr TextId UsersAreConnected{609};
constexpr TextId NewerVersion{610};
constexpr TextId UpgradeQuestion{1510};
constexpr TextId NewerLevel{1511};
constexpr TextId CompactingStatus{23800};

} // namespace

bool needsUpgrade(TAppDatabase &database)
{
    const TAppDictionary &dictionary = database.GetDictionary();
    const double stored = DotStrToFloat(database.Version);
    const double declared = DotStrToFloat(dictionary.Version());
    if (database.Level > dictionary.Level())
        throw UpgradeRefusal(NewerLevel);
    if (stored > declared)
        throw UpgradeRefusal(NewerVersion);
    return stored < declared || database.Level < dictionary.Level();
}

void TAppDatabase::ReadAppInfo()
{
    // Older companies lack the last columns, and an empty database the table.
    QHash<QString, QVariant> info;
    if (GetDatabaseDictionary().FindTable("AppInfo")) {
        LoadObjectFields(
            [&info](const QString &name, const QVariant &value) { info.insert(name.toLower(), value); },
            "SELECT * FROM AppInfo");
        if (lastFailed_)
            throw *lastError_;
    }
    Version = valueAs<QString>(info["aiversion"]);
    FileType = valueAs<QString>(info["aitype"]);
    UserDictionaryText = valueAs<QString>(info["aiuserdico"]);
    Level = valueAs<int>(info["ailevel"]);
    MultiBase = valueAs<bool>(info["aimultiple"]);
}

void TAppDatabase::WriteAppInfo()
{
    const QStringList fields{"aiVersion", "aiType", "aiLevel", "aiUserDico", "aiMultiple"};
    const QVariantList values{Version, FileType, Level, UserDictionaryText, MultiBase};
    UpdateRecords("AppInfo", fields, values, {}, true);
    if (rowsAffected_ == 0)
        InsertRecord("AppInfo", fields, values, true);
}

bool TAppDatabase::UpgradeDatabase(UpgradeKind kind)
{
    if (!GetConnected())
        return false;
    try {
        if (kind != ukNewFile) {
            const bool older = isOlderThanDictionary();
            if (!older && kind == ukOpening)
                return true;
            if (older && !userAcceptsUpgrade())
                return false;
        }
        if (!confirmUpgrade({kind, Version, Level}))
            return false;
        if (!runUpgrade(kind))
            return true;
    } catch (const UpgradeRefusal &refusal) {
        showWarning(refusal.message());
        return false;
    } catch (const EAbort &) {
        return false;
    } catch (const Error &error) {
        showError(error.message());
        return false;
    }

    // A new file has no unused space.
    if (kind != ukNewFile) {
        ShowDatabaseStatus(LoadText(CompactingStatus));
        CompactDatabase();
        ShowDatabaseStatus({});
    }
    AfterStructureUpdate();
    return GetConnected();
}

bool TAppDatabase::isOlderThanDictionary()
{
    return needsUpgrade(*this);
}

bool TAppDatabase::userAcceptsUpgrade()
{
    if (UpgradeWithoutQuestion && Level == GetDictionary().Level())
        return true;
    return ask({.text = LoadText(UpgradeQuestion),
                .kind = MessageKind::Warning,
                .buttons = Answer::Yes | Answer::No,
                .defaultAnswer = Answer::No,
                .title = LoadText(Text::WarningTitle)}) == Answer::Yes;
}

/// False when somebody else did the work while the user was being asked.
bool TAppDatabase::runUpgrade(UpgradeKind kind)
{
    const auto idle = qScopeGuard([] { ShowDatabaseStatus({}); });
    auto takeBack = qScopeGuard([this, before = std::tuple(Version, Level, UserDictionaryText, MultiBase)] {
        std::tie(Version, Level, UserDictionaryText, MultiBase) = before;
        // The failure to tell is the first one; the next upgrade reads the structure again anyway.
        try {
            GetConnector().SyncDatabaseDictionary();
        } catch (const Error &) {
        }
    });

    bool needed = true;
    if (kind == ukNewFile) {
        transaction([&] {
            GetConnector().SyncDatabaseDictionary();
            MultiBase = GetDictionary().Options().testFlag(doMultiBases);
            UpdateStructure({kind, Version, Level}, false);
        });
    } else {
        underSystemLock([&] { needed = upgradeIfStillNeeded(kind); });
    }
    takeBack.dismiss();
    // They have been made anew, which whoever asked for it sees by this.
    GetConnector().RenewedColumns.clear();
    return needed;
}

bool TAppDatabase::upgradeIfStillNeeded(UpgradeKind kind)
{
    GetConnector().SyncDatabaseDictionary();
    ReadAppInfo();
    const bool older = isOlderThanDictionary();
    if (!older && kind == ukOpening)
        return false;
    if (older) {
        const std::optional<int> marked = CountConnectedUsers();
        if (!marked)
            throw Error(LastErrorText());
        const QStringList users = *marked > 0 ? othersAtWork(*this) : QStringList();
        if (!users.isEmpty())
            throw UpgradeRefusal(UsersAreConnected, users);
    }
    UpdateStructure({kind, Version, Level}, !older);
    return true;
}

void TAppDatabase::UpdateStructure(const Upgrade &upgrade, bool applyUserColumns)
{
    GetConnector().UpdateDatabase(applyUserColumns ? umApplyUserColumns : umKeepUserColumns);
    if (GetAppOptions().IsDebug())
        saveUpdateScript();
    GetConnector().SyncDatabaseDictionary();
    if (applyUserColumns)
        UserDictionaryText = GetDictionary().GetUserColumnsText();
    if (upgrade.kind == ukNewFile && MultiBase)
        addMainBase();

    upgradeData(upgrade);

    Version = GetDictionary().Version();
    Level = GetDictionary().Level();
    WriteAppInfo();
}

void TAppDatabase::addMainBase()
{
    InsertRecord("AppBases", {"abID", "abNom"}, {1, "Main base"}, true);
    if (GetNextCounter("AppBases", "1").isEmpty())
        throw Error(LastErrorText());
}

void TAppDatabase::saveUpdateScript()
{
    // A program folder that can't be written is worth a message, not the upgrade.
    if (const auto *connector = dynamic_cast<TroDicoConnectorSQL *>(&GetConnector()))
        guarded([&] {
            writeFile(withExtension(programFile(), ".sql"), connector->Script().join('\n').toUtf8());
        });
}
