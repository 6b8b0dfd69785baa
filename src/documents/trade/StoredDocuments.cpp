#include "documents/trade/StoredDocuments.h"

#include "business/objects/BusinessObject.h"
#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "foundation/rights/UserRights.h"
#include "platform/values/Clock.h"
#include "settlements/TradeSide.h"

#include <QRegularExpression>

namespace {

constexpr TextId KindAndNumber{11039};

} // namespace

QString StoredDocuments::onThisSide(QString sql) const
{
    static const QRegularExpression salesPrefix(R"(\bv(e|l))");
    return side_.isPurchases ? sql.replace(salesPrefix, R"(a\1)") : sql;
}

QList<QVariantList> StoredDocuments::rows(const QString &columns, const QString &condition,
                                          const QVariantList &values) const
{
    return GetAppDatabase().rows(
        onThisSide("SELECT " + columns + " FROM " + side_.documentTable + " WHERE " + condition), values);
}

QVariant StoredDocuments::first(const QString &column, const QString &condition,
                                const QVariantList &values) const
{
    return rows(column, condition, values).value(0).value(0, nullValue());
}

QVariantList StoredDocuments::row(const QString &columns, int key) const
{
    return rows(columns, "veID=?", {key}).value(0);
}

QList<QVariantList> StoredDocuments::lineRows(const QString &columns, const QString &condition,
                                              const QVariantList &values) const
{
    const DocumentTables &tables = tablesOf(side_.family);
    const QString sql =
        QString("SELECT %1 FROM %2,%3 WHERE %4%5ID=veID AND vlType='A' AND %6")
            .arg(columns, tables.header, tables.lines, tables.linePrefix, tables.headerPrefix, condition);
    return GetAppDatabase().rows(onThisSide(sql), values);
}

QHash<QString, double> StoredDocuments::quantities(const QString &column, int key) const
{
    return quantities(column, "veID=?", {key});
}

QHash<QString, double> StoredDocuments::quantities(const QString &column, const QString &condition,
                                                   const QVariantList &values) const
{
    QHash<QString, double> quantities;
    for (const QVariantList &row : lineRows("vlarID," + column, condition, values))
        quantities[valueAs<QString>(row[0]).toUpper()] += std::abs(valueAs<double>(row[1]));
    return quantities;
}

QString StoredDocuments::description(int key) const
{
    const QVariantList found = key < 0 ? QVariantList() : row("veType,veNumero", key);
    const DocumentKind *kind = findDocumentKind(valueAs<int>(found.value(0)));
    return kind ? FormatText(KindAndNumber, kind->name(), valueAs<QString>(found[1])) : QString();
}

bool StoredDocuments::mark(int key, const Changes &changes, const QString &condition,
                           const QVariantList &values) const
{
    TAppDatabase &database = GetAppDatabase();
    QString sql = QString("UPDATE %1 SET veEditCntr=CASE WHEN veEditCntr>=%2 THEN 0 ELSE "
                          "COALESCE(veEditCntr,0)+1 END,veModiDate=?,veModiUser=?")
                      .arg(side_.documentTable)
                      .arg(TAppObjData::LastEditCount);
    QVariantList bound{now(), database.GetAppUser().UserCode};
    for (const auto &[column, value] : changes) {
        sql += ',' + column + "=?";
        bound << value;
    }
    sql += condition.isEmpty() ? " WHERE veID=?" : " WHERE veID=? AND " + condition;
    return database.execute(onThisSide(sql), bound << key << values) > 0;
}
