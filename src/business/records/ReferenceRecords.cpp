#include "business/records/ReferenceRecords.h"

#include "business/company/ProductParameters.h"
#include "business/objects/ObjectRegistry.h"
#include "business/records/BankAndTaxNumbers.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId UnknownCode{11264};
constexpr TextId NameExists{11265};
constexpr TextId MainAccountExists{11268};
constexpr TextId IbanOfOtherCountry{11269};
constexpr TextId CountryOfCompany{11270};
constexpr TextId LocationInUse{11271};

template <class... Classes>
void registerClasses()
{
    (RegisterObjDataClass<Classes>(), ...);
}

} // namespace

void registerReferenceRecords()
{
    registerClasses<TLocalisation, TVyBanque, TVyCivilite, TVyCP, TVyDepartement, TVyFamilleArticle,
                    TVyFamilleClient, TVyPays, TVyUnite, TVyMvtStock, TVyFamilleFourn, TVyLocalisation,
                    TVyEvenement>();
}

void ReferenceRecord::bind(const QString &tableName, const QString &keyField)
{
    TableName = tableName;
    KeyFields = keyField;
}

void ReferenceRecord::requireUnique(const QString &column)
{
    const QString name = field(column).GetAsString();
    const auto others = GetDatabase().SelectRows(
        QString("SELECT %2 FROM %1 WHERE %2<>? AND %3=?").arg(TableName, KeyFields, SQLCollated(column)),
        {GetKeyValue(), name});
    if (GetDatabase().lastFailed())
        GetErrors().AddError(GetDatabase().LastErrorText());
    else if (!others.isEmpty())
        GetErrors().AddError(FormatText(NameExists, name), ekError, column);
}

bool ReferenceRecord::DoDelete()
{
    return GetDeleteChecks().CanDelete(SQLQuotedStr(keyText()), false) && TAppObjDB::DoDelete();
}

// Places

QString RecordWithCountry::countryColumn() const
{
    return table()->Prefix() + "paID";
}

void RecordWithCountry::DeclareFields()
{
    ReferenceRecord::DeclareFields();
    GetFields().AddLookupField("fldLibel", {countryColumn(), "Pays", "paID", "paPays"});
}

void RecordWithCountry::DoFieldChange(TAppObjField *changed)
{
    ReferenceRecord::DoFieldChange(changed);
    if (!changed || changed->GetFieldName() != countryColumn() || changed->IsNull())
        return;
    const QString code = changed->GetAsString();
    if (!GetDatabase().SelectRows("SELECT paID FROM Pays WHERE paID=?", {code}).isEmpty())
        return;
    const QString refusal =
        GetDatabase().lastFailed()
            ? GetDatabase().LastErrorText()
            : FormatText(UnknownCode, GetDictionary().FindTable("Pays")->GetCaption(), code);
    changed->SetValue(nullValue());
    showError(refusal);
}

void TVyCP::BindTable()
{
    bind("CodePost", "cpID");
    setOption(ooCounterKeys);
}

void TVyDepartement::BindTable()
{
    bind("Departement", "dpID");
}

void TVyPays::BindTable()
{
    bind("Pays", "paID");
    // clang-format off
    const TCheckDelete checks[] = {
        {"cppaID",     "CodePost"},
        {"dppaID",     "Departement"},
        {"clpaID",     "Client"},
        {"copaID",     "Contact"},
        {"fopaID",     "Fournisseur"},
        {"vepaID",     "PceVenEnt"},
        {"aepaID",     "PceAchEnt"},
        {"aeLivrpaID", "PceAchEnt"},
        {"clLivrpaID", "Client"},
        {"foLivrpaID", "Fournisseur"},
        {"veLivrpaID", "PceVenEnt"},
    };
    // clang-format on
    for (const TCheckDelete &check : checks)
        AddDeleteCheck(check);
}

bool TVyPays::DoValidate()
{
    if (!ReferenceRecord::DoValidate())
        return false;
    requireUnique("paPays");
    return GetErrors().isEmpty();
}

bool TVyPays::DoDelete()
{
    if (!sameText(keyText(), GetAppParamsVy().countryCode()))
        return ReferenceRecord::DoDelete();
    GetErrors() = {{LoadText(CountryOfCompany)}};
    reportErrors();
    return false;
}

// Third parties

void TVyCivilite::BindTable()
{
    bind("Civilite", "ciID");
    setOption(ooCounterKeys);
}

bool TVyCivilite::DoValidate()
{
    ReferenceRecord::DoValidate();
    requireUnique("ciLibelle");
    return GetErrors().isEmpty();
}

void TVyFamilleClient::BindTable()
{
    bind("FamCli", "fcID");
    EditCounterField = "fcEditCntr";
    AddDeleteCheck({"clfcID", "Client"});
}

