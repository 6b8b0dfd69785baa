#include "printing/designer/PropertyInspector.h"

#include "controls/edits/TextEdits.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "reports/components/Memos.h"

#include <QScopedValueRollback>
#include <QSequentialIterable>

namespace {

using enum DesignProperty::Kind;

constexpr double UnitsPerMillimetre = 1000;

/// A free text with suggestions.
class SuggestingRow : public InspectorTextRow {
public:
    QStringList Suggestions;

protected:
    QWidget *createEditor() override
    {
        auto *edit = new TEPickEdit;
        edit->Items = Suggestions;
        edit->OnChange = [this, edit](QObject *) { change(edit->text()); };
        return edit;
    }
};

/// Shows nothing for a colour that is left to the program.
class ColourRow : public TInspectorColorRow {
protected:
    QVariant data(int column, int role) const override
    {
        return role == SwatchRole && Text().isEmpty() ? QVariant() : TInspectorColorRow::data(column, role);
    }
};

bool isInMillimetres(const DesignProperty &property)
{
    return property.kind == Distance || property.kind == Position;
}

/// What stands in the row of a value that has a dialog.
QString summaryOf(const DesignProperty &property, const QVariant &value)
{
    switch (property.kind) {
    case Picture: return valueAs<QByteArray>(value).isEmpty() ? QString() : tr("(image)");
    case Series: return QString::number(value.value<QSequentialIterable>().size());
    case Columns: return "…";
    default:
        return value.typeId() == QMetaType::QStringList
                   ? value.toStringList().join("; ")
                   : ConvertMemoRtf(valueAs<QString>(value)).simplified();
    }
}

} // namespace

PropertyInspector::PropertyInspector()
{
    setDivider(0.52);
}

void PropertyInspector::showProperties(const QList<DesignProperty> &properties, const QVariant &subject)
{
    if (properties != properties_ || subject != subject_) {
        properties_ = properties;
        subject_ = subject;
        return rebuild();
    }
    for (qsizetype i = 0; i < rows_.size(); ++i)
        if (rows_[i] != typedRow_)
            showValue(*rows_[i], properties_[i]);
}

void PropertyInspector::rebuild()
{
    const QString current = FocusedRow() ? FocusedRow()->Name() : QString();
    clear();
    rows_.clear();
    InspectorRow *section = nullptr;
    for (const DesignProperty &property : std::as_const(properties_)) {
        if (!section || section->Caption() != property.section)
            section = &addCategory(property.section);
        InspectorRow &row = addRowFor(property, section);
        row.setToolTip(InspectorRow::CaptionColumn, property.caption + " (" + property.path + ')');
        row.OnChange = [this, &row, property] { take(row, property); };
        showValue(row, property);
        rows_ << &row;
    }
    // Whoever goes from one component to the next usually wants the same property.
    if (!current.isEmpty())
        setCurrentItem(RowByName(current));
}

InspectorRow &PropertyInspector::addRowFor(const DesignProperty &property, InspectorRow *section)
{
    const auto add = [&]<class Row>() -> InspectorRow & {
        return addRow<Row>(property.path, property.caption, section);
    };
    switch (property.kind) {
    case Distance:
    case Position: return addNumberRow(property, section);
    case Paper:
    case Source:
    case Field:
    case Group: return add.operator()<InspectorPickRow>();
    case FontName: return add.operator()<TEdxInspectorTextFontRow>();
    case Pattern: return add.operator()<SuggestingRow>();
    case ByType: break;
    default: return addButtonRow(property, section);
    }
    if (property.stored.isEnumType())
        return add.operator()<InspectorPickRow>();
    switch (property.stored.typeId()) {
    case QMetaType::Bool: return add.operator()<TEdxInspectorTextCheckRow>();
    case QMetaType::QColor: return add.operator()<ColourRow>();
    case QMetaType::Int:
    case QMetaType::Double: return addNumberRow(property, section);
    default: return add.operator()<InspectorTextRow>();
    }
}

