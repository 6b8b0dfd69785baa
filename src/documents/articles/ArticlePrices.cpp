// `TVyPrixArticle`.

#include "documents/articles/Article.h"

#include "business/company/Parameters.h"
#include "foundation/tools/ValueTools.h"

#include <QScopedValueRollback>

namespace {
constexpr int MarkRateDecimals = 4;
}

TVyPrixArticle::TVyPrixArticle(TVyArticle &article) : TVyPrix(&article), article_(article) {}

void TVyPrixArticle::Recalculate(LineChange change)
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
    Recalculate(GetAppParams().text("soEltMAJTVA") == "H" ? LineChange::VatCode : LineChange::AmountWithTax);
}

void TVyPrixArticle::Refresh()
{
    Init();
    Recalculate(LineChange::Refresh);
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

void TVyPrixArticle::ValueChanged(LineChange change)
{
    if (change != LineChange::AmountWithTax)
        return TVyPrix::ValueChanged(change);
    const Currency typed = PriceWithVat;
    SalePrice = typed > 0 ? typed.dividedBy(1 + VatRate / 100, PriceDecimals) : Currency();
    TVyPrix::ValueChanged(LineChange::Price);
    PriceWithVat = typed;
}

void TVyPrixArticle::AfterRecalc(LineChange)
{
    PriceWithVat = ApplyRate(PriceDecimals, VatRate, SalePrice);
}
