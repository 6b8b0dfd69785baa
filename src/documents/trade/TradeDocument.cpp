// The fields of a sales or purchase document, its load, and what follows a change of its header.

#include "documents/trade/TradeDocument.h"

#include "business/company/ProductParameters.h"
#include "business/company/Province.h"
#include "business/company/QuoteStates.h"
#include "business/objects/ObjectRegistry.h"
#include "documents/base/DocumentVat.h"
#include "documents/trade/DeliveredGoods.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TradeLines.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/due_dates/Schedule.h"

namespace {

constexpr TextId ApplyVatCodeToLines{11011};
constexpr TextId TranslateDesignations{11015};

int daysOfValidity()
{
    return GetAppParamsVy().integer("soDureeDev");
}

} // namespace

// The kinds

const ObjDataClass &TVyPceAchVte::classOfRole(DocRole role, bool sale)
{
    const DocumentKind *kind = findDocumentKind(sale ? DocFamily::Sales : DocFamily::Purchases, role);
    const ObjDataClass *type = kind ? FindObjDataClass(kind->type) : nullptr;
    CHECK_INVARIANT(type);
    return *type;
}

bool TVyPceAchVte::isOfRole(int type, DocRole role)
{
    const DocumentKind *kind = findDocumentKind(type);
    return kind && kind->is(role);
}

bool TVyPceAchVte::IsTypeVente(int type)
{
    const DocumentKind *kind = findDocumentKind(type);
    return kind && kind->family == DocFamily::Sales;
}

const TradeSide &TVyPceAchVte::side() const
{
    return IsVente() ? salesSide() : purchaseSide();
}

// Creation

TVyPceAchVte::TVyPceAchVte(QObject *owner) : TVyPceWithStock(owner) {}

TVyPceAchVte::~TVyPceAchVte() = default;

void TVyPceAchVte::opening()
{
    TVyPceWithStock::opening();
    deposits_ = create<TVyTreeListAcomptes>();
    if (UseAcomptes())
        deposits_->DeclareColumns(GetLinkAcField());
    createSchedule();
}

void TVyPceAchVte::closing()
{
    OnAfterWrite = OnTiersChange = nullptr;
    OnTiersNotice = OnTiersDeclined = nullptr;
    TVyPceWithStock::closing();
}

const RowListClass &TVyPceAchVte::GetTreeListClass() const
{
    return classOf<TVyTreeListPceAchVte>();
}

void TVyPceAchVte::DeclareFields()
{
    TVyPceWithStock::DeclareFields();
    TAppObjFields &fields = GetFields();
    for (const char *name : {"veDocLink", "veDocPrec", "veDocNext"})
        fields.AddField(MapFieldEnt(name), varString);
    fields.AddLookupField("pemrLibelle", {MapFieldEnt("vemrID"), "ModeReg", "mrID", "mrLibelle"});
    declareAddress(addresses_[0], "ve", "vecpdpID");
    declareAddress(addresses_[1], "veLivr", "veLivrdpID");

    const auto addAmount = [&](const QString &name, const QString &shownLike) -> TAppObjField & {
        TAppObjField &amount = fields.AddField(name, varCurrency);
        amount.DisplayFormat = field(MapFieldEnt(shownLike)).DisplayFormat;
        return amount;
    };
    addAmount(MapFieldEnt("veTVARE"), "veTVA").SetReadOnly(true);
    for (const char *name :
         {"peMontForEcheance", "peTotEcheance", "peEchReste", "peEchNetPayer", "peEchMontTTC"})
        addAmount(name, "veNetPayer");
    if (!IsVente())
        addAmount("peMontCout", "veNetPayer");
}

void TVyPceAchVte::declareAddress(Address &address, const QString &stem, const QString &provinceField)
{
    address.stem = stem;
    address.postCode = header(stem + "CP");
    address.countryId = header(stem + "paID");
    address.contactId = header(stem + "coID");
    address.postCodeId = &GetFields().AddField(MapFieldEnt(stem + "cpID"), varInteger);
    address.province = &GetFields().AddField(MapFieldEnt(provinceField), varString);
    address.province.get()->SetReadOnly(true);
}

// A new document, and a loaded one

