#include "screens/windows/LookupHandles.h"

#include "business/objects/BusinessObject.h"
#include "business/objects/ControlLinks.h"
#include "controls/edits/ListEdits.h"
#include "foundation/company/Database.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "screens/windows/Navigator.h"
#include "widgets/editing/Refusals.h"

#include <QApplication>
#include <QScopeGuard>

namespace {

constexpr TextId NewEntry{720};

QString rowsName(const LookupSpec &spec)
{
    return (spec.table + '.' + spec.keyColumn + '.' + spec.displayColumn).toLower();
}

/// `wanted` of the first row in which `known` has that value; Null when there is none.
QVariant lookUp(const QString &table, const QString &wanted, const QString &known, const QVariant &value)
{
    TListTemplate list(table);
    list.Columns().Add(wanted);
    list.Filter().Predicates().AddPredicate(known, shownText(value));
    return GetAppDatabase().value(list.GetSQL());
}

QList<std::pair<QString, QString>> readRows(const LookupSpec &spec)
{
    TListTemplate list(spec.table);
    list.Columns().Add(spec.keyColumn);
    if (!sameText(spec.keyColumn, spec.displayColumn))
        list.Columns().Add(spec.displayColumn);
    list.Order().Columns().AddColumn(QualifyFieldPath(spec.displayColumn, spec.table));

    QList<std::pair<QString, QString>> rows;
    for (const QVariantList &row : GetAppDatabase().rows(list.GetSQL()))
        rows.emplaceBack(shownText(row.first()), shownText(row.last()));
    return rows;
}

IEButtonControl &buttonsOf(const TFormHandle &handle)
{
    return dynamic_cast<IEButtonControl &>(*handle.Control);
}

/// Whether the control holds the description of a record instead of its key.
bool showsDescription(const TFormHandle &handle)
{
    return !handle.table.isEmpty() && !handle.displayColumn.isEmpty() && !buttonsOf(handle).HasListButton() &&
           !sameText(handle.keyColumn, handle.displayColumn);
}

} // namespace

int TFormHandle::GetListId(LookupPurpose purpose) const
{
    const int chosen = onGetListId ? onGetListId(Control, purpose) : 0;
    return chosen > 0 ? chosen : listId;
}

TAppObjData *TFormHandles::DataObject() const
{
    return static_cast<TAppObjData *>(object_.data());
}

void TFormHandles::SetDataObject(TAppObjData *object)
{
    object_ = object;
}

void TFormHandles::AddHandle(QWidget *control, const LookupSpec &spec)
{
    auto *edit = dynamic_cast<IEButtonControl *>(control);
    if (!edit)
        return;
    TFormHandle *known = FindByControl(control);
    TFormHandle &handle = known ? *known : handles_.emplace_back();
    handle = {};
    static_cast<LookupSpec &>(handle) = spec;
    handle.Control = control;

    edit->SetOnButtonClick([this, &handle](QObject *, int index) { ButtonClick(handle, index); });
    edit->SetOnValueNew([this, &handle](QObject *) { ValueNew(handle); });
    if (auto *list = qobject_cast<TEImageEdit *>(control); list && !known)
        connect(list, &TEImageEdit::valueChanged, this,
                guardedSlot([this, &handle] { describeValue(handle); }));
    describeValue(handle);
}

TFormHandle *TFormHandles::FindByControl(const QObject *control)
{
    const auto found =
        std::ranges::find_if(handles_, [&](const TFormHandle &handle) { return handle.Control == control; });
    return !control || found == handles_.end() ? nullptr : &*found;
}

TFormHandle *TFormHandles::FindByPicker(WindowId picker)
{
    const auto found = std::ranges::find(handles_, picker, &TFormHandle::PickerHandle);
    return picker == WindowId::None || found == handles_.end() ? nullptr : &*found;
}

void TFormHandles::ForgetPicker(WindowId picker)
{
    if (TFormHandle *handle = FindByPicker(picker))
        handle->PickerHandle = WindowId::None;
}

TAppObjField *TFormHandles::targetField(const TFormHandle &handle) const
{
    return DataObject() ? DataObject()->FieldByName(handle.targetField) : nullptr;
}

TAppObjField *TFormHandles::linkedField(const TFormHandle &handle) const
{
    const TCtrlLink *link = DataObject() ? DataObject()->GetCtrlLinks().FindLink(handle.Control) : nullptr;
    return link ? link->GetField() : nullptr;
}

// Drop-downs

void TFormHandles::forgetRows(int formId)
{
    for (TFormHandle &handle : handles_) {
        if (Screen::recordOf(handle.listId) != Screen::recordOf(formId))
            continue;
        rows_.remove(rowsName(handle));
        if (auto *list = qobject_cast<TEImageEdit *>(handle.Control); list && !list->isDroppedDown()) {
            list->ClearItems();
            whenFree(list, [this, &handle] { describeValue(handle); });
        }
    }
}

QString TFormHandles::descriptionOf(const TFormHandle &handle, const QVariant &key) const
{
    const QString wanted = shownText(key);
    for (const auto &[rowKey, description] : rows_.value(rowsName(handle)).rows) {
        if (rowKey == wanted)
            return description;
    }
    return shownText(lookUp(handle.table, handle.displayColumn, handle.keyColumn, key));
}

