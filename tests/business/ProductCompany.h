#pragma once

#include "platform/values/Value.h"
#include "tests/foundation/TestCompany.h"

/// Comes first among the bases, so that the company is made by the product's classes.
struct ProductClasses {
    ProductClasses();
};

/// A new company of the product, open with the administrator logged in. Call the registration of a later room
/// before making one.
///
/// Beside the default rows (titles, payment terms, depot 0) and parameters (VAT code 3 at 18 %, two decimals)
/// it is "Ferretería Sol" in Spain, and knows the countries ES and FR and the provinces 08 and 28.
class ProductCompany : private ProductClasses, public TestCompany {
public:
    ProductCompany();

    /// Saves a parameter as the options dialog does, so no colleague may be connected. Throws on failure.
    template <class T>
    void setParameter(const QString &name, const T &value) const
    {
        saveParameter(name, toValue(value));
    }

    /// Adds a row past the business objects: `insert("Unite", {{"unID", "KG"}, {"unLib", "Kilo"}})`.
    void insert(const QString &table, const QList<std::pair<QString, QVariant>> &columns) const;
    /// The answer to a query as "1,Ana|2,Bea", with "-" for Null.
    QString select(const QString &sql) const;

private:
    void saveParameter(const QString &name, const QVariant &value) const;
};
