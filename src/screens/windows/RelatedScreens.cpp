#include "screens/windows/RelatedScreens.h"

#include "documents/statistics/Statistics.h"
#include "screens/windows/Navigator.h"

namespace {

template <class Interface>
Interface &as(TfrmNavigator &window)
{
    auto *screen = dynamic_cast<Interface *>(&window);
    CHECK_INVARIANT(screen);
    return *screen;
}

} // namespace

QString articleStatisticsCategory()
{
    return captionOf(StatCategory::Articles);
}

QString customerStatisticsCategory()
{
    return captionOf(StatCategory::Customers);
}

void showStatistics(ScreenWindow &caller, const StatisticsSubject &subject)
{
    const auto restrict = [&](TfrmNavigator &window) {
        auto &statistics = as<IStatisticsScreen>(window);
        statistics.SelectCategory(subject.category);
        // All four, since a window that is reused still holds the ranges of its last subject.
        statistics.SetCodeFrom(subject.code);
        statistics.SetCodeTo(subject.code);
        statistics.SetFamilyFrom(subject.family);
        statistics.SetFamilyTo(subject.family);
    };
    caller.openScreen(Screen::Statistics, {.prepare = restrict});
}

void showHistory(ScreenWindow &caller, int formId, const HistoryFilter &filter)
{
    const auto restrict = [&](TfrmNavigator &window) { as<IHistoryScreen>(window).setHistoryFilter(filter); };
    caller.openScreen(formId, {.prepare = restrict});
}

void showStockMoves(ScreenWindow &caller, const QString &articleCode)
{
    const auto restrict = [&](TfrmNavigator &window) {
        as<IStockMoveList>(window).SetArticleDu(articleCode);
        as<IStockMoveList>(window).SetArticleAu(articleCode);
        window.Refresh();
    };
    caller.openScreen(Screen::listOf(RecordType::StockMove), {.prepare = restrict});
}
