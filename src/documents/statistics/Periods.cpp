#include "documents/statistics/Periods.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Format.h"

QString DatePeriod::conditionOn(const QString &dateColumn) const
{
    QStringList bounds;
    if (first.isValid())
        bounds << dateColumn + ">=" + SQLDateToStr(first);
    if (last.isValid())
        bounds << dateColumn + "<=" + SQLDateToStr(last);
    return bounds.isEmpty() ? dateColumn + " IS NOT NULL" : bounds.join(" AND ");
}

QString MonthFigures::label() const
{
    return formatDate(month, "mmm yyyy");
}

QList<MonthFigures> addUpByMonth(const MonthlyQuery &query)
{
    const QString month = SQLYear(query.dateColumn) + ", " + SQLMonth(query.dateColumn);
    const QStringList conditions = QStringList(query.period.conditionOn(query.dateColumn)) + query.conditions;
    const QString sql = "SELECT " + SQLTop(query.firstMonths) + month + ", " + query.aggregates.join(", ") +
                        " FROM " + query.tables + " WHERE (" + conditions.join(") AND (") + ") GROUP BY " +
                        month + " ORDER BY " + month;

    QList<MonthFigures> months;
    for (Rows rows = GetAppDatabase().query(sql); rows.next();) {
        MonthFigures figures{QDate(int(rows.integer(0)), int(rows.integer(1)), 1), {}};
        for (int column = 2; column < rows.columnCount(); ++column)
            figures.values << rows.money(column);
        months << figures;
    }
    return months;
}
