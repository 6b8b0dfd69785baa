#include "business/objects/TableObject.h"

#include "business/SharedTexts.h"
#include "business/rows/RowColumns.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/ValueKinds.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/ToolBox.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId CounterOf{161};
constexpr TextId KeyExists{162};
constexpr TextId BelowMinimum{164};
constexpr TextId AboveMaximum{165};
constexpr TextId ValueNotAllowed{166};

constexpr int ColumnsPerUpdate = 127;

QStringList namesOf(const QList<TAppObjField *> &fields)
{
    QStringList names;
    names.reserve(fields.size());
    for (const TAppObjField *field : fields)
        names << field->GetFieldName();
    return names;
}

QVariantList valuesOf(const QList<TAppObjField *> &fields)
{
    QVariantList values;
    values.reserve(fields.size() + 1);
    for (const TAppObjField *field : fields) {
        // A Boolean is never stored as Null, which "is false" would miss on a server.
        values << (field->GetDataType() == varBoolean ? field->GetAsBoolean()
                                                      : SQLBoundValue(field->Value()));
    }
    return values;
}

QString where(const QString &condition)
{
    return condition.isEmpty() ? QString() : " WHERE " + condition;
}

/// In a table that several company bases share, `condition` within the present base.
QString withinBase(const QString &table, const QString &condition)
{
    TAppDatabase &database = GetAppDatabase();
    if (!database.MultiBase || !database.GetDictionary().IsMultiBasesTable(table))
        return condition;
    const QString base = database.GetDictionary().GetTablePrefix(table) + BaseIDSuffix + '=' +
                         SQLIntToStr(database.CurrentBaseID);
    return condition.isEmpty() ? base : condition + " AND " + base;
}

} // namespace

TAppDatabase &TAppObjDB::GetDatabase()
{
    return GetAppDatabase();
}

TAppDictionary &TAppObjDB::GetDictionary()
{
    return GetDatabase().GetDictionary();
}

Connection *TAppObjDB::connection() const
{
    return AppDatabaseExists() ? &GetDatabase().GetConnection() : nullptr;
}

const TroDicoTable *TAppObjDB::table() const
{
    return GetDictionary().FindTable(TableName);
}

QString TAppObjDB::GetObjectCaption() const
{
    return table() ? table()->Description() : ClassName();
}

void TAppObjDB::opening()
{
    TAppObjData::opening();
    FindCategoryField();
}

void TAppObjDB::closing()
{
    TAppObjData::closing();
    TAppObjDB::UnlockRecord();
}

// Fields

void TAppObjDB::DeclareFields()
{
    if (!table())
        return;
    for (const TroDicoColumn *column : table()->Columns()) {
        TAppObjField &field = GetFields().AddField(column->Name(), varUnknown, fkStored);
        field.Caption = column->Description();
        CopyColumnAttributes(field, *column);
    }
}

void TAppObjDB::CopyColumnAttributes(TAppObjField &field, const TroBaseDicoColumn &column)
{
    field.DisplayFormat = column.DisplayFormat();
    field.DisplayValues = column.DisplayValues();
    field.EditFormat = column.EditFormat();
    field.Images = column.Images();
    field.Size = column.Size();
    field.CharCase = editCharCase(column.CharCase());
    field.ValidChars = column.ValidChars();
    field.Values = column.Values();
    const VarType type = DataTypeToVarType(column.DataType());
    field.SetDataType(type);
    if (column.ReadOnly())
        field.SetReadOnly(true);
    field.Nullable = column.Nullable();
    if (type != varUnknown && !column.DefaultExpression().isEmpty())
        field.DefaultValue = convertValue(column.DefaultExpression(), type).value_or(field.DefaultValue);
    // An edit would take a missing bound for 0. One that stands alone is checked when the record is saved.
    if (!column.MinValue().isEmpty() && !column.MaxValue().isEmpty()) {
        field.SetMaxValue(StorageTextToInt(column.MaxValue()));
        field.SetMinValue(StorageTextToInt(column.MinValue()));
    }
    field.Secret = column.Secret();
    field.IsRtf = column.TypeRtf();
    field.PlainTextField = column.FieldNameRtfAsClear();
}

