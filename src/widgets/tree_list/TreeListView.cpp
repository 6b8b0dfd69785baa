#include "widgets/tree_list/TreeListView.h"

#include "business/objects/DetailRows.h"
#include "platform/Error.h"

#include <QApplication>
#include <QMenuBar>
#include <QPainter>

namespace {

int usualWidth(const TreeColumn &column, const QFontMetrics &metrics)
{
    int characters = 11;
    switch (column.kind()) {
    case ColumnKind::Check: characters = 3; break;
    case ColumnKind::Integer:
    case ColumnKind::Spin: characters = 7; break;
    case ColumnKind::Date: characters = 14; break;
    case ColumnKind::Memo:
    case ColumnKind::Rtf: characters = 36; break;
    case ColumnKind::Money:
    case ColumnKind::Double: break;
    default: characters = 16;
    }
    return std::max(metrics.horizontalAdvance(u'0') * characters, metrics.horizontalAdvance(column.Caption)) +
           2 * CellMargin + 2;
}

/// Rather than a code, an amount or one of a few words.
bool holdsLongText(const TreeColumn &column)
{
    constexpr int LongestCode = 20;
    const bool shortText =
        (column.MaxLength > 0 && column.MaxLength <= LongestCode) || column.Alignment != taLeftJustify;
    switch (column.kind()) {
    case ColumnKind::Memo:
    case ColumnKind::Rtf: return column.Sizing;
    case ColumnKind::Text:
    case ColumnKind::Button: return column.Sizing && !shortText;
    default: return false;
    }
}

/// The description of a line, or else the text to which its screen has given most room.
const TreeColumn *mainColumn(const QList<TreeColumn *> &shown)
{
    const auto weight = [](const TreeColumn *column) {
        const bool describes = column->kind() == ColumnKind::Memo || column->kind() == ColumnKind::Rtf;
        return std::tuple(holdsLongText(*column), describes, column->Width());
    };
    const auto main = std::ranges::max_element(shown, {}, weight);
    return main != shown.end() && holdsLongText(**main) ? *main : nullptr;
}

void addLines(std::vector<RowNode *> &lines, RowNode *node)
{
    for (; node; node = node->GetNextSibling()) {
        lines.push_back(node);
        if (node->Expanded())
            addLines(lines, node->Item(0));
    }
}

} // namespace

TreeListView::TreeListView(QWidget *parent)
    : CellView(parent), ownList_(::create<RowList>()), list_(ownList_.get())
{
    // Accented letters arrive through the input method, also as the first of a cell.
    setAttribute(Qt::WA_InputMethodEnabled);
    setRows(nullptr);
    connect(qApp, &QApplication::focusChanged, this,
            guardedSlot([this](QWidget *, QWidget *to) { keyboardMoved(to); }));
}

TreeListView::~TreeListView()
{
    disconnect(qApp, nullptr, this, nullptr);
    list_->setView(nullptr);
    if (editor_.widget)
        editor_.widget->removeEventFilter(this);
}

void TreeListView::setRows(RowList *list)
{
    cancelEditor();
    withdrawNotice();
    list_->setView(nullptr);
    list_ = list ? list : ownList_.get();
    CHECK_INVARIANT(!list_->view());
    list_->setView(this);
    linesChanged();
    columnsChanged();
}

void TreeListView::listClosing()
{
    list_ = ownList_.get();
    setRows(nullptr);
}

void TreeListView::keyboardMoved(QWidget *to)
{
    // A menu, a message or another program only borrows the keyboard.
    if (!to || to->window() != window() || qobject_cast<QMenuBar *>(to))
        return;
    const bool inside = isAncestorOf(to);
    if (inside && withdrawn_)
        resumeOnceFocused();
    if (std::exchange(holdsKeyboard_, inside) == inside)
        return;
    viewport()->update();
    if (!inside) {
        // A text that was withdrawn waits for the keyboard, or for what is picked in its place.
        if (isEditing())
            commitEditor();
        list_->DoExit();
        // A click beside the controls gives it to the frame around them, which returns it to the control that
        // had it; but the editor has closed.
        if (to->isAncestorOf(this))
            QMetaObject::invokeMethod(
                this, [this, frame = QPointer(to)] { frame && frame->hasFocus() ? setFocus() : void(); },
                Qt::QueuedConnection);
    } else if (list_->FocusedNode()) {
        selectFocusedRow();
    } else if (!QApplication::mouseButtons()) {
        goTo(topLine(), currentColumn());
    }
}

