#include "widgets/cells/ColumnWidths.h"

#include <numeric>

namespace {

bool isFree(const ShownColumn &column)
{
    return column.sizable && !column.userWidth;
}

/// Spreads `change` in proportion to the shares; what is taken away is never more than these add up to.
void spread(int change, QList<int> shares, QList<ShownColumn> &columns)
{
    int total = std::accumulate(shares.cbegin(), shares.cend(), 0);
    change = std::max(change, -total);
    for (int column = 0; column < columns.size() && total > 0; ++column) {
        const int part = int(qint64(change) * shares[column] / total);
        columns[column].width += part;
        change -= part;
        total -= shares[column];
    }
}

} // namespace

void fitColumns(QList<ShownColumn> &columns, int room, int readableText, int comfortableText)
{
    const auto sharesBy = [&](const auto &shareOf) {
        QList<int> shares;
        for (const ShownColumn &column : std::as_const(columns))
            shares << (isFree(column) ? shareOf(column) : 0);
        return shares;
    };
    const int spare = std::accumulate(columns.cbegin(), columns.cend(), room,
                                      [](int left, const ShownColumn &each) { return left - each.width; });
    if (spare >= 0) {
        const bool hasMain = std::ranges::any_of(std::as_const(columns), &ShownColumn::main);
        return spread(spare, sharesBy([&](const ShownColumn &column) {
                          return hasMain ? int(column.main) : column.width;
                      }),
                      columns);
    }

    const auto above = [&](int narrowest) {
        return sharesBy([narrowest](const ShownColumn &column) {
            return column.longText ? std::max(0, column.width - narrowest) : 0;
        });
    };
    const QList<int> toReadable = above(readableText);
    const bool fits = std::accumulate(toReadable.cbegin(), toReadable.cend(), 0) >= -spare;
    spread(spare, fits ? toReadable : above(comfortableText), columns);
}
