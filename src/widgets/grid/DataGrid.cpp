#include "widgets/grid/DataGrid.h"

#include "platform/Error.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Value.h"
#include "widgets/AfterPicture.h"
#include "widgets/grid/DataSetModel.h"
#include "widgets/grid/GroupPanel.h"

#include <QItemSelectionModel>
#include <QMouseEvent>
#include <QScopedValueRollback>

DataGrid::DataGrid(QWidget *parent)
    : CellView(parent), model_(new DataSetModel(this)), selection_(new QItemSelectionModel(model_, this)),
      groupPanel_(new GroupPanel(this)),
      footer_(new PaintedStrip(this, [this](QPainter &painter, QRect rect) { paintFooter(painter, rect); })),
      countWhenSeen_(new AfterPicture(*viewport(), [this] { countRows(); }))
{
    viewport()->setMouseTracking(true);
    setBars(groupPanel_, footer_);
    groupPanel_->onMove = [this](int from, int to) { moveGrouping(Grouping().value(from), to); };
    connect(selection_, &QItemSelectionModel::selectionChanged, viewport(), qOverload<>(&QWidget::update));
    // A slow opening may show progress, and so paint the grid while its rows are being replaced.
    connect(model_, &DataSetModel::modelAboutToBeReset, this, [this] {
        heading_ = anchorRow_ = -1;
        lines_.rebuild(nullptr, false);
    });
    connect(model_, &DataSetModel::modelReset, this, [this] {
        totals_.reset();
        rebuild();
        if (DataSet() && !DataSet()->isCounted())
            countWhenSeen_->request();
    });
    connect(model_, &DataSetModel::rowsInserted, this, [this] { rebuild(); });
    rebuild();
}

TEADODataSet *DataGrid::DataSet() const
{
    return model_->dataSet();
}

void DataGrid::SetDataSet(TEADODataSet *dataSet)
{
    if (DataSet())
        DataSet()->disconnect(this);
    model_->setDataSet(dataSet);
    if (dataSet) {
        connect(dataSet, &TEADODataSet::currentRowChanged, this, &DataGrid::followCurrentRow);
        connect(dataSet, &TEADODataSet::aboutToMoveRows, this, guardedSlot([this] { notePlace(); }));
        connect(dataSet, &TEADODataSet::rowsMoved, this, guardedSlot([this] { returnToPlace(); }));
        followCurrentRow(dataSet->currentRow());
    }
}

void DataGrid::SetOptions(const GridOptions &options)
{
    const bool selectsOtherwise = options.MultiSelect != options_.MultiSelect;
    options_ = options;
    rebuild();
    if (selectsOtherwise)
        SelectCurrentRow();
}

void DataGrid::countRows()
{
    if (DataSet())
        DataSet()->rowCount();
}

void DataGrid::setGroupInvitation(const QString &text)
{
    groupPanel_->invitation = text;
}

void DataGrid::rebuild()
{
    const TEADODataSet *rows = DataSet();
    const QStringList grouping = Grouping();
    const QList<Shown> before = std::exchange(shown_, {});
    QList<ShownColumn> headers;
    for (int index = 0; index < columns_.size(); ++index) {
        const GridColumn &column = columns_[index];
        if (!column.Visible || grouping.contains(column.FieldName, Qt::CaseInsensitive))
            continue;
        shown_ << Shown{index, rows ? rows->indexOfField(column.FieldName) : -1};
        headers << ShownColumn{.caption = column.Caption,
                               .width = column.Width,
                               .band = column.Fixed,
                               .alignment =
                                   column.Kind == GridColumnKind::Check ? taCenter : column.Alignment,
                               .sorted = column.Sorted,
                               .longText = column.LongText,
                               .userWidth = column.UserWidth};
    }
    if (const auto main = std::ranges::find_if(headers, &ShownColumn::longText); main != headers.end())
        main->main = true;
    if (!std::ranges::equal(before, shown_, {}, &Shown::field, &Shown::field))
        totals_.reset();
    focusedColumn_ = std::max(0, std::min(focusedColumn_, int(shown_.size()) - 1));
    previewField_ = rows ? rows->indexOfField(options_.PreviewFieldName) : -1;

    QStringList tags;
    for (const QString &field : grouping) {
        const GridColumn *column = ColumnByFieldName(field);
        tags << (column ? column->Caption : field);
    }
    groupPanel_->setCaptions(tags);
    groupPanel_->setVisible(options_.ShowGroupPanel);
    footer_->setVisible(options_.ShowSummaryFooter);

    const bool summarised = std::ranges::any_of(
        columns_, [](const GridColumn &each) { return each.SummaryFooterType != lstNone; });
    lines_.rebuild(rows, options_.ShowRowFooter && summarised);
    setColumns(headers, {.indicator = options_.ShowIndicator});
}

