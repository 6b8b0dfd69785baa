#include "screens/search/SearchField.h"

#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "foundation/dictionary/Dictionary.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
#include "widgets/Look.h"

#include <QBoxLayout>
#include <QScopedValueRollback>

namespace {

QList<TFilterOperator> operatorsFor(ValueKind kind)
{
    const QList ordered{foEqual, foNotEqual,    foGreater, foGreaterOrEqual,
                        foLess,  foLessOrEqual, foBetween, foNotBetween};
    const QList partial{foLike, foNotLike, foBeginWith, foNotBeginWith};
    const QList empty{foIsNull, foIsNotNull};
    switch (kind) {
    case ValueKind::Number:
    case ValueKind::Date: return ordered + empty;
    case ValueKind::Text: return ordered + empty + partial;
    case ValueKind::Memo: return QList{foEqual, foNotEqual} + partial + empty;
    case ValueKind::Boolean: return {foIsTrue, foIsFalse};
    case ValueKind::Binary: break;
    }
    return {};
}

QList<SearchField::Choice> choicesOf(const TroDicoColumn &column)
{
    QList<SearchField::Choice> choices;
    if (column.DisplayValues().isEmpty())
        return choices;
    const QStringList values = ListToStrings(column.Values()), shown = ListToStrings(column.DisplayValues()),
                      pictures = ListToStrings(column.Images());
    for (qsizetype index = 0; index < values.size(); ++index)
        choices.append(
            {values[index], shown.value(index), convertValue<int>(pictures.value(index)).value_or(-1)});
    return choices;
}

} // namespace

SearchField SearchField::of(const TListColumn &column)
{
    return column.isWithheld() ? SearchField{.name = column.Name()} : of(column.Name());
}

SearchField SearchField::of(const QString &path)
{
    SearchField field{.name = path};
    const TroDicoColumn *column = findPathColumn(path);
    if (!column || column->Secret())
        return field;

    constexpr int MostDecimals = 4;
    field.caption = column->Description().isEmpty() ? column->Name() : column->Description();
    field.kind = valueKindOf(*column);
    field.choices = choicesOf(*column);
    const int decimals = DecimalsOfFormat(column->EditFormat());
    const QString plain = decimals > 2                     ? "0.00" + QString(decimals - 2, '#')
                          : column->EditFormat().isEmpty() ? "0.####"
                                                           : column->EditFormat();
    field.format.displayFormat = column->DisplayFormat().contains(',') ? "#," + plain : plain;
    field.format.decimals = MostDecimals;
    field.operators = operatorsFor(field.kind);
    field.usualOperator =
        field.operators.contains(foBeginWith) ? foBeginWith : field.operators.value(0, foNone);
    return field;
}

SearchValueEdit::SearchValueEdit(const QString &name, QWidget *parent)
    : QWidget(parent), name_(name), text_(new TEEdit(this)), number_(new TECurrencyEdit(this)),
      date_(new TEDateEdit(this)), choice_(new TEImageEdit(this))
{
    constexpr int Characters = 24;
    setMinimumWidth(editSize(*this, Characters).width());
    setFocusPolicy(Qt::ClickFocus); // without any, a label's letter would not lead here
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    const auto add = [&](auto *edit) {
        edit->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
        edit->OnChange = [this](QObject *) {
            if (OnChange && !settingField_)
                OnChange();
        };
        edit->OnExit = [this](QObject *) {
            if (OnExit && !settingField_)
                OnExit();
        };
        edit->hide();
        layout->addWidget(edit);
    };
    add(text_);
    add(number_);
    add(date_);
    add(choice_);
    setField({});
}

void SearchValueEdit::setField(const SearchField &field)
{
    const QScopedValueRollback quiet(settingField_, true);
    if (editor_) {
        editor_->hide();
        editor_->setObjectName({});
    }
    editor_ = text_;
    if (!field.choices.isEmpty())
        editor_ = choice_;
    else if (field.kind == ValueKind::Number)
        editor_ = number_;
    else if (field.kind == ValueKind::Date)
        editor_ = date_;

    fillChoices(field);
    number_->SetNumberFormat(field.format);
    setValue(nullValue());
    text_->setEnabled(field.kind == ValueKind::Text || field.kind == ValueKind::Memo);
    editor_->setObjectName(name_);
    editor_->setAccessibleName(field.caption);
    editor_->show();
    setFocusProxy(editor_);
}

void SearchValueEdit::fillChoices(const SearchField &field)
{
    const QList<SearchField::Choice> &choices = field.choices;
    choice_->Clear();
    if (field.offersBlank && !choices.isEmpty() && !choices.first().description.trimmed().isEmpty())
        choice_->AddItem({}, {});
    for (const auto &[value, description, picture] : choices)
        choice_->AddItem(value, description, picture);
}

TEEdit *SearchValueEdit::textEdit() const
{
    return editor_ == text_ && text_->isEnabled() ? text_ : nullptr;
}

QVariant SearchValueEdit::value() const
{
    if (editor_ == number_)
        return number_->AsFloat();
    if (editor_ == date_)
        return date_->Date().isValid() ? toValue(date_->Date()) : nullValue();
    if (editor_ == choice_)
        return choice_->Description().trimmed().isEmpty() ? nullValue() : choice_->Value();
    return text_->text().trimmed().isEmpty() ? nullValue() : text_->text();
}

void SearchValueEdit::setValue(const QVariant &value)
{
    dynamic_cast<IEDataControl &>(*editor_).SetValue(value);
}
