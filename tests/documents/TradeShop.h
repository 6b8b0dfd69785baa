#pragma once

#include "documents/kinds/TradeKinds.h"
#include "tests/documents/StockShop.h"

/// One line as a user types it. What isn't given stays as the article or the document has it.
struct Item {
    QString article;
    double quantity = 1;
    std::optional<Currency> price = {};
    double discount = 0;
    std::optional<int> vatCode = {};
};
using Items = QList<Item>;

/// Names a stored document.
struct Doc {
    int type = -1;
    int key = -1;

    const TradeSide &side() const { return TVyPceAchVte::IsTypeVente(type) ? salesSide() : purchaseSide(); }
};

/// The shop that sells and buys. The default VAT code, 3, has 21 % and a surcharge of 5.2 %; code 2 has 10 %.
///
/// Its books agree only when each document agrees with its lines, its due dates, its deposits and its stock
/// moves, no number is used twice, and the articles' ordered quantities are what remains on the orders.
///
///     const Doc invoice = shop.invoice("ANA", {{"NAIL", 3, "20.00"_eur}});
///     shop.pay(invoice, "50.00"_eur);
///     QCOMPARE(shop.owedBy("ANA"), "22.60"_eur);
class TradeShop : public StockShop {
public:
    using Document = std::unique_ptr<TVyPceAchVte>;

    TradeShop();

    // Each saves a new document. The fields of `header` are named with "ve" on either side, and set before
    // the lines.

    static Doc enter(int type, const QString &party, const Items &items, const FieldValues &header = {});
    static Doc quote(const QString &customer, const Items &items)
    {
        return enter(DocType::SalesQuote, customer, items);
    }
    static Doc order(const QString &customer, const Items &items)
    {
        return enter(DocType::SalesOrder, customer, items);
    }
    static Doc deliver(const QString &customer, const Items &items)
    {
        return enter(DocType::SalesDeliveryNote, customer, items);
    }
    static Doc invoice(const QString &customer, const Items &items)
    {
        return enter(DocType::SalesInvoice, customer, items);
    }
    static Doc credit(const QString &customer, const Items &items)
    {
        return enter(DocType::SalesCreditNote, customer, items);
    }
    static Doc purchase(const QString &supplier, const Items &items)
    {
        return enter(DocType::PurchaseInvoice, supplier, items);
    }
    static Doc deposit(const QString &customer, Currency withVat, int type = DocType::DepositInvoice);

    /// Saves a payment of the document's third party for its due dates, and gives its key.
    int pay(Doc document, Currency amount) const;
    /// Payment terms of equal instalments, due so many days after the document.
    QString terms(const QString &code, const QList<int> &days) const;

    // The objects

    /// The same as `enter`, left unsaved.
    static Document draft(int type, const QString &party, const Items &items = {},
                          const FieldValues &header = {});
    /// Loaded, as a form shows it.
    static Document reopen(Doc document);
    static TVyNodePce &addLine(TVyPce &document, const Item &item);
    static void set(TVyPce &document, const FieldValues &header);
    static Doc post(TVyPce &document);

    // What is stored, as `select` gives it. Columns are named with "ve" and "vl" on either side.

    QString headerOf(Doc document, const QString &columns) const;
    QString linesOf(Doc document, const QString &columns) const;
    /// As "60.5 on 14/04/2010, 60.5 on 14/05/2010".
    QString dueDatesOf(Doc document) const;
    QList<int> dueDateKeysOf(Doc document) const;
};

/// Whether the user has been shown the text of that number since the last call, whatever filled its places.
bool wasShown(int textNumber);