void TAppObjDB::FindCategoryField()
{
    CategoryField.clear();
    const TroDicoTable *own = table();
    for (const TAppObjField *field : GetFields()) {
        if (!own || field->Kind() == fkCalculated)
            continue;
        const TroDicoColumn *column =
            own->ColumnByName(field->Kind() == fkStored ? field->GetFieldName() : field->lookup().keyColumn);
        if (column && sameText(column->ColumnCategoryName(), u"CategoryID")) {
            CategoryField = column->Name();
            return;
        }
    }
}

TAppObjDB::Prepared &TAppObjDB::prepared() const
{
    static constexpr std::pair<const char *, Audit> auditColumns[] = {{CreaDateSuffix, Audit::CreaDate},
                                                                      {CreaUserSuffix, Audit::CreaUser},
                                                                      {ModiDateSuffix, Audit::ModiDate},
                                                                      {ModiUserSuffix, Audit::ModiUser},
                                                                      {BaseIDSuffix, Audit::BaseID}};
    if (prepared_.fields == GetFields().stored())
        return prepared_;

    prepared_ = {.fields = GetFields().stored()};
    prepared_.select = "SELECT " + namesOf(prepared_.fields).join(',') + " FROM " + TableName;
    for (TAppObjField *field : std::as_const(prepared_.fields)) {
        for (const auto &[suffix, role] : auditColumns) {
            if (field->GetFieldName().contains(QLatin1String(suffix)))
                prepared_.audit.emplaceBack(field, role);
        }
    }
    return prepared_;
}

// Keys, locks and the edit counter

QVariantList TAppObjDB::keyValues() const
{
    if (KeyFields.isEmpty())
        return {};
    const QVariant key = GetKeyValue();
    return key.typeId() == QMetaType::QVariantList ? key.toList() : QVariantList{key};
}

QString TAppObjDB::keyCondition() const
{
    const QStringList names = ListToStrings(KeyFields);
    const QVariantList values = keyValues();
    QStringList conditions;
    for (qsizetype index = 0; index < names.size(); ++index)
        conditions << '(' + names[index] + '=' + SQLVarToStr(values.value(index)) + ')';
    return conditions.join(" AND ");
}

QString TAppObjDB::boundKeyCondition() const
{
    return KeyFields.isEmpty() ? QString() : ListToStrings(KeyFields).join("=? AND ") + "=?";
}

QVariant TAppObjDB::GetNewKey()
{
    const QString code = GetDatabase().GetNextCounter(TableName, "1");
    if (code.isEmpty()) {
        const QString counter = FormatText(CounterOf, table() ? table()->GetCaption() : TableName);
        GetErrors() = {{counter + ": " + GetDatabase().LastErrorText()}};
        reportErrors();
        return nullValue();
    }
    const TroDicoColumn *column = GetDictionary().FindColumn(TableName, KeyFields);
    return column && isNumeric(column->DataType()) ? QVariant(valueAs<int>(code)) : QVariant(code);
}

void TAppObjDB::ReleaseNewKey()
{
    const bool isNew = State() == osInsert || isBusy(bfAppending);
    if (isNew && !isNothing(GetKeyValue()) && connection() && connection()->isOpen())
        GetDatabase().ReleaseCounter(TableName, keyText());
}

bool TAppObjDB::LockRecord()
{
    const QVariantList key = keyValues();
    if (!AppDatabaseExists() || lockedKey_ == key)
        return true;
    if (!GetDatabase().LockRecord(TableName, key))
        return false;
    TAppObjDB::UnlockRecord();
    lockedKey_ = key;
    return true;
}

bool TAppObjDB::UnlockRecord()
{
    const auto key = std::exchange(lockedKey_, std::nullopt);
    return !key || !AppDatabaseExists() || GetDatabase().UnlockRecord(TableName, *key);
}

int TAppObjDB::GetEditCount() const
{
    const TAppObjField *counter = FieldByName(EditCounterField);
    return counter ? counter->GetAsInteger() : -1;
}

int TAppObjDB::GetStoredEditCount()
{
    if (EditCounterField.isEmpty())
        return 0;
    const QString sql =
        "SELECT COALESCE(" + EditCounterField + ",0) FROM " + TableName + where(boundKeyCondition());
    return valueAs<int>(GetDatabase().SelectValue(sql, keyValues()), -1);
}

