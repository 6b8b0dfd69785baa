#pragma once

#include <QVariant>

class TAppObjData;
class TAppObjField;

/// Keeps the fields of one address in step: a post code, typed or picked by the id of its row, brings its
/// town, province and country, and a country's code brings its name. An unknown post code empties the town.
class PostalAddress {
public:
    /// Its columns are `columnPrefix` and "CP", "Ville", and where the table has them "paID" and "Pays". It
    /// adds the calculated fields `fieldPrefix` and "CPID" (-1 while no row is chosen) and "Prov".
    PostalAddress(TAppObjData &object, const QString &columnPrefix, const QString &fieldPrefix);

    /// For a new record, whose post code may still tell otherwise.
    void startIn(const QString &country);
    void loaded();
    void fieldChanged(const TAppObjField *field);

private:
    void lookUp(const QString &column, const QVariant &value);
    void SetProvinceFromPostCode();

    TAppObjField *postCode_;
    TAppObjField *town_;
    TAppObjField *countryID_;
    TAppObjField *country_;
    TAppObjField *rowID_;
    TAppObjField *province_;
    bool lookingUp_ = false;
};
