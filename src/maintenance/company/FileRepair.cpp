#include "maintenance/company/FileRepair.h"

#include "foundation/SharedTexts.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/company/SqlServerTools.h"
#include "platform/Translation.h"
#include "platform/database/DatabaseFile.h"
#include "platform/database/SessionClaim.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QScopeGuard>

namespace {

constexpr TextId CompanyFileUnreadable{978};
constexpr TextId DatabaseCaption{979};
constexpr TextId DatabaseMissing{980};
constexpr TextId ErrorCode{981};
constexpr TextId TaskFailed{982};
constexpr TextId RepairFailed{984};
constexpr TextId UnlockAllFailed{986};
constexpr TextId UnlockOneFailed{987};
constexpr TextId LogOutAllFailed{988};
constexpr TextId LogOutOneFailed{989};
constexpr TextId UsersAreConnected{990};
constexpr TextId RepairCaption{991};
constexpr TextId CompactCaption{992};
constexpr TextId LocksCaption{993};
constexpr TextId UnlockOneCaption{994};
constexpr TextId UnlockAllCaption{995};
constexpr TextId LogOutOneCaption{996};
constexpr TextId LogOutAllCaption{997};
constexpr TextId LoggingOutAll{998};
constexpr TextId LoggingOutOne{999};
constexpr TextId Opening{1000};
constexpr TextId UnlockingAll{1001};
constexpr TextId UnlockingOne{1002};
constexpr TextId LocksRemoved{1003};
constexpr TextId RightsCaption{1021};
constexpr TextId FolderRightsCaption{1022};
constexpr TextId FolderRightsFailed{1023};
constexpr TextId GrantingFolderRights{1830};

bool folderRightsCanBeRepaired()
{
    return IsWindowsXP() && IsInCommonAppData(GetAppOptions().PathData());
}

class RepairRun {
public:
    RepairRun(const RepairPlan &plan, RepairProgress &progress)
        : plan_(plan), progress_(progress), database_(GetAppDatabaseADO())
    {
        database_.OnLogin = {};
        database_.CheckVersion = false;
        database_.IgnoreApplicationLock = true;
    }

    void RunTasks()
    {
        using namespace RepairTask;
        if (wants(FolderRights))
            task(LoadText(FolderRightsFailed), [this] { repairFolderRights(); });
        if (wants(Repair))
            task(LoadText(RepairFailed), [this] { workOnDatabase(RepairCaption); });
        if (wants(Compact))
            task(LoadText(Text::CompactFailed), [this] { workOnDatabase(CompactCaption); });

        if (wants(UnlockAll))
            task(LoadText(UnlockAllFailed), [this] { unlock(TAppDatabase::everybody); });
        else if (const QString &user = plan_.userToUnlock; wants(UnlockOne) && !user.isEmpty())
            task(FormatText(UnlockOneFailed, user), [&] { unlock(user); });

        if (wants(LogOutAll))
            task(LoadText(LogOutAllFailed), [this] { logOut(TAppDatabase::everybody); });
        else if (const QString &user = plan_.userToLogOut; wants(LogOutOne) && !user.isEmpty())
            task(FormatText(LogOutOneFailed, user), [&] { logOut(user); });

        runTools();
    }

private:
    bool wants(const QString &name) const { return plan_.tasks.contains(name); }

    /// What `work` throws is thrown again as `failure`, followed by its reason.
    void task(const QString &failure, const std::function<void()> &work)
    {
        try {
            work();
        } catch (const std::exception &) {
            throw Error((failure + '\n' + currentErrorText()).trimmed());
        }
        progress_.showPosition(0, 0);
    }

    void repairFolderRights()
    {
        progress_.showStatus(LoadText(GrantingFolderRights));
        if (!GrantUsersAccess(GetAppOptions().PathData()))
            throw EAbort();
    }

    void workOnDatabase(TextId caption)
    {
        const std::optional<CompanyDatabase> company = GetCompanyFileDatabase(plan_.companyFile);
        if (!company)
            throw Error(LoadText(CompanyFileUnreadable));
        if (compacted_)
            return;
        progress_.showStatus(LoadText(DatabaseCaption) + ": " + LoadText(caption));
        if (company->IsAccess)
            return compactFile(findIgnoringCase(company->DatabaseName), caption);

        const auto master = connectToMaster(company->server);
        const RunStatement run = statementsOn(*master);
        const QString &name = company->DatabaseName;
        if (caption == RepairCaption)
            asSingleUser(run, name, [&] { run(ServerSQL::repair(name), {}); });
        else
            run(ServerSQL::shrink(name), {});
    }

