#pragma once

#include "webshop/link/ShopLink.h"

#include <QThread>

/// One look at whether the shop has new orders, while the user goes on working. It changes nothing.
///
/// Each request is made and parsed on a thread of lower priority. Between two of them the main thread, when
/// it is free, takes the lock and looks the orders up. Its end cancels a request that is under way, and
/// returns within moments whatever the server does.
class TThreadRecupComm : public QObject {
public:
    /// Begins at once, for the period of `link`.
    explicit TThreadRecupComm(std::unique_ptr<TAppObjSiteWeb> link);
    ~TThreadRecupComm() override;

    bool Running() const { return running_; }
    /// Once it is over, this or the link's `LastError` tells how it went.
    bool NewOrders() const { return Link->LastError.isEmpty() && Link->Fetcher->NewOrdersFound; }

    const std::unique_ptr<TAppObjSiteWeb> Link;

private:
    /// Runs `request` on the worker, and then `next` here unless it has failed.
    void talk(std::function<void()> request, std::function<void()> next);
    void proceed(const std::function<void()> &work);
    void fetchNextDay();

    TWebConnect connect_;
    QList<QDate> days_;
    std::optional<ExchangeLock> lock_;
    std::unique_ptr<QThread> worker_;
    std::exception_ptr failure_; ///< the worker's, until it has ended
    bool running_ = true;
};
