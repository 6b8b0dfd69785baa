#pragma once

#include <QString>

#include <functional>

/// The values of the parameter `cpTypeNoCpteTiers`.
enum AccountMode { amFromCode = 0, amFromName = 1, amTyped = 2 };

/// How the company writes the accounts of one side's third parties.
struct AccountPlan {
    QString root;
    int length = 0;
    bool fillWithZeros = false;

    /// The root and the end of the code: 430 and 123 give 4300000123. With `keepSigns`, a code that has to be
    /// shortened for a filled account keeps what is neither letter nor digit.
    QString fromCode(const QString &code, bool keepSigns) const;
    /// The root and the beginning of the name.
    QString fromName(const QString &name) const;
    /// Of full length: the zeros follow the root, or else the account.
    QString filled(const QString &account) const;
};

enum class ChartAnswer { Inactive, Found, Missing };

/// Looks an account up in the chart of the accounting program. The accounting room sets it; while there is
/// none, the chart counts as inactive.
using ChartOfAccounts = std::function<ChartAnswer(const QString &account)>;
void setChartOfAccounts(ChartOfAccounts chart);
ChartAnswer findInChartOfAccounts(const QString &account);
