#include "documents/kinds/DepositDocuments.h"

#include "business/company/ProductParameters.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/tools/ValueTools.h"
#include "settlements/due_dates/Schedule.h"

void TVyPceVteFacAvoAc::DeclareFields()
{
    TVyPceAchVte::DeclareFields();
    label_ = &GetFields().AddField("vlAcLib", varString);
    vatCode_ = &GetFields().AddField("vlAcTvID", varInteger);
    amountWithVat_ = &GetFields().AddField("vlAcTTC", varCurrency);
    amount_ = &GetFields().AddField("vlAcMontHT", varCurrency);
    amount_->DisplayFormat = amountWithVat_->DisplayFormat =
        GroupedNumberFormat({}, GetAppParamsVy().GetMoneyDecimals());
}

bool TVyPceVteFacAvoAc::InitNewRecord()
{
    if (!TVyPceAchVte::InitNewRecord())
        return false;
    if (DocFlags.testFlag(dfBlankLines))
        theLine();
    return true;
}

bool TVyPceVteFacAvoAc::isAttached() const
{
    return std::ranges::any_of(DepositLink::All,
                               [this](const QString &link) { return header(link).integer(-1) != -1; });
}

void TVyPceVteFacAvoAc::AfterLoadHeader()
{
    TVyPceAchVte::AfterLoadHeader();
    links_.forget();
    if (isAttached())
        makeReadOnly();
}

bool TVyPceVteFacAvoAc::BeforeEdit()
{
    return TVyPceAchVte::BeforeEdit() && !(EditGuard && Reloaded() && isAttached());
}

void TVyPceVteFacAvoAc::DoCalcFields()
{
    TVyPceAchVte::DoCalcFields();
    const QVariantList links{pe().LinkAcFact.value(), pe().LinkAcComm.value(), pe().LinkAcBL.value()};
    field("veDocLink").SetValue(links_.get(links, [this] { return describeLinks(); }));

    const TVyNodePce *line = Lines().Item(0);
    const bool filled = line && line->isArticle();
    label_->SetValue(filled ? line->GetAsString(pl().LibCom) : QString());
    vatCode_->SetValue(filled ? line->TVA() : GetTVAIdDef());
    amount_->SetValue(filled ? line->GetAsCurrency(pl().MontHT) : Currency());
    amountWithVat_->SetValue(filled ? line->GetAsCurrency(pl().MontTTC) : Currency());
}

QString TVyPceVteFacAvoAc::describeLinks() const
{
    QStringList descriptions;
    for (const QLatin1String link : DepositLink::All)
        descriptions << StoredDocuments(side()).description(header(link).integer(-1));
    descriptions.removeAll(QString());
    return descriptions.join('\n');
}

void TVyPceVteFacAvoAc::DoFieldChange(TAppObjField *changed)
{
    const QString formerParty = GetEcheancier().TiersID();
    // First, or the due date would follow the total that misses a cent, and lose its payments.
    if (changed && pe().NetPayer.is(changed) && reactsToChanges())
        reachTotalOfLine();
    TVyPceAchVte::DoFieldChange(changed);
    if (!changed || !reactsToChanges() || changingLine_)
        return;

    if (changed == label_)
        changeLine([&, text = label_->Value()](TVyNodePce &line) { line.store(pl().LibCom, text); });
    else if (changed == vatCode_)
        setVatCode(vatCode_->GetAsInteger(), false);
    else if (changed == amount_)
        setAmount(amount_->GetAsCurrency());
    else if (changed == amountWithVat_)
        setAmountWithVat(amountWithVat_->GetAsCurrency());
    else if (pe().TiersID.is(changed) && pe().TiersID.text() != formerParty)
        vatCode_->SetValue(tradesAtHome() ? GetAppParamsVy().GetDefaultVatCode() : 0);
}

TVyNodePce &TVyPceVteFacAvoAc::theLine()
{
    TVyNodePce &line = Lines().Count() > 0 ? *Lines().Item(0) : *appendLine();
    if (!line.isArticle()) {
        line.SetLineType(LineType::Article);
        line.store(pl().Qte, 1);
        line.SetTVA(GetTVAIdDef());
    }
    return line;
}

void TVyPceVteFacAvoAc::changeLine(const std::function<void(TVyNodePce &)> &change)
{
    if (!Lines().ReadOnly) {
        const QScopedValueRollback changing(changingLine_, true);
        change(theLine());
    }
    reachTotalOfLine();
    Recalc();
}

void TVyPceVteFacAvoAc::setAmount(Currency withoutVat)
{
    changeLine([&](TVyNodePce &line) {
        line.store(pl().PV, withoutVat);
        line.store(pl().Remise, 0);
        Prix().LineChanged(LineChange::Price, line);
    });
}

void TVyPceVteFacAvoAc::setAmountWithVat(Currency total)
{
    changeLine([&](TVyNodePce &line) {
        const int decimals = GetAppParamsVy().GetMoneyDecimals();
        total = total.rounded(decimals);
        setAmount(total.dividedBy(1 + ratesOf(line.TVA()).vat / 100, decimals));
        line.store(pl().MontTTC, total);
        line.store(pl().MontTTCNet, total);
    });
}

void TVyPceVteFacAvoAc::setVatCode(int code, bool keepTTC)
{
    changeLine([&](TVyNodePce &line) {
        const Currency total = line.GetAsCurrency(pl().MontTTC);
        if (TAppParamsVy::isVatCode(code))
            line.SetTVA(code);
        Prix().LineChanged(LineChange::VatCode, line);
        if (keepTTC)
            setAmountWithVat(total);
    });
}

/// Some totals are the sum of no amount and its VAT, so that every computation of the totals misses them by
/// a cent.
void TVyPceVteFacAvoAc::reachTotalOfLine()
{
    const TVyNodePce *line = Lines().Item(0);
    if (changingLine_ || !line || !line->isArticle() || awaitsEdit())
        return;
    const QScopedValueRollback changing(changingLine_, true);
    const Currency total = line->GetAsCurrency(pl().MontTTC);
    if (pe().MontTTC.money() == total)
        return;
    updating([&] { pe().MontTTC.set(total); });
    Prix().ImposeTotal(TotalChange::TotalWithTax);
}

bool TVyPceVteFacAvoAc::ReplaceTVACodes(const QMap<int, int> &newByOld, bool keepTTC)
{
    if (const int code = vatCode_->GetAsInteger(); newByOld.contains(code))
        setVatCode(newByOld[code], keepTTC);
    return true;
}

bool TVyPceVteFacAvoAc::RefreshTVACodes(const QList<int> &codes, bool keepTTC)
{
    if (const int code = vatCode_->GetAsInteger(); codes.contains(code))
        setVatCode(code, keepTTC);
    return true;
}
