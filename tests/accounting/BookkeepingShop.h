#pragma once

#include "accounting/conversion/Selection.h"
#include "accounting/formats/FileFormat.h"
#include "tests/documents/TradeShop.h"

enum FormatId { IslaSoft = 9, Sp = 12, Librato = 27 };

/// One NAIL at that price.
inline Item goods(Currency price, int vatCode = 3)
{
    return {"NAIL", 1, price, 0, vatCode};
}

/// The shop with the rates of a new company (code 2: 8 % and 1 %; code 3: 18 % and 4 %), the journals VEN,
/// COM and BAN, the customer ANA and the supplier ACME, who have no accounts of their own, the article NAIL,
/// and the bank B1.
class BookkeepingShop : public TradeShop {
public:
    BookkeepingShop();

    /// A payment that is allocated to nothing; `bank` may be empty.
    int banked(const QString &party, Currency amount, const QString &bank = "B1",
               const TradeSide &side = salesSide(), QDate date = {2010, 3, 15}) const;
    /// Saves an invoice that deducts those deposits.
    static Doc invoiceLess(const QString &customer, const Items &items, const QList<Doc> &deposits,
                           const FieldValues &header = {});

    /// All that the company holds, converted.
    static std::unique_ptr<accounting::TComptaInfo> ledger(const accounting::FormatNeeds &needs = {});
    /// One text for each entry, as "D 430 118, H 700 100, H 47703 18". Throws the ledger's errors.
    static QStringList entries();
    /// The bytes of the format's files. Throws the ledger's errors.
    static QList<QByteArray> files(int formatId);
};

/// Makes an accounting folder, names it in the parameters, and gives the name of its chart, which holds a few
/// accounts and journals and has been through `statements`.
QString provideChart(const ProductCompany &company, const QStringList &statements = {});
