// Flags, keys, the spreading of changes and the controls. The life cycle is in ObjectLifeCycle.cpp.

#include "business/objects/BusinessObject.h"

#include "business/objects/ControlLinks.h"
#include "foundation/tools/TextTools.h"
#include "platform/database/Connection.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

namespace {

/// Unlike a guard, this lets `end` throw: it runs the handlers of screens.
template <class Work, class End>
bool thenAlways(const Work &work, const End &end)
{
    bool result = false;
    try {
        result = work();
    } catch (...) {
        end();
        throw;
    }
    end();
    return result;
}

} // namespace

TAppObjData::TAppObjData(QObject *owner) : QObject(owner) {}

TAppObjData::~TAppObjData() = default;

void TAppObjData::opening()
{
    Creatable::opening();
    BindTable();
    DeclareFields();
}

void TAppObjData::closing()
{
    // Whoever listened may be half gone already.
    closing_ = true;
    OnStateChange = OnFlagsChange = OnCommitted = nullptr;
    OnChange = nullptr;
    if (ctrlLinks_)
        ctrlLinks_->Clear();
    Cancel();
    Creatable::closing();
}

void TAppObjData::SetState(TAppObjState state)
{
    if (std::exchange(state_, state) == state)
        return;
    editLapsed_ = false;
    DoStateChange();
}

void TAppObjData::SetBusyFlags(BusyFlagSet flags)
{
    if (flags.testFlag(bfModified) && !IsModified() && !Edit())
        flags.setFlag(bfModified, false);
    if (flags == busyFlags_)
        return;
    if (IsModified() && !flags.testFlag(bfModified)) {
        for (TAppObjField *field : fields_)
            field->modified_ = false;
    }
    previousBusyFlags_ = std::exchange(busyFlags_, flags);
    DoFlagsChange();
}

void TAppObjData::SetModified(bool modified)
{
    SetBusyFlags(BusyFlagSet(busyFlags_).setFlag(bfModified, modified));
}

bool TAppObjData::OperationEnded(BusyFlagSet operations) const
{
    return previousBusyFlags_.testFlags(operations) && !isBusy(operations);
}

bool TAppObjData::whileBusy(BusyFlag flag, const std::function<bool()> &work)
{
    // Only its own flag is put back: a change made meanwhile must stay marked.
    const bool before = isBusy(flag);
    return thenAlways(
        [&] {
            SetBusyFlags(busyFlags_ | flag);
            return work();
        },
        [&] { SetBusyFlags(BusyFlagSet(busyFlags_).setFlag(flag, before)); });
}

void TAppObjData::DoChange(TAppObjField *field)
{
    if (OnChange)
        OnChange(*this, field);
}

void TAppObjData::DoStateChange()
{
    if (OnStateChange)
        OnStateChange(*this);
}

void TAppObjData::DoFlagsChange()
{
    if (OnFlagsChange)
        OnFlagsChange(*this);
}

TAppObjField &TAppObjData::field(const QString &name) const
{
    if (TAppObjField *found = FieldByName(name))
        return *found;
    invariantBroken(qPrintable(ClassName() + " has a field " + name));
}

bool TAppObjData::holdsRecord() const
{
    return state_ != osNone && !isBusy(bfClearing | bfDeleting) &&
           (state_ == osInsert || !isBusy(bfAppending));
}

QList<TAppObjField *> TAppObjData::keyFields() const
{
    if (!KeyFields.contains(';'))
        return {FieldByName(KeyFields)};
    QList<TAppObjField *> fields;
    for (const QString &name : ListToStrings(KeyFields))
        fields << FieldByName(name);
    return fields;
}

QVariant TAppObjData::GetKeyValue() const
{
    QVariantList values;
    for (const TAppObjField *field : keyFields())
        values << (field ? field->Value() : nullValue());
    return KeyFields.contains(';') ? QVariant(values) : values.first();
}

void TAppObjData::SetKeyValue(const QVariant &key)
{
    const QVariantList values = key.typeId() == QMetaType::QVariantList ? key.toList() : QVariantList{key};
    const QList<TAppObjField *> fields = keyFields();
    for (qsizetype index = 0; index < std::min(values.size(), fields.size()); ++index) {
        if (!fields[index])
            continue;
        if (awaitsEdit() && !isBusy(bfLoading | bfCancelling))
            fields[index]->assign(values[index]);
        else
            fields[index]->setValue(values[index]);
    }
}

void TAppObjData::EndUpdate()
{
    if (updateCount_ == 0 || --updateCount_ > 0)
        return;
    FieldChanged(nullptr);
    RefreshControls();
}

