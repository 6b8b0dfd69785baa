#include "webshop/upload/Selection.h"

#include "foundation/company/Database.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Value.h"

namespace {

constexpr int PageSize = 1000;
const QString Always = "1=1";

} // namespace

ShopTable ShopTable::of(WebLogKind kind)
{
    CHECK_INVARIANT(kind != wlPicture);
    return kind == wlArticle    ? ShopTable{kind, "Article", "arID"}
           : kind == wlCustomer ? ShopTable{kind, "Client", "clID"}
                                : ShopTable{kind, "Representant", "rpID"};
}

QString ShopTable::offered() const
{
    return kind == wlArticle ? "arDispoWeb<>0" : kind == wlCustomer ? "clMail<>'' AND clType='C'" : Always;
}

RecordSelection::RecordSelection(WebLogKind kind, int site, const UploadChoices &choices)
    : table_(ShopTable::of(kind)),
      // "+0" keeps the planner off the index on the kind, with which it would sort all rows for each page.
      pending_(QString("wlType+0=%1 AND wlSite=%2 AND wlTsf=0").arg(int(kind)).arg(site))
{
    if (!GetAppVars().WeblogSites.IsAuthorised(site, kind))
        return;
    if (kind == wlArticle)
        choose(choices.ArticleMode,
               {{"arID", choices.Articles}, {"arfaID", choices.Families}, {"arfoID", choices.Suppliers}});
    else if (kind == wlCustomer)
        choose(choices.CustomerMode, {{"clID", choices.Customers}, {"clfcID", choices.CustomerFamilies}});
    else if (choices.SendReps)
        parts_ = {records(Always), changes("rpID IS NULL AND wlAction=" + SQLTextLiteral(WebLogDelete))};
}

void RecordSelection::choose(SendMode mode, const QList<std::pair<QString, CodeRange>> &ranges)
{
    // The shop knows a customer by his e-mail. An article that was withdrawn from it is a change to send.
    const bool needsMail = table_.kind == wlCustomer;
    if (mode == SendMode::All) {
        parts_ << records(table_.offered());
    } else if (mode == SendMode::Modified) {
        parts_ << changes(needsMail ? "wlInfoCompl<>''" : Always);
    } else if (mode == SendMode::ModifiedWithin) {
        parts_ << records("wlID IS NOT NULL AND " + (needsMail ? table_.offered() : Always));
        for (const auto &[column, range] : ranges)
            parts_.last().narrow(column, range);
    }
}

RecordSelection::Part RecordSelection::records(const QString &condition) const
{
    return {table_.key,
            QString("%1 LEFT JOIN WebLog ON wlID=%2 AND %3").arg(table_.name, table_.key, pending_),
            condition};
}

RecordSelection::Part RecordSelection::changes(const QString &condition) const
{
    return {"wlID", QString("WebLog LEFT JOIN %1 ON %2=wlID").arg(table_.name, table_.key),
            pending_ + " AND " + condition};
}

void RecordSelection::Part::narrow(const QString &column, const CodeRange &range)
{
    for (const auto &[test, bound] : {std::pair(">=?", range.from), std::pair("<=?", range.to)}) {
        if (bound.trimmed().isEmpty())
            continue;
        condition += " AND " + column + test;
        values << UpperNoAccents(bound.trimmed());
    }
}

int RecordSelection::count() const
{
    int total = 0;
    for (const Part &part : parts_)
        total += valueAs<int>(GetAppDatabase().value(
            "SELECT COUNT(*) FROM " + part.tables + " WHERE " + part.condition, part.values));
    return total;
}

void RecordSelection::forEach(const SelectedColumns &columns, const std::function<void(const Rows &)> &take,
                              const std::function<void()> &afterPage) const
{
    for (const Part &part : parts_) {
        const QString sql =
            QString("SELECT %1%2, wlAction, wlInfoCompl, %3 FROM %4 WHERE %2>? AND %5 ORDER BY %2")
                .arg(SQLTop(PageSize), part.key, columns.list,
                     (QStringList(part.tables) + columns.leftJoins).join(" LEFT JOIN "), part.condition);
        QString last = "";
        for (int read = PageSize; read == PageSize; afterPage()) {
            Rows rows = GetAppDatabase().query(sql, QVariantList{last} + part.values);
            for (read = 0; rows.next(); ++read) {
                take(rows);
                if (read == PageSize - 1)
                    last = rows.text(Code);
            }
        }
    }
}

bool isProspect(const QVariant &code)
{
    return valueAs<QString>(GetAppDatabase().value("SELECT clType FROM Client WHERE clID=?", {code})) != u"C";
}
