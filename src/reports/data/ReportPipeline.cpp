#include "reports/data/ReportPipeline.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

const PipelineField &BoundField::info() const
{
    return pipeline.Fields[index];
}

QVariant BoundField::value() const
{
    return valueAt(pipeline.currentRow());
}

QVariant BoundField::valueAt(int row) const
{
    return row < 0 ? nullValue() : pipeline.valueAt(row, index);
}

int ReportPipeline::indexOf(const QString &field) const
{
    if (const int known = indexes_.value(field, -1);
        known >= 0 && known < Fields.size() && (Fields[known].Name == field || Fields[known].Alias == field))
        return known;
    for (auto spelling : {&PipelineField::Name, &PipelineField::Alias})
        for (int i = 0; i < Fields.size(); ++i)
            if (!field.isEmpty() && sameText(Fields[i].*spelling, field))
                return indexes_[field] = i;
    return -1;
}

BoundField ReportPipeline::field(const QString &name) const
{
    const int index = indexOf(name);
    if (index < 0)
        throw Error(Format(tr("« %s » n'a pas de champ « %s »."), UserName, name));
    return {*this, index};
}

int ReportPipeline::currentRow() const
{
    const int masterRow = master() ? master()->currentRow() : -1;
    if (chosenRow_ >= 0 && masterRow == masterRowWhenChosen_)
        return chosenRow_;
    const RowRange range = rowsOf(masterRow);
    return range.isEmpty() ? -1 : range.first;
}

void ReportPipeline::moveTo(int row)
{
    chosenRow_ = row;
    masterRowWhenChosen_ = master() ? master()->currentRow() : -1;
}

QVariant CallbackPipeline::valueAt(int row, int field) const
{
    return OnGetFieldValue ? OnGetFieldValue(Fields[field].Name, row) : QVariant(QString());
}

QString printedText(const QVariant &value, const QString &format)
{
    const Regional &settings = spanishRegional();
    switch (varType(value)) {
    case varBoolean: return valueAs<bool>(value) ? tr("Oui") : tr("Non");
    case varDate: return formatDateTime(valueAs<QDateTime>(value), format, settings);
    case varCurrency:
        return formatNumber(valueAs<Currency>(value), format.isEmpty() ? "#,##0.00" : format, settings);
    case varBytes: return {};
    default:
        return isNumber(value) ? formatNumber(valueAs<double>(value), format, settings)
                               : valueText(value, settings);
    }
}
