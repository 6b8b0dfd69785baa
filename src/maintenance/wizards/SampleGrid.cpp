#include "maintenance/wizards/SampleGrid.h"

#include <QKeyEvent>

namespace {
constexpr int NarrowestColumn = 50, WidestAmongOthers = 240, WidestAlone = 4000;
} // namespace

class SampleGrid::List : public RowList {
public:
    explicit List(const SampleGrid *grid) : grid_(*grid) {}

protected:
    void DoCustomDrawCell(const RowNode &node, const TreeColumn &column, bool, CellLook &look) const override
    {
        if (grid_.OnLook)
            grid_.OnLook(node.Index(), column.Index(), look);
        if (grid_.IsIgnored && grid_.IsIgnored(column.Index()))
            grid_.greyOut(look);
        if (grid_.OnChooseColumn && &column == FocusedColumn())
            look.background = blend(grid_.palette().color(QPalette::Base),
                                    grid_.palette().color(QPalette::Highlight), 0.25F);
    }
    /// A selected row would hide the chosen column.
    bool CanSelectNode(const RowNode &) const override { return false; }

private:
    const SampleGrid &grid_;
};

SampleGrid::SampleGrid(QWidget *parent) : TEdxTreeList(parent), list_(::create<List>(this))
{
    list_->SetOptions(
        {.multiSelect = true, .showLines = false, .showButtons = false, .showRoot = false, .showGrid = true});
    setRows(list_.get());
}

void SampleGrid::fill(const QStringList &captions, const QList<QStringList> &cells)
{
    list_->updating([&] {
        list_->Clear();
        while (list_->columns().size() > captions.size())
            list_->DeleteColumn(list_->columns().last());
        while (list_->columns().size() < captions.size())
            list_->AddColumn(QString::number(list_->columns().size()))->DisableDragging = !OnMoveColumn;
        for (TreeColumn *column : list_->columns())
            fitColumn(*column, captions[column->Index()], cells);
        for (const QStringList &texts : captions.isEmpty() ? QList<QStringList>() : cells) {
            RowNode *node = list_->Add();
            for (qsizetype index = 0; index < std::min(texts.size(), captions.size()); ++index)
                node->SetValue(list_->columns()[index], texts[index]);
        }
    });
    if (!captions.isEmpty())
        list_->columns().first()->changed();
}

void SampleGrid::fitColumn(TreeColumn &column, const QString &caption, const QList<QStringList> &cells)
{
    const int index = column.Index();
    const bool isLast = index == list_->columns().size() - 1 && !OnChooseColumn;
    int width = fontMetrics().horizontalAdvance(caption);
    for (const QStringList &texts : cells)
        width = std::max(width, fontMetrics().horizontalAdvance(texts.value(index)));
    column.Caption = caption;
    width = std::clamp(width + 4 * CellMargin, NarrowestColumn, isLast ? WidestAlone : WidestAmongOthers);
    column.SetWidth(std::max(column.Width(), width));
}

void SampleGrid::clear()
{
    list_->Clear();
    list_->ClearColumns();
}

int SampleGrid::chosenColumn() const
{
    return list_->FocusedColumn() ? list_->FocusedColumn()->Index() : list_->columns().isEmpty() ? -1 : 0;
}

void SampleGrid::chooseColumn(int column)
{
    if (!OnChooseColumn || list_->columns().isEmpty())
        return;
    column = std::clamp(column, 0, int(list_->columns().size()) - 1);
    list_->SetFocusedColumn(list_->columns()[column]);
    reveal(-1, column);
    viewport()->update();
    colorHeaders();
    OnChooseColumn();
}

void SampleGrid::colorHeaders()
{
    settleLayout();
    const QColor highlight = palette().color(QPalette::Active, QPalette::Highlight),
                 highlighted = palette().color(QPalette::Active, QPalette::HighlightedText);
    // All columns are in one band; the headers of the others are empty.
    for (const QHeaderView *header : findChildren<QHeaderView *>()) {
        for (int column = 0; column < header->count(); ++column) {
            const bool chosen = column == chosenColumn();
            QColor text = chosen ? highlighted : QColor();
            if (IsIgnored && IsIgnored(column))
                text = chosen ? blend(highlighted, highlight, 0.25F)
                              : palette().color(QPalette::Disabled, QPalette::Text);
            header->model()->setHeaderData(column, Qt::Horizontal, text, Qt::ForegroundRole);
            header->model()->setHeaderData(column, Qt::Horizontal, chosen ? highlight : QColor(),
                                           Qt::BackgroundRole);
        }
    }
}

bool SampleGrid::keyPressed(QKeyEvent &event)
{
    const int step = event.key() == Qt::Key_Right ? 1 : event.key() == Qt::Key_Left ? -1 : 0;
    if (OnChooseColumn && step != 0) {
        chooseColumn(chosenColumn() + step);
        return true;
    }
    const bool used = TEdxTreeList::keyPressed(event);
    if (used)
        chooseColumn(chosenColumn());
    return used;
}

bool SampleGrid::pressed(const Hit &hit, const QMouseEvent &event)
{
    TEdxTreeList::pressed(hit, event);
    if (hit.column >= 0)
        chooseColumn(hit.column);
    return false;
}
