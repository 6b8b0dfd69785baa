#include "documents/home/HomeFigures.h"

#include "business/company/QuoteStates.h"
#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"
#include "settlements/TradeSide.h"

#include <numeric>

namespace {

QDate firstOfThisMonth()
{
    return today().addDays(1 - today().day());
}

QString isOfKind(const TradeSide &side, KindTest kinds)
{
    return "veType IN (" + typeList(side.family, kinds) + ')';
}

} // namespace

YearFigures yearFiguresOf(const TradeSide &side)
{
    const DatePeriod year{firstOfThisMonth().addYears(-1)};
    const auto read = [&](const QString &aggregate, const QString &table, const QString &dateColumn,
                          const QString &condition) {
        return GetAppDatabase().value(side.sql("SELECT " + aggregate + " FROM " + table + " WHERE " +
                                               year.conditionOn(dateColumn) + " AND " + condition));
    };
    const auto count = [&](KindTest kinds, const QString &further = {}) {
        return valueAs<int>(read("COUNT(*)", "PceVenEnt", "veDate", isOfKind(side, kinds) + further));
    };
    const auto sum = [&](const char *column, const char *table, const char *date, const QString &condition) {
        return valueAs<Currency>(read(SQLSum(column), table, date, condition));
    };

    YearFigures figures;
    figures.since = year.first;
    figures.quotes = count(&DocumentKind::isQuote);
    if (!side.isPurchases)
        figures.pendingQuotes = count(&DocumentKind::isQuote, " AND veEtat=" + SQLIntToStr(PendingQuote));
    figures.invoices = count(&DocumentKind::isInvoice);
    figures.creditNotes = count(&DocumentKind::isCreditNote);
    const QString ofSide = (side.isPurchases ? "ehType<>" : "ehType=") + SQLBoolToStr(false);
    figures.due = sum("ehMontant", "Echeance", "ehDate", ofSide);
    figures.paid = sum("rgMontant", "Reglement", "rgDate", "rgType=" + SQLQuotedStr(side.paymentType));
    figures.unpaid = sum("ehSoldeDu", "Echeance", "ehDate", ofSide + " AND ehSoldee=" + SQLBoolToStr(false));
    return figures;
}

QList<MonthOfSales> salesByMonth(int months)
{
    // First day by day, as the index runs, so that only the days have to be sorted into months.
    const DatePeriod period{firstOfThisMonth().addMonths(1 - months)};
    const QString days = QString("(SELECT veDate, %1 AS amount, %2 AS margin FROM PceVenEnt WHERE %3 AND %4"
                                 " GROUP BY veType, veDate) AS Days")
                             .arg(SQLSum("veMontHTNet"), SQLSum("veMargeHT"), period.conditionOn("veDate"),
                                  isOfKind(salesSide(), &DocumentKind::isTurnover));
    const MonthlyQuery query{
        .tables = days, .dateColumn = "veDate", .aggregates = {SQLSum("amount"), SQLSum("margin")}};
    QList<MonthOfSales> sales;
    for (const MonthFigures &month : addUpByMonth(query))
        sales << MonthOfSales{month.label(), month.values[0], month.values[1]};
    return sales;
}

QList<double> linearTrend(const QList<double> &values)
{
    const qsizetype count = values.size();
    if (count < 2)
        return {};
    const auto fromMiddle = [count](qsizetype index) { return double(index) - double(count - 1) / 2; };
    const double mean = std::accumulate(values.begin(), values.end(), 0.0) / double(count);
    double covariance = 0;
    double variance = 0;
    for (qsizetype i = 0; i < count; ++i) {
        covariance += fromMiddle(i) * (values[i] - mean);
        variance += fromMiddle(i) * fromMiddle(i);
    }
    QList<double> trend;
    for (qsizetype i = 0; i < count; ++i)
        trend << mean + covariance / variance * fromMiddle(i);
    return trend;
}
