#pragma once

#include "documents/arithmetic/LineArithmetic.h"
#include "documents/arithmetic/TotalsArithmetic.h"

#include <functional>

class TVyNodePce;
class TVyPce;

/// What follows a change of a line, besides the subtotals.
struct LineCalc {
    bool line = true;
    bool totals = true;
    bool quantityRule = true; ///< a purchase's quantity may be raised to what its supplier asks
};

/// Keeps the figures of a document in step: it reads cells and fields, has documents/arithmetic compute, and
/// writes the results back. It holds no figure and runs no statement. Nothing changes unless the document
/// agrees to be edited.
class TVyPrixPce {
public:
    explicit TVyPrixPce(TVyPce &document) : document_(document) {}
    virtual ~TVyPrixPce() = default;
    Q_DISABLE_COPY_MOVE(TVyPrixPce)

    TVyPce &GetPce() const { return document_; }

    /// The way into every computation of a line.
    void LineChanged(LineChange change, TVyNodePce &line, LineCalc what = {});
    void RecalcSubtotals();
    /// The totals; with `lineLoop`, the lines follow the document's discounts too.
    virtual void RecalcAll(bool lineLoop, TotalChange change = TotalChange::Refresh);
    /// Every line from its price on, then the totals.
    void RecalcAllLines(TotalChange change = TotalChange::Refresh);
    /// After a discount or a total has been typed in the header. A total is reached through the discount, as
    /// nearly as three attempts come; that of a deposit document exactly.
    void ImposeTotal(TotalChange change);
    /// Brings one article line under the document's discounts.
    void CalcNetNet(TVyNodePce &line);
    void WriteLineCurrency(TVyNodePce &line);

    /// Runs `work`, which changes many lines, and computes subtotals, VAT codes and totals once, at its end.
    /// Until then the header shows the former totals. Can be nested.
    void inOneCalculation(const std::function<void()> &work);
    /// The recap is rebuilt at once, or at the end of `inOneCalculation`.
    void vatCodesChanged();
    /// Rebuilds it now if that has been put off.
    void settleVatCodes();
    /// Lines have come or gone: VAT codes, subtotals and totals follow.
    void linesChanged();

protected:
    virtual void calcLine(TVyNodePce &line, LineChange change, const LineCalc &what) = 0;
    virtual void applyTerms(TVyNodePce &, const LineTerms &) {}
    virtual void CalcSubtotal(TVyNodePce & /*subtotal*/, const QList<TVyNodePce *> & /*articleLines*/) {}
    /// Whether every line depends on the totals.
    virtual bool sharesCarriage() const { return false; }
    virtual DepositFigures deposits() const { return {}; }
    virtual void WriteTotals(const DocumentTotals &, const DocumentTerms &) {}

    LineTerms lineTerms() const;

private:
    DocumentTerms documentTerms(TotalChange change) const;
    DocumentTotals CalcTotals(const DocumentTerms &terms, TotalChange change) const;
    void finishCalculation();
    void announceTotals(const DocumentTotals &totals, const DocumentTerms &terms);

    TVyPce &document_;
    int held_ = 0;
    struct Pending {
        bool vatCodes = false;
        bool subtotals = false;
        bool totals = false;
    } pending_;
};

/// Writes the totals of a sale or a purchase into its header.
class TVyPrixPceAchVte : public TVyPrixPce {
public:
    using TVyPrixPce::TVyPrixPce;

protected:
    DepositFigures deposits() const override;
    void WriteTotals(const DocumentTotals &totals, const DocumentTerms &terms) override;
};

class TVyPrixPceVte : public TVyPrixPceAchVte {
public:
    using TVyPrixPceAchVte::TVyPrixPceAchVte;

protected:
    void calcLine(TVyNodePce &line, LineChange change, const LineCalc &what) override;
    void applyTerms(TVyNodePce &line, const LineTerms &terms) override;
    void CalcSubtotal(TVyNodePce &subtotal, const QList<TVyNodePce *> &articleLines) override;
    DepositFigures deposits() const override;

private:
    SalesLine LoadValues(const TVyNodePce &line) const;
    void StoreValues(TVyNodePce &line, const SalesLine &figures);
    void storeFinalFigures(TVyNodePce &line, const SalesLine &figures);
};

class TVyPrixPceAch : public TVyPrixPceAchVte {
public:
    using TVyPrixPceAchVte::TVyPrixPceAchVte;

    /// Of the article lines.
    Currency GetTotalCost() const;

protected:
    void calcLine(TVyNodePce &line, LineChange change, const LineCalc &what) override;
    void applyTerms(TVyNodePce &line, const LineTerms &terms) override;
    void CalcSubtotal(TVyNodePce &subtotal, const QList<TVyNodePce *> &articleLines) override;
    bool sharesCarriage() const override { return true; }
    void WriteTotals(const DocumentTotals &totals, const DocumentTerms &terms) override;

private:
    PurchaseLine LoadValues(const TVyNodePce &line) const;
    void StoreValues(TVyNodePce &line, const PurchaseLine &figures);
    void storeFinalFigures(TVyNodePce &line, const PurchaseLine &figures);
    void applyOrderingRule(TVyNodePce &line);
};

/// A stock document has amounts and no totals.
class TVyPrixPceStk : public TVyPrixPce {
public:
    using TVyPrixPce::TVyPrixPce;

    void RecalcAll(bool, TotalChange) override {}

protected:
    void calcLine(TVyNodePce &line, LineChange change, const LineCalc &what) override;
};
