#pragma once

#include <QHash>
#include <QSet>
#include <QString>

#include <deque>

namespace accounting {

/// Where a third party pays its VAT: the values "F", "C", "E" and "X" of `TypeCompta`.
enum class VatRegime : quint8 { Unknown, Domestic, IntraCommunity, Abroad, Exempt };
VatRegime vatRegimeOf(const QString &letter);

enum class AccountKind : quint8 { Bank = 1, Expense, Income, Tax, Customer, Supplier };
enum class LineSide : quint8 { None, Sales, Purchases };

/// The name of an account that has several owners.
inline const QString SharedAccountName = "SUBCUENTA DUPLICADA";

/// One account that a transfer uses.
struct TCompte {
    QString number = {};
    QString name = {};
    AccountKind kind = AccountKind::Tax;
    /// An account that has a side is listed only when a line has an amount on it.
    LineSide lineSide = LineSide::None;
    VatRegime regime = VatRegime::Unknown;
    QString ownerKey = {}; ///< the name of the bank

    // Of a customer or supplier
    QString partyCode = {};
    QString exportName = {};
    QString address = {}, postCode = {}, city = {}, province = {}, countryCode = {}, country = {};
    QString contact = {}, phone = {}, fax = {};
    QString taxId = {}, secondTaxId = {};
    QString taxIdKind = {}; ///< "1" when `taxId` is the one that counts
    bool bearsSurcharge = false;

    bool isOfThirdParty() const
    {
        return !partyCode.isEmpty() && (kind == AccountKind::Customer || kind == AccountKind::Supplier);
    }
};

/// The accounts of a transfer, each number once, in the order of their first use. An account stays at its
/// address for as long as the list lives.
class TComptes {
public:
    /// The first account of a number is the one that is kept and given back.
    TCompte &AddAccount(const TCompte &account);
    /// Exact, case included; null when there is none.
    TCompte *FindByNumber(const QString &number) const { return byNumber_.value(number); }
    void noteUsed(const QString &number) { used_.insert(number); }

    /// Once all are added: renames the accounts of third parties that were added twice, and makes `listed`.
    void MergeAccounts(bool keepUnused);
    const QList<const TCompte *> &listed() const { return listed_; }

private:
    std::deque<TCompte> accounts_;
    QHash<QString, TCompte *> byNumber_;
    QSet<const TCompte *> addedTwice_;
    QSet<QString> used_;
    QList<const TCompte *> listed_;
};

} // namespace accounting
