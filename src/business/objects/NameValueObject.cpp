#include "business/objects/NameValueObject.h"

#include "business/objects/TableObject.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId UnknownCategory{167};
constexpr TextId OthersAreConnected{168};

} // namespace

TAppObjDBFlat::TAppObjDBFlat(QObject *owner) : TAppObjData(owner), LockedMessage(LoadText(OthersAreConnected))
{
}

Connection *TAppObjDBFlat::connection() const
{
    return AppDatabaseExists() ? &GetAppDatabase().GetConnection() : nullptr;
}

TAppObjField &TAppObjDBFlat::AddParam(const QString &name, const QString &caption, const QString &category,
                                      VarType type)
{
    TAppObjField &field = GetFields().AddField(name, type, fkStored);
    field.Caption = caption;
    if (!category.isEmpty()) {
        const TroDicoColumnCategory *pattern =
            GetAppDatabase().GetDictionary().ColumnCategories().Find(category);
        if (!pattern)
            throw Error(FormatText(UnknownCategory, category));
        TAppObjDB::CopyColumnAttributes(field, *pattern);
    }
    return field;
}

TAppObjField &TAppObjDBFlat::AddParamDefault(const QString &name, const QString &caption,
                                             const QString &category, VarType type,
                                             const QVariant &defaultValue)
{
    TAppObjField &field = AddParam(name, caption, category, type);
    field.DefaultValue = convertValue(defaultValue, field.GetDataType()).value_or(defaultValue);
    field.reset(field.DefaultValue);
    return field;
}

bool TAppObjDBFlat::Scope::covers(const QString &name) const
{
    return IndexInList(names, name) >= 0;
}

QList<TAppObjDBFlat::Scope> TAppObjDBFlat::scopes() const
{
    TAppDatabase &database = GetAppDatabase();
    QList<Scope> all{
        {UserColumn, UserParams, database.GetAppUser().UserCode, QString("")},
        {WorkstationColumn, WorkstationParams, GetComputerNameText(), QString("")},
        {BaseColumn, database.MultiBase ? BaseParams : QString(),
         BaseID == -1 ? database.CurrentBaseID : BaseID, 0},
    };
    all.removeIf([](const Scope &scope) { return scope.column.isEmpty(); });
    return all;
}

bool TAppObjDBFlat::DoLoad()
{
    if (TableName.isEmpty())
        return true;
    const QList<Scope> apart = scopes();
    QStringList columns{KeyFields, ValueColumn};
    for (const Scope &scope : apart)
        columns << scope.column;

    TAppDatabase &database = GetAppDatabase();
    const QList<QVariantList> rows =
        database.SelectRows("SELECT " + columns.join(',') + " FROM " + TableName);
    if (database.lastFailed()) {
        GetErrors() = {{database.LastErrorText()}};
        return false;
    }

    ClearFields();
    for (const QVariantList &row : rows) {
        const QString name = valueAs<QString>(row[0]);
        TAppObjField *field = FieldByName(name);
        bool ours = field && !isNothing(row[1]);
        for (qsizetype index = 0; ours && index < apart.size(); ++index)
            ours = !apart[index].covers(name) ||
                   sameText(comparableText(row[index + 2]), comparableText(apart[index].own));
        if (ours)
            field->SetAsStorageText(valueAs<QString>(row[1]));
    }
    return true;
}

bool TAppObjDBFlat::writeParam(const TAppObjField &field, const QList<Scope> &scopes)
{
    const QString &name = field.GetFieldName();
    if (ResetList.contains(name, Qt::CaseInsensitive)) {
        QString condition = KeyFields + '=' + SQLVarToStr(name);
        for (const Scope &scope : scopes) {
            if (scope.covers(name))
                condition += " AND " + scope.column + '=' + SQLVarToStr(scope.own);
        }
        return GetAppDatabase().DeleteRecords(TableName, condition);
    }
    if (!field.differsFromLoaded())
        return true;

    QStringList keyColumns{KeyFields};
    QVariantList key{name};
    for (const Scope &scope : scopes) {
        keyColumns << scope.column;
        key << (scope.covers(name) ? scope.own : scope.general);
    }
    return GetAppDatabase().DoSQLUpdateInsert(TableName, {ValueColumn}, {field.GetAsStorageText()},
                                              keyColumns, key);
}

bool TAppObjDBFlat::DoWrite()
{
    GetErrors().clear();
    const bool written = transact([this] {
        const KeepEmptyTexts keepEmptyTexts;
        const QList<Scope> apart = scopes();
        const bool all = std::ranges::all_of(
            GetFields().stored(), [&](const TAppObjField *field) { return writeParam(*field, apart); });
        if (!all)
            GetErrors().AddError(GetAppDatabase().LastErrorText());
        return all;
    });
    if (!written) {
        reportErrors();
        return false;
    }

    const QStringList reset = std::exchange(ResetList, {});
    onRollback([this, reset] { ResetList << reset; });
    for (const QString &name : reset) {
        if (TAppObjField *field = FieldByName(name))
            field->SetValue(field->DefaultValue);
    }
    releaseLock();
    return true;
}

bool TAppObjDBFlat::RestoreValues()
{
    ResetList.clear();
    return TAppObjData::RestoreValues();
}

bool TAppObjDBFlat::LockRecord()
{
    if (lock_ != Lock::None)
        return true;
    if (LockSettings)
        return lockApplication();
    if (!GetAppDatabase().LockRecord(TableName, {}))
        return false;
    lock_ = Lock::Table;
    return true;
}

bool TAppObjDBFlat::lockApplication()
{
    TAppDatabase &database = GetAppDatabase();
    QString others;
    if (!guarded([&] { others = refusalWhileOthersAreIn(database); }))
        return false;
    if (!others.isEmpty() && database.EditingLocalSettings)
        return true;
    if (!others.isEmpty() && !LockedMessage.isEmpty()) {
        showWarning(LockedMessage + "\n\n" + others);
        return false;
    }
    if (!database.LockApplication()) {
        database.ShowLockConflict();
        return false;
    }
    lock_ = Lock::Application;
    return true;
}

bool TAppObjDBFlat::UnlockRecord()
{
    const Lock held = std::exchange(lock_, Lock::None);
    if (held == Lock::None || !AppDatabaseExists())
        return true;
    return held == Lock::Table ? GetAppDatabase().UnlockRecord(TableName, {})
                               : GetAppDatabase().UnlockApplication();
}
