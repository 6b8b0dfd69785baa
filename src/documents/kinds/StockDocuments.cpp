#include "documents/kinds/StockDocuments.h"

#include "business/company/ProductParameters.h"
#include "documents/articles/Article.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

namespace {

constexpr double LargestQuantity = 9'000'000'000;

} // namespace

int TVyPceStock::GetTVAIdDef() const
{
    return GetAppParamsVy().GetDefaultVatCode();
}

void TVyPceStock::CreateColumns()
{
    TVyPceWithStock::CreateColumns();
    static_cast<TECurrencyColumn *>(Lines().ColumnByName("slQte"))->MaxValue = LargestQuantity;
}

/// The editor refuses such a quantity too, but code has no editor.
bool TVyPceStock::DoValidate()
{
    TVyPceWithStock::DoValidate();
    for (const TVyNodePce *line : Lines().lines()) {
        const double quantity = line->GetAsFloat(pl().Qte);
        if (quantity < 0 || quantity > LargestQuantity)
            GetErrors().AddError(
                Format(::tr("Ligne %d : la quantité doit être comprise entre 0 et 9 000 000 000."),
                       line->Index() + 1));
    }
    return GetErrors().isEmpty();
}

void TVyPceStock::DuplicatePceStock(const QVariant &sourceKey, int sourceType, int targetType, QDate date,
                                    const QString &number)
{
    const BusyCursor busy;
    const DocumentCopy copy = CreateFromPce({.sourceType = sourceType,
                                             .targetType = targetType == -1 ? sourceType : targetType,
                                             .sourceKey = sourceKey,
                                             .number = number});
    if (!copy)
        return;
    auto &document = dynamic_cast<TVyPceStock &>(*copy.target);
    document.RefreshSuiviStk();
    if (date.isValid())
        document.pe().Date.set(date);
    document.CheckStockShortage(false);
    document.Post();
}

void TVyPceStockEnt::FillLineFromArticle(TVyNodePce &line, const TVyTreeArticleItem &article)
{
    line.store(pl().PA, article.arPR.rounded(GetAppParamsVy().GetUnitPriceDecimals()));
}
