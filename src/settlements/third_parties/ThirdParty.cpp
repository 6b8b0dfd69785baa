// What all third parties share. Their accounts and figures are in ThirdPartyMoney.cpp, their contacts in
// ThirdPartyContacts.cpp, and their kinds in ThirdPartyKinds.cpp.

#include "settlements/third_parties/ThirdParty.h"

#include "business/SharedTexts.h"
#include "business/company/ProductParameters.h"
#include "business/objects/CounterCodes.h"
#include "business/records/BankAndTaxNumbers.h"
#include "business/records/WebShopLog.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/options/Options.h"
#include "foundation/tools/SqlText.h"
#include "platform/messages/Prompts.h"
#include "settlements/Discounts.h"
#include "settlements/SharedTexts.h"
#include "settlements/third_parties/Balances.h"

#include <QScopeGuard>

namespace {

constexpr TextId PaymentTerms{10935};
constexpr TextId ThisRecord{10942};
constexpr TextId StillReferenced{10944};
constexpr TextId Payments{10945};
constexpr TextId CountryMissing{10954};
constexpr TextId IbanOfOtherCountry{10958};

/// The value of `TypeCIF` for a Spanish tax number.
const QString SpanishTaxId = "1";
/// The value of `TypeCompta` for those who pay domestic VAT.
const QString DomesticVat = "F";

} // namespace

void TVyTiersCom::BindTable()
{
    TableName = kind().table;
    prefix_ = GetDictionary().GetTablePrefix(TableName);
    KeyFields = ColumnName("ID");
    AccountAutoBuild = IsTradingParty();
    addMaintainedColumns(
        {ColumnName("Solde"), ColumnName("coID"), ColumnName("coID", AddressBlock::Delivery)});
    AddDeleteCheck({.Column = "rgTiersID",
                    .Table = "Reglement",
                    .Message = FormatText(StillReferenced, LoadText(Payments), LoadText(ThisRecord)),
                    .ExtraColumn = "rgType",
                    .ExtraValue = SQLQuotedStr(GetTypeCode())});
}

void TVyTiersCom::refuseDeleteWhileIn(const QString &table, const QString &column, TextId what)
{
    AddDeleteCheck({column, table, FormatText(StillReferenced, LoadText(what), LoadText(ThisRecord))});
}

QString TVyTiersCom::GetPceTablePrefix() const
{
    return GetDictionary().GetTablePrefix(GetPceTable());
}

void TVyTiersCom::DeclareFields()
{
    TAppObjDBMD::DeclareFields();
    addresses_.emplace_back(*this, prefix_, "fld");
    if (HasDeliveryAddress())
        addresses_.emplace_back(*this, prefix_ + "Livr", "fldLivr");
    declareFigures();
    if (HasContacts()) {
        const auto nameOfContact = [this](AddressBlock block) {
            return Lookup{ColumnName("coID", block), "Contact", "coID", "coNom"};
        };
        GetFields().AddLookupField("fldContact", nameOfContact(AddressBlock::Main));
        GetFields().AddLookupField("fldmrLibelle", nameOfContact(AddressBlock::Delivery));
    }
}

void TVyTiersCom::closing()
{
    OnBalanceChange = nullptr;
    UnlockContacts();
    TAppObjDBMD::closing();
}

QString TVyTiersCom::ColumnName(const QString &name, AddressBlock block) const
{
    return block == AddressBlock::Delivery && HasDeliveryAddress() ? prefix_ + "Livr" + name : prefix_ + name;
}

QString TVyTiersCom::storedText(const TAppObjField &field) const
{
    return isNew() ? QString() : valueAs<QString>(field.LoadedValue());
}

// Loading, starting and cancelling a record

bool TVyTiersCom::DoLoad()
{
    if (!TAppObjDBMD::DoLoad())
        return false;
    for (PostalAddress &address : addresses_)
        address.loaded();
    try {
        LoadContacts(true);
        figures_.reset();
        if (loadsFigures || !IsTradingParty())
            figures_ = IsTradingParty() ? figuresOf(*kind().side, code()) : PartyFigures();
        return true;
    } catch (const DatabaseError &error) {
        GetErrors().AddError(error.message());
        return false;
    }
}

bool TVyTiersCom::InitNewRecord()
{
    takenCode_.clear();
    if (!TAppObjDBMD::InitNewRecord())
        return false;
    if (GetAppParams().isOn(GetAutoNumKeys().parameter) && !takeNewCode())
        return false;
    contacts_.clear();
    if (HasBalance())
        column("Solde").SetAsCurrency(0);
    if (HasAccountingType())
        column("TypeCompta").SetAsString(DomesticVat);
    if (HasCountry())
        addresses_.front().startIn(GetAppParams().text("sopaID"));
    return true;
}

