#include "accounting/chart/Chart.h"

#include "business/company/ProductParameters.h"
#include "foundation/installation/Paths.h"
#include "platform/database/ConnectionString.h"
#include "platform/files/Files.h"

namespace accounting {

namespace {

const QString ChartFile = "Cpta.dic";
const QString Accounts = "SELECT Numero,Intitule FROM Compte";
const QString Journals = "SELECT Code,Libelle,Devise,Type FROM Codejal";

constexpr int LongestAccount = 15;
constexpr std::chrono::seconds BusyWait{1};

} // namespace

void TCptDatabase::open(const QString &fileName)
{
    if (std::exchange(fileName_, fileName) == fileName && isOpen())
        return;
    connection_.close();
    if (folderOf(fileName).isEmpty())
        return;
    try {
        connection_.setBusyWait(BusyWait);
        connection_.open(
            connectionStringFor(FileSource{.fileName = findIgnoringCase(fileName), .readOnly = true}));
        connection_.value(Accounts);
        connection_.value(Journals);
        if (valueAs<QString>(connection_.value("PRAGMA quick_check(1)")) != u"ok")
            connection_.close();
    } catch (const DatabaseError &) {
        connection_.close(); // the company works without a chart
    }
}

QList<QVariantList> TCptDatabase::read(const QString &sql, const QVariantList &values)
{
    try {
        return connection_.rows(sql, values);
    } catch (const DatabaseError &) {
        connection_.close(); // the next use looks at the file afresh
        return {};
    }
}

ChartAnswer TCptDatabase::find(const QString &account)
{
    if (!read(Accounts + " WHERE Numero=?", {account}).isEmpty())
        return ChartAnswer::Found;
    return isOpen() ? ChartAnswer::Missing : ChartAnswer::Inactive;
}

QList<QVariantList> TCptDatabase::accounts(const QString &first, const QString &last)
{
    return read(Accounts + " WHERE Numero BETWEEN ? AND ? ORDER BY Numero",
                {first, last.leftJustified(LongestAccount, 'Z')});
}

QList<QVariantList> TCptDatabase::journals(int firstType, int lastType)
{
    return read(Journals + " WHERE Type BETWEEN ? AND ? ORDER BY Code", {firstType, lastType});
}

TCptDatabase &GetCptDatabase()
{
    TCptDatabase &chart = ProcessWide<TCptDatabase>::get();
    const QString folder = GetAppParamsVy().GetAccountingFolder();
    chart.open(folder.isEmpty() ? ChartFile : JoinPath(folder, ChartFile));
    return chart;
}

void FreeCptDatabase()
{
    ProcessWide<TCptDatabase>::end();
}

} // namespace accounting