    /// It rebuilds tables and indexes, and so serves as the repair too.
    void compactFile(const QString &file, TextId caption)
    {
        if (!FileExistsQuiet(file))
            throw Error(FormatText(DatabaseMissing, QDir::toNativeSeparators(file)));
        requireNobodyIn(file);
        try {
            DatabaseFile::compact(file);
        } catch (const DatabaseError &error) {
            QString reason = error.message();
            if (error.nativeNumber() >= 0)
                reason += ". " + LoadText(ErrorCode) + ": " + QString::number(error.nativeNumber());
            throw Error(FormatText(TaskFailed, LoadText(caption), reason));
        }
        compacted_ = true;
    }

    void open()
    {
        if (database_.GetConnected())
            return;
        progress_.showStatus(LoadText(Opening));
        if (!database_.Open(plan_.companyFile))
            throw EAbort();
        progress_.showPosition(0, 0);
    }

    /// On a server, what concerns everybody is done with everybody shut out.
    void runStatement(bool forEverybody, const std::function<bool()> &statement)
    {
        const auto work = [&] {
            if (!statement())
                throw Error(database_.LastErrorText());
        };
        if (forEverybody && database_.DatabaseType() == adtSQLServer)
            asSingleUser(statementsOn(database_.GetConnection()), database_.DatabaseName(), work);
        else
            work();
    }

    void unlock(const std::optional<QString> &user)
    {
        open();
        progress_.showStatus(user ? FormatText(UnlockingOne, *user) : LoadText(UnlockingAll));
        runStatement(!user, [&] { return database_.removeLockRows(user); });
        progress_.rename(FormatText(LocksRemoved, database_.GetRowsAffected()));
    }

    void logOut(const std::optional<QString> &user)
    {
        open();
        progress_.showStatus(user ? FormatText(LoggingOutOne, *user) : LoadText(LoggingOutAll));
        const QString file = database_.GetConnection().fileName();
        if (user && !file.isEmpty() && SessionClaim::countAlive(file, *user) > 0)
            throw Error(tr("Cet utilisateur travaille encore dans ce dossier. Fermez le programme sur son "
                           "ordinateur ou, s'il ne répond plus, redémarrez cet ordinateur."));
        runStatement(!user, [&] { return database_.clearSessionFlags(user); });
        if (user && database_.GetRowsAffected() == 0)
            throw Error(tr("Ce code d'utilisateur n'existe pas dans ce dossier."));
    }

    void runTools()
    {
        QList<TFileRepairTool> tools = GetFileRepairTools();
        tools.removeIf([this](const TFileRepairTool &tool) { return !tool.Execute || !wants(tool.Name); });
        if (tools.isEmpty())
            return;

        database_.Close();
        database_.CheckVersion = true;
        database_.IgnoreApplicationLock = false;
        open();
        const SoleUse alone(database_);
        if (!alone)
            throw Error(alone.refusal(UsersAreConnected));
        for (const TFileRepairTool &tool : tools)
            task(LoadText(tool.Description), [&] { runTool(tool); });
    }

    void runTool(const TFileRepairTool &tool)
    {
        if (!tool.Execute(database_, progress_))
            throw EAbort();
    }

    const RepairPlan &plan_;
    RepairProgress &progress_;
    TAppDatabaseADO &database_;
    bool compacted_ = false;
};

} // namespace

void TFileRepairTools::Add(const TFileRepairTool &tool)
{
    const auto known = std::ranges::find(*this, tool.Name, &TFileRepairTool::Name);
    if (known == end())
        append(tool);
    else
        *known = tool;
}

TFileRepairTools &GetFileRepairTools()
{
    static TFileRepairTools tools;
    return tools;
}

QList<RepairListItem> repairList()
{
    using namespace RepairTask;
    const auto task = [](const char *name, TextId caption) {
        return RepairListItem{name, "  " + LoadText(caption)};
    };
    QList<RepairListItem> list{
        {"Database", LoadText(DatabaseCaption)}, task(Repair, RepairCaption),
        task(Compact, CompactCaption),           {"Verrous", LoadText(LocksCaption)},
        task(UnlockOne, UnlockOneCaption),       task(UnlockAll, UnlockAllCaption),
        task(LogOutOne, LogOutOneCaption),       task(LogOutAll, LogOutAllCaption),
    };
    if (folderRightsCanBeRepaired())
        list << RepairListItem{"DirRight", LoadText(RightsCaption)}
             << task(FolderRights, FolderRightsCaption);
    for (const TFileRepairTool &tool : std::as_const(GetFileRepairTools()))
        list << RepairListItem{tool.Name, (tool.Execute ? "  " : "") + LoadText(tool.Caption).trimmed()};
    return list;
}

bool runRepair(const RepairPlan &plan, RepairProgress &progress)
{
    if (!ReleaseAppDatabase())
        return false;
    // The object that lets a repair in without a log-in must not serve anything else.
    const auto release = qScopeGuard(ReleaseAppDatabase);
    return guarded([&] {
        const BusyCursor busy;
        auto failed = qScopeGuard([&] { progress.showPosition(-1, 0); });
        RepairRun(plan, progress).RunTasks();
        failed.dismiss();
    });
}