bool TVyPceAchVte::InitNewRecord()
{
    forgetLookUps();
    copiedParty_.clear();
    formerSuppliers_.clear();
    deposits_->startAfresh(key());
    deposits_->ReadOnly = false;
    if (!TVyPceWithStock::InitNewRecord())
        return false;

    const TpeFields &fields = pe();
    fields.DateLivr.set(fields.Date.date());
    fields.DateEch.set(fields.Date.date());
    fields.Validite.set(fields.Date.date().addDays(daysOfValidity()));
    fields.Trans.set(false);
    fields.TransCpta.set(false);
    fields.CptaAvant.set(false);
    fields.Etat.set(kind().is(DocRole::Quote) ? int(PendingQuote) : 0);
    if (IsVente())
        fields.IRPF.set(GetAppParamsVy().number("soIRPF"));

    schedule_->Silent = hasOption(ooSilent);
    return schedule_->LoadDocument(key(), QString());
}

void TVyPceAchVte::AfterLoadHeader()
{
    forgetLookUps();
    // A document that is only read for its stock moves needs neither deposits nor due dates.
    if (KindFlags.testFlag(kfRegenerateMoves))
        return TVyPceWithStock::AfterLoadHeader();

    deposits_->ReadOnly = false;
    if (UseAcomptes())
        deposits_->LoadAcomptes(key());
    TVyPceWithStock::AfterLoadHeader();

    // The failure is this load's to report: a document without its due dates would count as paid.
    schedule_->SetBaseDate(pe().Date.date());
    if (const QScopedValueRollback silent(schedule_->Silent, true);
        !schedule_->LoadDocument(key(), pe().TiersID.text()))
        throw Error(schedule_->lastError());

    if (isClosedToChanges())
        makeReadOnly();
    if (OnTiersChange)
        OnTiersChange(*this);
}

bool TVyPceAchVte::isClosedToChanges() const
{
    return pe().Trans.isOn() || (pe().TransCpta.isOn() && !GetAppParamsVy().isOn("cpUnLockDocTransfCpta"));
}

void TVyPceAchVte::StoreLoadedValues()
{
    copiedParty_ = pe().TiersID.text();
    formerSuppliers_.clear();
}

void TVyPceAchVte::forgetLookUps()
{
    for (CachedText *text : {&source_, &target_, &accountingType_})
        text->forget();
    loggedWarning_.clear();
    typedDiscount_.reset();
    doubts().forget();
}

void TVyPceAchVte::makeReadOnly()
{
    Lines().ReadOnly = deposits_->ReadOnly = true;
}

bool TVyPceAchVte::RestoreValues()
{
    releaseLinkedRecords();
    // The base reloads the document, if there was one before this edit.
    if (!isClosing()) {
        guarded([this] { tellGivenUpLines(*this); });
        schedule_->LoadDocument(NoKey, QString());
        deposits_->startAfresh(NoKey);
    }
    return TVyPceWithStock::RestoreValues();
}

void TVyPceAchVte::DoCalcFields()
{
    TVyPceWithStock::DoCalcFields();
    const auto describe = [this](CachedText &text, HeaderField link) {
        return text.get(link.value(), [&] { return StoredDocuments(side()).description(link.integer(-1)); });
    };
    header("veDocPrec").set(describe(source_, pe().IDPrec));
    header("veDocNext").set(describe(target_, pe().IDNext));
    header("veTVARE").set(pe().TVA.money() + pe().RE.money());
    SetFieldValue("peMontCout", toValue(pe().CoutTot.money() - pe().MontHTNet.money()));

    for (Address &address : addresses_) {
        const QString postCode = address.postCode.text(), country = address.countryId.text();
        address.province.set(address.provinceText.get(country + ' ' + postCode,
                                                      [&] { return GetProvinceFromCP(postCode, country); }));
    }
    calcScheduleFigures();
}

const QString &TVyPceAchVte::CachedText::get(const QVariant &key, const std::function<QString()> &lookUp)
{
    if (key_ != key)
        set(key, lookUp());
    return text_;
}

// Changes of the header

bool TVyPceAchVte::reactsToChanges() const
{
    return State() != osNone && !isClosing() && !isBusy(bfLoading | bfAppending | bfCancelling | bfDeleting);
}

void TVyPceAchVte::DoFieldChange(TAppObjField *changed)
{
    TVyPceWithStock::DoFieldChange(changed);
    if (!changed || !reactsToChanges() || followTotals(changed))
        return;

    const TpeFields &fields = pe();
    if (fields.TiersID.is(changed)) {
        if (SetTiers() && !IsVente())
            ApplySupplierTariffs();
    } else if (fields.Date.is(changed)) {
        dateChanged();
    } else if (fields.DateLivr.is(changed)) {
        deliveryDateChanged();
    } else if (fields.Validite.is(changed)) {
        validityChanged();
    } else if (fields.mrID.is(changed)) {
        termsChanged();
    } else if (fields.DateEch.is(changed)) {
        firstDueDateChanged();
    } else if (fields.PortHT.is(changed) || fields.PortTvID.is(changed)) {
        carriageChanged(*changed);
    } else if (fields.TiersRE.is(changed)) {
        UpdateLinesTVA();
    } else if (fields.TVAIdDef.is(changed)) {
        defaultVatCodeChanged();
    } else if (fields.LangueID.is(changed)) {
        languageChanged();
    } else if (followAddress(addresses_[0], changed) || followAddress(addresses_[1], changed)) {
        Recalc();
    }
}

