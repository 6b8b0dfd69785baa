#pragma once

#include "business/objects/DetailRows.h"
#include "documents/arithmetic/FigureChanges.h"
#include "documents/arithmetic/VatRecap.h"

class TVyPce;
class TVyTreeListPce;
struct LineOrigin;

/// The letters are stored.
enum class LineType : char { Blank = 0, Article = 'A', Text = 'T', Subtotal = 'S', PageBreak = 'P' };

/// The columns of a document's lines, named like those of the tables without the prefix. One that the kind
/// lacks is null, which reads as empty and takes nothing.
struct LineColumns {
    TreeColumn *arID, *LibCom, *Unite, *Qte, *MontHT, *TVA, *PR, *Remise, *RemiseC, *MontHTNet, *MontHTFrf;
    TreeColumn *QteLivre, *QteRest; ///< of orders
    TreeColumn *QteBL;              ///< of invoices and credit notes
    // Of sales
    TreeColumn *Marge, *MargeHT, *PV, *RemiseHT, *PVNet, *PVNetNet, *MargeNet, *MargeHTNet, *MontTTC,
        *MontTTCNet, *PVFrf, *PVNetFrf;
    // Of purchases; stock documents have `PA` too
    TreeColumn *PA, *PANet, *RefFrn, *QteMini, *MultipReap, *Delaislivr, *DateLivr, *FraisUnPo, *FraisUn,
        *FraisPo, *Frais, *PRTot, *PAFrf, *PANetFrf;

    /// For a kind that has an eco-tax to fill in.
    struct EcoTax {
        TreeColumn *code, *unitWithTax, *totalWithTax, *unit, *total, *vat;
    } ecoTax;

    static LineColumns of(const RowList &list, const QString &prefix);
    /// The column whose counter-value `column` shows; null for any other.
    TreeColumn *convertedBy(const TreeColumn &column) const;
};

/// What decides the stock posting of a line.
struct LineState {
    LineType type = LineType::Blank;
    QString article = {};
    bool tracked = false;
    int stockMoveId = -1;
    double quantity = 0;
    double delivered = 0;    ///< `QteLivre`
    double remaining = 0;    ///< `QteRest`
    double movedByNotes = 0; ///< `QteBL`
    Currency purchasePrice = {};
    Currency cost = {};
    Currency totalCost = {};

    bool movesStock() const { return tracked && type == LineType::Article; }
};

struct TDeletedNodePce : TDeletedNode {
    LineState Loaded;
    std::shared_ptr<LineOrigin> Origin;
};

/// One line of a document: its cells, and the values that no column shows.
///
/// `SetValue` and `SetText` are what a user does: the line and the totals follow. `store` only writes. Every
/// setter first asks the document to be edited, and marks the line when the value changes.
class TVyNodePce : public TNodeCom {
public:
    static constexpr int ArticleItem = 19;
    static constexpr int NoItem = -1;
    static constexpr int NoMove = -1;

    explicit TVyNodePce(TVyTreeListPce &list);

    TVyTreeListPce &list() const;
    /// Null in a copy list.
    TVyPce *GetPce() const;
    TVyNodePce *next() const { return static_cast<TVyNodePce *>(GetNextSibling()); }
    TVyNodePce *previous() const { return static_cast<TVyNodePce *>(GetPrevSibling()); }

    LineType Type() const { return type_; }
    void SetLineType(LineType type) { change(type_, type); }
    bool isArticle() const { return type_ == LineType::Article; }
    /// `ArticleItem` while the line refers to a stored article.
    int ItemType() const { return itemType_; }
    void SetItemType(int type) { change(itemType_, type); }
    int Ordre() const { return ordre_; }
    void SetOrdre(int ordre) { change(ordre_, ordre); }
    bool SuiviStk() const { return suiviStk_; }
    void SetSuiviStk(bool tracked) { change(suiviStk_, tracked); }
    int StockMoveId() const { return stockMoveId_; }
    void SetStockMoveId(int id) { change(stockMoveId_, id); }

    int TVA() const { return vatCode_; }
    /// Also shows its label. When the document has no room for a seventh code, the user is told and the line
    /// gets one that is there. Computes nothing.
    void SetTVA(int code);
    int GetTVAIdDef() const;

    /// Of a purchase: whether its charges were given as a rate, "P", or as an amount, "M".
    const QString &FraisUnOr() const { return fraisUnOr_; }
    void SetFraisUnOr(const QString &origin) { change(fraisUnOr_, origin); }
    const QString &FraisOr() const { return fraisOr_; }
    void SetFraisOr(const QString &origin) { change(fraisOr_, origin); }
    bool PRForce() const { return prForce_; }
    void SetPRForce(bool forced) { change(prForce_, forced); }

    int QteDecimals() const { return qteDecimals_; }
    virtual void SetQteDecimals(int decimals);
    int GetUnitDecimals() const;
    /// Whether they changed.
    bool ReloadDecimals();
    /// The quantity to deliver now; it isn't stored.
    double QteALivrer() const { return qteALivrer_; }
    virtual void SetQteALivrer(double quantity) { qteALivrer_ = quantity; }

