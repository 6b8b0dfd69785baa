#pragma once

#include "accounting/entries/Accounts.h"
#include "platform/values/Currency.h"

#include <QDate>

#include <functional>
#include <vector>

namespace accounting {

enum class Sense : quint8 { Debit, Credit };
enum class EntryType : quint8 { Sale, Purchase, CustomerPayment, SupplierPayment };

inline Sense OppositeSense(Sense sense)
{
    return sense == Sense::Debit ? Sense::Credit : Sense::Debit;
}
/// "D" or "H".
QString SenseToText(Sense sense);
/// "V", "A", "R" or "D".
QString EntryTypeToText(EntryType type);

struct TCptaEcheance {
    QDate date;
    Currency amount;
    QString means;
};
using TCptaEcheances = QList<TCptaEcheance>;

/// What a document charges under one VAT code. The figures of a credit note are positive. Deposits may have
/// been charged under a code that the document itself has nothing of.
struct TRecapTVALigne {
    int code = 0;
    QString account = {}; ///< of its VAT
    double rate = 0;
    double surchargeRate = 0;
    Currency base = {};
    Currency depositBase = {};  ///< the part of `base` that deposits have invoiced
    Currency carriageBase = {}; ///< the part that is carriage
    Currency vat = {};
    Currency depositVat = {}; ///< the part of `vat` that deposits have charged
    Currency surcharge = {};
};

class TRecapTVA : public std::vector<TRecapTVALigne> {
public:
    /// Null when there is none.
    const TRecapTVALigne *FindByCode(int code) const;
};

struct TEcritureLigne {
    /// What the amount is. A surcharge is a `Vat` or `CarriageVat` line with `isSurcharge`.
    enum Role : quint8 { Other, Article, Vat, CarriageVat };

    QString account = {};
    Currency amount = {}; ///< never negative once the entry is normalised
    Sense sense = Sense::Debit;
    Role role = Other;
    bool isSurcharge = false;
    int vatCode = 0;
    QString label = {};
    QString mergedLabel = {}; ///< becomes the label when a line with another one is folded in
    TCptaEcheances dueDates = {};

    bool isTax() const { return role == Vat || role == CarriageVat; }
    Currency debit() const { return sense == Sense::Debit ? amount : Currency(); }
    Currency credit() const { return sense == Sense::Credit ? amount : Currency(); }
};

/// What an output format asks of the entries that it is given.
struct FormatNeeds {
    bool MergeByPortVat = false;    ///< the taxes of the carriage keep lines of their own
    bool KeepEmptyVatLines = false; ///< so does exempt VAT, and unused VAT accounts are listed
    bool taxesByCode = false;       ///< so do those of each VAT code, also where codes share an account
    bool taxIdKinds = false;        ///< every third party must say what kind of tax number it has
    int decimals = 2;               ///< of the amounts that it writes
};

/// The entry of one document or payment. All its lines have its date and its journal.
struct TEcritureCpta {
    EntryType type = EntryType::Sale;
    QDate date = {};
    QString journal = {};
    QString number = {}; ///< of the document; the key of a payment
    std::vector<TEcritureLigne> lines = {};

    // Of a document
    bool isCredit = false;
    bool isCorrective = false;
    VatRegime regime = VatRegime::Unknown;
    QDate deliveryDate = {};
    QString partyNumber = {};              ///< the account of the third party's line
    const TCompte *partyAccount = nullptr; ///< null when the third party no longer exists
    Currency depositsBase = {};            ///< what the deposits that it deducts come to without tax
    TRecapTVA recap = {};

    // Of the invoice that a corrective invoice corrects
    QString correctedNumber = {};
    QDate correctedDate = {};
    TRecapTVA correctedRecap = {};

    bool isPayment() const { return type != EntryType::Sale && type != EntryType::Purchase; }
    TEcritureLigne &AddLine(TEcritureLigne line) { return lines.emplace_back(std::move(line)); }
    /// Debits less credits, with each line rounded to so many decimals.
    Currency imbalance(int decimals) const;

    // The normalisation, in its order

    /// `keepExemptVat` spares the VAT lines of code 0.
    void DropZeroLines(bool keepExemptVat);
    /// Gives the account that takes the VAT of a code for those who pay the surcharge; it may be empty.
    using SurchargedVatAccount = std::function<QString(int vatCode)>;
    /// Leaves one positive line for each account; surcharge stays apart, and so does what `needs` names. The
    /// VAT of the carriage follows that of goods with surcharge to its account.
    void Normalize(const FormatNeeds &needs, const SurchargedVatAccount &accountOf);
    /// The lines of the first one's sense come first.
    void GroupBySense();
};

/// The entries of a transfer, in the order in which they were made.
using TGrdLivre = std::deque<TEcritureCpta>;

} // namespace accounting
