// The demo's year of trade. Each event happens with the clock set to its own day.

#include "app/demo/Records.h"
#include "business/objects/ObjectRegistry.h"
#include "documents/kinds/OrderDeliveries.h"
#include "foundation/company/Database.h"
#include "platform/values/Clock.h"
#include "settlements/due_dates/DueDateRules.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/Remittance.h"

#include <QDir>

namespace {

struct Document {
    int type;
    int key;
};

const QHash<QString, int> Kinds = {{"quote", DocType::SalesQuote},
                                   {"order", DocType::SalesOrder},
                                   {"note", DocType::SalesDeliveryNote},
                                   {"invoice", DocType::SalesInvoice},
                                   {"credit note", DocType::SalesCreditNote},
                                   {"purchase order", DocType::PurchaseOrder},
                                   {"purchase note", DocType::PurchaseDeliveryNote},
                                   {"purchase invoice", DocType::PurchaseInvoice}};

QHash<QString, Document> namedDocuments;

Document named(const QString &name)
{
    require(namedDocuments.contains(name), "No document is called " + name);
    return namedDocuments.value(name);
}

void goBack(const QString &days)
{
    static const QDate dayOfBuild = today();
    setClock(wallTime(dayOfBuild.addDays(-days.toInt()), {10, 0}));
}

std::unique_ptr<TVyPceAchVte> createDocument(int type)
{
    return std::unique_ptr<TVyPceAchVte>(
        static_cast<TVyPceAchVte *>(FindObjDataClass(type)->create(nullptr).release()));
}

std::unique_ptr<TVyPceAchVte> load(Document stored)
{
    auto document = createDocument(stored.type);
    document->SetKeyValue(stored.key);
    require(document->Refresh(), "The document wasn't loaded");
    return document;
}

/// `lines` reads "3 NAIL, 1 SAW".
void addLines(TVyPce &document, const QString &lines)
{
    for (const QString &item : lines.split(", ")) {
        TVyNodePce &line = *document.appendLine();
        line.SetValue(document.pl().arID, item.section(' ', 1));
        line.SetValue(document.pl().Qte, item.section(' ', 0, 0).toDouble());
    }
}

void moveStock(int type, const QString &reason, const QString &lines)
{
    const auto object = FindObjDataClass(type)->create(nullptr);
    auto &document = static_cast<TVyPce &>(*object);
    require(document.Append(), "No stock document was started");
    document.field("seNotes").SetValue(reason);
    addLines(document, lines);
    post(document);
}

Document write(int type, const QString &party, const QString &lines)
{
    const auto document = createDocument(type);
    require(document->Append(), "No document was started");
    document->field(document->MapFieldEnt("veTiersID")).SetValue(party);
    addLines(*document, lines);
    post(*document);
    return {type, document->key()};
}

Document turn(Document source, int type)
{
    const QVariant key = TVyPceAchVte::Transfer(
        {.sourceKey = source.key, .sourceType = source.type, .targetType = type, .date = today()});
    require(valueAs<int>(key, -1) >= 0, "The document wasn't transformed");
    return {type, valueAs<int>(key)};
}

Document deliver(Document order, const QString &quantities)
{
    const auto loaded = load({DocType::SalesOrderDelivery, order.key});
    auto &delivery = static_cast<TVyPceAchVteCommLivr &>(*loaded);
    require(delivery.EnsureEditing(false), "The order can't be delivered");
    QStringList left = quantities.split(", ");
    for (TVyNodePce *line : delivery.Lines().lines()) {
        // An order that comes from a quote begins with a line that says so.
        if (!left.isEmpty() && !valueAs<QString>(line->GetValue(delivery.pl().arID)).isEmpty())
            line->SetQteALivrer(left.takeFirst().toDouble());
    }
    post(delivery);
    return {delivery.DeliveryType, delivery.createdDocument().value().key};
}

Document invoiceNotes(const QString &customer)
{
    const TListPces made =
        TVyPceAchVte::RegrouperBL({.invoiceDate = today(), .partyFrom = customer, .partyTo = customer});
    require(made.size() == 1, "The delivery notes didn't make one invoice");
    return {made.first().type, made.first().key};
}

/// Without an amount, all that is open.
void pay(Document invoice, std::optional<Currency> amount = {})
{
    const auto document = load(invoice);
    const bool isPurchase = !document->IsVente();
    const auto dueDates = GetAppDatabase().rows(
        "SELECT ehID, ehSoldeDu, ehTypePaie FROM Echeance WHERE ehIDDoc=? AND ehType=? ORDER BY ehDate",
        {invoice.key, isPurchase});
    require(!dueDates.isEmpty(), "There is nothing to pay");
    Currency open;
    for (const QVariantList &dueDate : dueDates)
        open += valueAs<Currency>(dueDate[1]);

    using Payment = std::unique_ptr<TReglement>;
    const Payment payment =
        isPurchase ? Payment(create<TVyReglementFournisseur>()) : create<TVyReglementClient>();
    require(payment->Append(), "No payment was started");
    payment->field("rgTiersID").SetValue(document->pe().TiersID.text());
    payment->field("rgTypeReg").SetValue(amount ? "VRT" : dueDates.first()[2]);
    payment->field("rgMontant").SetAsCurrency(amount.value_or(open));
    for (const QVariantList &dueDate : dueDates)
        require(payment->GetEcheancier().AutoAllocate(valueAs<int>(dueDate[0])), "A due date stayed open");
    post(*payment);
}

void remit(const QString &bank)
{
    QList<int> receipts;
    for (const QVariantList &row : GetAppDatabase().rows(
             "SELECT ehID FROM Echeance WHERE ehType=? AND ehTypePaie=? AND ehSoldeDu>0 AND ehDate<=?",
             {false, QString(Means::Receipt), now()}))
        receipts << valueAs<int>(row.first());
    // Receipts fall due at the end of a month, so it depends on the day of the build whether there are any.
    if (receipts.isEmpty())
        return;

    const auto remittance = create<TVyRemiseCSB19>();
    require(remittance->Append(), "No remittance was started");
    remittance->field("csbqID").SetValue(bank);
    remittance->Selection().addAll(receipts);
    post(*remittance);
    const QString file = QDir::home().filePath(QString("remittance%1.txt").arg(remittance->id()));
    require(TVyRemiseCSB19::Generate(remittance.get(), remittance->id(), true, file, today()),
            "The remittance wasn't written");
}

Document makeDocument(const QString &event, const QString &of, const QString &what)
{
    if (event == "delivery")
        return deliver(named(of), what);
    if (event == "grouped invoice")
        return invoiceNotes(of);
    require(Kinds.contains(event), "No event is called " + event);
    return what.isEmpty() ? turn(named(of), Kinds[event]) : write(Kinds[event], of, what);
}

} // namespace

void addToDiary(const Record &record)
{
    const QHash<QString, QString> cells(record.begin(), record.end());
    const QString event = cells["event"];
    goBack(cells["ago"]);
    if (event == "remittance")
        return remit(cells["of"]);
    if (event == "stock entry")
        return moveStock(DocType::StockEntry, cells["of"], cells["what"]);
    if (event == "stock exit")
        return moveStock(DocType::StockExit, cells["of"], cells["what"]);
    if (event == "payment")
        return pay(named(cells["of"]), valueAs<Currency>(cells["what"].toDouble()));

    const Document made = makeDocument(event, cells["of"], cells["what"]);
    if (cells.contains("name"))
        namedDocuments.insert(cells["name"], made);
    if (cells.contains("paid")) {
        goBack(cells["paid"]);
        pay(made);
    }
}
