#include "widgets/grid/GridColumn.h"

#include "foundation/data_sets/DataSet.h"
#include "foundation/tools/ValueTools.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"
#include "widgets/cells/CellFace.h"

namespace {

GridColumnKind kindOf(const DataField &field)
{
    if (field.isNumber())
        return GridColumnKind::Number;
    switch (field.type) {
    case ColumnType::Boolean: return GridColumnKind::Check;
    case ColumnType::DateTime: return GridColumnKind::Date;
    default: return field.memo ? GridColumnKind::Memo : GridColumnKind::Text;
    }
}

/// A short text is mostly a code or a telephone number.
bool holdsLongText(GridColumnKind kind, const DataField &field)
{
    constexpr int LongestCode = 20;
    return kind == GridColumnKind::Memo || (kind == GridColumnKind::Text && field.displayWidth > LongestCode);
}

int usualCharacters(GridColumnKind kind, const DataField &field)
{
    switch (kind) {
    case GridColumnKind::Check: return 2;
    case GridColumnKind::Date: return std::max(10, int(field.displayFormat.size()));
    case GridColumnKind::Number: return field.type == ColumnType::Integer ? 8 : 12;
    default: break;
    }
    // A short text is mostly a code that fills its column, and capitals are wider than digits.
    constexpr int LongestCode = 10;
    const int characters = field.displayWidth > 0 ? field.displayWidth : 20;
    return characters <= LongestCode ? characters + characters / 3 : characters;
}

qsizetype positionOf(const QStringList &values, const QVariant &value)
{
    const QString wanted = comparableText(value);
    const auto found =
        std::ranges::find_if(values, [&](const QString &each) { return sameText(each, wanted); });
    return found == values.end() ? -1 : found - values.begin();
}

} // namespace

GridColumn GridColumn::forField(const DataField &field, const QFontMetrics &metrics)
{
    constexpr int SortMarkRoom = 12;

    GridColumn column;
    column.FieldName = field.name;
    column.Caption = field.displayLabel.isEmpty() ? field.name : field.displayLabel;
    column.Kind = kindOf(field);
    column.LongText = holdsLongText(column.Kind, field);
    column.Visible = field.visible && !field.secret;
    column.Alignment = field.isNumber() ? taRightJustify : field.alignment;
    column.DisplayFormat = field.displayFormat;
    if (field.type == ColumnType::Money && column.DisplayFormat.isEmpty())
        column.DisplayFormat = "#,##0.00";
    column.SummaryFooterType = field.isNumber() ? field.summary : lstNone;
    column.Width = std::max(metrics.horizontalAdvance(u'0') * usualCharacters(column.Kind, field),
                            metrics.horizontalAdvance(column.Caption) + SortMarkRoom) +
                   2 * CellMargin + 1;
    return column;
}

QString GridColumn::displayText(const QVariant &value) const
{
    if (isNothing(value) || varType(value) == varBytes)
        return {};
    switch (Kind) {
    case GridColumnKind::Check: return {};
    case GridColumnKind::Rtf: return RtfToPlainText(valueAs<QString>(value));
    case GridColumnKind::Image: return Descriptions.value(positionOf(Values, value), valueAs<QString>(value));
    default: return FormatVariant(value, DisplayFormat);
    }
}

QString GridColumn::summaryText(const QVariant &total) const
{
    if (isNothing(total))
        return {};
    const bool unformattedAverage = SummaryFooterType == lstAvg && DisplayFormat.isEmpty();
    return FormatVariant(total, unformattedAverage ? "#,##0.##" : DisplayFormat);
}

QIcon GridColumn::picture(const QVariant &value) const
{
    const int index = Images ? ImageIndexes.value(positionOf(Values, value), -1) : -1;
    return index < 0 ? QIcon() : Images(index);
}
