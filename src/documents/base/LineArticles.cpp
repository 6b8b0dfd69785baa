// Between the lines of a document and the catalogue.

#include "business/company/ProductParameters.h"
#include "documents/articles/Article.h"
#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "foundation/options/ProductOptions.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId ArticleHasGone{11848};
constexpr TextId NoSuchArticle{11849};
constexpr TextId FillingLines{11867};

QString TVyTreeArticleItem::*designationIn(const TpeFields &header)
{
    switch (header.LangueID.integer()) {
    case 2: return &TVyTreeArticleItem::arLibCom2;
    case 3: return &TVyTreeArticleItem::arLibCom3;
    default: return &TVyTreeArticleItem::arLibCom;
    }
}

} // namespace

QString TVyPce::designationFor(const TVyTreeArticleItem &article) const
{
    return article.*designationIn(pe_);
}

void TVyPce::SetLineArticle(TVyNodePce &line, const TVyTreeArticle *articles)
{
    if (!mayChangeLines())
        return;
    GetErrors().clear();
    TVyTreeArticle found;
    if (!articles)
        TVyArticle::LoadTreeItem(found, line.GetAsString(pl_.arID));

    const auto idle = enter(CalcState::Idle);
    prix_->inOneCalculation([&] {
        prix_->linesChanged();
        TVyNodePce *filled = nullptr;
        for (const TVyTreeArticleItem &article : articles ? *articles : found) {
            filled = filled ? lines_->Insert(filled->next()) : &line;
            fillFromArticle(*filled, article);
        }
        PadBlankLines();
    });
    if (!GetErrors().isEmpty() && !hasOption(ooSilent)) {
        ShowErrors(LoadText(FillingLines), true);
        GetErrors().clear();
    }
    UpdateArticleButton(&line);
}

void TVyPce::fillFromArticle(TVyNodePce &line, const TVyTreeArticleItem &article)
{
    // A quantity that was typed stands, also 0, which leaves the cell of an article line empty.
    const bool hasQuantity = line.isArticle() || !line.isEmptyCell(pl_.Qte);
    {
        const auto filling = enter(CalcState::Filling);
        line.store(pl_.arID, article.arID);
        line.takeArticleCode(article.arID);
        line.SetItemType(article.ObjectType);
        line.SetLineType(LineType::Article);
        line.SetSuiviStk(article.arSuiviStk);
        line.store(pl_.Unite, article.arUniteVe);
        line.ReloadDecimals();
        line.store(pl_.LibCom, designationFor(article));
        line.IsDescribedByHand = false;
        line.store(pl_.PR, article.arPR);
        line.SetTVA(UseTVADocArt() ? article.artvID : GetTVAIdDef());
        if (!hasQuantity)
            line.store(pl_.Qte, 1);
        FillLineFromArticle(line, article);
    }
    AfterLineCalc(line);
    prix_->LineChanged(LineChange::DiscountRate, line);

    // The customer was promised the price with tax, to the cent.
    const double quantity = line.GetAsFloat(pl_.Qte);
    if (quantity != 0 && ratesOf(line.TVA()).vat == article.arTVA && !HasRE() &&
        !recap_.HasTVADom(line.TVA()))
        line.SetValue(pl_.MontTTC, article.arPVTTC.times(quantity));
}

void TVyPce::SetFocusedLineArticle(TVyNodePce *line, const TVyTreeArticle *articles)
{
    if (!line)
        line = lines_->FocusedNode();
    if (line && articles && (line->isArticle() || line->Type() == LineType::Blank))
        SetLineArticle(*line, articles);
}

