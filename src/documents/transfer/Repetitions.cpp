#include "documents/transfer/Repetitions.h"

#include "business/company/ProductParameters.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/Purging.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"

namespace {

/// With No as the default. Where nobody can be asked, that is the answer.
bool agreesToRepeat(const QString &question)
{
    return !Uninterrupted::isActive() && confirm(question, Answer::No);
}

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
                     "veID IN (SELECT veIDNext FROM PceVenEnt WHERE veIDPrec=? AND veType=?) AND veType=?",
                     {order.key(), note, invoice}) +
           numbersOf(order, "veIDPrec=? AND veType=?", {order.key(), invoice});
}

QStringList returnsOf(const TVyPceAchVte &note)
{
    return numbersOf(
        note, "veIDPrec=? AND veType IN (?,?)",
        {note.key(), typeOfRole(note, DocRole::ReturnNote), typeOfRole(note, DocRole::CreditNote)});
}

// Goods of notes that other bills hold already

struct BilledLine : Goods {
    TVyNodePce *line;
};

/// What of `billed` the lines of a bill hold too is given to `onPart`, line by line.
void findAgain(const TVyPceAchVte &bill, QList<NoteGoods> billed,
               const std::function<void(TVyNodePce &, const NoteGoods &, double)> &onPart)
{
    QList<BilledLine> lines;
    for (TVyNodePce *line : bill.Lines().articleLines()) {
        lines << BilledLine{goodsOf(*line), line};
        lines.last().quantity = line->state().movedByNotes;
    }
    matchGoods(lines, billed, SameGoods, [&](const BilledLine &line, const NoteGoods &goods, double part) {
        onPart(*line.line, goods, part);
    });
}

/// Those of its notes that the invoice of an order hasn't, since it was made of the order.
QString otherPricesOfNotes(const TVyPceAchVte &invoice)
{
    QMap<QString, Currency> prices;
    findAgain(invoice, billedGoods(invoice.side(), "vfveID=?", {invoice.key()}),
              [&](const TVyNodePce &line, const NoteGoods &delivered, double) {
                  if (goodsOf(line).price != delivered.price)
                      prices[nameOf(delivered)] = delivered.price;
              });
    const QVariant carriage = StoredDocuments(invoice.side())
                                  .first("SUM(vePortHT)", "veIDNext=? AND veType=?",
                                         {invoice.key(), typeOfRole(invoice, DocRole::DeliveryNote)});
    if (const Currency more = valueAs<Currency>(carriage) - invoice.pe().PortHT.money(); more > 0)
        prices[tr("Frais de port")] = more;

    QStringList described;
    for (const auto &[name, price] : std::as_const(prices).asKeyValueRange())
        described << Format("%s: %n %s", name, price, GetAppParamsVy().GetCurrencySymbol());
    return described.join(", ");
}

void takeOut(TVyNodePce &line, double quantity)
{
    TVyPce &bill = *line.GetPce();
    const double left = cleaned(line.GetAsFloat(bill.pl().Qte) - quantity),
                 moved = cleaned(line.GetAsFloat(bill.pl().QteBL) - quantity);
    if (left == 0)
        return bill.DeleteLine(&line);
    line.SetValue(bill.pl().Qte, left);
    line.store(bill.pl().QteBL, moved);
}

// The question

/// Of the notes that were made into `invoice`.
QStringList returnsOfNotesOf(const TVyPceAchVte &invoice)
{
    return numbersOf(
        invoice, "veIDPrec IN (SELECT veID FROM PceVenEnt WHERE veIDNext=?) AND veType IN (?,?)",
        {invoice.key(), typeOfRole(invoice, DocRole::ReturnNote), typeOfRole(invoice, DocRole::CreditNote)});
}

/// The returns of goods of an order that no invoice has had.
QStringList returnsBeforeTheBill(const TVyPceAchVte &order)
{
    return numbersOf(
        order, "veType=? AND veID IN (SELECT veIDNext FROM PceVenEnt WHERE veIDPrec=? AND veType=?)",
        {typeOfRole(order, DocRole::ReturnNote), order.key(), typeOfRole(order, DocRole::DeliveryNote)});
}

/// Neither the note of which the goods came back, nor its order, has been billed.
bool wasNeverBilled(const TVyPceAchVte &returned)
{
    const TradeSide &side = returned.side();
    const int note = returned.pe().IDPrec.integer(NoDocument);
    // Of what was purged before companies had the table, only the note knows that it has been billed.
    return !unbilledGoods(side, "veID=? AND veIDNext<>?", {note, PurgedDocument}).isEmpty() &&
           billedGoods(side, "veID=?", {note}).isEmpty() &&
           numbersOf(returned,
                     "veID=(SELECT veIDPrec FROM PceVenEnt WHERE veID=?) AND veType=? AND veTrans=?",
                     {note, typeOfRole(returned, DocRole::Order), true})
               .isEmpty();
}

