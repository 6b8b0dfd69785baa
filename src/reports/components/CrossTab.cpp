#include "reports/components/CrossTab.h"

#include "platform/Translation.h"
#include "reports/data/Tally.h"

#include <QFontMetricsF>

namespace {

constexpr int Padding = 800;
constexpr qsizetype MostCells = 200'000;

/// The rows or the columns of the table: the distinct values of a field in order, then the total.
class Dimension {
public:
    Dimension(const BoundField &field, RowRange rows, bool withTotal) : field_(field), withTotal_(withTotal)
    {
        for (int row = rows.first; row < rows.end; ++row)
            values_ << field.valueAt(row);
        std::ranges::sort(values_, before);
        values_.erase(std::unique(values_.begin(), values_.end(),
                                  [](const QVariant &a, const QVariant &b) { return !before(a, b); }),
                      values_.end());
    }

    qsizetype size() const { return values_.size() + withTotal_; }
    qsizetype total() const { return values_.size(); }
    qsizetype positionOf(int row) const
    {
        return std::ranges::lower_bound(values_, field_.valueAt(row), before) - values_.begin();
    }
    QString caption(qsizetype position) const
    {
        return position == total() ? tr("Total")
                                   : printedText(values_[position], field_.info().DisplayFormat);
    }

private:
    static bool before(const QVariant &a, const QVariant &b) { return compareValues(a, b) < 0; }

    BoundField field_;
    bool withTotal_;
    QVariantList values_;
};

using Cells = QHash<std::pair<qsizetype, qsizetype>, Tally>;

Cells tallyCells(const BoundField &values, const Dimension &down, const Dimension &across, const Tally &empty)
{
    Cells cells;
    const RowRange rows = values.pipeline.rows();
    for (int row = rows.first; row < rows.end; ++row) {
        for (qsizetype y : {down.positionOf(row), down.total()}) {
            for (qsizetype x : {across.positionOf(row), across.total()}) {
                if (!cells.contains({y, x}))
                    cells[{y, x}] = empty;
                cells[{y, x}].add(values.valueAt(row));
            }
        }
    }
    return cells;
}

} // namespace

int TEpCrossTab::layOut(LayoutContext &context, const PaperArea &area)
{
    const BoundField values = context.field(*this);
    const RowRange rows = values.pipeline.rows();
    const Dimension down(values.pipeline.field(RowField), rows, ShowTotals);
    const Dimension across(values.pipeline.field(ColumnField), rows, ShowTotals);
    if (rows.isEmpty())
        return area.height;
    const int rowHeight = Printed::unitsOfDots(QFontMetricsF(Font.toFont()).height()) + 2 * Padding;
    if (down.size() * across.size() > std::min<qsizetype>(MostCells, 300'000'000 / rowHeight))
        throw Error(tr("le tableau croisé a trop de cellules."));
    const Cells cells = tallyCells(values, down, across, Tally(Calculation));

    const bool counts = Calculation == Printed::Calculation::Count;
    const QString format = !DisplayFormat.isEmpty() ? DisplayFormat
                           : counts                 ? "#,##0"
                                                    : values.info().DisplayFormat;
    const int captionWidth = std::clamp(CaptionWidth, 0, area.width);
    const int columnWidth = std::clamp(ColumnWidth, 2 * Padding, Printed::LargestDistance);
    const int sideBySide = std::max((area.width - captionWidth) / columnWidth, 1);
    int top = area.top;
    for (qsizetype first = 0; first < across.size(); first += sideBySide) {
        top += first > 0 ? rowHeight : 0;
        // Row -1 holds the captions of the columns.
        for (qsizetype y = -1; y < down.size(); ++y, top += rowHeight) {
            const QString caption =
                y < 0 ? values.pipeline.field(RowField).info().shownName() : down.caption(y);
            drawCell(context, {area.left, top, captionWidth, rowHeight}, {caption, Font},
                     y < 0 || y == down.total());
            for (qsizetype x = first; x < std::min(first + sideBySide, across.size()); ++x) {
                const QVariant value = cells.contains({y, x}) ? cells[{y, x}].result() : QVariant();
                drawCell(
                    context,
                    {area.left + captionWidth + int(x - first) * columnWidth, top, columnWidth, rowHeight},
                    {y < 0 ? across.caption(x) : printedText(value, format), Font, Printed::Alignment::Right,
                     isNumber(value) ? convertValue<double>(value) : std::nullopt},
                    y < 0 || y == down.total() || x == across.total());
            }
        }
    }
    return top - area.top;
}

void TEpCrossTab::drawCell(LayoutContext &context, const PaperArea &cell, DrawText text, bool isHeader) const
{
    context.draw(cell, DrawShape{Pen, isHeader ? HeaderColor : QColor()});
    text.font.Bold |= isHeader;
    if (!text.text.isEmpty())
        context.draw({cell.left + Padding, cell.top + Padding, std::max(cell.width - 2 * Padding, 0),
                      cell.height - 2 * Padding},
                     std::move(text));
}
