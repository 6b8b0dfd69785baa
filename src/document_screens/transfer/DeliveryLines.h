#pragma once

#include "business/objects/DetailRows.h"

class TVyNodePce;
class TVyPceAchVteCommLivr;

/// The article lines of an order, as they are delivered. It holds nothing of its own: a quantity that is
/// typed goes to the order's line, and the rows show what the lines say.
class TVyTreeListLivr : public TTreeListCom {
public:
    using TTreeListCom::TTreeListCom;

    /// Once, before anything else. The order outlives the list.
    void setOrder(TVyPceAchVteCommLivr &order);
    /// Shows beside a row what needs no answer about the quantity that was typed there.
    std::function<void(const RowNode &row, const QString &text)> OnRowNotice;
    /// Brings the rows in line with the order; the user keeps his place.
    void synchronize();

    void SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell) override;
    bool acceptsTyping() override;
    CellHeight DoCalcRowLineHeight(const RowNode &node, const TreeColumn &column) const override;

protected:
    bool DoEditing(RowNode &node, TreeColumn &column) override;
    void DoChangeNode(RowNode *left, RowNode *entered) override;

private:
    TVyNodePce *lineOf(const RowNode &row) const;
    bool takesQuantity(const RowNode &row, const TreeColumn *column) const;
    void show(const TVyNodePce &line, TNodeCom &row);

    TVyPceAchVteCommLivr *order_ = nullptr;
    TreeColumn *article_ = nullptr, *label_ = nullptr;
    TreeColumn *delivered_ = nullptr, *toDeliver_ = nullptr, *remaining_ = nullptr;
    bool quantityTyped_ = false; ///< in the focused row
};
