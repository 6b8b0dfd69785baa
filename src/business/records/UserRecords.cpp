#include "business/records/UserRecords.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/Passwords.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId GroupNameExists{1120};
constexpr TextId PasswordsDiffer{1121};
constexpr TextId UnknownGroup{1122};

} // namespace

// What users and groups share

void TUserCom::BindTable()
{
    KeyFields = GetPrefix() + "ID";
    NameField = GetPrefix() + "Nom";
    InfosField = GetPrefix() + "Infos";
    // No edit counter: a log-in blocks a user without it, so every edit loads afresh.
    SetOptions(Options() & ~(ooExportable | ooImportable));
}

bool TUserCom::HasRight(int rightID, int mask) const
{
    const TAppUserRight *right = Rights->Rights().FindByID(rightID);
    return !right || (right->Value & mask) != 0 || IsAdministrator();
}

std::optional<int> TUserCom::count(const QString &sql, const QVariant &value)
{
    const int found = GetDatabase().SelectInteger(sql, {value});
    if (!GetDatabase().lastFailed())
        return found;
    GetErrors().AddError(GetDatabase().LastErrorText());
    return std::nullopt;
}

bool TUserCom::deleteUnless(const QString &sql, const QString &refusal)
{
    GetErrors().clear();
    return transactAndReport([&] {
        const std::optional<int> obstacles = count(sql, GetKeyValue());
        if (obstacles > 0)
            GetErrors().AddError(refusal);
        return obstacles == 0 && TAppObjDB::DoDelete();
    });
}

bool TUserCom::LockRecord()
{
    return count("SELECT COUNT(*) FROM " + TableName + " WHERE " + KeyFields + "=?", GetKeyValue()) > 0 &&
           TAppObjDB::LockRecord();
}

void TUserCom::LoadRights()
{
    Rights->SetRightsText(field(InfosField).GetAsString());
}

QString TUserCom::GetRightsText() const
{
    return Rights->GetRightsText().join("\r\n");
}

bool TUserCom::InitNewRecord()
{
    Rights->ResetRights();
    return TAppObjDB::InitNewRecord();
}

bool TUserCom::DoLoad()
{
    if (!TAppObjDB::DoLoad())
        return false;
    LoadRights();
    return true;
}

bool TUserCom::DoWrite()
{
    field(InfosField).SetAsString(GetRightsText());
    return TAppObjDB::DoWrite();
}

bool TUserCom::RestoreValues()
{
    const bool restored = TAppObjDB::RestoreValues();
    if (!isClosing())
        LoadRights();
    return restored;
}

void TUserCom::DoAssignTo(TAppObjData &destination)
{
    TAppObjDB::DoAssignTo(destination);
    if (auto *copy = dynamic_cast<TUserCom *>(&destination)) {
        copy->ShowPasswordPlaceholder();
        copy->SetBlocked(false);
        copy->SetConnected(false);
        copy->LoadRights();
    }
}

// Groups

void TUserGroup::BindTable()
{
    TUserCom::BindTable();
    TableName = "UtilGrou";
    setOption(ooCounterKeys);
}

void TUserGroup::DoFieldChange(TAppObjField *changed)
{
    TUserCom::DoFieldChange(changed);
    if (changed != &field("ugAdminist") || !changed->GetAsBoolean())
        return;
    Rights->ResetRights();
    if (OnRightsLoaded)
        OnRightsLoaded(*this);
}

bool TUserGroup::DoDelete()
{
    return deleteUnless("SELECT COUNT(*) FROM Utilisat WHERE utugID=?",
                        Format(::tr("Le groupe %s ne peut pas être supprimé tant qu'il a des utilisateurs."),
                               field(NameField).GetAsString()));
}

bool TUserGroup::DoValidate()
{
    TUserCom::DoValidate();
    const QString name = field(NameField).GetAsString();
    if (State() == osInsert &&
        count("SELECT COUNT(*) FROM UtilGrou WHERE " + SQLCollated(NameField) + "=?", name) > 0)
        GetErrors().AddError(FormatText(GroupNameExists, name), ekError, NameField);
    return GetErrors().isEmpty();
}

// Users

