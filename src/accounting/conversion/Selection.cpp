#include "accounting/conversion/Selection.h"

#include "foundation/tools/SqlText.h"

namespace accounting {

QString Selection::periodCondition(const QString &dateColumn) const
{
    QString condition;
    if (from.isValid())
        condition += " AND " + dateColumn + ">=" + SQLDateToStr(from);
    if (to.isValid())
        condition += " AND " + dateColumn + '<' + SQLDateToStr(to.addDays(1));
    return condition;
}

} // namespace accounting
