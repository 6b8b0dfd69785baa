#pragma once

#include <QList>
#include <QStringList>

/// A country. A length of 0 is not known; those of the VAT number include its two letters.
struct TPays {
    QString Code; ///< ISO 3166, two capitals.
    QString Name;
    int IbanLength = 0;
    int VatMinLength = 0;
    int VatMaxLength = 0;
};

class TPaysList {
public:
    /// An empty name is replaced by the code, a minimum of 0 by the maximum.
    void AddCountry(const QString &code, const QString &name);
    void AddCountryEx(const QString &code, const QString &name, int ibanLength, int vatMax, int vatMin);
    void SortByName();

    /// Null when there is none; "es" is not "ES".
    const TPays *FindByCode(const QString &code) const;

    int Count() const { return static_cast<int>(countries_.size()); }
    const TPays &GetItem(int index) const { return countries_.at(index); }
    auto begin() const { return countries_.begin(); }
    auto end() const { return countries_.end(); }

    // The rest of the interface, which nothing in the program calls.

    void FillCodesAndNames(QStringList &codes, QStringList &names, bool clearFirst) const;

private:
    QList<TPays> countries_;
};

/// The countries that the program knows, in the order of their names.
const TPaysList &PaysList();
