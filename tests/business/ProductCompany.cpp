#include "tests/business/ProductCompany.h"

#include "business/Registration.h"
#include "business/company/Parameters.h"
#include "foundation/Registration.h"
#include "tests/platform/DatabaseFixture.h"
#include "tests/support/Test.h"

ProductClasses::ProductClasses()
{
    registerFoundation();
    registerBusiness();
}

ProductCompany::ProductCompany()
{
    db().transaction([this] {
        insert("Pays", {{"paID", "ES"}, {"paPays", "España"}});
        insert("Pays", {{"paID", "FR"}, {"paPays", "Francia"}});
        insert("Departement", {{"dpID", "08"}, {"dpDep", "Barcelona"}, {"dppaID", "ES"}});
        insert("Departement", {{"dpID", "28"}, {"dpDep", "Madrid"}, {"dppaID", "ES"}});
        GetAppParams().field("soNom").SetAsString("Ferretería Sol");
        saveParameter("sopaID", "ES");
    });
}

void ProductCompany::saveParameter(const QString &name, const QVariant &value) const
{
    TAppParams &params = GetAppParams();
    if (params.Edit()) {
        params.field(name).SetValue(value);
        if (params.Post())
            return;
    }
    throw Error("Saving " + name + " failed: " + scriptedPrompts().shown.join(" | "));
}

void ProductCompany::insert(const QString &table, const QList<std::pair<QString, QVariant>> &columns) const
{
    QStringList names;
    QVariantList values;
    for (const auto &[name, value] : columns) {
        names << name;
        values << value;
    }
    db().InsertRecord(table, names, values, true);
}

QString ProductCompany::select(const QString &sql) const
{
    return rowsAsText(db().GetConnection(), sql);
}
