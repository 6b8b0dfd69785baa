// What a sales or purchase document does with its lines, beyond the base and on either side.

#include "documents/trade/TradeLines.h"

#include "business/company/ProductParameters.h"
#include "documents/articles/Article.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"

namespace {

/// Whether `note` has already moved the goods that `bill` charges or credits.
bool isBilledBy(const DocumentKind &note, const DocumentKind &bill)
{
    return note.family == bill.family && ((note.is(DocRole::DeliveryNote) && bill.is(DocRole::Invoice)) ||
                                          (note.is(DocRole::ReturnNote) && bill.is(DocRole::CreditNote)));
}

/// Whether an article has it, so that the line may have got it from there.
bool isStoredReference(const QString &reference)
{
    return TVyArticle::ArticleExists(reference) ||
           !isNothing(
               GetAppDatabase().value("SELECT MAX(atID) FROM ArticleTarifFr WHERE atRefFrn=?", {reference}));
}

} // namespace

// The list

void TVyTreeListPceAchVte::CopyLine(const TVyNodePce &source, TVyNodePce &target, bool keepAmounts)
{
    TVyTreeListPce::CopyLine(source, target, keepAmounts);
    const TVyPce *from = source.GetPce(), *to = GetPce();
    if (!to)
        return;
    const bool moved = keepAmounts && from && isBilledBy(from->kind(), to->kind());
    target.store(to->pl().QteBL, moved ? source.GetAsFloat(from->pl().Qte) : 0.0);
    target.store(to->pl().QteLivre, 0.0);
    // The goods leave the stock at the cost at which they came in, discounts and charges included.
    if (keepAmounts && from && from->kind().type == DocType::PurchaseInvoice &&
        to->kind().type == DocType::PurchaseCreditNote)
        target.SetPRForce(target.isArticle());
}

void TVyTreeListPceAchVte::DoLineCellChanged(TVyNodePce &line, const TreeColumn &column)
{
    auto &document = static_cast<TVyPceAchVte &>(*GetPce());
    const LineColumns &columns = document.pl();
    if (&column == columns.RefFrn) {
        document.FindArticleByRefFrn(line);
    } else if (&column == columns.Delaislivr) {
        document.UpdateLineDeliveryDate(line, true);
    } else if (&column == columns.DateLivr) {
        line.store(columns.Delaislivr, document.pe().Date.date().daysTo(line.GetAsDate(columns.DateLivr)));
        document.UpdateLineDeliveryDate(line, true);
    } else {
        TVyTreeListPce::DoLineCellChanged(line, column);
    }
}

// One line

void TVyPceAchVte::FillLineFromArticle(TVyNodePce &line, const TVyTreeArticleItem &article)
{
    if (IsVente()) {
        line.store(pl().Marge, article.arMarge);
        line.store(pl().MargeHT, article.arMargeHT);
        line.store(pl().PV, article.arPV);
        return;
    }
    // A reference that no article has was typed from the supplier's paper, and stays.
    const QString reference = line.GetAsString(pl().RefFrn);
    const bool isTyped = !findingByReference_ && !reference.isEmpty() && !isStoredReference(reference);
    if (!findingByReference_ && !isTyped)
        line.store(pl().RefFrn, article.arID);
    line.store(pl().PA, article.arPR.rounded(GetAppParamsVy().GetUnitPriceDecimals()));
    // The terms of the article that stood here before
    for (const TreeColumn *column : {pl().Remise, pl().QteMini, pl().MultipReap, pl().Delaislivr,
                                     pl().FraisUnPo, pl().FraisUn, pl().FraisPo, pl().Frais})
        line.store(column, nullValue());
    ApplySupplierTariff(line, true);
    if (isTyped)
        line.store(pl().RefFrn, reference);
    UpdateDocDeliveryDate();
}

bool TVyPceAchVte::IsColumnEditable(const TVyNodePce &line, const TreeColumn &column) const
{
    if (IsVente())
        return TVyPceWithStock::IsColumnEditable(line, column);

    const LineColumns &c = pl();
    const auto isOneOf = [&](auto... columns) { return ((&column == columns) || ...); };
    switch (line.Type()) {
    case LineType::Blank:
    case LineType::Text: return isOneOf(c.arID, c.RefFrn, c.LibCom, c.Qte, c.Unite, c.PA, c.PANet);
    case LineType::Article:
        if (isOneOf(c.PR))
            return kind().isReturn();
        return !isOneOf(c.RemiseC, c.PRTot, c.MontHTNet, c.QteBL, c.QteLivre, c.QteRest, c.QteMini,
                        c.MultipReap);
    default: return false;
    }
}

