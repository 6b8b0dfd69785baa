#include "documents/restocking/Restocking.h"

#include "documents/articles/Article.h"
#include "documents/kinds/Orders.h"
#include "documents/trade/DocumentSteps.h"
#include "foundation/company/Database.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId Computing{12339};
constexpr TextId NothingToOrder{12340};
constexpr TextId WithoutSupplier{12341};
constexpr TextId CreatingOrders{12342};
constexpr TextId OrdersCreated{12343};
constexpr TextId RestockingFailed{12344};
constexpr TextId OrderFailed{24304};

constexpr int NoPicture = -1;

QString counting(const QString &text, qsizetype position, qsizetype count)
{
    return QString("%1 %2/%3").arg(text).arg(position).arg(count);
}

/// False when it has gone.
bool load(TVyArticle &article, const QString &code)
{
    article.SetKeyValue(code);
    const bool loaded = article.Refresh();
    require(loaded || article.GetErrors().isEmpty(), article);
    return loaded;
}

/// `beforeLine` lets the caller show that the work goes on.
TListPce saveOrder(const QList<const TReapproListElement *> &elements, QDate date,
                   const std::function<void()> &beforeLine)
{
    const QString supplier = elements.first()->supplier, failure = FormatText(OrderFailed, supplier);
    const auto order = create<TVyPceAchComm>();
    order->setOption(ooSilent);
    order->setOption(ooAutoLookups, false);
    order->DocFlags.setFlag(dfBlankLines, false);
    order->SilentQuantityRule = true;
    require(order->Append(), *order, failure);
    order->pe().TiersID.set(supplier);
    require(sameText(order->pe().TiersID.text(), supplier), *order, failure);
    if (date.isValid())
        order->pe().Date.set(date);

    order->Prix().inOneCalculation([&] {
        for (const TReapproListElement *element : elements) {
            beforeLine();
            TVyNodePce &line = *order->appendLine();
            line.SetValue(order->pl().arID, element->article);
            line.SetValue(order->pl().Qte, TVyPceAchVteComm::roundedUp(element->quantity, line));
        }
    });
    require(order->Post(), *order, failure);
    return {order->key(), order->pe().Numero.text(), order->GetStoredType()};
}

} // namespace

bool TWrUpdaterReapproAuto::Run()
{
    orders_.clear();
    try {
        restock();
        return true;
    } catch (const Error &error) {
        replaceLine(Picture::ItemBad, LoadText(RestockingFailed));
        showError(error.message());
        return false;
    }
}

void TWrUpdaterReapproAuto::restock()
{
    addLine(Picture::ItemCur, LoadText(Computing));
    TReapproListElements elements = elementsToOrder(settings);
    if (!elements.isEmpty())
        chooseSuppliers(elements);
    const ElementsBySupplier groups = groupBySupplier(elements);
    if (groups.isEmpty())
        return replaceLine(Picture::MsgInformation, LoadText(NothingToOrder));

    addLine(Picture::ItemCur, LoadText(CreatingOrders));
    orders_ = createOrders(groups);
    replaceLine(Picture::ItemOk, LoadText(OrdersCreated));
    for (const TListPce &order : std::as_const(orders_))
        addLine(NoPicture, ' ' + order.number);
}

void TWrUpdaterReapproAuto::chooseSuppliers(TReapproListElements &elements) const
{
    const auto article = create<TVyArticle>();
    article->setOption(ooAutoLookups, false);
    QStringList withoutSupplier;
    const auto supplierOf = [&](const QString &code) {
        if (!load(*article, code))
            return QString();
        const TVyNodeFrn *tariff = article->GetSupplierRow(settings.supplier);
        // An article without tariffs may name its supplier all the same. An import may have left a code that
        // no supplier has, and one order that fails stops them all.
        const auto supplier = valueAs<QString>(
            GetAppDatabase().value("SELECT foID FROM Fournisseur WHERE foID=?",
                                   {tariff ? tariff->Supplier : article->field("arfoID").GetAsString()}));
        if (supplier.isEmpty())
            withoutSupplier << code + ": " + article->field("arLib").GetAsString();
        return supplier;
    };

    const QString computing = LoadText(Computing);
    QHash<QString, QString> chosen;
    qsizetype position = 0;
    for (TReapproListElement &element : elements) {
        replaceLine(Picture::ItemCur, counting(computing, ++position, elements.size()));
        if (!chosen.contains(element.article))
            chosen.insert(element.article, supplierOf(element.article));
        element.supplier = chosen[element.article];
    }
    replaceLine(Picture::ItemOk);

    if (withoutSupplier.isEmpty())
        return;
    addLine(Picture::MsgWarning, LoadText(WithoutSupplier));
    for (const QString &entry : std::as_const(withoutSupplier))
        addLine(NoPicture, "  " + entry);
    addLine(NoPicture, ".");
}

/// In the order in which the suppliers first appear.
TWrUpdaterReapproAuto::ElementsBySupplier
TWrUpdaterReapproAuto::groupBySupplier(const TReapproListElements &elements)
{
    ElementsBySupplier groups;
    QHash<QString, qsizetype> places;
    for (const TReapproListElement &element : elements) {
        const QString supplier = element.supplier.toUpper();
        if (supplier.isEmpty())
            continue;
        if (!places.contains(supplier)) {
            places[supplier] = groups.size();
            groups.emplaceBack();
        }
        groups[places[supplier]] << &element;
    }
    return groups;
}

TListPces TWrUpdaterReapproAuto::createOrders(const ElementsBySupplier &groups) const
{
    TListPces orders;
    GetAppDatabase().transaction([&] {
        for (const auto &group : groups) {
            const QString text = counting(LoadText(CreatingOrders), orders.size() + 1, groups.size());
            orders << saveOrder(group, settings.orderDate, [&] { replaceLine(Picture::ItemCur, text); });
        }
    });
    return orders;
}

void TWrUpdaterReapproAuto::addLine(int picture, const QString &text) const
{
    if (OnProgress)
        OnProgress({picture, text});
}

void TWrUpdaterReapproAuto::replaceLine(int picture, const QString &text) const
{
    if (OnProgress)
        OnProgress({picture, text, true});
}
