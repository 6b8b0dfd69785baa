#include "accounting/conversion/DocumentReader.h"

#include "documents/arithmetic/VatRecap.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"

#include <QRegularExpression>

namespace accounting {

namespace {

constexpr int NoDocument = -1;

/// Reads the columns of a row from left to right.
class Columns {
public:
    explicit Columns(const Rows &row) : row_(row) {}

    int integer() { return int(row_.integer(next_++)); }
    /// -1 for Null.
    int link() { return row_.isNull(next_) ? (++next_, -1) : integer(); }
    bool boolean() { return row_.boolean(next_++); }
    double real() { return row_.real(next_++); }
    Currency money() { return row_.money(next_++); }
    QString text() { return row_.text(next_++); }
    QDate date() { return row_.dateTime(next_++).date(); }
    void skip(int count) { next_ += count; }

private:
    const Rows &row_;
    int next_ = 0;
};

/// In the order of `DocumentFigures`, and of `VatSlot`.
QString headerColumns(const TradeSide &side)
{
    QString columns =
        "veID,veType,veNumero,veDate,veDateLivr,veTiersID,veCivilite,veNom,veIDFactRect,veTiersRE,"
        "veRemise,veDPP,vePortTvID,veMontHT,veRemiseHT,veDPPHT,vePortHT,vePortTVA,vePortRE,"
        "veMontHTNet,veIRPFMt,veMontTTC,veAcompte,veAcomptePr,veNetPayer";
    for (int slot = 0; slot < ::TRecapTVA::Slots; ++slot)
        columns +=
            QString(",vetvID%1,veTxTva%1,veTxRE%1,veTvaDom%1,veMontHT%1,veMontTVA%1,veMontTVASd%1,veMontRE%1")
                .arg(slot);
    static const QRegularExpression salesOnly(R"(ve(TiersRE|PortRE|TxRE\d|MontRE\d|MontTVASd\d))");
    return side.isPurchases ? columns.replace(salesOnly, "0") : columns;
}

DocumentFigures headerOf(const Rows &row)
{
    constexpr int FiguresOfSlot = 7;
    Columns next(row);
    // clang-format off
    DocumentFigures header{
        next.integer(), findDocumentKind(next.integer()), next.text(), next.date(), next.date(),
        next.text(), next.text(), next.text(), next.link(), next.boolean(),
        next.real(), next.real(), next.link(), next.money(), next.money(), next.money(), next.money(),
        next.money(), next.money(), next.money(), next.money(), next.money(), next.money(), next.money(),
        next.money()};
    // clang-format on
    for (int slot = 0; slot < ::TRecapTVA::Slots; ++slot) {
        if (const int code = next.link(); code == NoVatCode)
            next.skip(FiguresOfSlot);
        else
            header.vatSlots.push_back({code, next.real(), next.real(), next.boolean(), next.money(),
                                       next.money(), next.money(), next.money()});
    }
    return header;
}

void turnSigns(DocumentFigures &d)
{
    for (Currency *amount : {&d.gross, &d.discount, &d.earlyPayment, &d.carriage, &d.carriageVat,
                             &d.carriageSurcharge, &d.net, &d.withholding, &d.total, &d.netToPay})
        *amount = -*amount;
    for (VatSlot &slot : d.vatSlots) {
        for (Currency *amount : {&slot.base, &slot.vat, &slot.vatLessDeposits, &slot.surcharge})
            *amount = -*amount;
    }
    for (ArticleLine &line : d.lines)
        line.amount = -line.amount;
}

} // namespace

const DocumentKind &DocumentReader::kindOf(DocRole role) const
{
    return *findDocumentKind(side_.family, role);
}

QString DocumentReader::from(const Selection &selection) const
{
    QList<int> types;
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.family == side_.family && kind.isOwed() && IsTypeEnabled(kind.type))
            types << kind.type;
    }
    return side_.sql(" FROM PceVenEnt WHERE " + SQLKeyIn("veType", types) +
                     (selection.alsoTransferred ? "" : " AND veTransCpta=" + SQLBoolToStr(false)) +
                     selection.periodCondition("veDate"));
}

QList<int> DocumentReader::select(const Selection &selection) const
{
    const QString sql = "SELECT veID" + from(selection) + " ORDER BY veDate,veID";
    QList<int> keys;
    for (Rows row = GetAppDatabase().query(side_.sql(sql)); row.next();)
        keys << int(row.integer(0));
    return keys;
}

