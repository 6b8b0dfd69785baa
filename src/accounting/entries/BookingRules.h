#pragma once

#include "accounting/entries/Accounts.h"

#include <array>
#include <optional>

struct TradeSide;

namespace accounting {

/// While the parameter of that name is on, an account that isn't empty is padded on the right with zeros, or
/// cut, to the company's length of accounts.
QString FillAccountWithZeros(const QString &account, const QString &fillParameter);

/// The accounts of one VAT code on one side of the trade.
struct VatAccounts {
    QString vat;
    QString vatWithSurcharge = {};         ///< of a sale to a customer who pays the surcharge
    QString carriageVatWithSurcharge = {}; ///< the same; empty when the company has named none
    QString surcharge = {};
    QString carriage;
    std::array<QString, 5> goods; ///< by `VatRegime`
};

/// What differs between sales and purchases.
struct SideRules {
    QString journal;
    QString thirdParty; ///< of those who have no account of their own
    QString discount;
    QString earlyPayment;
    QString withholding;
    QList<VatAccounts> byCode; ///< the last is for a number that is no VAT code

    const VatAccounts &ofCode(int code) const
    {
        return code >= 0 && code < byCode.size() ? byCode[code] : byCode.last();
    }
};

/// The values of `cpTransLigne`.
enum class LineMode {
    ByArticle, ///< "D": the article's own account comes first
    ByVatCode, ///< "G"
    OneLine,   ///< any other: a sale has one line for all its goods
};

/// What the company's parameters say about accounting entries, read once for a transfer. Every account has
/// fallen back on the Spanish general chart where it is empty, and is filled with zeros where that is wanted.
struct BookingRules {
    static BookingRules ofCompany();

    const SideRules &of(const TradeSide &side) const;
    /// `own` is the account in its record, which may be empty.
    QString thirdPartyAccount(const TradeSide &side, const QString &own) const;

    SideRules sales, purchases;
    QString allSales;
    QString deposits;
    QString pendingVatPrefix;
    QString bank, bankJournal;

    LineMode lineMode;
    bool discountsApart; ///< the discount on a whole document has a line of its own
    int decimals;
    std::optional<int> thirdPartyLength; ///< none while their accounts aren't filled
    QString currencyCode;

    // With numbered places, such as "{0} N° {1}"
    QString documentLabel, depositLabel, payerLabel, bankLabel;
};

} // namespace accounting
