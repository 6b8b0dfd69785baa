#include "webshop/link/OrderCheck.h"

#include "platform/messages/Prompts.h"

TThreadRecupComm::TThreadRecupComm(std::unique_ptr<TAppObjSiteWeb> link)
    : Link(std::move(link)), connect_(Link->Connect), days_(Link->daysToFetch())
{
    // The link's own watch tells of its progress, which only the main thread may.
    connect_.watch.keepGoing = [this](qint64) { return !Link->Cancelled(); };
    Link->Fetcher->CheckOnly = true;
    proceed([this] {
        Link->announceHostRequest();
        talk([this] { Link->HostProperties.Execute(connect_); },
             [this] {
                 lock_.emplace(ExchangeLock::Download);
                 fetchNextDay();
             });
    });
}

TThreadRecupComm::~TThreadRecupComm()
{
    Link->SetCancel(true);
    if (worker_)
        worker_->wait();
}

void TThreadRecupComm::fetchNextDay()
{
    if (days_.isEmpty() || Link->Fetcher->NewOrdersFound)
        return;
    const QDate day = days_.takeFirst();
    Link->announceDay(day);
    talk([this, day] { Link->Fetcher->request(connect_, day); },
         [this] {
             Link->takeOrders();
             fetchNextDay();
         });
}

void TThreadRecupComm::talk(std::function<void()> request, std::function<void()> next)
{
    const auto resume = [this, next = std::move(next)] {
        std::exchange(worker_, nullptr)->wait();
        proceed([&] { failure_ ? std::rethrow_exception(failure_) : next(); });
    };
    worker_.reset(QThread::create([this, request = std::move(request), resume] {
        try {
            request();
        } catch (...) {
            failure_ = std::current_exception();
        }
        QMetaObject::invokeMethod(
            this, [this, resume] { whenFree(this, resume); }, Qt::QueuedConnection);
    }));
    worker_->start(QThread::LowPriority);
}

/// The check is over when `work` starts no further request.
void TThreadRecupComm::proceed(const std::function<void()> &work)
{
    Link->attempt(work);
    running_ = worker_ != nullptr;
    if (!running_)
        lock_.reset();
}
