#include "documents/statistics/Statistics.h"

#include "business/company/ProductParameters.h"
#include "business/company/QuoteStates.h"
#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"

namespace {

constexpr TextId DescriptionPattern{3071};
constexpr TextId ArticleWord{3114};
constexpr TextId ArticleWordLower{3118};

/// The records by which a category is restricted and ranked.
struct Subject {
    const char *code = nullptr;
    const char *name = nullptr;
    const char *familyJoin = nullptr;
    const char *family = nullptr;
};

struct CategoryFacts {
    TextId caption;
    TextId description;
    Subject subject = {};
};

const CategoryFacts &factsOf(StatCategory category)
{
    static const CategoryFacts facts[] = {
        {TextId{3041}, TextId{3067}, {"clID", "clNom", " LEFT JOIN FamCli ON fcID=clfcID", "fcID"}},
        {TextId{12296}, TextId{12295}, {"foID", "foNom", " LEFT JOIN FamFour ON ffID=foffID", "ffID"}},
        {TextId{3042}, TextId{3068}, {"arID", "arLib", " LEFT JOIN FamArt ON faID=arfaID", "faID"}},
        {TextId{3043}, TextId{3069}},
        {TextId{3044}, TextId{3070}},
    };
    return facts[int(category)];
}

QString tablesOf(const TStatItem &item, const StatRanges &ranges)
{
    const bool byFamily = item.UsesSelection() && !(ranges.familyFrom + ranges.familyTo).isEmpty();
    return item.rows.tables + QString(byFamily ? factsOf(item.Category).subject.familyJoin : "");
}

/// All but that of the period.
QStringList conditionsOf(const TStatItem &item, const StatRanges &ranges)
{
    QStringList conditions;
    if (!item.rows.types.isEmpty()) {
        QStringList types;
        for (const int type : item.rows.types)
            types << SQLIntToStr(type);
        conditions << item.rows.typeColumn + (" IN (" + types.join(',') + ')');
    }
    if (item.rows.condition)
        conditions << item.rows.condition();
    if (!item.UsesSelection())
        return conditions;

    const auto bound = [&](const char *column, const char *comparison, const QString &value) {
        if (!value.isEmpty())
            conditions << column + (comparison + SQLQuotedStr(value));
    };
    const Subject &subject = factsOf(item.Category).subject;
    bound(subject.code, ">=", ranges.codeFrom);
    bound(subject.code, "<=", ranges.codeTo);
    bound(subject.family, ">=", ranges.familyFrom);
    bound(subject.family, "<=", ranges.familyTo);
    return conditions;
}

QString aggregateOf(const TStatItem &item)
{
    return item.summed ? SQLSum(item.summed) : "COUNT(*)";
}

/// Each value of `column` with its aggregate.
QString groupedBy(const QString &column, const TStatItem &item, const StatCriteria &criteria, int top)
{
    const QStringList conditions = conditionsOf(item, criteria.ranges)
                                   << criteria.period.conditionOn(item.rows.dateColumn);
    return "SELECT " + SQLTop(top) + column + ", " + aggregateOf(item) + " AS VALEURS FROM " +
           tablesOf(item, criteria.ranges) + " WHERE " + conditions.join(" AND ") + " GROUP BY " + column;
}

QList<StatPoint> months(const TStatItem &item, const StatCriteria &criteria)
{
    QList<StatPoint> points;
    for (const MonthFigures &month : addUpByMonth({.tables = tablesOf(item, criteria.ranges),
                                     .dateColumn = item.rows.dateColumn,
                                     .period = criteria.period,
                                     .conditions = conditionsOf(item, criteria.ranges),
                                     .aggregates = {aggregateOf(item)},
                                     .firstMonths = item.UsesSelection() ? criteria.top : 0}))
        points << StatPoint{month.label(), month.values.first()};
    return points;
}

QList<StatPoint> ranks(const TStatItem &item, const StatCriteria &criteria)
{
    const QString name = factsOf(item.Category).subject.name;
    const QString sql =
        groupedBy(name, item, criteria, criteria.top) + " ORDER BY VALEURS DESC, " + SQLCollated(name);
    QList<StatPoint> points;
    for (Rows rows = GetAppDatabase().query(sql); rows.next();)
        points << StatPoint{rows.text(0), rows.money(1)};
    return points;
}

QList<StatPoint> perQuoteState(const TStatItem &item, const StatCriteria &criteria)
{
    QHash<qint64, Currency> values;
    for (Rows rows = GetAppDatabase().query(groupedBy("veEtat", item, criteria, 0)); rows.next();)
        values.insert(rows.integer(0), rows.money(1));
    if (values.isEmpty())
        return {};

    QList<StatPoint> points;
    for (const auto &[state, name] : quoteStates())
        points << StatPoint{name, values.value(state)};
    return points;
}

} // namespace

