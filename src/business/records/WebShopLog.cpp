#include "business/records/WebShopLog.h"

#include "business/company/Parameters.h"
#include "foundation/company/Database.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/values/Value.h"

namespace {

const QString WhereRow = " WHERE wlID=? AND wlType=? AND wlSite=? AND wlTsf=?";

QVariantList pendingRow(const TWebLog &entry, int site)
{
    return {entry.ID, entry.LogType, site, false};
}

QVariantList sentRow(const TWebLog &entry, int site)
{
    return {entry.ID, entry.LogType, site, true};
}

/// No answer when the log can't be read.
std::optional<bool> exists(const QVariantList &row)
{
    const QVariant count = GetAppDatabase().SelectValue("SELECT COUNT(*) FROM WebLog" + WhereRow, row);
    return GetAppDatabase().lastFailed() ? std::nullopt : std::optional(valueAs<int>(count) > 0);
}

bool removeRow(const QVariantList &row)
{
    return GetAppDatabase().ExecSQL("DELETE FROM WebLog" + WhereRow, row);
}

bool allOrNothing(const std::function<bool()> &work)
{
    TAppDatabase &database = GetAppDatabase();
    if (!database.StartTransaction())
        return false;
    if (work())
        return database.Commit();
    database.Rollback();
    return false;
}

bool registerForSite(const TWebLog &entry, int site)
{
    if (entry.Action.compare(WebLogDelete, Qt::CaseInsensitive) == 0) {
        const std::optional<bool> wasSent = exists(sentRow(entry, site));
        if (!wasSent)
            return false;
        if (!*wasSent)
            return removeRow(pendingRow(entry, site));
    }
    return GetAppDatabase().DoSQLUpdateInsert("WebLog", {"wlAction", "wlInfoCompl", "wlModiDate"},
                                              {entry.Action, entry.InfoCompl, now()},
                                              {"wlID", "wlType", "wlSite", "wlTsf"}, pendingRow(entry, site));
}

QString presentShop()
{
    return GetAppParams().text("soSiteName");
}

} // namespace

bool TWebLog::Register() const
{
    return allOrNothing([this] {
        return std::ranges::all_of(GetAppVars().WeblogSites, [this](const TAutorisedSiteWeblog &site) {
            return !site.Codes.contains(LogType) || registerForSite(*this, site.Site);
        });
    });
}

bool TWebLog::SetTransferred(int site) const
{
    return allOrNothing([&] {
        const std::optional<bool> isPending = exists(pendingRow(*this, site));
        if (!isPending || !*isPending)
            return isPending.has_value();
        const QVariantList sent{true, toValue(DateTSF), toValue(DateImage), TailleImage};
        return removeRow(sentRow(*this, site)) &&
               GetAppDatabase().ExecSQL(
                   "UPDATE WebLog SET wlTsf=?, wlDateTsf=?, wlDateImage=?, wlTailleImage=?" + WhereRow,
                   sent + pendingRow(*this, site));
    });
}

void rememberDeletedWebOrder(const QString &number, const QVariant &cameIn)
{
    TAppDatabase &database = GetAppDatabase();
    database.execute("DELETE FROM WebLog WHERE wlID=? AND wlType=?", {number, wlDeletedOrder});
    database.execute("INSERT INTO WebLog (wlID, wlType, wlAction, wlInfoCompl, wlTsf, wlDateTsf) "
                     "VALUES (?, ?, ?, ?, ?, ?)",
                     {number, wlDeletedOrder, WebLogDelete, presentShop(), true, cameIn});
}

bool wasWebOrderDeleted(const QString &number, const QDateTime &placed)
{
    return !isNothing(GetAppDatabase().value(
        "SELECT wlID FROM WebLog WHERE wlID=? AND wlType=? AND wlInfoCompl=? AND wlDateTsf>=?",
        {number, wlDeletedOrder, presentShop(), placed}));
}

void forgetDeletedWebOrders(QDate day)
{
    GetAppDatabase().execute("DELETE FROM WebLog WHERE wlType=? AND wlDateTsf<?",
                             {wlDeletedOrder, toValue(day)});
}

QString GetWebLogPendingAction(int kind, int site, const QString &id)
{
    return valueAs<QString>(
        GetAppDatabase().value("SELECT wlAction FROM WebLog" + WhereRow, {id, kind, site, false}));
}
