// A document's number, its save and its delete.

#include "business/objects/CounterCodes.h"
#include "business/objects/ObjectRegistry.h"
#include "documents/base/Document.h"
#include "documents/base/LineTable.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

#include <QScopeGuard>

namespace {

constexpr TextId NumberInUse{11850};
constexpr TextId NextNumberInUse{11851};
constexpr TextId NoNumber{11853};
constexpr TextId DeleteFailed{11864};
constexpr TextId SavedAs{11866};
constexpr TextId NoLineIds{11870};

constexpr char CounterValue[] = "SELECT NULLIF(soValue,'') FROM Societe WHERE soField=?";

QString withLastFailure(const QString &text)
{
    return GetAppDatabase().lastFailed() ? text + '\n' + GetAppDatabase().LastErrorText() : text;
}

} // namespace

// The number

QString TVyPce::counterName() const
{
    return "acPiece_" + QString::number(GetStoredType());
}

QString TVyPce::numberToCome() const
{
    if (!pe_.Numero.text().isEmpty())
        return pe_.Numero.text();
    return valueAs<QString>(GetDatabase().value(CounterValue, {counterName()}), GetNumeroDefault());
}

bool TVyPce::CheckNumero()
{
    const QString number = pe_.Numero.text();
    if (State() != osInsert && number == valueAs<QString>(pe_.Numero.loaded()))
        return true;
    if (State() != osInsert && number.isEmpty()) {
        GetErrors().AddError(::tr("Une pièce enregistrée ne peut pas rester sans numéro."), ekError,
                             pe_.Numero.name());
        return false;
    }

    // The counter is read in the same statement: between two, a colleague could save under that number.
    const bool typed = !number.isEmpty();
    const QString sql = QString("SELECT %1 FROM %2 WHERE %3=? AND %4<>? AND %1=%5")
                            .arg(pe_.Numero.name(), TableName, pe_.Type.name(), KeyFields,
                                 typed ? QString("?") : QString("COALESCE((%1),?)").arg(CounterValue));
    const QVariantList wanted =
        typed ? QVariantList{number} : QVariantList{counterName(), GetNumeroDefault()};
    const QString taken = GetDatabase().SelectString(sql, QVariantList{GetStoredType(), key()} + wanted);
    if (GetDatabase().lastFailed())
        GetErrors().AddError(GetDatabase().LastErrorText());
    else if (!taken.isEmpty())
        GetErrors().AddError(FormatText(typed ? NumberInUse : NextNumberInUse, taken), ekError,
                             pe_.Numero.name());
    return !GetDatabase().lastFailed() && taken.isEmpty();
}

bool TVyPce::CheckNumeroOfType(const QString &number, int type)
{
    const ObjDataClass *documentClass = findDocumentKind(type) ? FindObjDataClass(type) : nullptr;
    if (!documentClass)
        return false;
    const std::unique_ptr<TAppObjData> made = documentClass->create(nullptr);
    auto &trial = static_cast<TVyPce &>(*made);
    trial.setOption(ooSilent);
    trial.setOption(ooCounterKeys, false);
    if (!trial.Append())
        return false;
    trial.pe_.Numero.set(number);
    const bool free = trial.CheckNumero();
    if (!free && !hasOption(ooSilent))
        trial.ShowErrors();
    return free;
}

bool TVyPce::TakeNumero()
{
    if (State() != osInsert || !pe_.Numero.text().isEmpty())
        return true;
    const QString number = GetDatabase().GetNextCounter(counterName(), GetNumeroDefault());
    if (number.isEmpty()) {
        GetErrors().AddError(withLastFailure(LoadText(NoNumber)));
        return false;
    }
    if (const auto reason = reasonAgainstCode(*pe_.Numero.get(), number)) {
        GetErrors().AddError(*reason, ekError, pe_.Numero.name());
        return false;
    }
    onRollback([this] { pe_.Numero.set(nullValue()); });
    pe_.Numero.set(number);
    return true;
}

// Saving

bool TVyPce::DoValidate()
{
    if (!CheckNumero())
        return false;
    checkVatCodesFit();
    return TAppObjDB::DoValidate();
}

bool TVyPce::DoWrite()
{
    if (!inEditOrInsert())
        return true;
    CHECK_INVARIANT(State() == osInsert || !keyDiffersFromLoaded());
    GetErrors().clear();
    lockGroup_ = TAppDatabase::newLockGroup();

    bool saved = false;
    {
        const auto cleanUp = qScopeGuard([this] {
            releaseSaveLocks();
            PadBlankLines();
        });
        try {
            saved =
                confirmDoubts() && PrepareSave() && reserve() && transact([this] { return writeDocument(); });
        } catch (const Error &error) {
            GetErrors().AddError(error.message());
        }
        if (saved)
            ResetLineTracking();
    }
    reportSave(saved);
    return saved;
}

void TVyPce::addDoubts()
{
    if (OnDoubts)
        OnDoubts(doubts_);
}

bool TVyPce::confirmDoubts()
{
    addDoubts();
    if (doubts_.accept(::tr("Voulez-vous enregistrer la pièce malgré tout ?")))
        return true;
    // What it would have told once it had been saved.
    GetErrors().clear();
    return false;
}

bool TVyPce::PrepareSave()
{
    if (!checkVatCodesFit())
        return false;
    RemoveTrailingBlankLines();
    CheckArticleCodes();
    WriteRecapTVA();
    pe_.Type.set(GetStoredType());
    if (!isBusy(bfPosting))
        BeforePost();
    return BeforeSaveHeader();
}

