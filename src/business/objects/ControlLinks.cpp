#include "business/objects/ControlLinks.h"

#include "business/objects/BusinessObject.h"
#include "foundation/tools/ValueTools.h"

#include <QScopedValueRollback>

#include <algorithm>

namespace {

int decimalsOf(const TAppObjField &field)
{
    if (const VarType type = field.GetDataType();
        type == varByte || type == varSmallint || type == varInteger || type == varInt64)
        return 0;
    const QString &format = field.EditFormat.isEmpty() ? field.DisplayFormat : field.EditFormat;
    const int unlimited = NumberFormat().decimals;
    return format.isEmpty() ? unlimited : DecimalsOfFormat(format, 0);
}

/// Whether the user began a value of his own, as when the first letter replaces a selected text, and didn't
/// just correct the one that was shown.
bool isTypedAnew(const QVariant &typed, const QVariant &shown)
{
    if (varType(shown) != varString)
        return true;
    const QString before = valueAs<QString>(shown), after = valueAs<QString>(typed);
    const auto [start, newStart] = std::ranges::mismatch(before, after);
    const auto [end, newEnd] = std::mismatch(before.rbegin(), std::make_reverse_iterator(start),
                                             after.rbegin(), std::make_reverse_iterator(newStart));
    const auto kept = (start - before.begin()) + (end - before.rbegin());
    return 2 * kept < before.size();
}

} // namespace

ImageSource &valueListImages()
{
    static ImageSource images;
    return images;
}

TCtrlLink::TCtrlLink(TAppObjData &object, QObject &control, QString fieldName)
    : object_(object), control_(&control), fieldName_(std::move(fieldName))
{
    if (const auto *data = as()) {
        savedOnChange_ = data->GetOnChange();
        savedOnExit_ = data->GetOnExit();
    }
}

TCtrlLink::~TCtrlLink()
{
    QObject::disconnect(watch_);
    if (auto *data = as()) {
        data->SetOnChange(savedOnChange_);
        data->SetOnExit(savedOnExit_);
    }
}

TAppObjField *TCtrlLink::GetField() const
{
    return object_.FieldByName(fieldName_);
}

void TCtrlLink::passFormats() const
{
    const TAppObjField *field = GetField();
    if (!field)
        return;
    as()->SetEditFormat(field->CharCase, field->Size);
    if (auto *numeric = as<IENumericControl>())
        numeric->SetNumberFormat({.displayFormat = field->DisplayFormat,
                                  .decimals = decimalsOf(*field),
                                  .minValue = field->MinValue(),
                                  .maxValue = field->MaxValue(),
                                  .money = field->GetDataType() == varCurrency});
    if (auto *list = as<IEListControl>(); list && !field->Values.isEmpty())
        list->SetItems(field->Values, field->DisplayValues, valueListImages(), field->Images);
}

void TCtrlLink::RefreshControl() const
{
    const TAppObjField *field = GetField();
    auto *data = as();
    if (!field || !data || object_.GetControlsDisabled() > 0)
        return;
    data->SetValue(field->Value());
    if (field->governsControls() && field->Kind() != fkLookup)
        data->SetReadOnly(field->GetReadOnly());
    if (auto *caption = as<IECaptionControl>())
        caption->SetText(field->GetDisplayText());
}

void TCtrlLink::ReadControl() const
{
    TAppObjField *field = GetField();
    if (!field || !as() || as<IECaptionControl>())
        return;
    const QVariant value = as()->GetValue();
    // An edit of numbers shows Null as 0. Passing through it must not start an edit, and lock the record.
    const bool zeroForNull =
        field->IsNull() && field->GetDataType() != varString && convertValue<double>(value) == 0.0;
    if (!zeroForNull || object_.IsModified())
        field->SetValue(value);
}

