#include "business/rows/RowColumns.h"

#include "business/rows/RowList.h"
#include "foundation/dictionary/Dictionary.h"
#include "foundation/tools/ToolBox.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr int DecimalsOfFreeFormat = 10;

bool isBlank(const QVariant &value)
{
    return isNothing(value) || (varType(value) == varString && valueAs<QString>(value).trimmed().isEmpty());
}

VarType cellType(const TECurrencyColumn &column)
{
    switch (column.kind()) {
    case ColumnKind::Double: return varDouble;
    case ColumnKind::Integer: return varInteger;
    default: return varCurrency;
    }
}

void takeFormats(TECurrencyColumn &column, const TroDicoColumn &source)
{
    const bool whole = column.kind() == ColumnKind::Integer;
    column.SetDisplayFormat(source.DisplayFormat());
    const int shownDecimals = whole ? 0 : DecimalsOfFormat(column.DisplayFormat(), DecimalsOfFreeFormat);
    column.SetEditFormat(source.EditFormat().isEmpty() ? PlainNumberFormat(shownDecimals)
                                                       : source.EditFormat());
    column.SetDecimals(whole ? 0 : DecimalsOfFormat(column.EditFormat(), DecimalsOfFreeFormat));
}

} // namespace

int TreeColumn::Index() const
{
    return int(list_->columns().indexOf(this));
}

void TreeColumn::SetIndex(int index)
{
    list_->moveColumn(*this, index);
}

void TreeColumn::SetVisible(bool visible)
{
    if (std::exchange(visible_, visible) != visible)
        changed();
}

void TreeColumn::SetWidth(int width)
{
    const bool wasUsers = std::exchange(hasUserWidth_, false);
    if (std::exchange(width_, width) != width || wasUsers)
        changed();
}

void TreeColumn::SetUserWidth(int width)
{
    width_ = width;
    hasUserWidth_ = true;
    changed();
}

void TreeColumn::changed() const
{
    if (list_ && list_->view())
        list_->view()->columnChanged(*this);
}

std::optional<QVariant> TreeColumn::toCell(const QVariant &value) const
{
    const QString text = convertValue<QString>(value).value_or(QString());
    return text.isEmpty() ? QVariant() : QVariant(text);
}

QVariant TreeColumn::parse(const QString &text) const
{
    return toCell(text).value_or(QVariant());
}

QString TreeColumn::text(const QVariant &cell) const
{
    return valueAs<QString>(cell);
}

QString TEdxTreeListRTFColumn::displayText(const QVariant &cell) const
{
    return RtfToPlainText(text(cell));
}

qsizetype TETreeListImageColumn::indexOf(const QVariant &cell) const
{
    const QString wanted = text(cell);
    const auto found =
        std::ranges::find_if(Values, [&](const QString &value) { return sameText(value, wanted); });
    return found == Values.end() ? -1 : found - Values.begin();
}

QString TETreeListImageColumn::displayText(const QVariant &cell) const
{
    return ShowDescription ? Descriptions.value(indexOf(cell), text(cell)) : QString();
}

int TETreeListImageColumn::imageIndex(const QVariant &cell) const
{
    return ImageIndexes.value(indexOf(cell), -1);
}

std::optional<QVariant> TECheckColumn::toCell(const QVariant &value) const
{
    switch (varType(value)) {
    case varEmpty:
    case varNull: return QVariant();
    case varString: {
        const QString text = valueAs<QString>(value);
        if (sameText(text, ValueChecked))
            return QVariant(true);
        return sameText(text, ValueGrayed) ? QVariant() : QVariant(false);
    }
    case varBoolean:
    case varByte:
    case varSmallint:
    case varInteger:
    case varInt64: return QVariant(valueAs<bool>(value));
    default: return std::nullopt;
    }
}

QVariant TECheckColumn::value(const QVariant &cell) const
{
    return valueAs<bool>(cell, AllowGrayed);
}

QString TECheckColumn::text(const QVariant &cell) const
{
    if (isEmpty(cell))
        return ValueGrayed;
    return valueAs<bool>(cell) ? ValueChecked : ValueUnchecked;
}

std::optional<QVariant> TreeDateColumn::toCell(const QVariant &value) const
{
    if (isBlank(value) || sameValue(value, NoDate))
        return QVariant();
    const auto date = convertValue<QDate>(value);
    if (!date)
        return TreeColumn::toCell(value);
    return *date == dayZero() ? QVariant() : toValue(*date);
}

QVariant TreeDateColumn::value(const QVariant &cell) const
{
    return varType(cell) == varDate ? cell : nullValue();
}

bool TreeDateColumn::isReadable(const QVariant &cell) const
{
    return varType(cell) != varString;
}

std::optional<QVariant> TreeSpinColumn::toCell(const QVariant &value) const
{
    return isBlank(value) ? QVariant() : convertValue(value, varInteger);
}

QVariant TreeSpinColumn::value(const QVariant &cell) const
{
    return valueAs<int>(cell);
}

void TECurrencyColumn::SetDisplayFormat(const QString &format)
{
    if (format == displayFormat_)
        return;
    if (editFormat_.isEmpty() || editFormat_ == displayFormat_)
        SetEditFormat(format);
    displayFormat_ = format;
    changed();
}

void TECurrencyColumn::SetEditFormat(const QString &format)
{
    if (std::exchange(editFormat_, format) != format)
        SetDecimals(DecimalsOfFormat(format, DecimalsOfFreeFormat));
}

std::optional<QVariant> TECurrencyColumn::toCell(const QVariant &value) const
{
    return isBlank(value) ? QVariant() : convertValue(value, cellType(*this));
}

QVariant TECurrencyColumn::parse(const QString &text) const
{
    return TreeColumn::parse(CleanNumberText(text));
}

QVariant TECurrencyColumn::value(const QVariant &cell) const
{
    return isEmpty(cell) ? *convertValue(QVariant(0), cellType(*this)) : cell;
}

QString TECurrencyColumn::formatted(const QVariant &cell, const QString &format) const
{
    if (isEmpty(cell))
        return {};
    const QString &pattern = format.isEmpty() ? editFormat_ : format;
    return kind() == ColumnKind::Double ? formatNumber(valueAs<double>(cell), pattern)
                                        : formatNumber(valueAs<Currency>(cell), pattern);
}

TreeColumn *AddDictionaryColumn(RowList &list, const DictionaryColumn &wanted,
                                const TroCustomDictionary &dictionary)
{
    const TroDicoColumn *source = dictionary.FindColumn(wanted.table, wanted.column);
    if (!source)
        return nullptr;

    const QString name = wanted.name.isEmpty() ? source->Name() : wanted.name;
    list.DeleteColumn(list.ColumnByName(name));
    TreeColumn *column = list.AddColumn(name, wanted.type);
    column->Caption = source->Description();
    column->SetVisible(wanted.visible);
    if (auto *money = dynamic_cast<TECurrencyColumn *>(column)) {
        takeFormats(*money, *source);
    } else {
        column->MaxLength = source->Size();
        if (column->kind() != ColumnKind::Image)
            column->CharCase = editCharCase(source->CharCase());
    }
    column->changed();
    return column;
}
