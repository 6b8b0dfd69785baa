// The life cycle of `TAppObjData`: loading, appending, editing, saving, cancelling and deleting.

#include "business/objects/BusinessObject.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/Translation.h"
#include "platform/database/Connection.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Format.h"

#include <QScopeGuard>

namespace {

constexpr TextId ReloadFailed{849};
constexpr TextId EditRefused{850};

} // namespace

QString TAppObjData::keyText() const
{
    QStringList parts;
    for (const TAppObjField *field : keyFields())
        parts << (field ? field->GetAsString() : QString());
    return parts.join(", ");
}

bool TAppObjData::Refresh()
{
    return whileBusy(bfLoading, [this] {
        const bool loaded = withoutControls([this] {
            if (!DoLoad())
                return false;
            for (TAppObjField *field : fields_.lookups())
                field->lookedUp_.reset();
            FieldChanged(nullptr);
            return true;
        });
        // After a failure a running edit keeps its mark, or the next save would succeed without writing.
        if (!loaded)
            return false;

        ++recordNumber_;
        if (state_ == osEdit && !isBusy(bfEditing))
            releaseLock();
        SetModified(false);
        SetState(osBrowse);
        return true;
    });
}

bool TAppObjData::Reload()
{
    Cancel();
    return Refresh();
}

bool TAppObjData::SetDefaultValues()
{
    for (TAppObjField *field : fields_)
        field->setValue(field->DefaultValue);
    return true;
}

void TAppObjData::ClearFields()
{
    updating([this] {
        whileBusy(bfClearing, [this] { return SetDefaultValues(); });
        reloaded_ = false;
    });
}

bool TAppObjData::Append()
{
    Cancel();
    ++recordNumber_;
    keyTakenBack_ = false;
    return whileBusy(bfAppending, [this] { return withoutControls([this] { return startNewRecord(); }); });
}

bool TAppObjData::startNewRecord()
{
    const bool keyed = SetDefaultValues() && (!hasOption(ooCounterKeys) || takeNewKey());
    if (!keyed || !InitNewRecord()) {
        if (keyed && hasOption(ooCounterKeys))
            ReleaseNewKey();
        if (state_ == osBrowse)
            whileBusy(bfCancelling, [this] { return RestoreValues(); });
        return false;
    }
    SetState(osInsert);
    FieldChanged(nullptr);
    SetModified(false);
    return true;
}

bool TAppObjData::takeNewKey()
{
    const QVariant key = GetNewKey();
    if (isNothing(key))
        return false;
    SetKeyValue(key);
    keyTakenBack_ = false;
    onRollback([this] { keyTakenBack_ = true; });
    return true;
}

bool TAppObjData::awaitsEdit() const
{
    return state_ == osBrowse || (state_ == osEdit && editLapsed_ && !IsModified());
}

bool TAppObjData::Edit()
{
    if (!awaitsEdit())
        return state_ != osNone;
    if (IsReadOnly() || isBusy(bfLoading | bfCancelling | bfAppending))
        return false;
    // A change made by `BeforeEdit` belongs to the edit that is being granted.
    return isBusy(bfEditing) || whileBusy(bfEditing, [this] { return beginEdit(); });
}

bool TAppObjData::beginEdit()
{
    if (hasOption(ooLockRecord) && !LockRecord())
        return false;

    QString refusal;
    try {
        if (passesEditChecks(refusal)) {
            editLapsed_ = false;
            SetState(osEdit);
            return true;
        }
    } catch (...) {
        releaseLock();
        throw;
    }
    releaseLock();
    SetModified(false);
    if (hasOption(ooLockRecord) && !hasOption(ooSilent))
        showError(refusal);
    return false;
}

bool TAppObjData::passesEditChecks(QString &refusal)
{
    if (hasOption(ooCheckEditCount)) {
        const int loaded = GetEditCount();
        const bool stale = loaded < 0 || loaded != GetStoredEditCount() || keyDiffersFromLoaded();
        if (stale && !Refresh()) {
            refusal = FormatText(ReloadFailed, keyText());
            return false;
        }
        reloaded_ = stale;
    }
    if (BeforeEdit())
        return true;
    refusal = FormatText(EditRefused, keyText());
    return false;
}

bool TAppObjData::keyDiffersFromLoaded() const
{
    return std::ranges::any_of(keyFields(), [](const TAppObjField *field) {
        return field && !isNothing(field->LoadedValue()) && field->differsFromLoaded() &&
               comparableText(field->Value())
                   .compare(comparableText(field->LoadedValue()), Qt::CaseInsensitive);
    });
}

bool TAppObjData::EnsureEditing(bool failIfReloaded)
{
    bool granted = true;
    const bool operating = isBusy(bfEditing | bfLoading | bfDeleting | bfClearing | bfAppending);
    if (!operating && (state_ == osNone || awaitsEdit()))
        granted = Edit() && !(failIfReloaded && reloaded_);
    if (inEditOrInsert() && !awaitsEdit())
        SetModified(true);
    return granted;
}

void TAppObjData::releaseLock()
{
    if (hasOption(ooLockRecord))
        UnlockRecord();
    editLapsed_ = state_ == osEdit;
}

bool TAppObjData::Validate()
{
    errors_.clear();
    return DoValidate();
}

bool TAppObjData::passesValidation()
{
    if (Validate())
        return true;
    return hasOption(ooSilent) ? !errors_.HasErrors() : ShowErrors();
}