void TAppObjData::updating(const std::function<void()> &work)
{
    BeginUpdate();
    thenAlways([&] { return work(), true; }, [&] { EndUpdate(); });
}

void TAppObjData::FieldChanged(TAppObjField *field)
{
    if (isBusy(bfCalculating))
        return;
    whileBusy(bfChanging, [&] {
        DoFieldChange(field);
        if (!field)
            Recalc();
        updateLookups(field ? field->GetFieldName() : QString());
        DoChange(field);
        return true;
    });
}

void TAppObjData::Recalc()
{
    if (!isBusy(bfCalculating))
        whileBusy(bfCalculating, [this] { return updating([this] { DoCalcFields(); }), true; });
}

void TAppObjData::RefreshLookups(const QString &fieldName)
{
    for (TAppObjField *field : fields_.lookups()) {
        if (fieldName.isEmpty() || sameText(field->lookup_.sourceField, fieldName))
            field->lookedUp_.reset();
    }
    updateLookups(fieldName);
}

void TAppObjData::updateLookups(const QString &fieldName)
{
    if (!hasOption(ooAutoLookups))
        return;
    for (TAppObjField *field : fields_.lookups()) {
        const TAppObjField *source = FieldByName(field->lookup_.sourceField);
        if (!source || !(fieldName.isEmpty() || sameText(source->GetFieldName(), fieldName)))
            continue;
        if (!field->lookedUp_ || !sameValue(field->lookedUp_->key, source->Value()))
            field->lookedUp_ = {source->Value(), LookupValue(source->Value(), field->lookup_)};
        if (isBusy(bfLoading))
            field->setValue(field->lookedUp_->result);
        else
            field->assign(field->lookedUp_->result);
    }
}

TCtrlLinks &TAppObjData::GetCtrlLinks()
{
    if (!ctrlLinks_)
        ctrlLinks_ = std::make_unique<TCtrlLinks>(*this);
    return *ctrlLinks_;
}

void TAppObjData::EnableControls(bool reset)
{
    if (!reset && controlsDisabled_ == 0)
        return;
    controlsDisabled_ = reset ? 0 : controlsDisabled_ - 1;
    RefreshControls();
}

bool TAppObjData::withoutControls(const std::function<bool()> &work)
{
    DisableControls();
    return thenAlways(work, [this] { EnableControls(); });
}

void TAppObjData::showInControls(const TAppObjField *field)
{
    if (ctrlLinks_ && controlsDisabled_ == 0)
        whileBusy(bfShowingControls, [&] { return ctrlLinks_->refresh(field), true; });
}

void TAppObjData::ReadControls()
{
    // Disabled controls show older values than the fields hold.
    if (ctrlLinks_ && controlsDisabled_ == 0)
        whileBusy(bfReadingControls, [this] { return ctrlLinks_->read(), true; });
}

bool TAppObjData::ShowErrors(const QString &caption, bool displayOnly)
{
    const bool mayAsk = !Uninterrupted::isActive();
    const TAppErrors errors = errors_;
    shownErrors_ = {recordNumber_, errors.text()};
    const bool accepted =
        showErrorList(errors, {.title = caption, .okOnly = displayOnly || !mayAsk}).accepted;
    return !errors.HasErrors() && (accepted || !mayAsk);
}

void TAppObjData::reportErrors()
{
    // Whether to go on is decided by now.
    if (!errors_.isEmpty() && !hasOption(ooSilent))
        ShowErrors({}, true);
}

bool TAppObjData::transact(const std::function<bool()> &work)
{
    CHECK_INVARIANT(connection());
    try {
        Transaction transaction(*connection());
        if (!work())
            return false;
        transaction.commit();
        return true;
    } catch (const DatabaseError &error) {
        errors_.AddError(error.message());
        return false;
    }
}

bool TAppObjData::transactAndReport(const std::function<bool()> &work)
{
    const bool silent = hasOption(ooSilent);
    setOption(ooSilent);
    const bool done = thenAlways([&] { return transact(work); }, [&] { setOption(ooSilent, silent); });
    if (!done)
        reportErrors();
    return done;
}

bool TAppObjData::succeeds(const std::function<bool()> &work)
{
    try {
        return work();
    } catch (const Error &error) {
        if (!error.message().isEmpty())
            errors_.AddError(error.message());
        return false;
    }
}

void TAppObjData::onRollback(std::function<void()> undo)
{
    Connection *store = connection();
    if (!store)
        return;
    store->onRollback([self = QPointer(this), record = recordNumber_, undo = std::move(undo)] {
        if (self && self->recordNumber_ == record)
            undo();
    });
}
