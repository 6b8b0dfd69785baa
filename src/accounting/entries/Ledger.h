#pragma once

#include "accounting/entries/BookingRules.h"
#include "accounting/entries/Entry.h"
#include "platform/messages/ErrorList.h"

namespace accounting {

/// A customer or supplier, as far as its entries need it.
struct Party {
    QString account;
    QString name = {};
    QString title = {};
    VatRegime regime = VatRegime::Unknown;
};

/// The accounts and entries of one transfer.
///
/// Every entry in it is normalised, and either balances and has an account on each line, or is named in
/// `Errors`: a format writes nothing while that list holds anything. Parameters and third parties are read
/// once, so make a new one for each run.
class TComptaInfo {
public:
    explicit TComptaInfo(const FormatNeeds &needs) : needs_(needs) {}
    Q_DISABLE_COPY_MOVE(TComptaInfo)

    const BookingRules Rules = BookingRules::ofCompany();
    TComptes Accounts;
    TAppErrors Errors;

    /// Adds its account the first time. One that no longer exists adds none, and has the side's usual number.
    Party AddTiersAccount(const QString &code, const TradeSide &side);
    /// `kindName` tells an error's reader what the entry's number is of: "Factura".
    void AddEntry(TEcritureCpta entry, const QString &kindName);
    /// After the last entry.
    void MergeAccounts() { Accounts.MergeAccounts(needs_.KeepEmptyVatLines); }

    const TGrdLivre &Entries() const { return entries_; }
    qint64 CountLines() const { return lineCount_; }

private:
    Party readParty(const QString &code, const TradeSide &side);
    QString provinceOf(const QString &postCode, const QString &country);
    void check(const TEcritureCpta &entry, const QString &kindName);

    FormatNeeds needs_;
    TGrdLivre entries_;
    qint64 lineCount_ = 0;
    QHash<QString, Party> customers_, suppliers_;
    QHash<QString, QString> provinces_;
};

} // namespace accounting