bool TVyPce::LineToArticle(const TVyNodePce *line, TVyTreeArticle *articles) const
{
    if (!line || !articles || !(line->isArticle() || line->Type() == LineType::Text))
        return false;
    TVyTreeArticleItem article{.ObjectType = line->ItemType(),
                               .arID = line->GetAsString(pl_.arID),
                               .arSuiviStk = line->SuiviStk(),
                               .arUniteVe = line->GetAsString(pl_.Unite),
                               .arPR = line->GetAsCurrency(pl_.PR ? pl_.PR : pl_.PA),
                               .arPV = line->GetAsCurrency(pl_.PV ? pl_.PV : pl_.PA),
                               .arMarge = line->GetAsFloat(pl_.Marge),
                               .arMargeHT = line->GetAsCurrency(pl_.MargeHT),
                               .artvID = line->TVA()};
    article.*designationIn(pe_) = line->GetAsString(pl_.LibCom);
    if (DocFlags.testFlag(dfPurchase)) {
        const TAppParamsVy &company = GetAppParamsVy();
        article.arMarge = company.GetDefaultMargin();
        article.arMargeHT =
            ApplyRate(company.GetUnitPriceDecimals(), article.arMarge, article.arPR) - article.arPR;
    }
    *articles = {article};
    return true;
}

void TVyPce::tellBeside(const TVyNodePce &line, const QString &text) const
{
    if (OnLineNotice)
        OnLineNotice(line, text);
    else
        showWarning(text);
}

bool TVyPce::CheckArticleCode(const TVyNodePce *line, bool quiet)
{
    if (!line || quiet || hasOption(ooSilent) || !GetAppOptionsVy().ShowMessArticleNotExists())
        return true;
    const QString code = line->GetAsString(pl_.arID);
    if (code.isEmpty() || code == line->ArticleCode || TVyArticle::ArticleExists(code))
        return true;
    tellBeside(*line, LoadText(NoSuchArticle));
    return true;
}

void TVyPce::CheckArticleCodes()
{
    QSet<QString> existing;
    for (TVyNodePce *line : lines_->lines()) {
        if (!line->isNew() || line->ItemType() != TVyNodePce::ArticleItem)
            continue;
        const QString code = line->GetAsString(pl_.arID);
        if (existing.contains(code) || TVyArticle::ArticleExists(code)) {
            existing << code;
            continue;
        }
        GetErrors().AddError(FormatText(ArticleHasGone, code, RtfToPlainText(line->GetAsString(pl_.LibCom))),
                             ekWarning);
        line->SetItemType(TVyNodePce::NoItem);
        line->SetSuiviStk(false);
    }
}

double TVyPce::QuantityRule(const OrderingRule &rule, double quantity) const
{
    const bool orders = GetFamily() == DocFamily::Purchases && (kind_->isQuote() || kind_->isOrder());
    return orders && !CopyInProgress && !KeepCopiedAmounts ? rule.appliedTo(quantity) : quantity;
}

void TVyPce::UpdateDEEE(const QString &code, TVyNodePce *line, bool recompute)
{
    const LineColumns::EcoTax &columns = pl_.ecoTax;
    if (!line || !columns.code || !mayChangeLines())
        return;
    const QVariant found =
        code.isEmpty() ? toValue(Currency())
                       : GetDatabase().value("SELECT COALESCE(d3eMontTTC,0) FROM DEEE WHERE d3eID=?", {code});
    if (isNothing(found))
        return line->store(columns.code, line->EcoTaxCode);

    const TAppParamsVy &company = GetAppParamsVy();
    const Currency unitWithTax = valueAs<Currency>(found);
    const double quantity = line->GetAsFloat(pl_.Qte), taxFactor = 1 + ratesOf(line->TVA()).vat / 100;
    const Currency totalWithTax = unitWithTax.times(quantity, company.GetMoneyDecimals());
    const Currency total = totalWithTax.dividedBy(taxFactor, company.GetMoneyDecimals());
    line->EcoTaxCode = code;
    line->store(columns.code, code);
    line->store(columns.unitWithTax, unitWithTax);
    line->store(columns.totalWithTax, totalWithTax);
    line->store(columns.total, total);
    line->store(columns.vat, totalWithTax - total);
    line->store(columns.unit, quantity == 0 ? unitWithTax.dividedBy(taxFactor, company.GetUnitPriceDecimals())
                                            : total.dividedBy(quantity, company.GetUnitPriceDecimals()));
    if (recompute)
        prix_->LineChanged(LineChange::Refresh, *line);
}