bool TVyTiersCom::takeNewCode()
{
    try {
        takenCode_ = takeFreeCode(*this, GetAutoNumKeys().counter, LoadText(GetAutoNumKeys().firstCode));
    } catch (const Error &error) {
        GetErrors() = {{error.message()}};
        reportErrors();
        return false;
    }
    SetKeyValue(takenCode_);
    return true;
}

bool TVyTiersCom::RestoreValues()
{
    if (isNew() && !takenCode_.isEmpty() && connection() && connection()->isOpen())
        GetDatabase().ReleaseCounter(GetAutoNumKeys().counter, std::exchange(takenCode_, {}));
    contacts_ = storedContacts_;
    const bool restored = TAppObjDBMD::RestoreValues();
    protectTaxIdKind();
    return restored;
}

// Changes

void TVyTiersCom::DoFieldChange(TAppObjField *field)
{
    TAppObjDBMD::DoFieldChange(field);
    for (PostalAddress &address : addresses_)
        address.fieldChanged(field);
    if (!IsTradingParty())
        return;
    updateTaxIdKind(field);
    if (field)
        tradeFieldChanged(*field);
}

void TVyTiersCom::tradeFieldChanged(TAppObjField &field)
{
    // Asked often for each field of an imported row, so it makes no texts.
    const QStringView changed = field.GetFieldName();
    const auto is = [&](QStringView name) {
        return changed.size() == prefix_.size() + name.size() && changed.startsWith(prefix_) &&
               changed.endsWith(name);
    };

    if (is(u"SoldeInit")) {
        const Currency difference = field.GetAsCurrency() - valueAs<Currency>(field.PreviousValue());
        column("Solde").SetAsCurrency(column("Solde").GetAsCurrency() + difference);
    } else if (is(u"coID") || is(u"LivrcoID")) {
        contactColumnChanged(field);
    } else if (is(u"mrID")) {
        CheckReference(field, "ModeReg", "mrID", Text::UnknownReference, PaymentTerms);
    } else if (AccountAutoBuild && (is(u"ID") || is(u"Nom"))) {
        BuildCompte();
    } else if (AccountAutoBuild && is(u"Compte")) {
        CheckAccount();
    }

    if (is(u"Solde") || is(u"SoldeInit") || is(u"EncoursM")) {
        Recalc();
        if (OnBalanceChange)
            OnBalanceChange();
    }
}

void TVyTiersCom::updateTaxIdKind(const TAppObjField *changed)
{
    const TAppObjField &number = column("CIF");
    TAppObjField &idKind = column("TypeCIF");
    const bool edited = changed || (inEditOrInsert() && !awaitsEdit() && !isBusy(bfLoading));
    if (edited && !number.IsNull())
        idKind.SetAsString(SpanishTaxId);
    else if (changed == &number && idKind.GetAsString() == SpanishTaxId)
        idKind.SetValue(nullValue());
    protectTaxIdKind();
}

void TVyTiersCom::protectTaxIdKind()
{
    if (IsTradingParty())
        column("TypeCIF").SetReadOnly(!column("CIF").IsNull());
}

void TVyTiersCom::CopyAddressToDelivery()
{
    if (!HasDeliveryAddress() || !Edit())
        return;
    DisableControls();
    const auto enable = qScopeGuard([this] { guarded([this] { EnableControls(); }); });

    // In the order of the columns, so that town and country replace what the post code has brought.
    for (TAppObjField *target : GetFields().stored()) {
        QString name = target->GetFieldName();
        if (!name.contains("Livr") || name.contains("coID"))
            continue;
        if (const TAppObjField *source = FieldByName(name.remove("Livr")))
            target->SetValue(source->Value());
    }
}

void TVyTiersCom::DoAssignTo(TAppObjData &destination)
{
    TAppObjDBMD::DoAssignTo(destination);
    auto *copy = dynamic_cast<TVyTiersCom *>(&destination);
    if (!copy || !copy->HasContacts() || !HasContacts())
        return;
    for (const AddressBlock block : {AddressBlock::Main, AddressBlock::Delivery})
        copy->column("coID", block).SetValue(nullValue());
}

// Validation