QString TAppObjDB::unchangedCondition() const
{
    if (!hasOption(ooCheckEditCount))
        return {};
    if (const TAppObjField *counter = FieldByName(EditCounterField)) {
        // A save that failed has raised the field.
        return QString("(COALESCE(%1,0)=%2)")
            .arg(EditCounterField, SQLIntToStr(valueAs<int>(counter->LoadedValue())));
    }
    const auto date = std::ranges::find(prepared().audit, Audit::ModiDate,
                                        [](const auto &column) { return column.second; });
    if (date == prepared().audit.end())
        return {};
    const QString name = date->first->GetFieldName();
    const auto loaded = valueAs<QDateTime>(date->first->LoadedValue());
    if (!loaded.isValid())
        return '(' + name + " IS NULL)";
    // A server may hold a fraction of the second that was read.
    return QString("(%1>=%2 AND %1<%3)")
        .arg(name, SQLDateTimeToStr(loaded), SQLDateTimeToStr(loaded.addSecs(1)));
}

void TAppObjDB::addOvertaken()
{
    GetErrors().AddError(Format(
        ::tr("Un autre utilisateur a modifié ou supprimé « %s » depuis que vous l'avez ouvert. Rien n'a "
             "été enregistré, et votre saisie reste affichée. Notez ce que vous voulez garder, annulez "
             "vos modifications et refaites-les sur les données à jour."),
        recordName()));
}

bool TAppObjDB::CheckReference(TAppObjField &field, const QString &table, const QString &key, TextId message,
                               TextId caption)
{
    const bool isNew = State() == osInsert && !isBusy(bfLoading);
    const QString code = field.GetAsString(),
                  stored = isNew ? QString() : valueAs<QString>(field.LoadedValue());
    if (code.isEmpty() || sameText(code, stored) ||
        !isNothing(GetDatabase().value("SELECT " + key + " FROM " + table + " WHERE " + key + "=?", {code})))
        return true;
    field.SetAsString(stored);
    showError(FormatText(message, LoadText(caption)));
    return false;
}

// Reading

QString TAppObjDB::GetSelectSQL() const
{
    return prepared().select + where(withinBase(TableName, keyCondition()));
}

bool TAppObjDB::DoLoad()
{
    const QList<TAppObjField *> fields = prepared().fields;
    if (fields.isEmpty())
        return false;
    const QString sql = prepared_.select + where(withinBase(TableName, boundKeyCondition()));
    const QList<QVariantList> rows = GetDatabase().SelectRows(sql, keyValues());
    if (!succeeded(!GetDatabase().lastFailed()) || rows.isEmpty())
        return false;
    for (qsizetype index = 0; index < fields.size(); ++index)
        fields[index]->SetValue(rows.first().at(index));
    return true;
}

bool TAppObjDB::RestoreLoadedValues()
{
    TAppObjData::RestoreLoadedValues();
    if (State() == osEdit && hasOption(ooCheckEditCount) && GetEditCount() != GetStoredEditCount())
        Refresh();
    return true;
}

QVariant TAppObjDB::LookupValue(const QVariant &key, const Lookup &lookup)
{
    if (isNothing(key))
        return nullValue();
    return GetDatabase().SelectValue("SELECT " + lookup.resultColumn + " FROM " + lookup.table +
                                         where(withinBase(lookup.table, lookup.keyColumn + "=?")),
                                     {key});
}

// Validation

bool TAppObjDB::DoValidate()
{
    if (State() == osInsert && !hasOption(ooCounterKeys))
        checkKeyIsFree();
    if (const TroDicoTable *own = hasOption(ooCheckDictionary) ? table() : nullptr) {
        for (const TAppObjField *field : GetFields()) {
            if (const TroDicoColumn *column = own->ColumnByName(field->GetFieldName()))
                checkAgainstColumn(*field, *column);
        }
    }
    return GetErrors().isEmpty();
}

void TAppObjDB::checkKeyIsFree()
{
    if (KeyFields.isEmpty())
        return;
    const QVariantList key = keyValues();
    const int count =
        GetDatabase().SelectInteger("SELECT COUNT(*) FROM " + TableName + where(boundKeyCondition()), key);
    if (succeeded(!GetDatabase().lastFailed()) && count != 0)
        GetErrors().AddError(FormatText(KeyExists, key.size() == 1 ? SQLVarToStr(key.first()) : keyText()),
                             ekError, KeyFields);
}