std::span<const TStatItem> statistics()
{
    using namespace DocType;
    using enum StatCategory;
    using enum TStatItem::Grouping;
    using enum TStatItem::Measure;
    using From = TStatItem::Rows;

    static const std::vector<TStatItem> items = [] {
        const QList<int> turnover = typesOf(DocFamily::Sales, &DocumentKind::isTurnover);
        const auto noProspects = [] { return QString("clType='C'"); };
        const auto headers = [](const QList<int> &types) {
            return From{"PceVenEnt", "veDate", "veType", types};
        };
        const From sales{"PceVenEnt INNER JOIN Client ON clID=veTiersID", "veDate", "veType", turnover,
                         noProspects};
        const From salesLines{"PceVenEnt INNER JOIN Client ON clID=veTiersID INNER JOIN PceVenLig ON "
                              "vlveID=veID AND vlType='A'",
                              "veDate", "veType", turnover, noProspects};
        const From articleLines{
            "PceVenEnt INNER JOIN PceVenLig ON vlveID=veID INNER JOIN Article ON arID=vlarID", "veDate",
            "veType", turnover};
        const From purchases{"PceAchEnt INNER JOIN Fournisseur ON foID=aeTiersID", "aeDate", "aeType",
                             typesOf(DocFamily::Purchases, &DocumentKind::isTurnover)};
        const From invoices = headers(typesOf(DocFamily::Sales, &DocumentKind::isInvoice));
        const From quotes = headers({SalesQuote});
        const From creditNotes = headers({SalesCreditNote});
        const From dueDates{.tables = "Echeance", .dateColumn = "ehDate", .condition = [] {
                                return "ehType=" + SQLBoolToStr(false);
                            }};
        const From payments{
            .tables = "Reglement", .dateColumn = "rgDate", .condition = [] { return QString("rgType='C'"); }};

        // clang-format off
        return std::vector<TStatItem>{
            //            name           description    series
            {Customers,   TextId{3072},  TextId{3073},  TextId{3074},  ByMonth,      Amount,   "veMontHTNet", sales},
            {Customers,   TextId{3075},  TextId{3076},  TextId{3077},  ByMonth,      Amount,   LineMargin,    salesLines},
            {Customers,   TextId{3080},  TextId{3079},  TextId{3078},  Ranking,      Amount,   "veMontHTNet", sales},
            {Customers,   TextId{3083},  TextId{3081},  TextId{3082},  Ranking,      Amount,   LineMargin,    salesLines},
            {Suppliers,   TextId{12289}, TextId{12290}, TextId{12291}, ByMonth,      Amount,   "aeMontHTNet", purchases},
            {Articles,    TextId{3086},  TextId{3085},  TextId{3084},  Ranking,      Amount,   "vlMontHTNet", articleLines},
            {Articles,    TextId{3089},  TextId{3087},  TextId{3088},  Ranking,      Amount,   LineMargin,    articleLines},
            {Articles,    TextId{3092},  TextId{3090},  TextId{3091},  Ranking,      Quantity, "vlQte",       articleLines},
            {Documents,   TextId{3101},  TextId{3099},  TextId{3100},  ByMonth,      Count,    nullptr,       invoices},
            {Documents,   TextId{3104},  TextId{3102},  TextId{3103},  ByMonth,      Count,    nullptr,       quotes},
            {Documents,   TextId{3107},  TextId{3105},  TextId{3106},  ByMonth,      Count,    nullptr,       creditNotes},
            {Documents,   TextId{3093},  TextId{3094},  TextId{3095},  ByQuoteState, Count,    nullptr,       quotes},
            {Documents,   TextId{3096},  TextId{3097},  TextId{3098},  ByQuoteState, Amount,   "veMontHT",    quotes},
            {Settlements, TextId{3108},  TextId{3109},  TextId{3110},  ByMonth,      Amount,   "ehMontant",   dueDates},
            {Settlements, TextId{3111},  TextId{3112},  TextId{3113},  ByMonth,      Amount,   "rgMontant",   payments},
        };
        // clang-format on
    }();
    return items;
}

QString captionOf(StatCategory category)
{
    return FormatText(factsOf(category).caption, LoadText(ArticleWord));
}

QString descriptionOf(StatCategory category)
{
    return FormatText(factsOf(category).description, LoadText(ArticleWordLower));
}

QString TStatItem::description() const
{
    return FormatText(DescriptionPattern, FormatText(Description, LoadText(ArticleWordLower)));
}

bool TStatItem::UsesSelection() const
{
    return factsOf(Category).subject.code != nullptr;
}

QString TStatItem::numberFormat() const
{
    const TAppParamsVy &parameters = GetAppParamsVy();
    const int decimals = measure == Amount     ? parameters.GetMoneyDecimals()
                         : measure == Quantity ? parameters.GetQuantityDecimals()
                                               : 0;
    return decimals > 0 ? "#,##0." + QString(decimals, '0') : "#,##0";
}

QList<StatPoint> TStatItem::run(const StatCriteria &criteria) const
{
    return (Aggregation == ByMonth   ? months
            : Aggregation == Ranking ? ranks
                                     : perQuoteState)(*this, criteria);
}