// Following the list

const std::vector<RowNode *> &TreeListView::lines() const
{
    if (std::exchange(linesAreStale_, false)) {
        lines_.clear();
        addLines(lines_, list_->Item(0));
    }
    return lines_;
}

RowNode *TreeListView::nodeAt(int line) const
{
    return line >= 0 && line < lineCount() ? lines()[size_t(line)] : nullptr;
}

int TreeListView::lineOf(const RowNode *node) const
{
    if (!node || nodeAt(node->Index()) == node)
        return node ? node->Index() : -1;
    const auto found = std::ranges::find(lines(), node);
    return found == lines().end() ? -1 : int(found - lines().begin());
}

int TreeListView::currentColumn() const
{
    return std::max(0, int(shown_.indexOf(list_->FocusedColumn())));
}

void TreeListView::linesChanged()
{
    linesAreStale_ = true;
    heights_.clear();
    invalidateLayout();
}

void TreeListView::rowsRemoving(RowNode *parent, int first, int last)
{
    const auto goes = [&](const RowNode *node) {
        while (node && node->Parent() != parent)
            node = node->Parent();
        return node && node->Index() >= first && node->Index() <= last;
    };
    if (goes(noticeRow_))
        withdrawNotice();
    if (goes(editedNode_))
        cancelEditor();
}

void TreeListView::rowChanged(RowNode *node)
{
    // What the program has written wins over an editor that still shows the value before.
    if (isEditing() && !sameValue(editedNode_->cell(editedColumn_), editedCell_) && !editor_.result())
        cancelEditor();
    if (node)
        heights_.remove(node);
    else
        heights_.clear();
    invalidateLayout();
}

void TreeListView::expansionChanged(RowNode &node)
{
    linesChanged();
    if (const RowNode *focused = list_->FocusedNode();
        focused && !node.Expanded() && focused->HasAsParent(&node))
        list_->SetFocusedNode(&node);
}

void TreeListView::columnsChanging()
{
    cancelEditor();
    shown_.clear();
}

void TreeListView::columnsChanged()
{
    shown_.clear();
    QList<ShownColumn> headers;
    for (TreeColumn *column : list_->columns()) {
        if (!column->Visible())
            continue;
        shown_ << column;
        headers << ShownColumn{
            .caption = column->Caption,
            .width = column->Width() > 0 ? column->Width() : usualWidth(*column, fontMetrics()),
            .alignment = column->kind() == ColumnKind::Check ? taCenter : column->Alignment,
            .sorted = column->Sorted,
            .longText = holdsLongText(*column),
            .userWidth = column->HasUserWidth(),
            .sizable = column->Sizing,
            .movable = !column->DisableDragging};
    }
    if (const qsizetype main = shown_.indexOf(mainColumn(shown_)); main >= 0)
        headers[main].main = true;
    if (isEditing() && !shown_.contains(editedColumn_))
        commitEditor();
    heights_.clear();
    const RowListOptions &options = list_->Options();
    setColumns(headers, {.headerLines = options.showHeader ? std::max(1, options.HeaderMinRowCount) : 0,
                         .indicator = options.showIndicator,
                         .gridLines = options.showGrid});
}

void TreeListView::focusChanged()
{
    cellIsDone_ = false;
    if (const RowNode *left = std::exchange(formerFocus_, list_->FocusedNode());
        left != formerFocus_ && left != noticeRow_)
        withdrawNotice();
    if (isEditing() && (editedNode_ != list_->FocusedNode() || editedColumn_ != list_->FocusedColumn()))
        commitEditor();
    if (!moving_)
        selectFocusedRow();
    revealFocus_ = true;
    invalidateLayout();
}

void TreeListView::selectFocusedRow()
{
    // Otherwise a command would act on the row that the focus has left. Several rows were chosen on purpose.
    RowNode *node = list_->FocusedNode();
    if (!node || node->Selected() || list_->selectedNodes().size() > 1)
        return;
    anchorLine_ = lineOf(node);
    list_->updating([&] {
        list_->ClearSelection();
        node->SetSelected(true);
    });
}

void TreeListView::scrollTo(RowNode &node)
{
    reveal(lineOf(&node));
}

