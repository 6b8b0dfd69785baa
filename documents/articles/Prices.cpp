// `TVyPrixArticle`.

#include "documents/AppObjDBVyArticle.h"

#include "business/AppParams.h"
#include "foundation/AppToolsValues.h"

#include <QScopedValueRollback>

namespace {
constexpr int MarkRateDecimals = 4;
}

TVyPrixArticle::TVyPrixArticle(TVyArticle &article) : TVyPrix(&article), article_(article) {}

void TVyPrixArticle::Recalculate(PriceChange change)
{
    if (!article_.EnsureEditing(false))
        return;
    const QScopedValueRollback recalculating(article_.cascades_, false);
    LoadValues();
    ValueChanged(change);
    StoreValues();
}

void TVyPrixArticle::followVatRate()
{
    Recalculate(GetAppParams().text("soEltMAJTVA") == "H" ? pcVatCode : pcWithVat);
}

void TVyPrixArticle::Refresh()
{
    Init();
    Recalculate(pcRefresh);
}

void TVyPrixArticle::LoadValues()
{
    CostPrice = article_.field("arPR").GetAsCurrency();
    MarginRate = article_.field("arMarge").GetAsFloat();
    Margin = article_.field("arMargeHT").GetAsCurrency();
    SalePrice = article_.field("arPV").GetAsCurrency();
    MarkRate = article_.field("arMarque").GetAsFloat();
    VatRate = TTva().GetRate(article_.field("artvID").GetAsInteger());
    PriceWithVat = article_.field("arPVTTC").GetAsCurrency();
}

void TVyPrixArticle::StoreValues()
{
    article_.updating([this] {
        article_.field("arPR").SetAsCurrency(CostPrice);
        article_.field("arMarge").SetAsFloat(MarginRate);
        article_.field("arMargeHT").SetAsCurrency(Margin);
        article_.field("arPV").SetAsCurrency(SalePrice);
        article_.field("arMarque").SetAsFloat(RoundFloat(MarkRate, MarkRateDecimals));
        article_.field("arTVA").SetAsFloat(VatRate);
        article_.field("arPVTTC").SetAsCurrency(PriceWithVat);
    });
}

void TVyPrixArticle::ValueChanged(PriceChange change)
{
    if (change != pcWithVat)
        return TVyPrix::ValueChanged(change);
    const Currency typed = PriceWithVat;
    SalePrice = typed > 0 ? typed.dividedBy(1 + VatRate / 100, PriceDecimals) : Currency();
    TVyPrix::ValueChanged(pcSalePrice);
    PriceWithVat = typed;
}

void TVyPrixArticle::AfterRecalc(PriceChange)
{
    PriceWithVat = ApplyRate(PriceDecimals, VatRate, SalePrice);
}