    /// Writes a cell and lets nothing follow.
    template <class T>
    void store(const TreeColumn *column, const T &value)
    {
        storeValue(column, toValue(value));
    }

    /// Whether it has never been saved.
    bool isNew() const { return !stored_; }
    LineState state() const;
    LineState Loaded; ///< as stored

    /// What has been delivered was the former article: another code clears it, the stored one brings it back.
    void takeArticleCode(const QString &code);
    QString ArticleCode;    ///< the last one that was looked up
    bool IsScanned = false; ///< its article was found by the bar code that was typed last
    /// Whether the description was typed since the article was chosen and the line was last saved.
    bool IsDescribedByHand = false;
    QString EcoTaxCode; ///< the last valid one

    /// Of a line that has been copied, of its copies and of the pasted ones (documents/base/LineOrigin.h).
    mutable std::shared_ptr<LineOrigin> Origin;

    void SetModified(bool modified) override;
    void FillDeletedNode(TDeletedNode &record) const override;

private:
    friend class TVyTreeListPce;
    friend class LineTable;

    template <class T>
    void change(T &member, const T &value)
    {
        if (member != value && mayChange()) {
            member = value;
            SetModified(true);
        }
    }
    bool mayChange() const;
    void storeValue(const TreeColumn *column, const QVariant &value);

    LineType type_ = LineType::Blank;
    int itemType_ = NoItem;
    int ordre_ = -1;
    int vatCode_ = NoVatCode;
    int stockMoveId_ = NoMove;
    int qteDecimals_;
    double qteALivrer_ = 0;
    QString fraisUnOr_;
    QString fraisOr_;
    bool suiviStk_ = false;
    bool prForce_ = false;
    bool stored_ = false;
};

struct CopyLineOptions {
    bool keepAmounts = false; ///< the line comes from the document that the target is made of
    bool recompute = true;    ///< the line alone, not the totals
};

/// The lines of a document, all at the top level; without a document, a copy list of such lines. It turns an
/// edited cell into a computation of its line, and opens no editor that the document forbids.
class TVyTreeListPce : public TTreeListCom {
public:
    explicit TVyTreeListPce(QObject *owner = nullptr);

    TVyPce *GetPce() const;

    TVyNodePce *Item(int index) const { return static_cast<TVyNodePce *>(RowList::Item(index)); }
    TVyNodePce *FocusedNode() const { return static_cast<TVyNodePce *>(RowList::FocusedNode()); }
    TVyNodePce *Add() { return static_cast<TVyNodePce *>(RowList::Add()); }
    /// At the end when `before` is null.
    TVyNodePce *Insert(RowNode *before) { return static_cast<TVyNodePce *>(RowList::Insert(before)); }
    /// As they are now, so a loop may add and remove some.
    QList<TVyNodePce *> lines() const { return nodes<TVyNodePce>(); }
    QList<TVyNodePce *> articleLines() const;

    const TreeColumn *GetArticleColumn() const;
    const TreeColumn *GetDesignationColumn() const;
    virtual bool IsAmountColumn(const TreeColumn &column) const;

    /// `target` is a line of this list, `source` of any. The copy has no stock move.
    void CopyLineFrom(const TVyNodePce &source, TVyNodePce &target, CopyLineOptions options = {});
    /// Turns a blank or text line into an article line of that quantity, unless it has one.
    void MakeArticleLine(TVyNodePce &line, LineChange change = LineChange::Refresh, double quantity = 1);

    /// Like `rememberMarks`, with all else that a save gives to the lines.
    std::function<void()> rememberStoredState();

    void SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell) override;
    QString objectionTo(const RowNode &, const TreeColumn &column, const QString &typed) const override;
    void DoExit() override;
    CellHeight DoCalcRowLineHeight(const RowNode &node, const TreeColumn &column) const override;

protected:
    virtual void CopyLine(const TVyNodePce &source, TVyNodePce &target, bool keepAmounts);
    /// Into the columns of the same names.
    virtual void CopyLineCells(const TVyNodePce &source, TVyNodePce &target);
    /// Knows the figures of all three families.
    virtual void DoLineCellChanged(TVyNodePce &line, const TreeColumn &column);

    /// An override makes a subclass of `TVyNodePce`.
    std::unique_ptr<RowNode> CreateNode() override;
    std::unique_ptr<TDeletedNode> createDeletedNode() const override;
    void ResetNode(TNodeCom &node) override;
    void AssignNodeData(const TNodeCom &source, TNodeCom &target) override;
    bool DoEditing(RowNode &node, TreeColumn &column) override;
    void DoCustomDrawCell(const RowNode &node, const TreeColumn &column, bool selected,
                          CellLook &look) const override;

private:
    friend class TVyNodePce;

    void articleCodeChanged(TVyNodePce &line);
    void designationChanged(TVyNodePce &line);
    void unitChanged(TVyNodePce &line);
};