void TAppObjDB::checkAgainstColumn(const TAppObjField &field, const TroBaseDicoColumn &column)
{
    const auto refuse = [&](const QString &reason) {
        GetErrors().AddError(reason, ekError, field.GetFieldName());
    };
    const bool isListed = column.Values().isEmpty() || IndexInList(column.Values(), field.GetAsString()) >= 0;
    const bool isMissing = (!column.Nullable() || !isListed) && sameValue(field.Value(), nullValue());
    if (isMissing)
        refuse(FormatText(Text::ValueRequired, column.GetCaption()));
    else if (!isListed)
        refuse(FormatText(ValueNotAllowed, column.GetCaption()));

    const QString &minimum = column.MinValue(), &maximum = column.MaxValue();
    if (!minimum.isEmpty() && isNumeric(column.DataType()) && field.GetAsFloat() < StorageTextToInt(minimum))
        refuse(FormatText(BelowMinimum, column.GetCaption(), minimum));
    if (!maximum.isEmpty() && isNumeric(column.DataType()) && field.GetAsFloat() > StorageTextToInt(maximum))
        refuse(FormatText(AboveMaximum, column.GetCaption(), maximum));
}

// Writing

void TAppObjDB::BeforePost()
{
    TAppDatabase &database = GetDatabase();
    const bool isNew = State() == osInsert;
    const QDateTime moment = now();
    for (const auto &[field, role] : QList(prepared().audit)) {
        if (role == Audit::ModiDate || (isNew && role == Audit::CreaDate))
            field->SetAsDateTime(moment);
        else if (role == Audit::ModiUser || (isNew && role == Audit::CreaUser))
            field->SetAsString(database.GetAppUser().UserCode);
        else if (isNew && role == Audit::BaseID && database.MultiBase)
            field->SetAsInteger(database.CurrentBaseID);
    }
}

QList<TAppObjField *> TAppObjDB::fieldsToUpdate() const
{
    QList<TAppObjField *> fields = GetFields().stored();
    for (const QString &name : maintainedColumns_) {
        if (TAppObjField *field = FieldByName(name); field && !field->differsFromLoaded())
            fields.removeOne(field);
    }
    return fields;
}

QVariantList TAppObjDB::storedValuesOf(const QList<TAppObjField *> &fields)
{
    return GetDatabase()
        .SelectRows("SELECT " + namesOf(fields).join(',') + " FROM " + TableName + where(boundKeyCondition()),
                    keyValues())
        .value(0);
}

bool TAppObjDB::takeOverMaintainedColumns()
{
    QList<TAppObjField *> followed;
    for (const QString &name : std::as_const(maintainedColumns_)) {
        if (TAppObjField *field = FieldByName(name);
            field && field->Kind() == fkStored && !field->differsFromLoaded())
            followed << field;
    }
    if (State() != osEdit || followed.isEmpty())
        return true;
    const QVariantList stored = storedValuesOf(followed);
    if (!succeeded(!GetDatabase().lastFailed()))
        return false;
    for (qsizetype index = 0; index < stored.size(); ++index) {
        followed[index]->reset(stored[index]);
        followed[index]->RefreshControls();
    }
    return true;
}

bool TAppObjDB::takeOverUnchanged()
{
    QList<TAppObjField *> fields = prepared().fields;
    fields.removeIf(
        [this](TAppObjField *field) { return maintainedColumns_.contains(field->GetFieldName()); });
    const QVariantList stored = State() == osEdit ? storedValuesOf(fields) : QVariantList();
    QList<std::pair<TAppObjField *, QVariant>> changed;
    for (qsizetype index = 0; index < stored.size(); ++index) {
        TAppObjField *field = fields[index];
        const QVariant value = convertValue(stored[index], field->GetDataType()).value_or(stored[index]);
        if (sameValue(value, field->LoadedValue()))
            continue;
        if (field->differsFromLoaded())
            return false;
        changed.emplaceBack(field, value);
    }
    for (const auto &[field, value] : std::as_const(changed)) {
        field->reset(value);
        field->RefreshControls();
    }
    return !stored.isEmpty();
}

QString TAppObjDB::ifUnchanged(const QString &key) const
{
    const QString unchanged = unchangedCondition();
    return unchanged.isEmpty() ? key : key + " AND " + unchanged;
}

QString TAppObjDB::updateOf(const QList<TAppObjField *> &fields, const QString &condition) const
{
    return GetSQLUpdate(TableName, namesOf(fields), valuesOf(fields), condition);
}

QString TAppObjDB::GetInsertSQL()
{
    BeforePost();
    return GetSQLInsert(TableName, namesOf(GetFields().stored()), valuesOf(GetFields().stored()));
}