// Columns

void DataGrid::SetColumns(QList<GridColumn> columns)
{
    std::stable_sort(columns.begin(), columns.end(),
                     [](const GridColumn &a, const GridColumn &b) { return a.Fixed < b.Fixed; });
    columns_ = std::move(columns);
    totals_.reset();
    rebuild();
}

void DataGrid::CreateDefaultColumns()
{
    QList<GridColumn> columns;
    for (const DataField &field : DataSet() ? DataSet()->fields() : QList<DataField>())
        columns << GridColumn::forField(field, fontMetrics());
    SetColumns(columns);
}

const GridColumn *DataGrid::ColumnByFieldName(const QString &fieldName) const
{
    const auto found = std::ranges::find_if(
        columns_, [&](const GridColumn &each) { return sameText(each.FieldName, fieldName); });
    return found == columns_.end() ? nullptr : &*found;
}

const GridColumn *DataGrid::FocusedColumn() const
{
    return shown_.isEmpty() ? nullptr : &shownColumn(focusedColumn_);
}

void DataGrid::SetFocusedColumn(const QString &fieldName)
{
    for (int column = 0; column < shown_.size(); ++column) {
        if (sameText(shownColumn(column).FieldName, fieldName))
            moveSideways(column - focusedColumn_);
    }
}

void DataGrid::columnClicked(int column)
{
    // A copy, since the handler is likely to set new columns.
    if (OnColumnClick)
        OnColumnClick(GridColumn(shownColumn(column)));
}

void DataGrid::columnResized(int column, int width)
{
    GridColumn &resized = columns_[shown_[column].column];
    resized.Width = width;
    resized.UserWidth = true;
    rebuild();
}

void DataGrid::columnMoved(int from, int to)
{
    columns_.move(shown_[from].column, shown_[to].column);
    SetColumns(columns_);
}

// Grouping

QStringList DataGrid::Grouping() const
{
    return DataSet() ? DataSet()->grouping() : QStringList();
}

void DataGrid::SetGrouping(const QStringList &fieldNames)
{
    if (!DataSet() || fieldNames == Grouping())
        return;
    const BusyCursor busy;
    const QScopedValueRollback regrouping(regrouping_, true);
    lines_.expandAll();
    DataSet()->setGrouping(fieldNames);
    rebuild();
}

void DataGrid::moveGrouping(const QString &fieldName, int place)
{
    QStringList grouping = Grouping();
    grouping.removeAll(fieldName);
    if (place >= 0)
        grouping.insert(place, fieldName);
    SetGrouping(grouping);
}

bool DataGrid::columnDropped(int column, QPoint globalPosition)
{
    const QPoint position = groupPanel_->mapFromGlobal(globalPosition);
    if (!options_.ShowGroupPanel || !groupPanel_->rect().contains(position))
        return false;
    const GridColumn dropped = shownColumn(column);
    const bool longText = dropped.Kind == GridColumnKind::Memo || dropped.Kind == GridColumnKind::Rtf;
    if (!longText && shown_.size() > 1)
        moveGrouping(dropped.FieldName, groupPanel_->placeAt(position.x()));
    return true;
}

void DataGrid::setCollapsed(int group, bool collapsed)
{
    lines_.setCollapsed(group, collapsed);
    invalidateLayout();
}

// Focus and selection

int DataGrid::currentLine() const
{
    if (isOnHeading())
        return lines_.lineOfGroup(heading_);
    return DataSet() ? lines_.lineOfRow(DataSet()->currentRow()) : -1;
}

void DataGrid::followCurrentRow(int row)
{
    if (moving_)
        return;
    heading_ = -1;
    if (!isSelected(row))
        SelectCurrentRow();
    // A refresh passes through the first row on its way back to the user's; only where it ends is shown.
    revealCurrent_ = true;
    invalidateLayout();
}

void DataGrid::notePlace()
{
    // Rows that move are never grouped, so their lines have the same numbers.
    const TEADODataSet &rows = *DataSet();
    const int top = topLine();
    place_ = {.selected = {},
              .anchor = rows.key(anchorRow_),
              .top = rows.knowsKeys(top, top) ? rows.key(top) : nullValue()};
    for (const int row : SelectedRows())
        place_.selected << rows.key(row);
}

