// The rates of one document, and its operations on VAT codes.

#include "documents/base/DocumentVat.h"

#include "business/company/ProductParameters.h"
#include "documents/base/Document.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

static_assert(TTvaPce::CodeCount == VatCodeCount && NoVatCode == TTva::NoCode);

namespace {

constexpr TextId TooManyVatCodes{11846};

} // namespace

TTvaPce::TTvaPce(const TVyPce &document) : document_(document)
{
    takeCompanyRates();
}

TaxRates TTvaPce::rates(int code) const
{
    return TAppParamsVy::isVatCode(code) ? codes_[size_t(code)].rates
                                         : TaxRates{TTva::GetRate(code), TTva::GetRateRE(code)};
}

void TTvaPce::take(int code, TaxRates rates)
{
    Code &own = codes_[size_t(code)];
    if (own.rates.vat != rates.vat || own.rates.surcharge != rates.surcharge)
        own = {.rates = rates};
}

void TTvaPce::takeCompanyRates()
{
    for (int code = 0; code < CodeCount; ++code)
        take(code, {TTva::GetRate(code), TTva::GetRateRE(code)});
}

void TTvaPce::RefreshFromRecap()
{
    for (const TRecapTVAItem &item : document_.Recap()) {
        if (TAppParamsVy::isVatCode(item.code))
            take(item.code, item.rates);
    }
}

QString TTvaPce::GetLabel(int code, bool hideZero) const
{
    if (!TAppParamsVy::isVatCode(code) || (hideZero && code == 0))
        return TTva::GetLabel(code, hideZero);
    const Code &own = codes_[size_t(code)];
    if (own.label.isEmpty()) {
        own.label = TTva::GetLabel(code, false);
        own.surchargeLabel = own.label + '(' + formatNumber(own.rates.surcharge, "#,##0.00") + ')';
    }
    return document_.UseRE() ? own.surchargeLabel : own.label;
}

TaxRates TVyPce::ratesOf(int code) const
{
    const TaxRates rates = tva_->rates(code);
    return UseRE() ? rates : TaxRates{.vat = rates.vat};
}

bool TVyPce::AddRecapCode(int code)
{
    if (!recap_.accepts(code))
        prix_->settleVatCodes();
    if (!recap_.accepts(code)) {
        if (!hasOption(ooSilent))
            showError(LoadText(TooManyVatCodes));
        return false;
    }
    if (code != NoVatCode)
        recap_.FindOrAddItem(code, tva_->rates(code));
    return true;
}

bool TVyPce::checkVatCodesFit()
{
    if (recap_.size() > TRecapTVA::Slots)
        GetErrors().AddError(LoadText(TooManyVatCodes));
    return recap_.size() <= TRecapTVA::Slots;
}

void TVyPce::RebuildRecapCodes()
{
    if (!pl_.TVA || isBusy(bfLoading))
        return;
    QList<int> used;
    for (const TVyNodePce *line : lines_->lines()) {
        if (line->isArticle() && !used.contains(line->TVA()))
            used << line->TVA();
    }
    if (!pe_.PortHT.money().isZero())
        used << pe_.PortTvID.integer(NoVatCode);
    AddExtraRecapCodes(used);
    used.removeAll(NoVatCode);

    recap_.removeIf([&](const TRecapTVAItem &item) { return !used.contains(item.code); });
    for (const int code : std::as_const(used))
        recap_.FindOrAddItem(code, tva_->rates(code));
}

void TVyPce::BuildRecapTVA()
{
    recap_.clear();
    for (const TpeFields::VatSlot &slot : pe_.Vat) {
        if (const int code = slot.tvID.integer(NoVatCode); code != NoVatCode)
            recap_.append({.code = code,
                           .rates = {slot.TxTVA.number(), slot.TxRE.number()},
                           .domestic = slot.TVADom.isOn(),
                           .base = slot.MontHT.money(),
                           .vat = slot.MontTVA.money(),
                           .surcharge = slot.MontRE.money(),
                           .depositVat = slot.MontTVAAc.money()});
    }
    recap_.SortRecap();
    tva_->RefreshFromRecap();
}

void TVyPce::WriteRecapTVA()
{
    if (!pl_.TVA)
        return;
    updating([this] {
        qsizetype position = 0;
        for (const TpeFields::VatSlot &slot : pe_.Vat) {
            const TRecapTVAItem item = recap_.value(position++);
            slot.tvID.set(item.code);
            slot.TxTVA.set(item.rates.vat);
            slot.TxRE.set(item.rates.surcharge);
            slot.TVADom.set(item.domestic);
            slot.MontHT.set(item.base);
            slot.MontTVA.set(item.vat);
            slot.MontRE.set(item.surcharge);
            slot.MontTVAAc.set(item.depositVat);
            slot.MontTVASd.set(item.vatLessDeposits());
        }
    });
}

void TVyPce::FillTVAPickList()
{
    if (auto *column = dynamic_cast<TETreeListPickColumn *>(pl_.TVA)) {
        column->Items = tva_->labels();
        column->changed();
    }
}

void TVyPce::UpdateLinesTVA()
{
    FillTVAPickList();
    prix_->inOneCalculation([this] {
        for (TVyNodePce *line : lines_->articleLines())
            line->SetTVA(line->TVA());
    });
    prix_->RecalcAllLines();
    if (OnUpdatePceRE)
        OnUpdatePceRE(*this);
}

void TVyPce::UpdateRecapRates(const QList<int> &codes)
{
    for (const int code : codes) {
        if (TRecapTVAItem *item = recap_.FindItem(code))
            item->rates = {TTva().GetRate(code), TTva().GetRateRE(code)};
    }
    recap_.SortRecap();
    tva_->RefreshFromRecap();
}

void TVyPce::ApplyTVARates(const QList<int> &codes, bool keepTTC, bool recompute)
{
    if (codes.isEmpty() || !EnsureEditing(false))
        return;
    UpdateRecapRates(codes);
    FillTVAPickList();
    prix_->inOneCalculation([&] {
        if (recompute)
            prix_->linesChanged();
        RefreshTVACodes(codes, keepTTC);
    });
}

void TVyPce::ChangeTVACodes(const QMap<int, int> &newByOld, bool keepTTC)
{
    if (newByOld.isEmpty() || !EnsureEditing(false))
        return;
    prix_->inOneCalculation([&] {
        prix_->linesChanged();
        ReplaceTVACodes(newByOld, keepTTC);
    });
}