void TUser::BindTable()
{
    TUserCom::BindTable();
    TableName = "Utilisat";
    addMaintainedColumns({"utConnecte", "utMachine", "utWinUser", "utTentativ"});
}

void TUser::DeclareFields()
{
    TUserCom::DeclareFields();
    // So it is neither loaded nor written with the row.
    password().SetKind(fkCalculated);
    password().DefaultValue = QString(PasswordPlaceholder);
    GetFields().AddLookupField("fldGroupe", {"utugID", "UtilGrou", "ugID", "ugNom"});
}

bool TUser::DoLoad()
{
    if (!TUserCom::DoLoad())
        return false;
    ShowPasswordPlaceholder();
    return true;
}

void TUser::LoadRights()
{
    if (group().IsNull())
        TUserCom::LoadRights();
    else
        loadGroupRights();
}

void TUser::loadGroupRights()
{
    Rights->SetRightsText(valueAs<QString>(
        GetDatabase().value("SELECT ugInfos FROM UtilGrou WHERE ugID=?", {group().Value()})));
}

QString TUser::GetRightsText() const
{
    return group().IsNull() ? TUserCom::GetRightsText() : QString();
}

bool TUser::isBuiltInAdministrator() const
{
    return sameText(keyText(), QString(TAppUser::AdministratorCode));
}

bool TUser::IsAdministrator() const
{
    return isBuiltInAdministrator() ||
           GetDatabase().SelectBoolean(
               "SELECT ugAdminist FROM UtilGrou INNER JOIN Utilisat ON ugID=utugID WHERE utID=?",
               {GetKeyValue()});
}

void TUser::DoFieldChange(TAppObjField *changed)
{
    TUserCom::DoFieldChange(changed);
    if (changed != &group())
        return;
    loadGroupRights();
    if (OnRightsLoaded)
        OnRightsLoaded(*this);
}

void TUser::ShowPasswordPlaceholder()
{
    PasswordConfirmation.clear();
    password().reset(password().DefaultValue);
    password().SetModified(false);
    password().RefreshControls();
}

std::optional<QString> TUser::typedPassword() const
{
    const QString text = password().GetAsString();
    return text == PasswordPlaceholder ? std::nullopt : std::optional(text);
}

bool TUser::DoValidate()
{
    if (!TUserCom::DoValidate())
        return false;
    if (const QString typed = typedPassword().value_or(""); !typed.isEmpty() && typed != PasswordConfirmation)
        GetErrors().AddError(LoadText(PasswordsDiffer), ekError, password().GetFieldName());
    if (!group().IsNull() && count("SELECT COUNT(*) FROM UtilGrou WHERE ugID=?", group().Value()) == 0)
        GetErrors().AddError(LoadText(UnknownGroup), ekError, group().GetFieldName());
    return GetErrors().isEmpty();
}

bool TUser::DoWrite()
{
    if (!inEditOrInsert() || (State() == osEdit && !typedPassword()))
        return TUserCom::DoWrite();

    bool rowRefused = false;
    const bool written = transact([&] {
        rowRefused = !TUserCom::DoWrite();
        if (!rowRefused)
            writePassword();
        return !rowRefused;
    });
    // The row has told its own failure.
    if (!written && !rowRefused)
        reportErrors();
    return written;
}

bool TUser::DoDelete()
{
    return deleteUnless(
        QString("SELECT COUNT(*) FROM Utilisat WHERE utID=? AND (utConnecte<>0 OR utID='%1')")
            .arg(TAppUser::AdministratorCode),
        Format(
            ::tr("L'utilisateur %s ne peut pas être supprimé : il est connecté ou c'est l'administrateur."),
            keyText()));
}

void TUser::writePassword()
{
    const QString stored = EncodeLongPassword(typedPassword().value_or(""), keyText());
    const QString update = GetSQLUpdate(TableName, {password().GetFieldName()}, {stored}, keyCondition());
    if (hasOption(ooSQLBatch))
        return addKeyedUpdate(update);
    GetDatabase().execute(update);
    // Until then a rollback may call for the typed password again.
    connection()->afterCommit([self = QPointer(this)] {
        if (self)
            self->ShowPasswordPlaceholder();
    });
}