void DataGrid::returnToPlace()
{
    const TEADODataSet &rows = *DataSet();
    const Place place = std::exchange(place_, {});
    revealCurrent_ = false;

    QList<int> selected;
    for (const QVariant &key : place.selected)
        selected << rows.rowOfKey(key);
    selected.removeAll(-1);
    std::ranges::sort(selected);
    QItemSelection ranges;
    for (qsizetype first = 0, last = 0; first < selected.size(); first = ++last) {
        while (selected.value(last + 1, -1) == selected[last] + 1)
            ++last;
        ranges.select(model_->index(selected[first], 0), model_->index(selected[last], 0));
    }
    selection_->select(ranges, QItemSelectionModel::ClearAndSelect);

    if (const int anchor = rows.rowOfKey(place.anchor); anchor >= 0)
        anchorRow_ = anchor;
    if (const int top = rows.rowOfKey(place.top); top >= 0)
        setTopLine(top);
}

/// A selection names records, so the rows from its anchor on need their keys. Gives where the row is then.
int DataGrid::settleKeysUpTo(int row)
{
    TEADODataSet &rows = *DataSet();
    const bool isLast = row == rows.rowCount() - 1;
    const QVariant key = rows.key(row);
    if (rows.knowsKeys(std::min(anchorRow_, row), std::max(anchorRow_, row)))
        return row;
    const BusyCursor busy;
    rows.readAllKeys();
    const int moved = rows.rowOfKey(key);
    return moved < 0 && isLast ? rows.rowCount() - 1 : moved;
}

void DataGrid::arranged()
{
    if (!isVisible() || !std::exchange(revealCurrent_, false))
        return;
    const GridLines::Line line = lines_.at(currentLine());
    if (line.kind == GridLines::Heading && !isOnHeading()) {
        revealCurrent_ = true;
        return setCollapsed(line.index, false);
    }
    reveal(currentLine());
}

void DataGrid::goTo(int line, Qt::KeyboardModifiers modifiers)
{
    if (modifiers.testFlag(Qt::ShiftModifier) && options_.MultiSelect && anchorRow_ >= 0 &&
        lines_.at(line).kind == GridLines::Row && DataSet()->groups().isEmpty())
        line = settleKeysUpTo(line);
    const GridLines::Line target = lines_.at(line);
    if (target.kind != GridLines::Row && target.kind != GridLines::Heading)
        return;
    revealCurrent_ = false;
    heading_ = target.kind == GridLines::Heading ? target.index : -1;
    const int row = isOnHeading() ? DataSet()->groups()[heading_].firstRow : target.index;

    if (modifiers.testFlag(Qt::ShiftModifier) && anchorRow_ >= 0) {
        if (!isOnHeading())
            select(std::min(anchorRow_, row), std::max(anchorRow_, row));
    } else if (!modifiers.testFlag(Qt::ControlModifier)) {
        anchorRow_ = row;
        if (isOnHeading())
            ClearSelection();
        else
            select(row, row);
    }
    // The heading of a group comes into sight with its first row.
    if (lines_.at(line - 1).kind == GridLines::Heading)
        reveal(line - 1);
    if (lines_.at(line + 1).kind == GridLines::Footer)
        reveal(line + 1);
    reveal(line);
    viewport()->update();

    const QScopedValueRollback moving(moving_, true);
    DataSet()->setCurrentRow(row);
}

void DataGrid::select(int firstRow, int lastRow, bool toggle)
{
    selection_->select(QItemSelection(model_->index(firstRow, 0), model_->index(lastRow, 0)),
                       toggle ? QItemSelectionModel::Toggle : QItemSelectionModel::ClearAndSelect);
}

bool DataGrid::isSelected(int row) const
{
    if (options_.MultiSelect)
        return selection_->isSelected(model_->index(row, 0));
    return row >= 0 && DataSet() && !isOnHeading() && row == DataSet()->currentRow();
}

int DataGrid::SelectedCount() const
{
    if (!options_.MultiSelect)
        return DataSet() && isSelected(DataSet()->currentRow()) ? 1 : 0;
    int count = 0;
    for (const QItemSelectionRange &range : selection_->selection())
        count += range.height();
    return count;
}

QList<int> DataGrid::SelectedRows() const
{
    if (!options_.MultiSelect)
        return SelectedCount() > 0 ? QList<int>{DataSet()->currentRow()} : QList<int>();
    QList<int> rows;
    for (const QItemSelectionRange &range : selection_->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row)
            rows << row;
    }
    std::ranges::sort(rows);
    return rows;
}

void DataGrid::SelectCurrentRow()
{
    anchorRow_ = DataSet() ? DataSet()->currentRow() : -1;
    heading_ = -1;
    select(anchorRow_, anchorRow_);
}

void DataGrid::SelectAll()
{
    const BusyCursor busy;
    if (DataSet())
        DataSet()->readAllKeys();
    select(0, model_->rowCount() - 1);
}

