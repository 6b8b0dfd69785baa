#pragma once

#include "documents/DocumentKinds.h"
#include "documents/arithmetic/VatRecap.h"
#include "report_models/Stationery.h"

/// The one description of all quotes, orders, notes and invoices, of every side.
class DocumentModel {
public:
    DocumentModel(TEpReport &report, const DocumentKind &kind, const QString &title, bool withPrices);
    void describe();

private:
    // DocumentData.cpp
    void addDocumentView();
    void addLineViews();
    void addPaymentViews();
    void addRelatedViews();

    // DocumentModel.cpp
    void addLetterhead(ReportBand &head);
    void addAddressee(ReportBand &head);
    void addFacts(ReportBand &head, double top);
    void addRemarks(ReportBand &head, double top);
    void addFurtherPages();
    void addLines();

    // DocumentFoot.cpp
    void addFoot(ReportBand &foot);
    void addVatTable(TEpRegion &side);
    void addPayment(TEpRegion &side, double top);
    void addTotals(TEpRegion &side);
    void addStockTotal(TEpRegion &side);

    /// A text that is written for sales, with the tables and columns of this family.
    QString named(const QString &text) const { return scriptOnSide(kind_.family, text); }
    /// What `text` gives for each VAT position, which stands for "{n}", joined by `separator`.
    QString overVatPositions(const QString &text, const QString &separator) const;
    bool isSales() const { return kind_.family == DocFamily::Sales; }
    bool isStock() const { return kind_.family == DocFamily::Stock; }
    /// The column of a line's price, which has no twin.
    QString priceColumn() const { return isSales() ? "vlPV" : isStock() ? "slPA" : "alPA"; }
    bool hasTaxes() const { return withPrices_ && !isStock(); }
    bool isBilled() const
    {
        return kind_.is(DocRole::Invoice, DocRole::Corrective, DocRole::CreditNote) || kind_.isDeposit();
    }
    bool isCredit() const { return kind_.isReturn() || kind_.is(DocRole::DepositCreditNote); }
    bool takesDeposits() const { return withPrices_ && isSales() && kind_.flags.testFlag(kfTakesDeposits); }
    bool namesAnInvoice() const { return kind_.is(DocRole::Corrective, DocRole::CreditNote); }

    static constexpr int VatPositions = TRecapTVA::Slots;
    static constexpr auto Group = "PorDocumento";
    /// Goods are also moved without prices, and then there is nothing to add up.
    static constexpr auto HasAmounts = "ColumnasUsadas['Importes']";

    TEpReport &report_;
    const DocumentKind &kind_;
    QString title_;
    bool withPrices_;
};