/// The locks come first, so that a refusal wastes no number.
bool TVyPce::reserve()
{
    if (hasOption(ooSQLBatch))
        return TakeNumero();

    const TAppErrors earlier = GetErrors();
    bool refused = false;
    {
        const QScopedValueRollback retry(locksWillBeRetried_, !connection()->inTransaction());
        const bool reserved = transact([&] {
            refused = !LockForWrite();
            if (refused)
                releaseSaveLocks();
            return !refused && TakeNumero();
        });
        if (!refused || !locksWillBeRetried_)
            return reserved;
    }
    // Only outside a transaction can a lock be waited for: its holder has to write to give it back.
    GetErrors() = earlier;
    return LockForWrite() && TakeNumero();
}

bool TVyPce::writeDocument()
{
    onRollback(lines_->rememberStoredState());
    if (!CheckNumero() || !numberNewLines())
        return false;
    if (hasOption(ooSQLBatch)) {
        clearBatch();
        return TVyPce::RunSaveBatch();
    }
    if (!RunSaveBatch())
        return false;
    // Others see the locks go with the commit, which spares a third one.
    releaseSaveLocks();
    return true;
}

bool TVyPce::numberNewLines()
{
    QList<TVyNodePce *> lines = lines_->lines();
    lines.removeIf([](const TVyNodePce *line) { return !line->isNew(); });
    if (lines.isEmpty())
        return true;
    auto id = convertValue<int>(GetDatabase().GetNextCounter(lineTableName(), "0", int(lines.size())));
    if (!id) {
        GetErrors().AddError(withLastFailure(LoadText(NoLineIds)), ekWarning);
        return false;
    }
    for (TVyNodePce *line : std::as_const(lines))
        line->SetId((*id)++);
    return true;
}

bool TVyPce::RunSaveBatch()
{
    return writeHeader() && lineTable_->save();
}

QVariant TVyPce::storedValueOf(TAppObjField &field) const
{
    return turnedFields_.contains(&field) ? turned(field.Value()) : field.Value();
}

/// An update leaves alone what this object hasn't changed: payments and transfers keep some columns.
bool TVyPce::writeHeader()
{
    const bool isNew = State() == osInsert;
    QList<TAppObjField *> fields = GetFields().stored();
    if (!isNew)
        fields.removeIf([this](const TAppObjField *field) {
            return !field->Modified() && !field->differsFromLoaded() && !pe_.Type.is(field);
        });
    // One new document after another writes the same columns.
    if (!headerWriter_ || writtenFields_ != fields) {
        QStringList columns;
        for (const TAppObjField *field : std::as_const(fields))
            columns << field->GetFieldName();
        headerWriter_ = std::make_unique<RowWriter>(*this, TableName, KeyFields, columns);
        writtenFields_ = fields;
    }
    QVariantList values;
    values.reserve(fields.size());
    for (TAppObjField *field : std::as_const(fields))
        values << storedValueOf(*field);
    if (!isNew)
        return headerWriter_->update(key(), std::move(values), unchangedCondition());
    headerWriter_->insert(std::move(values));
    return true;
}

bool TVyPce::lockForSave(const QString &name, const QVariantList &key, const QString &refusal)
{
    TAppDatabase &database = GetDatabase();
    if (database.Lock(TAppDatabase::BuildLockID(name, key), {.group = lockGroup_}))
        return true;
    // A lock that couldn't be written, as on a full disk, is held by nobody.
    const bool isHeld = !database.lastFailed();
    if (isHeld && !locksWillBeRetried_ && !hasOption(ooSilent))
        database.ShowLockConflict();
    GetErrors().AddError(isHeld ? refusal : database.LastErrorText());
    return false;
}

/// A row that can't be removed now goes with the next lock or rollback.
void TVyPce::releaseSaveLocks()
{
    GetDatabase().UnlockGroup(lockGroup_);
}

void TVyPce::reportSave(bool saved)
{
    if (hasOption(ooSilent) || hasOption(ooSQLBatch))
        return;
    if (!GetErrors().isEmpty()) {
        ShowErrors({}, true);
        GetErrors().clear();
    }
    if (saved && State() == osInsert)
        connection()->afterCommit(
            [text = FormatText(SavedAs, kind_->name(), pe_.Numero.text())] { showInformation(text); });
}

// Deleting

bool TVyPce::DoDelete()
{
    GetErrors().clear();
    if (!CanDelete()) {
        reportErrors();
        return false;
    }

    const int id = key();
    lockGroup_ = TAppDatabase::newLockGroup();
    const auto unlock = qScopeGuard([this] { releaseSaveLocks(); });
    const bool deleted = transact([this] { return deleteDocument(); });
    if (!deleted)
        GetErrors().AddError(LoadText(DeleteFailed));
    reportErrors();
    if (!deleted)
        return false;

    Cancel();
    SetState(osNone);
    dropLines();
    onRollback([this, id] {
        SetKeyValue(id);
        Refresh();
    });
    return true;
}

bool TVyPce::deleteDocument()
{
    // What is undone is what is stored, not what this object has loaded or changed.
    if (!Refresh() || !DeleteRelated())
        return false;
    GetDatabase().execute(GetSQLDelete(lineTableName(), lineTable_->linkColumn() + '=' + SQLIntToStr(key())));
    GetDatabase().execute(GetDeleteSQL());
    releaseSaveLocks();
    return true;
}
