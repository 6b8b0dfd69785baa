#include "document_screens/transfer/DeliveryLines.h"

#include "documents/kinds/OrderDeliveries.h"
#include "foundation/dictionary/FrameworkSchema.h"

#include <QScopeGuard>

namespace {

constexpr TextId ToDeliver{11522};
constexpr TextId ToReceive{12147};
constexpr TextId Received{12151};

} // namespace

void TVyTreeListLivr::setOrder(TVyPceAchVteCommLivr &order)
{
    order_ = &order;
    SetOptions({.editing = true,
                .rowAutoHeight = true,
                .showLines = false,
                .showButtons = false,
                .showRoot = false,
                .showGrid = true,
                .HeaderMinRowCount = 2});
    const auto add = [&](const QString &column, ColumnClass type, int width, const QString &name = {}) {
        TreeColumn *added = AddDictionaryColumn(
            *this, {order.MapFieldLig(column), type, order.lineTableName(), name}, TVyPce::GetDictionary());
        added->SetWidth(width);
        return added;
    };
    constexpr int Narrow = 100, Wide = 360;
    article_ = add("vlarID", columnClass<TreeColumn>(), Narrow);
    label_ = add("vlLibCom", columnClass<TEdxTreeListRTFColumn>(), Wide);
    delivered_ = add("vlQteLivre", columnClass<TEDoubleColumn>(), Narrow);
    toDeliver_ = add("vlQteLivre", columnClass<TEDoubleColumn>(), Narrow, "vlQteALivre");
    remaining_ = add("vlQteRest", columnClass<TEDoubleColumn>(), Narrow);

    toDeliver_->Caption = LoadText(order.IsVente() ? ToDeliver : ToReceive);
    if (!order.IsVente())
        delivered_->Caption = LoadText(Received);
    SetFocusedColumn(toDeliver_);
}

TVyNodePce *TVyTreeListLivr::lineOf(const RowNode &row) const
{
    return order_->Lines().articleLines().value(row.Index());
}

void TVyTreeListLivr::synchronize()
{
    const QList<TVyNodePce *> lines = order_->Lines().articleLines();
    updating([&] {
        while (Count() > lines.size())
            Delete(Item(Count() - 1));
        for (int index = 0; index < lines.size(); ++index)
            show(*lines[index], index < Count() ? *Item(index) : *Add());
        if (!FocusedNode())
            SetFocusedNode(Item(0));
    });
}

void TVyTreeListLivr::show(const TVyNodePce &line, TNodeCom &row)
{
    const LineColumns &pl = order_->pl();
    storeCell(row, *article_, line.cell(pl.arID));
    storeCell(row, *label_, line.cell(pl.LibCom));
    for (const auto &[column, quantity] :
         {std::pair(delivered_, line.Loaded.delivered), std::pair(toDeliver_, line.QteALivrer()),
          std::pair(remaining_, line.GetAsFloat(pl.QteRest))}) {
        row.SetDecimals(column, line.QteDecimals());
        storeCell(row, *column, quantity == 0 ? QVariant() : *column->toCell(quantity));
    }
}

bool TVyTreeListLivr::takesQuantity(const RowNode &row, const TreeColumn *column) const
{
    const bool open = !row.isEmptyCell(remaining_) || !row.isEmptyCell(toDeliver_);
    return column == toDeliver_ && open && !order_->Lines().ReadOnly && !order_->IsReadOnly();
}

bool TVyTreeListLivr::acceptsTyping()
{
    // The reload that may start the edit comes before the key, which `DoEditing` would drop.
    return !FocusedNode() || !takesQuantity(*FocusedNode(), FocusedColumn()) || order_->EnsureEditing(false);
}

bool TVyTreeListLivr::DoEditing(RowNode &node, TreeColumn &column)
{
    return takesQuantity(node, &column) && TTreeListCom::DoEditing(node, column) &&
           order_->EnsureEditing(true);
}

void TVyTreeListLivr::SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell)
{
    // After a reload, the quantity was typed for a line that may no longer be the same.
    if (&column != toDeliver_ || cell == node.cell(&column) || !order_->EnsureEditing(true))
        return;
    TVyNodePce &line = *lineOf(node);
    line.SetQteALivrer(valueAs<double>(cell));
    quantityTyped_ = true;
    updating([&] { show(line, static_cast<TNodeCom &>(node)); });
}

void TVyTreeListLivr::DoChangeNode(RowNode *left, RowNode *entered)
{
    TTreeListCom::DoChangeNode(left, entered);
    if (!std::exchange(quantityTyped_, false) || !left || left->isEmptyCell(toDeliver_))
        return;
    order_->OnLineNotice = [&](const TVyNodePce &, const QString &text) { OnRowNotice(*left, text); };
    const auto release = qScopeGuard([this] { order_->OnLineNotice = nullptr; });
    order_->CheckStockShortageLine(lineOf(*left), false);
}

CellHeight TVyTreeListLivr::DoCalcRowLineHeight(const RowNode &, const TreeColumn &column) const
{
    return &column == label_ ? CellHeight::RichText : CellHeight::OneLine;
}
