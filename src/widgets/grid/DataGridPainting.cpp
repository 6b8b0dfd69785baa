#include "foundation/data_sets/DataSet.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Format.h"
#include "widgets/grid/DataGrid.h"
#include "widgets/grid/DataSetModel.h"

#include <QPainter>
#include <QTimer>

int DataGrid::previewHeight() const
{
    return previewField_ < 0 ? 0 : rowHeightFor(*this, std::max(1, options_.PreviewLines));
}

int DataGrid::lineHeight(int line) const
{
    const GridLines::Line what = lines_.at(line);
    if (what.kind != GridLines::Row)
        return rowHeightFor(*this) + 2;
    const int lines = OnGetRowLineCount ? std::max(1, OnGetRowLineCount(what.index)) : 1;
    return std::max(rowHeightFor(*this, lines), options_.DefaultRowHeight) + previewHeight();
}

CellFace DataGrid::faceOf(int row, int column) const
{
    const GridColumn &shown = shownColumn(column);
    const QVariant value = model_->data(model_->index(row, shown_[column].field));
    CellFace face;
    face.look.text = shown.displayText(value);
    face.look.alignment = shown.Alignment;
    face.look.bold = shown.Bold;
    face.look.italic = shown.Italic;
    if (OnCustomDrawCell)
        OnCustomDrawCell(row, shown, face.look);

    if (shown.Kind == GridColumnKind::Check && !isNothing(value))
        face.check = convertValue<bool>(value).value_or(false) ? Qt::Checked : Qt::Unchecked;
    else if (shown.Kind == GridColumnKind::Rtf)
        face.rtf = valueAs<QString>(value);
    else if (shown.Images)
        face.pictures << shown.picture(value);
    return face;
}

void DataGrid::paintLine(QPainter &painter, int line, const QRect &rect)
{
    const GridLines::Line what = lines_.at(line);
    if (what.kind == GridLines::Row)
        return paintRow(painter, what.index, rect);
    if (what.kind == GridLines::Heading)
        return paintHeading(painter, what.index, rect);
    painter.fillRect(rect, palette().color(QPalette::AlternateBase));
    paintTotals(painter, rect, [&](int column) {
        const GridColumn &shown = shownColumn(column);
        return shown.SummaryFooterType == lstNone
                   ? QString()
                   : shown.summaryText(
                         DataSet()->summary(shown_[column].field, DataSet()->groups()[what.index]));
    });
}

void DataGrid::paintRow(QPainter &painter, int row, QRect rect)
{
    const bool selected = isSelected(row);
    const bool focused = hasKeyboard() && !isOnHeading() && row == DataSet()->currentRow();
    rect.setHeight(rect.height() - previewHeight());
    paintCells(painter, rect, [&](int column, const QRect &cell) {
        CellFace face = faceOf(row, column);
        face.wrap = cell.height() + 1 >= rowHeightFor(*this, 2) && face.look.alignment == taLeftJustify;
        if (selected)
            markSelected(face.look, hasKeyboard());
        paintCell(painter, *this, cell, face);
        if (focused && column == focusedColumn_) {
            painter.setPen(palette().color(selected ? QPalette::HighlightedText : QPalette::Highlight));
            painter.drawRect(cell.adjusted(1, 1, -2, -2));
        }
    });
    if (previewField_ < 0)
        return;

    CellFace preview;
    preview.wrap = true;
    preview.indent = 1;
    preview.look.color = palette().color(QPalette::Highlight);
    preview.look.text =
        RtfToPlainText(convertValue<QString>(DataSet()->value(row, previewField_)).value_or(""))
            .left(options_.PreviewMaxLength);
    if (selected)
        markSelected(preview.look, false);
    const QRect area(rect.left(), rect.bottom() + 1, rect.width(), previewHeight() - 1);
    paintCell(painter, *this, area, preview);
    painter.fillRect(QRect(area.left(), area.bottom() + 1, area.width(), 1), palette().color(QPalette::Mid));
}

void DataGrid::paintHeading(QPainter &painter, int group, const QRect &rect)
{
    const RowGroup &rows = DataSet()->groups()[group];
    QStringList fields = Grouping();
    fields.removeIf([this](const QString &field) { return DataSet()->indexOfField(field) < 0; });
    const QString field = fields.value(rows.level);
    const GridColumn *known = ColumnByFieldName(field);
    const GridColumn column = known ? *known : GridColumn::forField(DataSet()->field(field), fontMetrics());
    const QString value = column.Kind != GridColumnKind::Check ? column.displayText(rows.value)
                          : valueAs<bool>(rows.value)          ? tr("Oui")
                                                               : tr("Non");
    CellFace face;
    face.look.text = Format("%s: %s (%.0n)", column.Caption, value, rows.rowCount);
    face.look.bold = true;
    face.look.background = palette().color(QPalette::Window);
    face.indent = rows.level + 1;
    face.expanded = !lines_.isCollapsed(group);
    if (group == heading_)
        markSelected(face.look, hasKeyboard());
    painter.fillRect(rect, palette().color(QPalette::Mid));
    paintCell(painter, *this, rect.adjusted(0, 0, 0, -1), face);
}

void DataGrid::paintTotals(QPainter &painter, const QRect &rect, const std::function<QString(int)> &text)
{
    paintCells(painter, rect, [&](int column, const QRect &cell) {
        CellFace face;
        face.look.text = text(column);
        face.look.alignment = shownColumn(column).Alignment;
        face.look.bold = true;
        paintCell(painter, *this, cell, face);
    });
}

void DataGrid::paintFooter(QPainter &painter, const QRect &rect)
{
    painter.fillRect(rect, palette().color(QPalette::Mid));
    painter.fillRect(rect.adjusted(0, 1, 0, 0), palette().color(QPalette::Window));
    if (!totals_) {
        // Adding up may take the database a while, and the rows needn't wait for that.
        totals_.emplace();
        QTimer::singleShot(0, this, [this] { whenFree(this, [this] { readTotals(); }); });
    }
    paintTotals(painter, rect.adjusted(0, 1, 0, 1), [this](int column) { return totals_->value(column); });
}

void DataGrid::readTotals()
{
    QStringList texts;
    for (int column = 0; column < shown_.size(); ++column)
        texts << footerText(shownColumn(column));
    totals_ = texts;
    footer_->update();
}

QString DataGrid::footerText(const GridColumn &column) const
{
    const int field = DataSet() ? DataSet()->indexOfField(column.FieldName) : -1;
    if (field < 0 || (!column.OnFooterText && column.SummaryFooterType == lstNone))
        return {};
    const QVariant total = DataSet()->summary(field);
    return column.OnFooterText ? column.OnFooterText(column, total) : column.summaryText(total);
}