bool TVyPceAchVte::IsLineInLoss(const TVyNodePce &line) const
{
    return line.GetAsFloat(pl().MargeNet) < 0;
}

void TVyPceAchVte::UpdateDEEE(const QString &code, TVyNodePce *line, bool recompute)
{
    TVyPceWithStock::UpdateDEEE(tradesAbroad() ? QString() : code, line, recompute);
}

void TVyPceAchVte::MergeLine(const TVyNodePce &source, TVyNodePce &target)
{
    const double had = target.GetAsFloat(pl().Qte), added = source.QteALivrer(), quantity = had + added;
    const auto average = [&](const TreeColumn *column) {
        const Currency own = target.GetAsCurrency(column);
        if (!column || quantity == 0)
            return own;
        const Currency other = source.GetAsCurrency(source.list().ColumnByName(column->Name()));
        return (own.times(had) + other.times(added))
            .dividedBy(quantity, GetAppParamsVy().GetUnitPriceDecimals());
    };
    const Currency purchasePrice = average(pl().PA), cost = average(pl().PR), salePrice = average(pl().PV);
    const auto take = [&](const TreeColumn *column, Currency price, LineChange change) {
        target.store(column, price);
        Prix().LineChanged(change, target, {.totals = false, .quantityRule = false});
    };

    target.store(pl().Qte, quantity);
    if (!IsVente()) {
        target.SetFraisUnOr(CostOrigin::Percentage);
        target.SetFraisOr(CostOrigin::Percentage);
        take(pl().PA, purchasePrice, LineChange::Refresh);
    }
    take(pl().PR, cost, LineChange::Cost);
    if (IsVente())
        take(pl().PV, salePrice, LineChange::Price);
    AfterLineCalc(target);
}

// All lines

void TVyPceAchVte::RefreshLabels()
{
    Lines().updating([&] {
        for (TVyNodePce *line : Lines().articleLines()) {
            TVyTreeArticle found;
            if (!TVyArticle::LoadTreeItem(found, line->GetAsString(pl().arID)))
                continue;
            if (const QString label = designationFor(found.first()); !label.isEmpty())
                line->store(pl().LibCom, label);
        }
    });
}

void TVyPceAchVte::ApplyDefaultVatCode()
{
    QMap<int, int> newByOld;
    for (int code = NoVatCode; code < VatCodeCount; ++code)
        newByOld[code] = GetTVAIdDef();
    ReplaceTVACodes(newByOld, false);
}

bool TVyPceAchVte::ReplaceTVACodes(const QMap<int, int> &newByOld, bool keepTTC)
{
    updating([&] {
        for (const HeaderField code : {pe().TVAIdDef, pe().PortTvID}) {
            if (const int former = code.integer(NoVatCode); newByOld.contains(former))
                code.set(newByOld[former]);
        }
    });
    // The codes that are about to go mustn't take the room of those that replace them.
    Recap().removeIf(
        [&](const TRecapTVAItem &item) { return newByOld.value(item.code, item.code) != item.code; });
    changeVatCodes(newByOld, keepTTC);
    return true;
}

bool TVyPceAchVte::RefreshTVACodes(const QList<int> &codes, bool keepTTC)
{
    QMap<int, int> unchanged;
    for (const int code : codes)
        unchanged[code] = code;
    changeVatCodes(unchanged, keepTTC);
    return true;
}

void TVyPceAchVte::changeVatCodes(const QMap<int, int> &newByOld, bool keepTTC)
{
    Prix().inOneCalculation([&] {
        for (TVyNodePce *line : Lines().articleLines()) {
            if (!newByOld.contains(line->TVA()))
                continue;
            line->SetTVA(newByOld[line->TVA()]);
            Prix().LineChanged(keepTTC && IsVente() ? LineChange::AmountWithTax : LineChange::VatCode, *line);
        }
        Prix().vatCodesChanged();
    });
}
