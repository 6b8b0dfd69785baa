#include "tests/documents/Transformations.h"

Doc turn(Doc source, int targetType, TransferRequest request)
{
    request.sourceKey = source.key;
    request.sourceType = source.type;
    request.targetType = targetType;
    return {targetType, valueAs<int>(TVyPceAchVte::Transfer(request), -1)};
}

std::unique_ptr<TVyPceAchVteCommLivr> startDelivery(Doc order, const QList<double> &quantities)
{
    const int type = order.side().isPurchases ? DocType::PurchaseOrderDelivery : DocType::SalesOrderDelivery;
    std::unique_ptr<TVyPceAchVteCommLivr> delivery(
        static_cast<TVyPceAchVteCommLivr *>(TradeShop::reopen({type, order.key}).release()));
    CHECK_INVARIANT(delivery->EnsureEditing(false));
    for (int index = 0; index < quantities.size(); ++index)
        delivery->Lines().Item(index)->SetQteALivrer(quantities[index]);
    return delivery;
}

Doc deliverPart(Doc order, const QList<double> &quantities, std::optional<int> type)
{
    const auto delivery = startDelivery(order, quantities);
    delivery->DeliveryType = type.value_or(delivery->DeliveryType);
    return {delivery->DeliveryType, delivery->Post() ? delivery->createdDocument()->key : -1};
}