TCtrlLink &TCtrlLinks::AddLink(QObject *control, const QString &fieldName)
{
    CHECK_INVARIANT(control);
    TCtrlLink &link = *links_.emplace_back(std::make_unique<TCtrlLink>(object_, *control, fieldName));
    link.watch_ = QObject::connect(control, &QObject::destroyed, &object_, [this, ended = &link] {
        ended->control_.clear();
        removeIf([ended](const TCtrlLink &candidate) { return &candidate == ended; });
    });
    if (auto *data = link.as()) {
        // Before the events are ours: a control that reformats its text hasn't been typed into.
        data->SetOnChange({});
        link.passFormats();
        data->SetOnChange([this, control](QObject *) { guarded([&] { ControlChange(control); }); });
        data->SetOnExit([this, control](QObject *) { guarded([&] { ControlExit(control); }); });
    }
    return link;
}

TCtrlLink *TCtrlLinks::FindLink(const QObject *control) const
{
    const auto found =
        std::ranges::find_if(links_, [&](const auto &link) { return link->Control() == control; });
    return found == links_.end() ? nullptr : found->get();
}

void TCtrlLinks::RemoveLinks(const QObject *control)
{
    removeIf([control](const TCtrlLink &link) { return link.Control() == control; });
}

void TCtrlLinks::Clear()
{
    removeIf([](const TCtrlLink &) { return true; });
}

void TCtrlLinks::removeIf(const std::function<bool(const TCtrlLink &)> &condition)
{
    // Newest first: only the oldest link of a control has saved the control's own events.
    for (int index = Count() - 1; index >= 0; --index) {
        if (condition(GetItem(index))) {
            const auto removed = std::move(links_[size_t(index)]);
            links_.erase(links_.begin() + index);
        }
    }
}

// These two count their way through, since a handler may add or remove links meanwhile.

void TCtrlLinks::refresh(const TAppObjField *field) const
{
    if (beforeRefresh_)
        beforeRefresh_();
    for (int index = 0; index < Count(); ++index) {
        if (!field || GetItem(index).GetField() == field)
            GetItem(index).RefreshControl();
    }
}

void TCtrlLinks::read() const
{
    for (int index = 0; index < Count(); ++index)
        GetItem(index).ReadControl();
}

void TCtrlLinks::ControlChange(QObject *sender)
{
    const TCtrlLink *link = FindLink(sender);
    auto *control = link ? link->as() : nullptr;
    if (!control || object_.GetControlsDisabled() > 0 || object_.isBusy(bfShowingControls))
        return;

    TAppObjField *field = link->GetField();
    if (field && (object_.awaitsEdit() || object_.State() == osInsert)) {
        if (field->GetReadOnly()) {
            field->RefreshControls();
            control->SetCaretPos({-1, -1});
        } else if (!object_.IsModified()) {
            startEdit(*control, *field);
        }
    }
    if (control->ChangeCommitsValue())
        ControlExit(sender);
}

void TCtrlLinks::startEdit(IEDataControl &control, TAppObjField &field)
{
    const QVariant shown = field.Value();
    const QPoint caret = control.GetCaretPos();
    // Reading a control may settle what is half typed, so it is read only when a reload is about to replace
    // it.
    std::optional<QVariant> typed;
    {
        const QScopedValueRollback<std::function<void()>> watch(beforeRefresh_, [&] {
            if (!typed)
                typed = control.GetValue();
        });
        object_.SetModified(true);
    }
    if (!object_.IsModified())
        return object_.RefreshControls();
    if (!typed)
        return;
    // Where somebody else has changed this very field, what follows must not end up in the middle of his
    // text.
    if (sameValue(shown, field.Value()) || (!control.ChangeCommitsValue() && isTypedAnew(*typed, shown)))
        control.SetValue(*typed);
    control.SetCaretPos(caret);
}

void TCtrlLinks::ControlExit(QObject *sender)
{
    const TCtrlLink *link = FindLink(sender);
    if (link && object_.GetControlsDisabled() == 0)
        link->ReadControl();
}
