#pragma once

#include "business/rows/RowList.h"

class TEcheancier;
class TPaiement;
struct TEcheance;

/// Makes a column hold the codes of `choices` and show their labels.
void offerCodes(TETreeListImageColumn &column, const TPaiement &choices);

/// The columns of a schedule. Those marked "empty" are never filled.
struct EcheancierColumns {
    TreeColumn *ehAcompte;
    TreeColumn *fldNumDoc;
    TreeColumn *ehDate;
    TreeColumn *ehTypePaie;
    TreeColumn *ehMontant;
    TreeColumn *ehSoldeDu;
    TreeColumn *egMontant; ///< what the schedule's payment gives to the due date
    TreeColumn *ehSoldee;
    TreeColumn *ehType;  ///< empty
    TreeColumn *ehIDDoc; ///< empty
    TreeColumn *ehModePmnt;
    TreeColumn *ehMoisCpt; ///< empty
    TreeColumn *ehNbrJ;    ///< empty
    TreeColumn *ehJour;    ///< empty
    TreeColumn *ehID;
    TreeColumn *egrgID; ///< empty
    TreeColumn *egID;   ///< empty
    TreeColumn *fldDeleted;
    TreeColumn *AffecteOrigin;
    TreeColumn *fldMaxAffect;
    TreeColumn *ehIndexEch; ///< the position of the due date in the schedule
};

/// The rows of a schedule, one a due date, by date. The schedule makes, owns and fills it.
///
/// A cell is never stored as it comes: date, means, rule, amount and allocation go to the schedule, and the
/// row then shows what the schedule made of them. A row stays as long as its due date, so the user keeps his
/// place. At first the first seven columns are shown, and the allocation alone can be edited.
class TTreeListEcheancier : public RowList {
public:
    explicit TTreeListEcheancier(TEcheancier &schedule);

    const EcheancierColumns &GetColumns() const { return columns_; }
    /// These alone, in this order.
    void ShowColumns(const QList<TreeColumn *> &shown);
    void SetEditableColumns(const QList<TreeColumn *> &editable);

    /// These three give null when there is none.
    TEcheance *echeanceOf(const RowNode *row) const;
    TEcheance *CurrentEcheance() const { return echeanceOf(FocusedNode()); }
    RowNode *FindRowByIndex(int index) const;
    /// Does nothing when that due date isn't listed.
    void focusEcheance(int ehID);

    /// Allocates to the focused row what it can take, and moves on when that was something.
    void DblClickAllocate();
    /// After an edit that the schedule has taken.
    std::function<void(TreeColumn &column)> OnEdited;

    /// Applies the differences between the rows and the schedule; runs no statement.
    void synchronize();

    void SetNodeText(RowNode &row, const TreeColumn &column, const QVariant &cell) override;
    void AfterEdit(RowNode &row, TreeColumn &column) override;

protected:
    void opening() override;
    bool DoEditing(RowNode &row, TreeColumn &column) override;
    void DoCustomDrawCell(const RowNode &row, const TreeColumn &column, bool selected,
                          CellLook &look) const override;
    void dispose(std::unique_ptr<RowNode> row) override;

private:
    void CreateColumns();
    void FillRow(RowNode &row, const TEcheance &due, int index, Currency allocated);
    bool apply(const TEcheance &due, const TreeColumn &column, const QVariant &value);

    TEcheancier &schedule_;
    EcheancierColumns columns_{};
    bool editApplied_ = false;
    bool inEdit_ = false;
    /// Locking may remove the very row that is being edited, which the widget still holds.
    std::vector<std::unique_ptr<RowNode>> removedByEdit_;
};
