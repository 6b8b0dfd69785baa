#pragma once

#include "maintenance/exchange/DelimitedRow.h"

#include <QMap>

/// What the rows of a file tell about its separator and its quotes. Each has been taken apart at every
/// candidate, with the quote that is being tried.
class DelimiterVotes {
public:
    static inline const QString Candidates = ";\t,";

    void count(const DelimitedRow &row);

    /// Empty when the rows aren't delimited.
    QString separator() const;
    /// Whether values need these quotes and none breaks their rules.
    bool needQuotes() const
    {
        return isRegular_ && (quotesProtect_ || (quotedRows_ > 0 && 2 * quotedRows_ >= rows_));
    }
    int quotedValues() const { return quotedValues_; }
    bool hasLeadingApostrophes() const { return hasLeadingApostrophes_; }

private:
    struct Votes {
        int all = 0;
        QMap<int, int> rowsByClearOnes; ///< how many rows have that many
    };
    bool isUsual(int count) const { return count > 0 && count >= 0.8 * rows_; }

    QMap<QChar, Votes> votes_;
    int rows_ = 0, alignedRows_ = 0, quotedRows_ = 0, quotedValues_ = 0;
    bool isRegular_ = true, quotesProtect_ = false, hasLeadingApostrophes_ = false;
};