void TFormHandles::describeValue(TFormHandle &handle)
{
    auto *list = qobject_cast<TEImageEdit *>(handle.Control);
    if (list && !handle.table.isEmpty() && !list->Value().isEmpty() && list->GetItemIndex() < 0)
        list->AddItem(list->Value(), descriptionOf(handle, list->Value()));
}

void TFormHandles::FillList(QWidget *control)
{
    TFormHandle *handle = FindByControl(control);
    auto *list = dynamic_cast<IEListControl *>(control);
    if (!handle || !list || handle->table.isEmpty())
        return;

    SharedRows &shared = rows_[rowsName(*handle)];
    if (shared.reading == 0 || shared.reading == handle->shownReading_)
        shared = {++readings_, readRows(*handle)};
    handle->shownReading_ = shared.reading;

    list->ClearItems();
    if (const TAppObjField *field = linkedField(*handle); !field || field->Nullable)
        list->AddItem({}, {});
    if (handle->allowNew)
        list->AddItem(NewValueMarker, LoadText(NewEntry));
    for (const auto &[key, description] : std::as_const(shared.rows))
        list->AddItem(key, description);
    describeValue(*handle);
}

// Buttons

void TFormHandles::ButtonClick(TFormHandle &handle, int buttonIndex)
{
    IEButtonControl &edit = buttonsOf(handle);
    if (buttonIndex == 0 && edit.GetButtons().count() > 1)
        openRecord(handle);
    else if (edit.HasListButton())
        FillList(handle.Control);
    else
        pick(handle);
}

void TFormHandles::pick(TFormHandle &handle)
{
    const QPointer<QWidget> control = handle.Control;
    auto &data = dynamic_cast<IEDataControl &>(*control);
    {
        // What is typed so far is for the list to find, not yet a value to be judged.
        const auto restore = qScopeGuard([&, judge = data.GetOnExit()] {
            if (control)
                data.SetOnExit(judge);
        });
        data.SetOnExit({});
        window_.OpenForSelection(handle.GetListId(LookupPurpose::Pick), handle.PickerHandle,
                                 {.filterId = handle.filterId,
                                  .callerData = handle.callerData,
                                  .typed = buttonsOf(handle).GetText(),
                                  .codeColumn = showsDescription(handle) ? handle.displayColumn : QString()});
    }
    // The user may come back by another way than through the list.
    connect(qApp, &QApplication::focusChanged, control, [this, control](QWidget *, const QWidget *now) {
        if (!now || !window_.isAncestorOf(now))
            return;
        qApp->disconnect(control);
        if (control != now)
            fireEvent(dynamic_cast<IEDataControl &>(*control).GetOnExit(), control);
    });
}

QVariant TFormHandles::keyInControl(const TFormHandle &handle) const
{
    const QString text = buttonsOf(handle).GetText();
    TAppObjField *target = targetField(handle);
    if (text.isEmpty())
        return nullValue();
    if (target && target != linkedField(handle))
        return target->Value();
    if (showsDescription(handle) && !(target && handle.refreshAfterPick)) {
        const QVariant key = lookUp(handle.table, handle.keyColumn, handle.displayColumn, text);
        if (!isNothing(key))
            return key;
    }
    // What is typed may not have reached the field yet.
    const TAppObjField *field = linkedField(handle);
    return field ? convertValue(text, field->GetDataType()).value_or(text) : text;
}

void TFormHandles::openRecord(const TFormHandle &handle)
{
    const QVariant key = keyInControl(handle);
    if (!isNothing(key))
        window_.openScreen(Screen::recordOf(handle.GetListId(LookupPurpose::OpenRecord)),
                           {.key = key, .callerData = handle.callerData});
}

void TFormHandles::ValueNew(TFormHandle &handle)
{
    const auto pickWhenSaved = [&](TfrmNavigator &form) {
        form.CallerHandle = window_.Handle();
        handle.PickerHandle = form.Handle();
    };
    window_.openScreen(Screen::recordOf(handle.listId), {.append = true, .prepare = pickWhenSaved});
}

void TFormHandles::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    const TFormHandle *handle = FindByPicker(picker);
    if (!handle || !handle->Control)
        return;
    TAppObjField *target = targetField(*handle), *linked = linkedField(*handle);
    if ((target || linked) && (DataObject()->IsReadOnly() || !DataObject()->EnsureEditing(false)))
        return;

    withdrawRefusal(*handle->Control);
    const QVariant key = selection.Values.value(0);
    if (target) {
        target->SetValue(key);
        if (handle->refreshAfterPick)
            return DataObject()->RefreshControls();
    }
    const QString text = showsDescription(*handle) ? descriptionOf(*handle, key) : shownText(key);
    if (text == buttonsOf(*handle).GetText())
        return;
    buttonsOf(*handle).SetText(text);
    if (linked)
        DataObject()->GetCtrlLinks().FindLink(handle->Control)->ReadControl();
}
