#include "webshop/orders/OrderFetcher.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/database/DatabaseError.h"
#include "platform/values/Clock.h"

#include <QXmlStreamWriter>

#include <cmath>

namespace {

constexpr TextId OrderRefused{24902};
constexpr TextId NotANumber{24903};

QString midnightOf(QDate day)
{
    return day.toString(Qt::ISODate) + "T00:00:00";
}

/// Whether the next order would fare no better. A save hands such a failure on as a text only.
bool isOfDatabase(const Error &error)
{
    using enum DatabaseError::Kind;
    constexpr std::array failures{Other,   Busy,     InUse,           ReadOnly, DiskFull,  Missing, NotOurs,
                                  Damaged, LinkLost, TransactionLost, TimedOut, Cancelled, Closed};
    return std::ranges::any_of(failures, [&](DatabaseError::Kind kind) {
        return error.message().contains(DatabaseError(kind).message());
    });
}

} // namespace

void TWebServerGetCommande::request(const TWebConnect &connect, QDate day)
{
    answer_ = PostXmlRequest(connect, RequestCode::Orders, [day](QXmlStreamWriter &xml) {
        xml.writeEmptyElement("filter");
        xml.writeAttribute("datebegin", midnightOf(day));
        if (day != today())
            xml.writeAttribute("dateend", midnightOf(day.addDays(1)));
    });
    // This answer need not have a status.
    if (!answer_.all(u"error").empty())
        requireSuccess(connect, answer_);
}

void TWebServerGetCommande::takeOrders(const std::function<void(const OrderProgress &)> &progress)
{
    const XmlElement answer = std::exchange(answer_, {});
    const std::vector<const XmlElement *> orders = answer.all(u"order");
    NewOrdersFound = false;
    OrderProgress reached{.orders = qint64(orders.size())};
    for (const XmlElement *order : orders) {
        ++reached.order;
        progress(reached);
        const QString id = order->value(u"id").trimmed();
        const XmlElement *items = order->child(u"items");
        if (!items || OrderExists(id, *order) || (CheckOnly && Refusals.contains(id)))
            continue;
        NewOrdersFound = true;
        if (CheckOnly)
            return;
        try {
            CreateOrder({id, *order, order->child(u"customer"), *items, [&](qint64 line) {
                             progress({reached.order, reached.orders, line, qint64(items->children.size())});
                         }});
        } catch (const EAbort &) {
            throw;
        } catch (const Error &error) {
            const QString refusal = FormatText(OrderRefused, id.isEmpty() ? "?" : id, error.message());
            if (isOfDatabase(error))
                throw Error(refusal);
            Refusals.insert(id, refusal.left(LongestReason));
        }
    }
}

SiteClass<TWebServerGetCommande> &GetOrderFetcherClass()
{
    static SiteClass<TWebServerGetCommande> registered;
    return registered;
}

QDateTime ParseWebDateTime(const QString &text)
{
    const auto part = [&](qsizetype start, qsizetype length = 2) {
        bool isNumber = false;
        const int number = text.mid(start, length).toInt(&isNumber);
        return isNumber ? number : -1;
    };
    const QDate date(std::max(part(0, 4), 0), part(5), part(8));
    const QTime time(part(11), part(14), part(17));
    return date.isValid() && time.isValid() ? wallTime(date, time) : now();
}

double ParseDotFloat(const QString &text)
{
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    if (!(isNumber && std::isfinite(number)) && !text.trimmed().isEmpty())
        throw Error(FormatText(NotANumber, text));
    return number;
}
