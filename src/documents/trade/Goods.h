#pragma once

#include "documents/arithmetic/Quantities.h"
#include "platform/values/Currency.h"

#include <QList>
#include <QMap>
#include <QString>

class TVyNodePce;
struct TradeSide;

/// What a line says of its goods.
struct Goods {
    QString article; ///< empty for a free line, which only its designation tells apart
    QString designation;
    Currency price;      ///< less the discount of the line
    double quantity = 0; ///< negative for what has been taken off
};

/// By the code of their article in upper case, or by the name of a free line.
using GoodsByArticle = QMap<QString, double>;

/// "NAIL: 5", as messages list them.
QString describeGoods(const QString &article, double quantity);
QString describeGoods(const GoodsByArticle &goods);

Goods goodsOf(const TVyNodePce &line);
/// The column with the price, of either side.
QString priceColumn(const TradeSide &side);

/// The code of its article in upper case, or the name of a free line.
QString nameOf(const Goods &goods);

/// How well the goods of two lines fit: 0 when they are others. Of several lines the most alike is meant.
int likeness(const Goods &one, const Goods &other);
inline constexpr int RenamedWork = 1; ///< both are free lines, and only their names differ
inline constexpr int SameGoods = 2;   ///< or more, when price and designation are equal too

inline bool isSameGoods(const Goods &one, const Goods &other)
{
    return likeness(one, other) >= SameGoods;
}

/// Takes off two lists what both have, first of what is most alike, and gives it to `onPart` piece by piece.
template <class One, class Other>
void matchGoods(QList<One> &ones, QList<Other> &others, int leastLikeness, const auto &onPart)
{
    for (int wanted = SameGoods + 2; wanted >= leastLikeness; --wanted) {
        for (One &one : ones) {
            for (Other &other : others) {
                const double part = fitting(one.quantity, other.quantity);
                if (part == 0 || likeness(one, other) < wanted)
                    continue;
                one.quantity = cleaned(one.quantity - part);
                other.quantity = cleaned(other.quantity - part);
                onPart(one, other, part);
            }
        }
    }
}
