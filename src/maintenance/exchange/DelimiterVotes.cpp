#include "maintenance/exchange/DelimiterVotes.h"

namespace {

/// Without those that a text or a number may hold too: what a blank follows, and a comma between digits.
int clearOnes(const DelimitedRow &row, QChar separator)
{
    int count = 0;
    for (qsizetype index = 0; index < row.separators.size(); ++index) {
        const QString &before = row.values[index], &after = row.values[index + 1];
        const bool amongDigits = separator == ',' && !before.isEmpty() && before.back().isDigit() &&
                                 !after.isEmpty() && after.front().isDigit();
        count += row.separators[index] == separator && !amongDigits && !after.startsWith(' ');
    }
    return count;
}

} // namespace

void DelimiterVotes::count(const DelimitedRow &row)
{
    const auto some = [&](auto isSo) { return std::ranges::any_of(row.values, isSo); };
    if (!some([](const QString &value) { return !value.isEmpty(); }))
        return;
    ++rows_;
    alignedRows_ += some([](const QString &value) { return value.contains(u"  "); });
    for (const QChar separator : Candidates) {
        Votes &votes = votes_[separator];
        votes.all += int(row.separators.count(separator));
        ++votes.rowsByClearOnes[clearOnes(row, separator)];
    }
    isRegular_ &= row.regular;
    quotedValues_ += row.quoted;
    quotedRows_ += row.quoted > 0;
    quotesProtect_ |=
        row.quoted > 0 && some([](const QString &value) {
            return value.contains('\n') || value.contains(';') || value.contains('\t') || value.contains(',');
        });
    hasLeadingApostrophes_ |= some([](const QString &value) { return value.startsWith('\''); });
}

QString DelimiterVotes::separator() const
{
    // Rows that agree on the number of their columns tell more than many separators in a few of them.
    QString clearest, mostFrequent;
    std::pair<int, int> best{0, 0};
    int most = 0;
    for (const QChar separator : Candidates) {
        const Votes votes = votes_.value(separator);
        int clear = 0;
        std::pair<int, int> agreement{0, 0};
        for (auto ones = votes.rowsByClearOnes.begin(); ones != votes.rowsByClearOnes.end(); ++ones) {
            clear += ones.key() * ones.value();
            if (ones.key() > 0)
                agreement = std::max(agreement, {ones.value(), ones.key()});
        }
        if (isUsual(clear) && agreement > best) {
            best = agreement;
            clearest = separator;
        }
        if (isUsual(votes.all) && votes.all > most) {
            most = votes.all;
            mostFrequent = separator;
        }
    }
    // Lines in which blanks align the columns have commas in their names and numbers.
    return !clearest.isEmpty() || 2 * alignedRows_ >= rows_ ? clearest : mostFrequent;
}
