#pragma once

// The screens that others open on a record: statistics, history and stock moves. Each implements its
// interface beside its window base, so that callers need not know its class.

#include "documents/statistics/History.h"
#include "screens/windows/ScreenWindow.h"

namespace Screen {
inline constexpr int Statistics = 4;
inline constexpr int CustomerHistory = 35;
inline constexpr int SupplierHistory = 60;
} // namespace Screen

class IStatisticsScreen {
public:
    virtual void SelectCategory(const QString &caption) = 0;
    virtual void SetCodeFrom(const QString &code) = 0;
    virtual void SetCodeTo(const QString &code) = 0;
    virtual void SetFamilyFrom(const QString &family) = 0;
    virtual void SetFamilyTo(const QString &family) = 0;

protected:
    ~IStatisticsScreen() = default;
};

class IHistoryScreen {
public:
    /// Replaces all four restrictions and shows the result.
    virtual void setHistoryFilter(const HistoryFilter &filter) = 0;

protected:
    ~IHistoryScreen() = default;
};

/// The range applies from the next `Refresh`.
class IStockMoveList {
public:
    virtual void SetArticleDu(const QString &code) = 0;
    virtual void SetArticleAu(const QString &code) = 0;

protected:
    ~IStockMoveList() = default;
};

/// One record or one family of a category of statistics.
struct StatisticsSubject {
    QString category;
    QString code;
    QString family;
};

QString articleStatisticsCategory();
QString customerStatisticsCategory();

void showStatistics(ScreenWindow &caller, const StatisticsSubject &subject);
/// `formId` is `Screen::CustomerHistory` or `Screen::SupplierHistory`.
void showHistory(ScreenWindow &caller, int formId, const HistoryFilter &filter);
void showStockMoves(ScreenWindow &caller, const QString &articleCode);
