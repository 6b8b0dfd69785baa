#include "tests/documents/TradeShop.h"

#include "business/company/DefaultRows.h"
#include "documents/trade/StoredDocuments.h"
#include "tests/documents/DocumentAudit.h"
#include "tests/support/Test.h"

namespace {

TradeShop::Document createDocument(int type)
{
    const DocumentKind *kind = findDocumentKind(type);
    auto object = TVyPceAchVte::classOfRole(kind->role, kind->family == DocFamily::Sales).create(nullptr);
    return TradeShop::Document(static_cast<TVyPceAchVte *>(object.release()));
}

QList<QVariantList> dueDateRows(Doc document)
{
    return GetAppDatabase().rows(
        "SELECT ehID,ehMontant,ehDate FROM Echeance WHERE ehIDDoc=? AND ehType=? ORDER BY ehDate,ehID",
        {document.key, document.side().isPurchases});
}

} // namespace

TradeShop::TradeShop()
{
    setParameter("tvTaux3", 21.0);
    setParameter("tvTauxRE3", 5.2);
    setParameter("tvTaux2", 10.0);
    addBooksCheck("documents", auditDocuments);
}

TradeShop::Document TradeShop::draft(int type, const QString &party, const Items &items,
                                     const FieldValues &header)
{
    Document document = createDocument(type);
    if (!document->Append())
        throw Error("No document was started: " + document->GetErrors().text());
    document->pe().TiersID.set(party);
    set(*document, header);
    for (const Item &item : items)
        addLine(*document, item);
    return document;
}

TradeShop::Document TradeShop::reopen(Doc stored)
{
    Document document = createDocument(stored.type);
    document->SetKeyValue(stored.key);
    if (!document->Refresh())
        throw Error(
            QString("Document %1 was not loaded: %2").arg(stored.key).arg(document->GetErrors().text()));
    return document;
}

TVyNodePce &TradeShop::addLine(TVyPce &document, const Item &item)
{
    document.Edit();
    const LineColumns &columns = document.pl();
    TVyNodePce &line = *document.appendLine();
    line.SetValue(columns.arID, item.article);
    line.SetValue(columns.Qte, item.quantity);
    if (item.price)
        line.SetValue(document.IsVente() ? columns.PV : columns.PA, *item.price);
    if (item.discount != 0)
        line.SetValue(columns.Remise, item.discount);
    if (item.vatCode)
        line.SetValue(columns.TVA, QString::number(*item.vatCode) + " -");
    return line;
}

void TradeShop::set(TVyPce &document, const FieldValues &header)
{
    for (const auto &[name, value] : header)
        document.field(name.startsWith("ve") ? document.MapFieldEnt(name) : name).SetValue(value);
}

Doc TradeShop::post(TVyPce &document)
{
    save(document);
    return {document.GetStoredType(), document.key()};
}

Doc TradeShop::enter(int type, const QString &party, const Items &items, const FieldValues &header)
{
    return post(*draft(type, party, items, header));
}

Doc TradeShop::deposit(const QString &customer, Currency withVat, int type)
{
    return enter(type, customer, {}, {{"vlAcTTC", toValue(withVat)}});
}

int TradeShop::pay(Doc document, Currency amount) const
{
    QList<int> reached;
    Currency left = amount;
    for (const int dueDate : dueDateKeysOf(document)) {
        if (const Currency open = openOf(dueDate); left > 0 && open > 0) {
            reached << dueDate;
            left -= open;
        }
    }
    const auto party = valueAs<QString>(StoredDocuments(document.side()).value("veTiersID", document.key));
    return payment(party, amount, reached, document.side());
}

QString TradeShop::terms(const QString &code, const QList<int> &days) const
{
    AddPaymentTerm(db(), {.id = code, .label = code, .means = "VRT", .days = days, .rule = "NET"});
    return code;
}

QString TradeShop::headerOf(Doc document, const QString &columns) const
{
    const QString sql = QString("SELECT %1 FROM PceVenEnt WHERE veID=%2").arg(columns).arg(document.key);
    return select(document.side().sql(sql));
}

QString TradeShop::linesOf(Doc document, const QString &columns) const
{
    const QString sql =
        QString("SELECT %1 FROM PceVenLig WHERE vlveID=%2 ORDER BY vlOrdre").arg(columns).arg(document.key);
    return select(document.side().sql(sql));
}

QString TradeShop::dueDatesOf(Doc document) const
{
    QStringList texts;
    for (const QVariantList &due : dueDateRows(document))
        texts << valueAs<Currency>(due[1]).toString() + " on " +
                     valueAs<QDate>(due[2]).toString("dd/MM/yyyy");
    return texts.join(", ");
}

QList<int> TradeShop::dueDateKeysOf(Doc document) const
{
    QList<int> keys;
    for (const QVariantList &due : dueDateRows(document))
        keys << valueAs<int>(due[0]);
    return keys;
}

bool wasShown(int textNumber)
{
    const QStringList pieces = LoadText(TextId(textNumber)).split(QRegularExpression("%[a-z]"));
    const QString longest = std::ranges::max(pieces, {}, &QString::size);
    CHECK_INVARIANT(!longest.isEmpty());
    return scriptedPrompts().takeShown().join('\n').contains(longest);
}
