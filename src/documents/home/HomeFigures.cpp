#include "documents/home/HomeFigures.h"

#include "business/RecordTypes.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"
#include "settlements/TradeSide.h"

#include <numeric>

namespace {

using namespace DocType;

QDate firstOfThisMonth()
{
    return today().addDays(1 - today().day());
}

QString isOfType(const TradeSide &side, const QList<int> &types)
{
    QStringList numbers;
    for (const int type : types)
        numbers << SQLIntToStr(type);
    return side.documentColumn("Type") + " IN (" + numbers.join(',') + ')';
}

} // namespace

YearFigures yearFiguresOf(const TradeSide &side)
{
    const DatePeriod year{firstOfThisMonth().addYears(-1)};
    const auto read = [&](const QString &aggregate, const QString &table, const QString &dateColumn,
                          const QString &condition) {
        return GetAppDatabase().value("SELECT " + aggregate + " FROM " + table + " WHERE " +
                                      year.conditionOn(dateColumn) + " AND " + condition);
    };
    const auto count = [&](const QList<int> &types, const QString &further = {}) {
        return valueAs<int>(read("COUNT(*)", side.documentTable, side.documentColumn("Date"),
                                 isOfType(side, types) + further));
    };
    const auto sum = [&](const char *column, const char *table, const char *date, const QString &condition) {
        return valueAs<Currency>(read(SQLSum(column), table, date, condition));
    };

    YearFigures figures;
    figures.since = year.first;
    if (side.isPurchases) {
        figures.quotes = count({PurchaseQuote});
        figures.invoices = count({PurchaseInvoice, PurchaseCorrective});
        figures.creditNotes = count({PurchaseCreditNote});
    } else {
        figures.quotes = count({SalesQuote});
        figures.pendingQuotes = count({SalesQuote}, " AND veEtat=" + SQLIntToStr(PendingQuote));
        figures.invoices = count({SalesInvoice, SalesCorrective});
        figures.creditNotes = count({SalesCreditNote});
    }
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
                                  isOfType(salesSide(), {SalesInvoice, SalesCreditNote, SalesCorrective}));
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