bool TAppObjData::Post()
{
    if (!inEditOrInsert())
        return false;
    return whileBusy(bfPosting, [this] {
        if (!resumeAfterRollback())
            return false;
        ReadControls();
        if (!awaitsEdit())
            BeforePost();
        if (!passesValidation())
            return false;
        if (IsModified() || state_ == osInsert)
            return save();
        releaseLock();
        return true;
    });
}

bool TAppObjData::resumeAfterRollback()
{
    if (state_ == osInsert)
        return !keyTakenBack_ || takeNewKey();
    if (!editLapsed_ || !IsModified())
        return true;

    // The changes are older than the lock, so a newer record can't be loaded under them.
    if (hasOption(ooLockRecord) && !LockRecord())
        return false;
    if (hasOption(ooCheckEditCount) && GetEditCount() >= 0 && GetEditCount() != GetStoredEditCount()) {
        releaseLock();
        errors_ = {
            {Format(::tr("La fiche %s a été modifiée ou supprimée par un autre utilisateur. Annulez vos "
                         "modifications pour la relire."),
                    keyText())}};
        reportErrors();
        return false;
    }
    editLapsed_ = false;
    return true;
}

bool TAppObjData::save()
{
    const TAppObjState state = state_;
    if (TAppObjField *counter = FieldByName(EditCounterField)) {
        const int count = counter->GetAsInteger();
        counter->SetAsInteger(count >= LastEditCount ? 0 : count + 1);
    }
    if (!BeforeWrite() || !Write())
        return false;

    restoreOnRollback(state);
    releaseLock();
    fields_.CommitValues();
    SetState(osBrowse);
    SetModified(false);
    announceOnCommit();
    return true;
}

void TAppObjData::restoreOnRollback(TAppObjState state)
{
    if (!connection() || !connection()->inTransaction())
        return;
    QList<std::pair<TAppObjField *, QVariant>> loadedValues;
    for (TAppObjField *field : fields_) {
        if (field->value_ != field->loadedValue_)
            loadedValues.emplaceBack(field, field->loadedValue_);
    }

    onRollback([this, state, loadedValues] {
        // An edit begun since then still holds its lock.
        if (state_ == osEdit)
            releaseLock();
        SetState(state);
        editLapsed_ = false;
        SetModified(true);
        editLapsed_ = state == osEdit;
        for (const auto &[field, loaded] : loadedValues) {
            field->loadedValue_ = loaded;
            field->modified_ = true;
        }
        if (TAppObjField *counter = FieldByName(EditCounterField))
            counter->assign(state == osEdit ? counter->loadedValue_ : counter->DefaultValue);
    });
}

void TAppObjData::announceOnCommit()
{
    if (!OnCommitted || hasOption(ooSQLBatch))
        return;
    const auto announce = [self = QPointer(this)] {
        if (self && self->OnCommitted)
            self->OnCommitted(*self);
    };
    if (connection())
        connection()->afterCommit(announce);
    else
        announce();
}

bool TAppObjData::Write()
{
    return whileBusy(bfWriting, [this] {
        UpdatePlainTextTwins();
        if (!DoWrite())
            return false;
        SetModified(false);
        return true;
    });
}

void TAppObjData::UpdatePlainTextTwins()
{
    for (const TAppObjField *field : fields_) {
        if (TAppObjField *twin = field->IsRtf ? FieldByName(field->PlainTextField) : nullptr)
            twin->SetAsString(RtfToPlainText(field->GetAsString()));
    }
}

bool TAppObjData::Cancel()
{
    if (!inEditOrInsert())
        return false;
    return whileBusy(bfCancelling, [this] {
        if (state_ == osEdit)
            releaseLock();
        else if (hasOption(ooCounterKeys) && !keyTakenBack_)
            ReleaseNewKey();
        RestoreValues();
        reloaded_ = false;
        SetModified(false);
        SetState(osBrowse);
        return true;
    });
}

bool TAppObjData::RestoreValues()
{
    if (!closing_)
        RestoreLoadedValues();
    return true;
}

bool TAppObjData::RestoreLoadedValues()
{
    return withoutControls([this] {
        for (TAppObjField *field : fields_)
            field->reset(field->LoadedValue());
        return true;
    });
}

bool TAppObjData::Delete()
{
    return whileBusy(bfDeleting, [this] {
        const bool editing = state_ == osEdit && !editLapsed_;
        if (!editing && hasOption(ooLockRecord) && !LockRecord())
            return false;

        bool deleted = false;
        {
            // A running edit keeps its lock as long as its record exists.
            const auto unlock = qScopeGuard([&] {
                if (deleted || !editing)
                    guarded([this] { releaseLock(); });
            });
            deleted = DoDelete();
        }
        if (!deleted)
            return false;

        if (state_ != osNone)
            onRollback([this] { whileBusy(bfCancelling, [this] { return RestoreValues(); }); });
        announceOnCommit();
        SetModified(false);
        return withoutControls([this] { return SetDefaultValues(); });
    });
}

void TAppObjData::AssignTo(TAppObjData &destination)
{
    if (state_ == osNone)
        return;
    if (destination.state_ == osNone) {
        const bool hasKey = std::ranges::any_of(
            destination.keyFields(), [](const TAppObjField *key) { return key && !key->IsNull(); });
        if (!(hasKey ? destination.Refresh() : destination.Append()))
            return;
    }
    if (!destination.Edit())
        return;

    const QList<TAppObjField *> kept = destination.keyFields()
                                       << destination.FieldByName(destination.EditCounterField);
    destination.updating([&] {
        for (const TAppObjField *field : fields_) {
            TAppObjField *target = destination.FieldByName(field->GetFieldName());
            if (target && !kept.contains(target))
                target->setValue(field->Value());
        }
        DoAssignTo(destination);
    });
}
