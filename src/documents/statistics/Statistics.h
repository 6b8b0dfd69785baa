#pragma once

// The statistics that the program offers, and their figures. The database does all the adding up.

#include "documents/statistics/Periods.h"
#include "foundation/installation/NumberedTexts.h"

#include <span>

/// What a sales line earns, in SQL. Its stored margin is that of one piece, rounded, and times the quantity
/// would be off by euros.
inline constexpr char LineMargin[] = "vlMontHTNet - COALESCE(vlPR, 0) * vlQte";

/// In the order in which they are offered.
enum class StatCategory { Customers, Suppliers, Articles, Documents, Settlements };

QString captionOf(StatCategory category);
QString descriptionOf(StatCategory category);

/// The ranges of codes and families of customers, suppliers or articles. An empty end is open.
struct StatRanges {
    QString codeFrom = {};
    QString codeTo = {};
    QString familyFrom = {};
    QString familyTo = {};
};

struct StatCriteria {
    DatePeriod period = {};
    int top = 0; ///< so many ranks or months; 0 for all
    StatRanges ranges = {};
};

struct StatPoint {
    QString label;
    Currency value;
};

/// One statistic.
struct TStatItem {
    enum Grouping {
        ByMonth,
        Ranking,      ///< by the name of the customer or the label of the article, the largest first
        ByQuoteState, ///< a pie of all states
    };
    enum Measure { Amount, Quantity, Count };
    struct Rows {
        const char *tables;
        const char *dateColumn;
        const char *typeColumn = nullptr;
        QList<int> types = {};
        QString (*condition)() = nullptr; ///< a function, since its SQL depends on the open database
    };

    StatCategory Category;
    TextId Name;
    TextId Description;
    TextId SeriesTitle;
    Grouping Aggregation;
    Measure measure;
    const char *summed; ///< an expression; null for a count
    Rows rows;

    QString name() const { return LoadText(Name); }
    QString description() const;
    bool isPie() const { return Aggregation == ByQuoteState; }
    /// Whether it heeds the ranges and the limit of the criteria.
    bool UsesSelection() const;
    /// Of its values, for `formatNumber`.
    QString numberFormat() const;

    /// Reads the open company, and throws when that fails. Empty when no row meets the criteria.
    QList<StatPoint> run(const StatCriteria &criteria) const;
};

/// Category by category.
std::span<const TStatItem> statistics();
