#pragma once

#include <QMap>
#include <QString>

#include <chrono>
#include <memory>

class TThreadRecupComm;

/// Checks the open company's web shop for new orders as often as its parameters say, one check at a time, and
/// offers to import them. The first check comes one period after this object was made, but within the hour: a
/// program that is closed every evening would never get to a daily one.
///
/// A check starts from the last day that an import has fetched, and before the first import from the day on
/// which the company began to look for orders. Nothing else moves that day, and it stays while an order can't
/// be stored: each import tries that one again, but it alone is no reason to ask a second time.
class WebOrderPolling {
public:
    using Tick = std::chrono::steady_clock::time_point;

    WebOrderPolling();
    ~WebOrderPolling();

    /// To be called every second while a company is open and the user may be asked. It starts a check that is
    /// due, or tells how the last one ended; neither while the parameters are being edited.
    void tick(Tick moment = std::chrono::steady_clock::now());
    /// Drops the present check without a word.
    void cancel();
    bool isChecking() const;

private:
    void StartWebOrderFetch();
    void WebOrderFetchEnded();

    Tick LastFetchTick = std::chrono::steady_clock::now();
    bool hasChecked_ = false;
    bool knowsFirstDay_ = false;      ///< of the open company
    QMap<QString, QString> refusals_; ///< of its last import
    std::shared_ptr<TThreadRecupComm> FetchWorker;
};
