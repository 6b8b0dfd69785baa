#pragma once

#include "documents/trade/TradeDocument.h"

/// The invoice that replaces a corrected one. It comes and goes with the credit note that cancels that
/// invoice, and with the payment of 0 that nets what was open of the two. What had been paid of the invoice
/// leaves a rest of the credit note, which settles the corrective invoice, and does so again after each save.
///
///                  Trans   IDPrec    IDNext, IDFactRect
///     invoice      on      its own   the corrective invoice
///     credit note  on      invoice   the corrective invoice
///     corrective   off     invoice   none
///
/// It takes over the invoice's deposits, and gives them back when it is deleted; but an invoice that is
/// in the accounts neither loses nor gains a deposit document.
class TVyPceAchVteFactRectif : public TVyPceAchVte {
public:
    using TVyPceAchVte::TVyPceAchVte;

    /// Corrects an invoice, all or nothing. Gives the key of the corrective invoice, or Null.
    static QVariant Transfer(const TransferRequest &request);

protected:
    void AfterLoadHeader() override;
    bool DeleteRelated() override;

private:
    void restoreInvoice();
};

/// Like an invoice, it can't be deleted while it is the model of a periodic one.
class TVyPceVteFactRectif : public TVyPceAchVteFactRectif {
public:
    static constexpr int NavigatorType = DocType::SalesCorrective;
    using TVyPceAchVteFactRectif::TVyPceAchVteFactRectif;

protected:
    void BindTable() override;
};

class TVyPceAchFactRectif : public TVyPceAchVteFactRectif {
public:
    static constexpr int NavigatorType = DocType::PurchaseCorrective;
    using TVyPceAchVteFactRectif::TVyPceAchVteFactRectif;
};
