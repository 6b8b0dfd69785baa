#include "settlements/third_parties/PartyFigures.h"

#include "business/RecordTypes.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"
#include "platform/values/Value.h"

namespace {

constexpr int DaysOfGrace = 3;
constexpr int PerCentOnTime = 90;

struct CountedKind {
    int sales;
    int purchases;
    DocumentFigures PartyFigures::*figures;
};
constexpr CountedKind CountedKinds[] = {
    {DocType::SalesQuote, DocType::PurchaseQuote, &PartyFigures::quotes},
    {DocType::SalesInvoice, DocType::PurchaseInvoice, &PartyFigures::invoices},
    {DocType::SalesCreditNote, DocType::PurchaseCreditNote, &PartyFigures::creditNotes},
};

QString conditionOf(DueAge age)
{
    const auto monthsAgo = [](int months) { return SQLDateToStr(today().addMonths(-months)); };
    const auto before = [&](int months) { return "ehMontant>0 AND ehDate<" + monthsAgo(months); };
    switch (age) {
    case DueAge::NotYetDue: return "ehMontant>0 AND ehDate>=" + monthsAgo(0);
    case DueAge::LastMonth: return before(0) + " AND ehDate>=" + monthsAgo(1);
    case DueAge::MonthBefore: return before(1) + " AND ehDate>=" + monthsAgo(2);
    case DueAge::Older: return before(2);
    case DueAge::CreditNotes: return "ehMontant<0";
    case DueAge::Overdue: break;
    }
    return before(0);
}

void readDocuments(const TradeSide &side, const QString &code, PartyFigures &figures)
{
    enum { Kind, Count, Margin, Amount };
    const QString margin = side.isPurchases ? "0" : "AVG(veMargeHT)";
    const QString sql = side.sql("SELECT veType, COUNT(*), " + margin +
                                 ", AVG(veMontHT) FROM PceVenEnt WHERE veTiersID=? GROUP BY veType");
    for (const QVariantList &row : GetAppDatabase().rows(sql, {code})) {
        for (const CountedKind &kind : CountedKinds) {
            if (valueAs<int>(row[Kind]) == (side.isPurchases ? kind.purchases : kind.sales))
                figures.*kind.figures = {valueAs<int>(row[Count]), valueAs<Currency>(row[Margin]),
                                         valueAs<Currency>(row[Amount])};
        }
    }
}

/// Gives the number of past due dates, settled or not.
qint64 readDueDates(const TradeSide &side, const QString &code, PartyFigures &figures)
{
    QStringList columns;
    for (int age = 0; age < DueAgeCount; ++age)
        columns << SQLSum("CASE WHEN ehSoldee=" + SQLBoolToStr(false) + " AND " + conditionOf(DueAge(age)) +
                          " THEN ehSoldeDu ELSE 0 END");
    columns << "SUM(CASE WHEN " + conditionOf(DueAge::Overdue) + " THEN 1 ELSE 0 END)";

    const QVariantList row =
        GetAppDatabase().rows("SELECT " + columns.join(',') + side.dueDatesOf("?"), {code}).first();
    for (int age = 0; age < DueAgeCount; ++age)
        figures.openByAge[size_t(age)] = valueAs<Currency>(row[age]);
    return valueAs<qint64>(row.last());
}

qint64 countPaymentsOnTime(const TradeSide &side, const QString &code)
{
    return valueAs<qint64>(GetAppDatabase().value(
        "SELECT COUNT(*) FROM Reglement INNER JOIN EchReg ON egrgID=rgID INNER JOIN Echeance ON ehID=egehID"
        " WHERE rgType=? AND rgTiersID=? AND ehType=? AND ehSoldee<>? AND rgDate<=" +
            SQLAddDays("ehDate", SQLIntToStr(DaysOfGrace)) + " AND " + conditionOf(DueAge::Overdue),
        {side.paymentType, code, side.isPurchases, false}));
}

} // namespace

PartyFigures figuresOf(const TradeSide &side, const QString &code)
{
    PartyFigures figures;
    readDocuments(side, code, figures);
    const qint64 due = readDueDates(side, code, figures), onTime = countPaymentsOnTime(side, code);
    figures.goodPayer = due == 0 ? onTime == 0 : onTime * 100 >= due * PerCentOnTime;
    return figures;
}
