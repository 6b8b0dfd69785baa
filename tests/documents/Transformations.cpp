#include "tests/documents/Transformations.h"

#include <QRegularExpression>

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

void moveLine(TVyNodePce &line, TVyPceAchVte &to, LineMove way)
{
    TVyPce &from = *line.GetPce();
    from.Lines().ClearSelection();
    line.SetSelected(true);
    const bool drags = way == LineMove::Drag;
    const auto lines = way == LineMove::Cut ? from.CutSelection() : from.Lines().CopySelectionTo(drags);
    to.PasteLines(lines.get(), to.Lines().Item(0), drags ? PasteMode::Move : PasteMode::Copy);
    if (way == LineMove::CopyAndDelete)
        from.DeleteLine(&line);
}

QString failEachStatementOfCopy(const std::function<bool()> &operation, const QStringList &ignoredTables)
{
    static const QRegularExpression readAgain(R"(^SELECT (COALESCE\(veEditCntr|ehID,ehIDDoc|egID,egehID))");
    static const QRegularExpression writes(
        "^(INSERT INTO|DELETE FROM|UPDATE) (PceVenEnt|PceAchEnt|Reglement)");
    const auto watched = [&] {
        auto &onStatement = GetAppDatabase().GetConnection().onStatement;
        onStatement = [inner = onStatement, doomed = false](const QString &sql) mutable {
            if (doomed && sql.contains(writes))
                throw DatabaseError(DatabaseError::Other, "second failure forced by the test");
            const bool doomedBefore = std::exchange(doomed, doomed || sql.contains(readAgain));
            inner(sql);
            doomed = doomedBefore;
        };
        return operation();
    };
    return failEachStatement(GetAppDatabase(), watched, ignoredTables);
}