InspectorRow &PropertyInspector::addNumberRow(const DesignProperty &property, InspectorRow *section)
{
    constexpr int Largest = int(Printed::LargestDistance / UnitsPerMillimetre);
    auto &row = addRow<InspectorNumberRow>(property.path, property.caption, section);
    const bool isWhole = property.stored.typeId() == QMetaType::Int;
    if (isInMillimetres(property))
        row.Format = {.displayFormat = "0.### \"mm\"",
                      .decimals = 3,
                      .minValue = property.kind == Distance ? 0 : -Largest,
                      .maxValue = Largest};
    else
        row.Format = {.displayFormat = "0.##",
                      .decimals = isWhole ? 0 : 2,
                      .minValue = property.least,
                      .maxValue = property.most};
    return row;
}

InspectorRow &PropertyInspector::addButtonRow(const DesignProperty &property, InspectorRow *section)
{
    auto &row = addRow<InspectorButtonRow>(property.path, property.caption, section);
    row.OnGetText = [](const QString &summary) { return summary; };
    row.OnButtonClick = [this, property] { OnOpen(property); };
    return row;
}

void PropertyInspector::showValue(InspectorRow &row, const DesignProperty &property) const
{
    const QVariant value = OnRead(property);
    if (auto *colour = dynamic_cast<ColourRow *>(&row))
        return value.value<QColor>().isValid() ? colour->SetColor(value.value<QColor>()) : row.SetText({});
    if (auto *check = dynamic_cast<TEdxInspectorTextCheckRow *>(&row))
        return check->SetChecked(valueAs<bool>(value));
    if (auto *number = dynamic_cast<InspectorNumberRow *>(&row))
        return number->SetValue(valueAs<double>(value) /
                                (isInMillimetres(property) ? UnitsPerMillimetre : 1));
    if (dynamic_cast<InspectorButtonRow *>(&row))
        return row.SetText(summaryOf(property, value));

    const QString text =
        property.stored.isEnumType() ? QString::number(value.toInt()) : valueAs<QString>(value);
    if (auto *suggesting = dynamic_cast<SuggestingRow *>(&row)) {
        suggesting->Suggestions.clear();
        for (const PropertyChoice &choice : OnChoices(property))
            suggesting->Suggestions << choice.value;
    } else if (auto *pick = dynamic_cast<InspectorPickRow *>(&row); pick && property.kind != FontName) {
        pick->Choices.clear();
        for (const PropertyChoice &choice : OnChoices(property))
            pick->Choices.append({choice.value, choice.caption});
        if (property.kind == Paper &&
            std::ranges::count(pick->Choices, text, &InspectorPickRow::Choice::value) == 0)
            pick->Choices.append({text, tr("Sur mesure")});
    }
    row.SetText(text);
}

void PropertyInspector::take(InspectorRow &row, const DesignProperty &property)
{
    QVariant value = row.Text();
    if (const auto *colour = dynamic_cast<ColourRow *>(&row)) {
        value = colour->Color();
    } else if (const auto *check = dynamic_cast<TEdxInspectorTextCheckRow *>(&row)) {
        value = check->Checked();
    } else if (const auto *number = dynamic_cast<InspectorNumberRow *>(&row)) {
        const double typed = number->Value() * (isInMillimetres(property) ? UnitsPerMillimetre : 1);
        value = property.stored.typeId() == QMetaType::Int ? QVariant(valueAs<int>(typed)) : typed;
    } else if (dynamic_cast<InspectorButtonRow *>(&row)) {
        // Delete has emptied the row; only texts and pictures go that easily.
        if (property.kind != LongText && property.kind != FormattedText && property.kind != Picture)
            return showValue(row, property);
        value = QVariant(property.stored.metaType());
    } else if (property.stored.isEnumType()) {
        value = row.Text().toInt();
    }
    const QScopedValueRollback<const InspectorRow *> typing(typedRow_, &row);
    OnWrite(property, value);
}
