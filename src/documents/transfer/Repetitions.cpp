#include "documents/transfer/Repetitions.h"

#include "documents/base/Quantities.h"
#include "documents/trade/Purging.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TransferSteps.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

namespace {

QStringList numbersOf(const TVyPceAchVte &source, const QString &condition, const QVariantList &values)
{
    QStringList numbers;
    for (const QVariantList &row :
         StoredDocuments(source.side()).rows("veNumero", condition + " ORDER BY veID", values))
        numbers << valueAs<QString>(row.first());
    return numbers;
}

/// In place of the number of an invoice that has been purged.
QString purgedNumber()
{
    return tr("(épurée)");
}

/// Those of its notes, and those that were themselves a delivery.
QStringList invoicesOfDeliveries(const TVyPceAchVte &order)
{
    const int invoice = typeOfRole(order, DocRole::Invoice), note = typeOfRole(order, DocRole::DeliveryNote);
    const bool somePurged =
        !numbersOf(order, "veIDNext=? AND (veID=? OR veIDPrec=?)", {PurgedDocument, order.key(), order.key()})
             .isEmpty();
    return (somePurged ? QStringList(purgedNumber()) : QStringList()) +
           numbersOf(order,
                     "veID IN (SELECT veIDNext FROM " + order.TableName +
                         " WHERE veIDPrec=? AND veType=?) AND veType=?",
                     {order.key(), note, invoice}) +
           numbersOf(order, "veIDPrec=? AND veType=?", {order.key(), invoice});
}

QStringList returnsOf(const TVyPceAchVte &note)
{
    return numbersOf(
        note, "veIDPrec=? AND veType IN (?,?)",
        {note.key(), typeOfRole(note, DocRole::ReturnNote), typeOfRole(note, DocRole::CreditNote)});
}

/// Empty when there is nothing to ask.
QString questionAbout(const TVyPceAchVte &source, const TransferRequest &request)
{
    using enum DocRole;
    const DocumentKind &from = source.kind(), &to = *findDocumentKind(request.targetType);
    const auto naming = [&](const QString &question, const QString &others) {
        return others.isEmpty() ? QString() : Format(question, source.pe().Numero.text(), others);
    };
    if (from.isOrder() && to.is(Invoice) && !request.options.testFlag(toOnlyRemaining))
        return naming(
            tr("Des livraisons de la commande %s sont déjà facturées : %s. Voulez-vous les facturer "
               "une seconde fois ?"),
            invoicesOfDeliveries(source).join(", "));
    if (from.is(DeliveryNote) && to.is(Invoice))
        return naming(
            tr("Le bon %s est déjà compris dans la facture %s de sa commande. Voulez-vous le facturer "
               "une seconde fois ?"),
            invoiceHoldingNote(source.side(), source.key()));
    if (from.is(DeliveryNote, ReturnNote) && to.isReturn())
        return naming(tr("Le bon %s a déjà un retour ou un avoir : %s. Voulez-vous en faire un autre ?"),
                      returnsOf(source).join(", "));
    return {};
}

} // namespace

QString invoiceHoldingNote(const TradeSide &side, int note)
{
    const StoredDocuments documents(side);
    const QVariantList order =
        documents
            .rows("veID,veIDNext,veTrans",
                  "veID=(SELECT veIDPrec FROM " + side.documentTable + " WHERE veID=?) AND veType=?",
                  {note, findDocumentKind(familyOf(side), DocRole::Order)->type})
            .value(0);
    const int invoice = valueAs<int>(order.value(1), NoDocument);
    if (invoice == NoDocument)
        return {};
    // Its lines are gone, so it may have held any note of the order that it billed whole.
    if (invoice == PurgedDocument)
        return valueAs<bool>(order[2]) ? purgedNumber() : QString();

    // The rest of a closed order moves no stock either, when it is billed: only more than that was delivered.
    const auto unmoved = documents.quantities("vlQteBL", invoice),
               rest = documents.quantities("vlQteRest", valueAs<int>(order[0]));
    const bool holdsDelivered =
        std::ranges::any_of(documents.quantities("vlQte", note).keys(), [&](const QString &article) {
            return cleaned(unmoved.value(article) - rest.value(article)) > 0;
        });
    return holdsDelivered ? valueAs<QString>(documents.value("veNumero", invoice)) : QString();
}

bool acceptsRepetition(const TVyPceAchVte &source, const TransferRequest &request)
{
    const QString question = questionAbout(source, request);
    return question.isEmpty() || (!request.silent && agreesToRepeat(question));
}

bool agreesToRepeat(const QString &question)
{
    return !Uninterrupted::isActive() && confirm(question, Answer::No);
}