/// Empty when there is nothing to ask.
QString questionAbout(const TVyPceAchVte &source, const TransferRequest &request)
{
    using enum DocRole;
    const DocumentKind &from = source.kind(), &to = *findDocumentKind(request.targetType);
    const auto naming = [&](const QString &question, const QString &others) {
        return others.isEmpty() ? QString() : Format(question, source.pe().Numero.text(), others);
    };
    if (from.isOrder() && to.is(Invoice) && !request.options.testFlag(toOnlyRemaining)) {
        const QString billed =
            naming(tr("Des livraisons de la commande %s sont déjà facturées : %s. Voulez-vous les facturer "
                      "une seconde fois ?"),
                   invoicesOfDeliveries(source).join(", "));
        return !billed.isEmpty()
                   ? billed
                   : naming(tr("Des marchandises de la commande %s sont revenues sans avoir été facturées : "
                               "%s. Sa facture les contiendrait. Voulez-vous les facturer ?"),
                            returnsBeforeTheBill(source).join(", "));
    }
    if (const QStringList others =
            from.is(DeliveryNote, ReturnNote) && to.isReturn() ? returnsOf(source) : QStringList();
        !others.isEmpty())
        return naming(tr("Le bon %s a déjà un retour ou un avoir : %s. Voulez-vous en faire un autre ?"),
                      others.join(", "));
    if (to.is(CreditNote) &&
        (from.is(DeliveryNote) ? !source.pe().Trans.isOn() : from.is(ReturnNote) && wasNeverBilled(source)))
        return Format(tr("Les marchandises de la pièce %s n'ont jamais été facturées : un avoir rendrait un "
                         "argent que personne n'a payé. Pour qu'elles reviennent au stock, un bon de retour "
                         "suffit. Voulez-vous quand même un avoir ?"),
                      source.pe().Numero.text());
    if (from.is(DeliveryNote) && to.isReturn() && !source.pe().Trans.isOn())
        return Format(
            tr("Le bon %s n'est pas encore facturé, et ne pourra plus l'être une fois rendu. Si une "
               "partie reste, il suffit de corriger sa quantité dans le bon. Tout est-il rendu ?"),
            source.pe().Numero.text());
    if (from.is(Invoice) && to.is(CreditNote))
        return naming(tr("Une partie de la facture %s est déjà rendue ou créditée : %s. Voulez-vous la "
                         "créditer en entier ?"),
                      returnsOfNotesOf(source).join(", "));
    return {};
}

} // namespace

QList<NoteGoods> goodsOnOtherBills(const TVyPceAchVte &bill)
{
    QList<NoteGoods> found;
    if (!bill.BilledNotes.isEmpty())
        findAgain(bill, billedGoods(bill.side(), SQLKeyIn("veID", bill.BilledNotes)),
                  [&](TVyNodePce &, const NoteGoods &goods, double part) {
                      found << goods;
                      found.last().quantity = part;
                  });
    return found;
}

bool agreesToBillAgain(const QList<NoteGoods> &billed)
{
    QMap<QString, QList<NoteGoods>> byBill;
    for (const NoteGoods &goods : billed)
        byBill[goods.billNumber.isEmpty() ? purgedNumber() : goods.billNumber] << goods;
    QStringList described;
    for (const auto &[number, goods] : std::as_const(byBill).asKeyValueRange())
        described << Format(tr("%s, dans la facture %s"), describeGoods(sumOf(goods)), number);
    return agreesToRepeat(
        tr("D'autres factures contiennent déjà des marchandises de ces bons. Voulez-vous les "
           "facturer une seconde fois ? Sinon, seul le reste est facturé.") +
        "\n\n" + described.join('\n'));
}

bool leaveOutWhatIsBilled(TVyPceAchVte &bill, bool userKnows)
{
    const QList<NoteGoods> billed = goodsOnOtherBills(bill);
    if (billed.isEmpty())
        return true;
    findAgain(bill, billed, [](TVyNodePce &line, const NoteGoods &, double part) { takeOut(line, part); });
    // A paid deposit would be asked for again.
    if (!bill.Lines().articleLines().isEmpty() || bill.Acomptes().Count() > 0)
        return true;
    if (userKnows)
        GetAppDatabase().transaction([&] {
            for (const int note : std::as_const(bill.BilledNotes))
                closeNote(bill.side(), note, billed.first().bill);
        });
    return false;
}

void tellWhatOnlyNotesSay(const TVyPceAchVte &invoice)
{
    if (invoice.BilledNotes.isEmpty() || invoice.hasOption(ooSilent))
        return;
    QStringList notices;
    if (const GoodsByArticle missing = sumOf(unbilledGoods(invoice.side(), "veIDNext=?", {invoice.key()}));
        !missing.isEmpty())
        notices << Format(
            tr("Les bons de la commande ont aussi déplacé ces marchandises, que sa facture ne contient "
               "pas : %s. Pour les facturer, ajoutez-les à une facture."),
            describeGoods(missing));
    if (const QString prices = otherPricesOfNotes(invoice); !prices.isEmpty())
        notices << Format(
            tr("Les bons de la commande ont des prix ou des frais de port que sa facture n'a pas : %s. "
               "Corrigez-la s'ils sont justes."),
            prices);
    if (!notices.isEmpty())
        GetAppDatabase().GetConnection().afterCommit(
            [text = notices.join("\n\n")] { showInformation(text); });
}

bool acceptsRepetition(const TVyPceAchVte &source, const TransferRequest &request)
{
    const QString question = questionAbout(source, request);
    return question.isEmpty() || (!request.silent && agreesToRepeat(question));
}