bool TVyTiersCom::DoValidate()
{
    TAppObjDBMD::DoValidate();
    if (HasCountry() && column("paID").IsNull())
        warn(LoadText(CountryMissing), "paID");
    if (HasCountry() && !hasOption(ooLightChecks))
        checkBankDetails();
    checkTaxNumbers();
    for (const char *rate : {"Remise", "DPP"}) {
        if (const TAppObjField *discount = FieldByName(ColumnName(rate)))
            checkDiscount(*discount, GetErrors());
    }
    return GetErrors().isEmpty();
}

void TVyTiersCom::warn(const QString &text, const QString &columnName)
{
    if (!text.isEmpty())
        GetErrors().AddError(text, ekWarning, ColumnName(columnName));
}

void TVyTiersCom::checkBankDetails()
{
    const auto text = [this](const QString &name) { return column(name).GetAsString(); };
    const BankAccount account{
        .bank = text("Agence"), .office = text("Guichet"), .account = text("CpteRIB"), .key = text("CleRIB")};
    const QString ownCountry = GetAppParamsVy().countryCode();
    warn(TRIBHelper::GetErrorText(TRIBHelper::CheckRIB(ownCountry, account)), "CleRIB");

    const TIBANHelper::Result iban = TIBANHelper::CheckIBAN(text("paID"), text("IBAN"));
    warn(iban == TIBANHelper::WrongCountry ? LoadText(IbanOfOtherCountry)
                                           : TIBANHelper::GetErrorText(iban, CheckSubject::ThirdParty),
         "IBAN");
}

void TVyTiersCom::checkTaxNumbers()
{
    const QString country = HasCountry() ? column("paID").GetAsString() : "ES";
    const auto check = [&](const QString &name, TTVAHelper::NumberKind numberKind) {
        const bool addPrefix = numberKind == TTVAHelper::TaxNumber;
        const TTVAHelper::Result result =
            TTVAHelper::CheckNumTVA(country, column(name).GetAsString(), addPrefix);
        warn(TTVAHelper::GetErrorText(result, CheckSubject::ThirdParty, numberKind), name);
    };
    check("CIF", TTVAHelper::TaxNumber);
    if (HasNII() && !hasOption(ooLightChecks))
        check("NII", TTVAHelper::IntraCommunityNumber);

    const TAppObjField &number = column("CIF");
    if (IsTradingParty() && column("TypeCIF").GetAsString() == SpanishTaxId && number.IsNull())
        GetErrors().AddError(FormatText(Text::ValueRequired, number.Caption), ekError, number.GetFieldName());
}

// Saving and deleting

bool TVyTiersCom::PrepareWrite()
{
    if (!WriteContactLinks() || !logForWebShop(WebLogUpdate))
        return false;
    if (isNew()) {
        onRollback([this, former = figures_] { figures_ = former; });
        figures_.emplace();
    } else if (IsTradingParty()) {
        rebaseBalance();
    }
    return TAppObjDBMD::PrepareWrite();
}

void TVyTiersCom::rebaseBalance()
{
    TAppObjField &balance = column("Solde");
    const Currency added = balance.GetAsCurrency() - valueAs<Currency>(balance.LoadedValue());
    if (added.isZero())
        return;
    // Moving it by nothing takes the row's write lock on a server, so that it stays as it is read.
    moveBalance(GetDatabase(), *kind().side, code(), 0);
    const Currency stored = storedBalance(GetDatabase(), *kind().side, code());
    balance.SetLoadedValue(toValue(stored));
    balance.SetAsCurrency(stored + added);
}

bool TVyTiersCom::logForWebShop(const QString &action)
{
    // To the shop, a prospect who becomes a customer is a new one.
    const bool becomesCustomer = kind().typeCode == u"P" && column("Type").GetAsString() == u"C";
    const int logKind = becomesCustomer ? wlCustomer : kind().webLogKind;
    if (logKind == 0 || !GetAppOptions().IsWebLogActive())
        return true;

    TWebLog entry{.LogType = logKind, .ID = code(), .Action = action};
    if (entry.LogType == wlCustomer)
        entry.InfoCompl = valueAs<QString>(
            action == WebLogDelete ? GetDatabase().value("SELECT clMail FROM Client WHERE clID=?", {code()})
                                   : column("Mail").Value());
    if (entry.Register())
        return true;
    GetErrors().AddError(GetDatabase().LastErrorText());
    return false;
}

bool TVyTiersCom::DoDelete()
{
    GetErrors().clear();
    if (!passesDeleteChecks())
        return false;

    const auto unlock = qScopeGuard([this] { guarded([this] { UnlockContacts(); }); });
    const bool deleted = transactAndReport(
        [this] { return detachContacts() && logForWebShop(WebLogDelete) && TAppObjDBMD::DoDelete(); });
    if (deleted)
        contacts_.clear();
    return deleted;
}