std::vector<DocumentFigures> DocumentReader::read(const QList<int> &keys)
{
    Headers found = readHeaders(keys);
    if (found.isEmpty())
        return {};
    readLines(found, found.keys());
    readDueDates(found, found.keys());
    readRelated(found);

    std::vector<DocumentFigures> documents;
    documents.reserve(size_t(found.size()));
    for (const int key : keys) {
        const auto document = found.find(key);
        if (document == found.end())
            continue;
        if (document->kind->flags.testFlag(kfCredit))
            turnSigns(*document);
        documents.push_back(std::move(*document));
    }
    return documents;
}

DocumentReader::Headers DocumentReader::readHeaders(const QList<int> &keys) const
{
    Headers headers;
    if (keys.isEmpty())
        return headers;
    headers.reserve(keys.size());
    const QString sql = "SELECT " + headerColumns(side_) + " FROM PceVenEnt WHERE " + SQLKeyIn("veID", keys);
    for (Rows row = GetAppDatabase().query(side_.sql(sql)); row.next();) {
        if (DocumentFigures header = headerOf(row); header.kind)
            headers.emplace(int(header.key), std::move(header));
    }
    return headers;
}

void DocumentReader::readLines(Headers &documents, const QList<int> &keys) const
{
    const QString sql = "SELECT vlveID,vlarID,vltvID,vlMontHT FROM PceVenLig WHERE " +
                        SQLKeyIn("vlveID", keys) + " AND vlType='A' ORDER BY vlveID,vlOrdre";
    for (Rows row = GetAppDatabase().query(side_.sql(sql)); row.next();)
        documents[int(row.integer(0))].lines.push_back({row.text(1), int(row.integer(2)), row.money(3)});
}

void DocumentReader::readDueDates(Headers &documents, const QList<int> &keys) const
{
    const QString sql = "SELECT ehIDDoc,ehDate,ehMontant,ehTypePaie FROM Echeance WHERE " +
                        SQLKeyIn("ehIDDoc", keys) + " AND ehType=? ORDER BY ehIDDoc,ehDate,ehID";
    for (Rows row = GetAppDatabase().query(sql, {side_.isPurchases}); row.next();)
        documents[int(row.integer(0))].dueDates
            << TCptaEcheance{row.dateTime(1).date(), row.money(2), row.text(3)};
}

void DocumentReader::readRelated(Headers &documents)
{
    const auto correctiveOf = [](const DocumentFigures &document) {
        return document.kind->is(DocRole::CreditNote) ? document.correctiveKey : NoDocument;
    };
    const DocumentKind &invoiceKind = kindOf(DocRole::Invoice);
    QList<int> keys;
    for (const DocumentFigures &document : std::as_const(documents)) {
        keys << depositsOf(document.key, *document.kind) << correctiveOf(document);
        for (const int invoice : invoiceCorrectedBy(document))
            keys << invoice << depositsOf(invoice, invoiceKind);
    }
    keys.removeAll(NoDocument);

    const Headers related = readHeaders(keys);
    const auto headersOf = [&](const QList<int> &wanted) {
        std::vector<DocumentFigures> headers;
        for (const int key : wanted) {
            if (const auto header = related.constFind(key); header != related.cend())
                headers.push_back(*header);
        }
        return headers;
    };
    for (DocumentFigures &document : documents) {
        document.deposits = headersOf(depositsOf(document.key, *document.kind));
        document.corrected = headersOf(invoiceCorrectedBy(document));
        for (DocumentFigures &invoice : document.corrected)
            invoice.deposits = headersOf(depositsOf(invoice.key, invoiceKind));
        if (const auto corrective = related.constFind(correctiveOf(document)); corrective != related.cend())
            document.namedKind = corrective->kind;
    }
}

/// In the order in which a document lists its deposits.
DocumentReader::Links DocumentReader::readLinks(const QString &column, const QList<int> &types) const
{
    const QString sql = "SELECT %1,veID FROM PceVenEnt WHERE %2 AND %1>=0 ORDER BY veNumero DESC";
    Links links;
    for (Rows row = GetAppDatabase().query(side_.sql(sql.arg(column, SQLKeyIn("veType", types))));
         row.next();)
        links[int(row.integer(0))] << int(row.integer(1));
    return links;
}

QList<int> DocumentReader::depositsOf(int key, const DocumentKind &kind)
{
    if (!kind.flags.testFlag(kfTakesDeposits))
        return {};
    if (!deposits_)
        deposits_ = readLinks(kind.depositLink, typesOf(kind.family, &DocumentKind::isDeposit));
    return deposits_->value(key);
}

QList<int> DocumentReader::invoiceCorrectedBy(const DocumentFigures &document)
{
    if (!document.kind->is(DocRole::Corrective))
        return {};
    if (!correctedInvoices_)
        correctedInvoices_ = readLinks("veIDFactRect", {kindOf(DocRole::Invoice).type});
    return correctedInvoices_->value(document.key).mid(0, 1);
}

} // namespace accounting
