#include "documents/trade/Goods.h"

#include "documents/base/Document.h"
#include "platform/Translation.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

QString describeGoods(const QString &article, double quantity)
{
    return Format("%s: %g", article.isEmpty() ? ::tr("sans code") : article, cleaned(quantity));
}

QString describeGoods(const GoodsByArticle &goods)
{
    QStringList described;
    for (const auto &[article, quantity] : goods.asKeyValueRange())
        described << describeGoods(article, quantity);
    return described.join(", ");
}

QString priceColumn(const TradeSide &side)
{
    return side.isPurchases ? "alPANet" : "vlPVNet";
}

Goods goodsOf(const TVyNodePce &line)
{
    const TVyPce &document = *line.GetPce();
    const LineColumns &pl = document.pl();
    return {.article = line.GetAsString(pl.arID),
            .designation = line.GetAsString(pl.LibCom),
            .price = line.GetAsCurrency(document.IsVente() ? pl.PVNet : pl.PANet),
            .quantity = line.GetAsFloat(pl.Qte)};
}

QString nameOf(const Goods &goods)
{
    return goods.article.isEmpty() ? RtfToPlainText(goods.designation) : goods.article.toUpper();
}

int likeness(const Goods &one, const Goods &other)
{
    if (!sameText(one.article, other.article))
        return 0;
    const bool sameName = one.designation == other.designation;
    return one.article.isEmpty() && !sameName ? RenamedWork
                                              : SameGoods + int(sameName) + int(one.price == other.price);
}