QString TAppObjDB::GetUpdateSQL()
{
    BeforePost();
    return updateOf(fieldsToUpdate(), ifUnchanged(keyCondition()));
}

QStringList TAppObjDB::GetUpdateSQLList()
{
    BeforePost();
    const QList<TAppObjField *> fields = fieldsToUpdate();
    QStringList statements;
    // The first one may already change what the condition asks for.
    for (qsizetype first = 0; first < fields.size(); first += ColumnsPerUpdate)
        statements << updateOf(fields.mid(first, ColumnsPerUpdate),
                               first == 0 ? ifUnchanged(keyCondition()) : keyCondition());
    return statements;
}

QString TAppObjDB::GetDeleteSQL() const
{
    CHECK_INVARIANT(!KeyFields.isEmpty());
    return GetSQLDelete(TableName, keyCondition());
}

bool TAppObjDB::DoWrite()
{
    if (!inEditOrInsert())
        return true;
    const TAppErrors earlier = std::exchange(GetErrors(), {});
    const bool written = hasOption(ooSQLBatch) ? addRecordToBatch() : writeNow();
    reportErrors();
    GetErrors().append(earlier);
    return written;
}

bool TAppObjDB::writeNow()
{
    if (!keepsItsKey())
        return false;
    BeforePost();
    TAppDatabase &database = GetDatabase();
    if (State() == osInsert) {
        const QList<TAppObjField *> &fields = GetFields().stored();
        return succeeded(database.InsertRecord(TableName, namesOf(fields), valuesOf(fields)));
    }

    const QList<TAppObjField *> fields = fieldsToUpdate();
    if (prepared().updated != fields) {
        prepared_.updated = fields;
        prepared_.update = "UPDATE " + TableName + " SET " + namesOf(fields).join("=?,") + "=?";
    }
    if (!takeOverMaintainedColumns() ||
        !succeeded(database.ExecSQL(prepared_.update + where(ifUnchanged(boundKeyCondition())),
                                    valuesOf(fields) << keyValues())))
        return false;
    if (database.GetRowsAffected() == 0)
        addOvertaken();
    return database.GetRowsAffected() > 0;
}

bool TAppObjDB::keepsItsKey()
{
    if (State() != osEdit || !keyDiffersFromLoaded())
        return true;
    GetErrors().AddError(
        Format(::tr("Le code d'une fiche enregistrée ne peut pas être remplacé par %s."), keyText()));
    return false;
}

bool TAppObjDB::succeeded(bool ran)
{
    if (!ran)
        GetErrors().AddError(GetDatabase().LastErrorText());
    return ran;
}

bool TAppObjDB::passesDeleteChecks()
{
    return deleteChecks_.CanDelete(SQLVarToStr(GetKeyValue()), hasOption(ooSilent));
}

bool TAppObjDB::DoDelete()
{
    if (hasOption(ooSQLBatch)) {
        batch_ << GetDeleteSQL();
        return true;
    }
    if (GetDatabase().ExecSQL(GetDeleteSQL()))
        return true;
    GetErrors() = {{GetDatabase().LastErrorText()}};
    reportErrors();
    return false;
}

// The batch

void TAppObjDB::clearBatch()
{
    batch_.clear();
    keyedUpdates_.clear();
}

void TAppObjDB::addKeyedUpdate(const QString &statement)
{
    if (batch_.isEmpty())
        keyedUpdates_.clear();
    batch_ << statement;
    keyedUpdates_ << statement;
}

bool TAppObjDB::addRecordToBatch(const QString &terminator)
{
    if (!keepsItsKey())
        return false;
    if (State() == osInsert)
        batch_ << GetInsertSQL() + terminator;
    if (State() == osEdit) {
        if (!takeOverMaintainedColumns())
            return false;
        for (const QString &statement : GetUpdateSQLList())
            addKeyedUpdate(statement + terminator);
    }
    return true;
}

bool TAppObjDB::runBatch(const std::function<void(int)> &beforeEach)
{
    return transact([&] {
        int done = 0;
        for (const QString &statement : QStringList(batch_)) {
            if (beforeEach)
                beforeEach(done++);
            if (!statement.isEmpty() && GetDatabase().execute(statement) == 0 &&
                keyedUpdates_.contains(statement)) {
                addOvertaken();
                return false;
            }
        }
        return true;
    });
}