void DataGrid::ClearSelection()
{
    selection_->clearSelection();
}

// Keyboard and mouse

void DataGrid::moveSideways(int step)
{
    focusedColumn_ = std::max(0, std::min(focusedColumn_ + step, int(shown_.size()) - 1));
    reveal(-1, focusedColumn_);
    viewport()->update();
}

bool DataGrid::headingKey(int key)
{
    switch (key) {
    case Qt::Key_Left:
    case Qt::Key_Minus: setCollapsed(heading_, true); return true;
    case Qt::Key_Right:
    case Qt::Key_Plus: setCollapsed(heading_, false); return true;
    case Qt::Key_Return:
    case Qt::Key_Enter: setCollapsed(heading_, !lines_.isCollapsed(heading_)); return true;
    default: return false;
    }
}

bool DataGrid::keyPressed(QKeyEvent &event)
{
    countRows();
    const int key = event.key(), current = currentLine();
    if (current < 0 || event.modifiers().testFlag(Qt::AltModifier))
        return false;
    if (isOnHeading() && headingKey(key))
        return true;
    if (options_.MultiSelect && event.matches(QKeySequence::SelectAll)) {
        if (SelectedCount() == model_->rowCount())
            ClearSelection();
        else
            SelectAll();
        return true;
    }
    if (options_.MultiSelect && event.keyCombination() == (Qt::CTRL | Qt::Key_Space) && !isOnHeading()) {
        anchorRow_ = DataSet()->currentRow();
        select(anchorRow_, anchorRow_, true);
        return true;
    }
    if (key == Qt::Key_Left || key == Qt::Key_Right) {
        moveSideways(key == Qt::Key_Left ? -1 : 1);
        return true;
    }

    const bool toAnEnd = key == Qt::Key_Home || key == Qt::Key_End;
    std::optional<int> line =
        toAnEnd ? (key == Qt::Key_Home ? 0 : lineCount() - 1) : lineAfterKey(key, current);
    if (!line)
        return false;
    const auto isFooter = [&] { return lines_.at(*line).kind == GridLines::Footer; };
    while (*line > current && *line < lineCount() - 1 && isFooter())
        ++*line;
    while (isFooter())
        --*line;
    goTo(*line, toAnEnd ? event.modifiers() & Qt::ShiftModifier : event.modifiers());
    return true;
}

bool DataGrid::pressed(const Hit &hit, const QMouseEvent &event)
{
    const GridLines::Line line = lines_.at(hit.line);
    if (line.kind == GridLines::Heading) {
        goTo(hit.line, {});
        const int expanderEnd = indicatorWidth() + (DataSet()->groups()[line.index].level + 1) * PictureRoom;
        if (event.button() == Qt::LeftButton && event.position().x() < expanderEnd)
            setCollapsed(line.index, !lines_.isCollapsed(line.index));
    }
    if (line.kind != GridLines::Row)
        return false;

    if (hit.column >= 0)
        focusedColumn_ = hit.column;
    if (event.modifiers() == Qt::ControlModifier) {
        anchorRow_ = line.index;
        select(line.index, line.index, true);
    }
    // A press within the selection may be the start of its drag, or ask for its menu.
    const bool keepsSelection =
        !event.modifiers() && isSelected(line.index) && (Draggable || event.button() != Qt::LeftButton);
    goTo(hit.line, keepsSelection ? Qt::ControlModifier : event.modifiers());
    return true;
}

void DataGrid::clicked(const Hit &hit, Qt::KeyboardModifiers modifiers)
{
    if (!modifiers)
        goTo(hit.line, {});
}

void DataGrid::doubleClicked(const Hit &)
{
    if (isOnHeading())
        setCollapsed(heading_, !lines_.isCollapsed(heading_));
    else if (const auto handler = OnDblClick)
        handler();
}

void DataGrid::mouseMoveEvent(QMouseEvent *event)
{
    if (event->buttons())
        return CellView::mouseMoveEvent(event);
    try {
        const Hit hit = hitAt(event->position().toPoint());
        if (std::exchange(hovered_, hit) == hit)
            return;
        const GridLines::Line line = lines_.at(hit.line);
        const CellFace face =
            line.kind == GridLines::Row && hit.column >= 0 ? faceOf(line.index, hit.column) : CellFace();
        tipIfCut(*viewport(), cellRect(hit.line, hit.column).adjusted(face.lead(), 0, 0, 0),
                 face.look.markup ? QString() : face.look.text);
    } catch (const Error &) {
        // A row that can't be fetched has no tip; the grid itself shows the reason.
    }
}
