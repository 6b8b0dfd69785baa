#include "settlements/third_parties/PostalAddress.h"

#include "business/company/Province.h"
#include "business/objects/BusinessObject.h"
#include "foundation/company/Database.h"

#include <QScopedValueRollback>

namespace {

constexpr int NoRow = -1;

} // namespace

PostalAddress::PostalAddress(TAppObjData &object, const QString &columnPrefix, const QString &fieldPrefix)
    : postCode_(&object.field(columnPrefix + "CP")), town_(&object.field(columnPrefix + "Ville")),
      countryID_(object.FieldByName(columnPrefix + "paID")),
      country_(object.FieldByName(columnPrefix + "Pays")),
      rowID_(&object.GetFields().AddField(fieldPrefix + "CPID", varString)),
      province_(&object.GetFields().AddField(fieldPrefix + "Prov", varString))
{
    rowID_->DefaultValue = QString::number(NoRow);
    province_->SetReadOnly(true);
}

void PostalAddress::startIn(const QString &country)
{
    if (!countryID_ || country.isEmpty())
        return;
    countryID_->SetAsString(country);
    fieldChanged(countryID_);
}

void PostalAddress::loaded()
{
    rowID_->SetAsInteger(NoRow);
    SetProvinceFromPostCode();
}

void PostalAddress::SetProvinceFromPostCode()
{
    province_->SetAsString(
        GetProvinceFromCP(postCode_->GetAsString(), countryID_ ? countryID_->GetAsString() : QString()));
}

void PostalAddress::fieldChanged(const TAppObjField *field)
{
    if (!field)
        return;
    if (field == postCode_) {
        SetProvinceFromPostCode();
        lookUp("cpCode", postCode_->Value());
    } else if (field == rowID_) {
        if (const int id = convertValue<int>(rowID_->Value()).value_or(NoRow); id != NoRow)
            lookUp("cpID", id);
    } else if (field == countryID_) {
        SetProvinceFromPostCode();
        if (!countryID_->IsNull())
            country_->SetValue(
                GetAppDatabase().value("SELECT paPays FROM Pays WHERE paID=?", {countryID_->Value()}));
    }
}

void PostalAddress::lookUp(const QString &column, const QVariant &value)
{
    if (lookingUp_)
        return;
    const QScopedValueRollback guard(lookingUp_, true);

    enum { ID, Code, Town, Country };
    const QString select = "SELECT cpID, cpCode, cpVille, paID FROM CodePost LEFT JOIN Pays ON paID=cppaID";
    const QVariantList row =
        GetAppDatabase().rows(select + " WHERE " + column + "=? ORDER BY cpID", {value}).value(0);
    if (row.isEmpty()) {
        town_->SetValue(nullValue());
        rowID_->SetAsInteger(NoRow);
        return;
    }
    rowID_->SetValue(row[ID]);
    postCode_->SetValue(row[Code]);
    town_->SetValue(row[Town]);
    if (countryID_ && !isNothing(row[Country]))
        countryID_->SetValue(row[Country]);
}