void TreeListView::arranged()
{
    if (isVisible() && std::exchange(revealFocus_, false))
        reveal(currentLine(), hasCellFocus() ? currentColumn() : -1);
    placeEditor();
    placeNotice();
}

// Columns

void TreeListView::columnClicked(int column)
{
    TreeColumn *clicked = shown_.value(column);
    if (clicked && list_->Options().autoSort) {
        const bool ascending = clicked->Sorted != ColumnSort::Ascending;
        for (TreeColumn *each : list_->columns())
            each->Sorted = ColumnSort::None;
        clicked->Sorted = ascending ? ColumnSort::Ascending : ColumnSort::Descending;
        clicked->changed();
        list_->Sort();
    }
    if (clicked && OnColumnClick)
        OnColumnClick(*clicked);
}

void TreeListView::columnResized(int column, int width)
{
    if (TreeColumn *resized = shown_.value(column))
        resized->SetUserWidth(width);
}

void TreeListView::columnMoved(int from, int to)
{
    if (std::max(from, to) < shown_.size())
        shown_[from]->SetIndex(shown_[to]->Index());
}

// Painting

CellFace TreeListView::faceOf(const RowNode &node, int column) const
{
    const TreeColumn &shown = *shown_[column];
    const RowListOptions &options = list_->Options();
    const QVariant &cell = node.cell(&shown);

    CellFace face;
    face.look = list_->look(node, shown, node.Selected());
    face.wrap = options.rowAutoHeight && list_->DoCalcRowLineHeight(node, shown) != CellHeight::OneLine;
    if (column == 0) {
        face.indent = node.Level() + (options.showRoot ? 1 : 0);
        face.branchLine = options.showLines && node.Parent();
        if (options.showButtons && node.HasChildren())
            face.expanded = node.Expanded();
        const bool ownPicture = &node == list_->FocusedNode() && node.SelectedIndex >= 0;
        for (const int index : {node.StateIndex, ownPicture ? node.SelectedIndex : node.ImageIndex}) {
            if (index >= 0 && list_->Images)
                face.pictures << list_->Images(index);
        }
    }

    if (shown.kind() == ColumnKind::Rtf) {
        face.rtf = shown.text(cell);
    } else if (shown.kind() == ColumnKind::Check) {
        const bool grey = isEmpty(cell) && static_cast<const TECheckColumn &>(shown).AllowGrayed;
        face.check = grey ? Qt::PartiallyChecked : valueAs<bool>(cell) ? Qt::Checked : Qt::Unchecked;
    } else if (shown.kind() == ColumnKind::Image) {
        const auto &images = static_cast<const TETreeListImageColumn &>(shown);
        if (const int index = images.imageIndex(cell); index >= 0)
            face.pictures << (images.Images ? images.Images(index) : pictureIcon(index));
    }
    return face;
}

int TreeListView::lineHeight(int line) const
{
    const RowNode *node = nodeAt(line);
    if (!node || !list_->Options().rowAutoHeight)
        return rowHeightFor(*this);
    if (const auto known = heights_.constFind(node); known != heights_.cend())
        return *known;

    int height = rowHeightFor(*this);
    for (int column = 0; column < shown_.size(); ++column) {
        if (list_->DoCalcRowLineHeight(*node, *shown_[column]) != CellHeight::OneLine)
            height = std::max(height, heightOfCell(*this, faceOf(*node, column), columnWidth(column) - 1));
    }
    return heights_[node] = height;
}

void TreeListView::paintLine(QPainter &painter, int line, const QRect &rect)
{
    const RowNode &node = *nodeAt(line);
    const bool focused = &node == list_->FocusedNode() && hasKeyboard();
    // Where cells are edited, the frame shows the focus and the row keeps its colours.
    const bool framed = hasCellFocus() && (list_->Options().editing || shown_.size() > 1);
    const auto frame = [&](const QRect &area, int width) {
        painter.setPen(
            QPen(palette().color(QPalette::Highlight), width, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        painter.drawRect(area.adjusted(width / 2, width / 2, -1, -1));
    };
    paintCells(painter, rect, [&](int column, const QRect &cell) {
        CellFace face = faceOf(node, column);
        if (node.Selected())
            markSelected(face.look, !framed && hasKeyboard());
        paintCell(painter, *this, cell, face);
        if (focused && framed && column == currentColumn())
            frame(cell, FocusFrame);
    });
    if (focused && !framed)
        frame(rect, 1);
}
