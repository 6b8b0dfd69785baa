#include "screens/list_editors/ConditionPanel.h"

#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/FilterTemplate.h"
#include "foundation/tools/ValueTools.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"
#include "platform/values/Value.h"
#include "screens/builder/FormBuilder.h"
#include "screens/search/SearchField.h"
#include "widgets/editing/Refusals.h"

#include <QApplication>
#include <QBoxLayout>
#include <QScopedValueRollback>

namespace {

constexpr TextId IsMet{800};
constexpr TextId IsNotMet{801};
constexpr TextId TheGroup{807};
constexpr TextId TheCondition{808};
constexpr TextId DateUnreadable{809};

/// A stored value as its edit takes it.
QVariant editedValue(const QString &stored, ValueKind kind)
{
    if (kind == ValueKind::Number)
        return parseFloat(CleanNumberText(stored, "0")).value_or(0);
    const auto date =
        kind == ValueKind::Date ? parseDate(stored, DateOrder::DayMonthYear, u'/') : std::nullopt;
    return date ? formatDate(*date) : stored;
}

} // namespace

ConditionPanel::ConditionPanel(QAction &changeField, bool readOnly, QWidget *parent)
    : QWidget(parent),
      readOnly_(readOnly), first_{new SearchValueEdit("edtExp2")}, second_{new SearchValueEdit("edtExp3")}
{
    using namespace Form;
    lblCondition = new TELabel;
    lblBetweenAnd = new TELabel(::tr("ET"));
    comparison_ = build(
        Stack{Row{make(::tr("Le champs"), lblFieldName).bold().stretch().named("lblFieldName"),
                  button(changeField)},
              Row{make(::tr("Opérateur"), cboOperator).width(20).named("cboOperator"),
                  control(first_.edit).stretch(), control(lblBetweenAnd), control(second_.edit).stretch()}});
    // The lists above keep their size whatever is shown here.
    QSizePolicy policy = comparison_->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    comparison_->setSizePolicy(policy);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(build(
        Group{::tr("Détail de la condition"),
              Row{make({}, cboBooleanOperator).wide().width(6).named("cboBooleanOperator"),
                  control(lblCondition), make({}, cboNegation).width(16).named("cboNegation"), spacer()},
              control(comparison_).wide().stretch()}));

    for (const TFilterBooleanOperator joint : {boAnd, boOr})
        cboBooleanOperator->AddIntItem(joint, GetBooleanOperatorCaption(joint));
    cboNegation->AddIntItem(false, LoadText(IsMet));
    cboNegation->AddIntItem(true, LoadText(IsNotMet));
    listen();
    showPredicate(nullptr);
}

void ConditionPanel::listen()
{
    cboBooleanOperator->OnChange = [this](QObject *) {
        change([this] {
            predicate_->SetBooleanOperator(TFilterBooleanOperator(cboBooleanOperator->ValueInt()));
        });
    };
    cboNegation->OnChange = [this](QObject *) {
        change([this] { predicate_->SetNegation(cboNegation->ValueInt() == 1); });
    };
    cboOperator->OnChange = [this](QObject *) {
        change([this] {
            const auto chosen = TFilterOperator(cboOperator->ValueInt());
            commit();
            setConditionOperator(*predicate_, chosen);
            showPredicate(predicate_);
        });
    };
    listenTo(first_);
    listenTo(second_);
}

void ConditionPanel::listenTo(Value &value)
{
    value.edit->OnChange = [this, &value] {
        value.typed = value.typed || !showing_;
        if (qobject_cast<TEImageEdit *>(&value.edit->editor()))
            commit(value);
    };
    value.edit->OnExit = [this, &value] {
        // Who goes to Cancel needn't hear of a date that he is about to drop.
        if (const QWidget *next = QApplication::focusWidget(); next && !passesEntries(*next))
            commit(value);
    };
}

void ConditionPanel::change(const std::function<void()> &write)
{
    if (showing_ || !predicate_)
        return;
    write();
    OnChange();
}

void ConditionPanel::showPredicate(TFilterPredicate *predicate)
{
    const QScopedValueRollback showing(showing_, true);
    predicate_ = predicate;
    first_.typed = second_.typed = false;

    const bool followsAnother = predicate && predicate->Index() > 0;
    const bool isGroup = predicate && predicate->IsGroup();
    setEnabled(predicate && !readOnly_);
    cboBooleanOperator->setEnabled(followsAnother);
    cboBooleanOperator->SetValueInt(followsAnother ? predicate->BooleanOperator() : boAnd);
    cboNegation->SetValueInt(predicate && predicate->Negation());
    lblCondition->setText(LoadText(isGroup ? TheGroup : TheCondition));
    comparison_->setVisible(!isGroup);
    if (predicate && !isGroup)
        return showCondition();
    lblFieldName->clear();
    cboOperator->Clear();
    first_.edit->setField({});
    second_.edit->setField({});
}

void ConditionPanel::showCondition()
{
    const TFilterOperator comparison = predicate_->Operator();
    QList<TFilterOperator> operators = offeredOperators(requirePathColumn(predicate_->Expression1()));
    SearchField field = SearchField::of(predicate_->Expression1());
    field.offersBlank = false;
    // A file may hold an operator that isn't offered, whose value is then a text of its own form.
    if (!operators.contains(comparison)) {
        operators << comparison;
        field = {.caption = field.caption, .kind = ValueKind::Text};
    }
    lblFieldName->setText(field.caption);
    cboOperator->ClearItems();
    for (const TFilterOperator offered : std::as_const(operators))
        cboOperator->AddIntItem(offered, GetFilterOperatorCaption(offered));
    cboOperator->SetValueInt(comparison);

    const ValueKind kind = field.choices.isEmpty() ? field.kind : ValueKind::Text;
    takesDates_ = kind == ValueKind::Date;
    if (takesDates_)
        field.kind = ValueKind::Text;
    const auto show = [&](const Value &value, const QString &stored, bool taken) {
        value.edit->setField(taken ? field : SearchField());
        value.edit->setEnabled(taken);
        if (taken)
            value.edit->setValue(editedValue(stored, kind));
    };
    show(first_, predicate_->Expression2(), takesValue(comparison));
    show(second_, predicate_->Expression3(), takesRange(comparison));
    lblBetweenAnd->setEnabled(takesRange(comparison));
}

bool ConditionPanel::commit()
{
    return commit(first_) && commit(second_);
}

bool ConditionPanel::commit(Value &value)
{
    if (!std::exchange(value.typed, false))
        return true;
    QString text = valueAs<QString>(dynamic_cast<IEDataControl &>(value.edit->editor()).GetValue());
    bool readable = true;
    if (takesDates_) {
        const std::optional<QDate> date = parseDate(text.trimmed());
        readable = date.has_value();
        text = DateToStorageText(date.value_or(today()));
        const QScopedValueRollback showing(showing_, true);
        value.edit->setValue(editedValue(text, ValueKind::Date));
    }
    change([&] { &value == &first_ ? predicate_->SetExpression2(text) : predicate_->SetExpression3(text); });
    if (!readable) {
        showWarning(LoadText(DateUnreadable));
        value.edit->setFocus();
    }
    return readable;
}
