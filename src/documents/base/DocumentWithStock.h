#pragma once

#include "documents/base/Document.h"
#include "documents/stock/ProductStock.h"

#include <map>

/// A document that moves stock. Its save and its delete hand the stock engine whatever makes the moves, or
/// for an order the ordered quantities, agree with the lines again, in the same transaction.
///
/// What a line posts follows from the table of kinds: its sign, times the quantity that no delivery or return
/// note has moved, or for an order the quantity that remains. Shortages only warn.
class TVyPceWithStock : public TVyPce {
public:
    explicit TVyPceWithStock(QObject *owner = nullptr);
    ~TVyPceWithStock() override;

    /// False once the stored document has been transformed, or the stored order closed or delivered.
    virtual bool IsStockActive() const;
    int GetStockMoveKind() const { return kind().stockMoveKind; }
    bool IsPurchaseSide() const { return !IsVente(); }

    // Signed, as the engine gets them
    double GetQteStockLine(const TVyNodePce &line) const { return postedQuantity(line.state()); }
    double GetQteStockOld(const LineState &loaded) const { return postedQuantity(loaded); }
    Currency GetPUStockLine(const TVyNodePce &line) const;
    Currency GetValStockLine(const TVyNodePce &line) const;

    /// With `force` it runs whatever the options say, and also tells when nothing is short.
    void CheckStockShortage(bool force) { CheckStockShortageList(Lines().lines(), force); }
    /// For a line that has just been typed: tells through `OnLineNotice`, where there is one.
    void CheckStockShortageLine(TVyNodePce *line, bool force);
    /// Tests the articles of `lines`, each with its quantity in the whole document, and lists what is short.
    void CheckStockShortageList(const QList<TVyNodePce *> &lines, bool force);
    /// Reads again from the articles which lines move stock.
    void RefreshSuiviStk();

    /// What the regeneration of many documents shares. It ends with `revaluation.Revalue()`.
    struct Regeneration {
        TVyStock revaluation;
        std::map<int, std::unique_ptr<TVyPce>> readers; ///< by kind
    };
    /// Writes the moves of a stored document anew. The caller has removed the former ones.
    static bool RegenerateStockMoves(int id, int type, Regeneration *shared = nullptr);

protected:
    /// Adds the requests of the present lines. `cancelAll` takes back what they have posted.
    virtual void WriteStockMove(TVyStock &stock, bool cancelAll, bool regenerateAll);
    /// What the shortage check counts.
    virtual double GetQteLine(const TVyNodePce &line) const { return line.GetAsFloat(pl().Qte); }
    virtual bool SkipStockShortageCheck() const;

    bool LockForWrite() override;
    bool RunSaveBatch() override;
    bool DeleteRelated() override;
    void ResetLineTracking() override;
    void AfterPasteLines(const QList<TVyNodePce *> &pasted, PasteMode mode) override;
    void DoChangeNode(TVyNodePce *left, TVyNodePce *entered) override;

private:
    struct Posting;
    using CheckedLine = std::pair<QString, double>;

    double postedQuantity(const LineState &line) const;
    bool postsStock() const;
    bool savePostsStock() const;
    bool dateHasMoved() const;
    bool needsRewriting(const TVyNodePce &line) const;
    void addRequest(TVyStock &stock, const Posting &posting);
    void addCancellation(TVyStock &stock, TVyNodePce *line, int lineId, const LineState &loaded);
    void AddDeletedLineMoves(TVyStock &stock);
    std::unique_ptr<TVyStock> createStock();
    std::unique_ptr<TVyStock> requestsOfSave();
    bool post(TVyStock &stock) const;
    bool isClosedOrder() const;
    bool GenerateStockMoves();
    CheckedLine checkedFormOf(const TVyNodePce *line) const;
    bool checksStock(bool force) const;
    TAppErrors shortagesOf(const QList<TVyNodePce *> &lines);
    void tellShortagesBeside(const QList<TVyNodePce *> &typed);

    CheckedLine entered_; ///< article and quantity of the focused line when it got the focus
};

/// Brings the lines of a document in line with their articles.
class TVyActualisation {
public:
    enum Option { RefreshTracking = 1 };

    /// Throws without a document.
    TVyActualisation(TVyPceWithStock *document, QFlags<Option> options);
    bool Execute();

private:
    TVyPceWithStock *document_;
    QFlags<Option> options_;
};
