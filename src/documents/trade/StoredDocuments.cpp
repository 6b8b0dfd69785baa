#include "documents/trade/StoredDocuments.h"

#include "business/objects/BusinessObject.h"
#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "foundation/rights/UserRights.h"
#include "platform/values/Clock.h"

namespace {

constexpr TextId KindAndNumber{11039};

} // namespace

QList<QVariantList> StoredDocuments::rows(const QString &columns, const QString &condition,
                                          const QVariantList &values) const
{
    return GetAppDatabase().rows(onSide(family_, "SELECT " + columns + " FROM PceVenEnt WHERE " + condition),
                                 values);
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
    const QString sql =
        "SELECT " + columns + " FROM PceVenEnt,PceVenLig WHERE vlveID=veID AND vlType='A' AND " + condition;
    return GetAppDatabase().rows(onSide(family_, sql), values);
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
    QString sql = QString("UPDATE PceVenEnt SET veEditCntr=CASE WHEN veEditCntr>=%1 THEN 0 ELSE "
                          "COALESCE(veEditCntr,0)+1 END,veModiDate=?,veModiUser=?")
                      .arg(TAppObjData::LastEditCount);
    QVariantList bound{now(), database.GetAppUser().UserCode};
    for (const auto &[column, value] : changes) {
        sql += ',' + column + "=?";
        bound << value;
    }
    sql += condition.isEmpty() ? " WHERE veID=?" : " WHERE veID=? AND " + condition;
    return database.execute(onSide(family_, sql), bound << key << values) > 0;
}
