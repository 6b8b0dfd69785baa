#pragma once

#include "webshop/protocol/Requests.h"

#include <QDate>

struct OrderProgress {
    qint64 order = 0;
    qint64 orders = 0;
    qint64 line = 0; ///< of that order; 0 before its first one
    qint64 lines = 0;
};

/// One order of an answer, which it doesn't outlive. Values are read with `XmlElement::value`.
struct WebOrder {
    QString id;
    const XmlElement &values;
    const XmlElement *customer; ///< null when it names none
    const XmlElement &items;
    /// To be called for each line, of which there may be any number. It throws after a cancel.
    std::function<void(qint64 line)> atLine;
};

/// Fetches the shop's orders, a day at a time, and hands those that the company lacks to its subclass. A day
/// takes two calls, so that a worker thread can do the talking. Both throw on failure.
class TWebServerGetCommande {
public:
    virtual ~TWebServerGetCommande() = default;

    bool CheckOnly = false;     ///< nothing is created, and the first new order ends the day
    bool BringsDeleted = false; ///< also the orders that were deleted here
    bool NewOrdersFound = false;
    QStringList CreatedCustomers; ///< their codes
    QList<int> CreatedOrders;     ///< their keys
    /// The orders that the last import couldn't store: their numbers, and why. The next one tries them again;
    /// a check doesn't count them as new.
    QMap<QString, QString> Refusals;

    /// Asks and parses, on any thread.
    void request(const TWebConnect &connect, QDate day);
    /// Goes through that answer, on the main thread. A failing database ends it, and so does what `progress`
    /// throws; the orders before that stay. One that is refused holds up no other.
    void takeOrders(const std::function<void(const OrderProgress &)> &progress);

protected:
    /// Whether the company has it, or is to do without it.
    virtual bool OrderExists(const QString &id, const XmlElement &values) = 0;
    /// With its customer, all or nothing. It throws the reason for a refusal.
    virtual void CreateOrder(const WebOrder &order) = 0;

private:
    XmlElement answer_;
};

SiteClass<TWebServerGetCommande> &GetOrderFetcherClass();
template <class T>
void RegisterOrderFetcherClass()
{
    GetOrderFetcherClass() = [] { return std::make_unique<T>(); };
}

/// A reason may quote what the shop has sent, which may be endless.
constexpr int LongestReason = 1000;

/// Reads "2024-03-05T14:30:15"; now when it can't.
QDateTime ParseWebDateTime(const QString &text);
/// 0 for an empty text; throws for one that is no number.
double ParseDotFloat(const QString &text);
