#include "settlements/third_parties/AccountPlan.h"

#include "foundation/tools/TextTools.h"

namespace {

ChartOfAccounts &chartOfAccounts()
{
    static ChartOfAccounts chart;
    return chart;
}

/// What `rest` leaves free behind the root.
QString zerosBefore(const QString &rest, const AccountPlan &plan)
{
    return QString(std::max<qsizetype>(plan.length - plan.root.size() - rest.size(), 0), '0');
}

} // namespace

QString AccountPlan::fromCode(const QString &code, bool keepSigns) const
{
    const qsizetype excess = std::max<qsizetype>(root.size() + code.size() - length, 0);
    if (!fillWithZeros)
        return (root + ToPlainAlphaNum(code).mid(excess)).left(length);
    if (excess == 0)
        return root + zerosBefore(code, *this) + ToPlainAlphaNum(code);
    return (root + (keepSigns ? code.mid(excess) : ToPlainAlphaNum(code.mid(excess)))).left(length);
}

QString AccountPlan::fromName(const QString &name) const
{
    return (root + (fillWithZeros ? zerosBefore(name, *this) : QString()) + ToPlainAlphaNum(name))
        .left(length);
}

QString AccountPlan::filled(const QString &account) const
{
    if (!account.startsWith(root))
        return PadRight(account, length, '0');
    const QString rest = account.mid(root.size());
    return (root + zerosBefore(rest, *this) + rest).left(length);
}

void setChartOfAccounts(ChartOfAccounts chart)
{
    chartOfAccounts() = std::move(chart);
}

ChartAnswer findInChartOfAccounts(const QString &account)
{
    return chartOfAccounts() ? chartOfAccounts()(account) : ChartAnswer::Inactive;
}
