// A month's turnover is the same wherever the program tells it, or differs by what the help says.

#include "accounting/Registration.h"
#include "accounting/conversion/DocumentEntries.h"
#include "documents/home/HomeFigures.h"
#include "documents/statistics/Statistics.h"
#include "platform/values/Format.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "tests/documents/RandomTrader.h"
#include "tests/printing/PrintShop.h"

using namespace accounting;

namespace {

constexpr TextId TurnoverByMonth{3072};
constexpr TextId MarginByMonth{3075};
constexpr TextId BestCustomers{3080};

struct Booked {
    Currency turnover; ///< credited to sales, less the discounts that have accounts of their own
    Currency deposits; ///< credited to the deposits received
};

/// By the first day of each month, from the entries of all sales documents.
QMap<QDate, Booked> bookedByMonth()
{
    TComptaInfo ledger({});
    TransferDocumentsToCpta(salesSide(), {}, ledger, {});
    if (!ledger.Errors.isEmpty())
        throw Error(ledger.Errors.text());
    QMap<QDate, Booked> months;
    for (const TEcritureCpta &entry : ledger.Entries()) {
        Booked &month = months[entry.date.addDays(1 - entry.date.day())];
        for (const TEcritureLigne &line : entry.lines) {
            if (line.account.startsWith('7') || line.account.startsWith("665"))
                month.turnover += line.credit() - line.debit();
            else if (line.account.startsWith("437"))
                month.deposits += line.credit() - line.debit();
        }
    }
    return months;
}

} // namespace

class TurnoverTest : public QObject {
    Q_OBJECT

private slots:
    void eachMonthIsTheSameEverywhere_data() { addStories(1); }
    void eachMonthIsTheSameEverywhere()
    {
        QFETCH(int, seed);
        random_trade::Trader trader(seed);
        for (int step = 0; step < 300; ++step)
            (trader.*nextOperation(trader).run)();
        scriptedPrompts().reset();
        PrintShop::registerScreens();
        registerAccounting();

        const QMap<QDate, Booked> books = bookedByMonth();
        QVERIFY(books.size() > 1);
        QVERIFY(seed != 1 ||
                std::ranges::any_of(books, [](const Booked &month) { return !month.deposits.isZero(); }));
        for (const auto &[month, booked] : books.asKeyValueRange()) {
            const QDate last = month.addMonths(1).addDays(-1);
            const auto ofStatistic = [&](TextId name) {
                Currency sum;
                for (const StatPoint &point :
                     std::ranges::find(statistics(), name, &TStatItem::Name)->run({.period = {month, last}}))
                    sum += point.value;
                return sum;
            };
            const QString label = MonthFigures{month, {}}.label();
            MonthOfSales onHomePage;
            for (const MonthOfSales &sales : salesByMonth(13)) {
                if (sales.label == label)
                    onHomePage = sales;
            }
            QCOMPARE(ofStatistic(TurnoverByMonth), booked.turnover);
            QCOMPARE(ofStatistic(BestCustomers), booked.turnover);
            QCOMPARE(onHomePage.turnover, booked.turnover);
            // A discount on the whole document is rounded once there, and here for each line.
            const Currency rounding = ofStatistic(MarginByMonth) - onHomePage.margin;
            QVERIFY2(std::abs(rounding.toDouble()) < 0.5, qPrintable(rounding.toString()));
            // The journal counts a deposit when it is billed, and takes it off the invoice that deducts it.
            VERIFY_HOLDS(
                PrintShop::printed(print_screens::SalesJournal, {{"DateDu", month}, {"DateAu", last}}),
                "Total " + formatNumber(booked.turnover + booked.deposits, "#,##0.00", spanishRegional()) +
                    ' ');
        }
    }
};

TARVOS_TEST(TurnoverTest)
#include "TurnoverTest.moc"