void TVyFamilleFourn::BindTable()
{
    bind("FamFour", "ffID");
    AddDeleteCheck({"foffID", "Fournisseur"});
}

// Articles and stock

void TVyUnite::BindTable()
{
    bind("Unite", "unID");
    // Saved lines too: their quantities take their decimals from the unit whenever they are loaded.
    AddDeleteCheck({"arUniteVe", "Article"});
    AddDeleteCheck({"vlUnite", "PceVenLig"});
    AddDeleteCheck({"alUnite", "PceAchLig"});
    AddDeleteCheck({"slUnite", "PceStkLig"});
}

void TVyUnite::DeclareFields()
{
    ReferenceRecord::DeclareFields();
    GetFields().AddField("C1", varString);
    GetFields().AddField("C2", varString);
}

void TVyFamilleArticle::BindTable()
{
    bind("FamArt", "faID");
    EditCounterField = "faEditCntr";
    AddDeleteCheck({"arfaID", "Article"});
}

bool TVyFamilleArticle::InitNewRecord()
{
    field("faSuiviStk").SetAsBoolean(true);
    return ReferenceRecord::InitNewRecord();
}

void TVyMvtStock::BindTable()
{
    bind("StockMvmts", "smID");
    SetOptions(Options() & ~(ooExportable | ooImportable));
}

void TLocalisation::BindTable()
{
    bind("Localisation", "loID");
    SetOptions(Options() & ~(ooExportable | ooImportable));
}

void TVyLocalisation::BindTable()
{
    TLocalisation::BindTable();
    AddDeleteCheck({"sdloID", "StockDepots", LoadText(LocationInUse)});
}

// The company

void TVyEvenement::BindTable()
{
    bind("Log", "leID");
    setOption(ooCounterKeys);
}

void TVyBanque::BindTable()
{
    bind("Banque", "bqID");
    AddDeleteCheck({"rgbqID", "Reglement"});
    AddDeleteCheck({"csbqID", "CSB19"});
}

bool TVyBanque::InitNewRecord()
{
    field("bqPrincipale").SetAsBoolean(false);
    return ReferenceRecord::InitNewRecord();
}

void TVyBanque::DoAssignTo(TAppObjData &destination)
{
    ReferenceRecord::DoAssignTo(destination);
    if (TAppObjField *isMain = destination.FieldByName("bqPrincipale"))
        isMain->SetAsBoolean(false);
}

QString TVyBanque::objectionToMainAccount() const
{
    if (!field("bqPrincipale").GetAsBoolean())
        return {};
    const QString other = GetDatabase().SelectString(
        "SELECT bqID FROM Banque WHERE bqPrincipale<>? AND bqID<>?", {false, keyText()});
    if (GetDatabase().lastFailed())
        return GetDatabase().LastErrorText();
    return other.isEmpty() ? QString() : FormatText(MainAccountExists, other);
}

void TVyBanque::DoFieldChange(TAppObjField *changed)
{
    ReferenceRecord::DoFieldChange(changed);
    if (changed == &field("bqPrincipale")) {
        if (const QString objection = objectionToMainAccount(); !objection.isEmpty()) {
            changed->SetAsBoolean(false);
            showError(objection);
        }
    } else if (changed == &field("bqCompte") && !changed->IsNull() &&
               GetAppParams().isOn("cpFillBqWithZeros")) {
        const int length = GetAppParams().integer("cpLenCpTiers", changed->Size);
        updating([&] { changed->SetAsString(PadRight(changed->GetAsString(), length, '0')); });
    }
}

bool TVyBanque::DoValidate()
{
    ReferenceRecord::DoValidate();
    if (const QString objection = objectionToMainAccount(); !objection.isEmpty())
        GetErrors().AddError(objection, ekError, "bqPrincipale");
    checkBankDetails();
    return GetErrors().isEmpty();
}

void TVyBanque::checkBankDetails()
{
    const QString country = GetAppParamsVy().countryCode();
    const auto text = [this](const char *name) { return field(name).GetAsString(); };

    const auto national = TRIBHelper::CheckRIB(country, {.bank = text("bqAgenceRIB"),
                                                         .office = text("bqGuichetRIB"),
                                                         .account = text("bqCpteRIB"),
                                                         .key = text("bqCleRIB")});
    if (national != TRIBHelper::Valid)
        GetErrors().AddError(TRIBHelper::GetErrorText(national), ekWarning, "bqCleRIB");

    const auto iban = TIBANHelper::CheckIBAN(country, text("bqIBAN"));
    if (iban == TIBANHelper::WrongCountry)
        GetErrors().AddError(LoadText(IbanOfOtherCountry), ekWarning, "bqIBAN");
    else if (iban != TIBANHelper::Valid)
        GetErrors().AddError(TIBANHelper::GetErrorText(iban, CheckSubject::Company), ekWarning, "bqIBAN");
}