bool TVyPceAchVte::followTotals(const TAppObjField *changed)
{
    const TpeFields &fields = pe();
    if (fields.Acompte.is(changed) || fields.AcomptePr.is(changed)) {
        const Currency deposits = fields.Acompte.money() + fields.AcomptePr.money();
        updating([&] { fields.NetPayer.set(fields.MontTTC.money() - deposits); });
        updateSchedule();
    } else if (fields.NetPayer.is(changed)) {
        updateSchedule();
    } else if (fields.MontHTNet.is(changed)) {
        Prix().ImposeTotal(TotalChange::NetTotal);
    } else if (fields.MontTTC.is(changed)) {
        Prix().ImposeTotal(TotalChange::TotalWithTax);
    } else if (fields.Remise.is(changed)) {
        typedDiscount_ = fields.Remise.number();
        Prix().ImposeTotal(TotalChange::DiscountRate);
    } else if (fields.RemiseHT.is(changed)) {
        Prix().ImposeTotal(TotalChange::DiscountAmount);
    } else if (fields.DPP.is(changed)) {
        Prix().RecalcAll(true, TotalChange::EarlyPaymentRate);
    } else if (fields.DPPHT.is(changed)) {
        Prix().RecalcAll(true, TotalChange::EarlyPaymentAmount);
    } else if (fields.IRPF.is(changed)) {
        Prix().RecalcAll(false);
    } else {
        return false;
    }
    return true;
}

void TVyPceAchVte::dateChanged()
{
    const QDate date = pe().Date.date(), validity = pe().Validite.date();
    const auto former = valueAs<QDate>(pe().Date.get()->PreviousValue());
    UpdateDeliveryDates();
    updating([&] {
        if (date > pe().DateLivr.date())
            pe().DateLivr.set(date);
        const bool keepsDistance = former.isValid() && validity.isValid();
        pe().Validite.set(date.addDays(keepsDistance ? former.daysTo(validity) : daysOfValidity()));
    });
    if (date.isValid())
        redateSchedule();
}

void TVyPceAchVte::deliveryDateChanged()
{
    header("aeDateLivrF").set(pe().DateLivr.date().isValid());
    UpdateDocDeliveryDate();
}

void TVyPceAchVte::validityChanged()
{
    const QDate date = pe().Date.date(), validity = pe().Validite.date();
    if (!validity.isValid() || validity >= date)
        return;
    updating([&, former = pe().Validite.get()->PreviousValue()] { pe().Validite.set(former); });
    throw Error(
        Format(::tr("La validité ne peut pas être antérieure au devis, qui est du %s."), formatDate(date)));
}

void TVyPceAchVte::carriageChanged(TAppObjField &changed)
{
    // Without a code the carriage would be in the total, but in none of the recap's bases.
    const bool lacksCode = pe().PortTvID.integer(NoVatCode) == NoVatCode && !pe().PortHT.money().isZero();
    if (!AddRecapCode(lacksCode ? ExemptVatCode : pe().PortTvID.integer(NoVatCode)))
        return updating([&, former = changed.PreviousValue()] { changed.SetValue(former); });
    if (lacksCode)
        updating([this] { pe().PortTvID.set(ExemptVatCode); });
    RebuildRecapCodes();
    Prix().RecalcAll(false, TotalChange::Carriage);
}

void TVyPceAchVte::defaultVatCodeChanged()
{
    if (!IsPceAcompte() && !Lines().ReadOnly && !Lines().articleLines().isEmpty() &&
        userAgrees(LoadText(ApplyVatCodeToLines)))
        ApplyDefaultVatCode();
}

void TVyPceAchVte::languageChanged()
{
    if (!Lines().ReadOnly && !Lines().articleLines().isEmpty() && userAgrees(LoadText(TranslateDesignations)))
        RefreshLabels();
}

// Messages

bool TVyPceAchVte::refuse(const QString &reason)
{
    GetErrors().AddError(reason);
    return false;
}

bool TVyPceAchVte::userAgrees(const QString &question, bool ifNobodyCanBeAsked)
{
    return Uninterrupted::isActive() ? ifNobodyCanBeAsked : confirm(question);
}
