#pragma once

#include "accounting/conversion/Selection.h"
#include "accounting/entries/Entry.h"
#include "documents/DocumentKinds.h"

#include <optional>

struct TradeSide;

namespace accounting {

struct VatSlot {
    int code;
    double rate, surchargeRate;
    bool isDomestic; ///< its taxes aren't in the total
    Currency base, vat, vatLessDeposits, surcharge;
};

struct ArticleLine {
    QString article;
    int vatCode;
    Currency amount;
};

/// What is stored of one document, as far as its entry needs it.
struct DocumentFigures {
    int key;
    const DocumentKind *kind = nullptr;
    QString number;
    QDate date, deliveryDate;
    QString party, title, name;
    int correctiveKey;
    bool withSurcharge;
    double discountRate, earlyPaymentRate;
    int carriageCode;
    Currency gross, discount, earlyPayment, carriage, carriageVat, carriageSurcharge, net, withholding, total;
    Currency ownDeposits, earlierDeposits, netToPay;
    std::vector<VatSlot> vatSlots = {};

    std::vector<ArticleLine> lines = {};
    TCptaEcheances dueDates = {};
    std::vector<DocumentFigures> deposits = {};  ///< their headers
    std::vector<DocumentFigures> corrected = {}; ///< the header of the invoice that it corrects, if any
    const DocumentKind *namedKind = kind;        ///< the credit note of a correction is named after that
};

/// Reads the invoices, credit notes and deposits of one side, many with each statement. Nothing is computed,
/// locked or written, and no read stays open. All operations throw `DatabaseError`.
class DocumentReader {
public:
    explicit DocumentReader(const TradeSide &side) : side_(side) {}

    /// " FROM … WHERE …": the documents that the selection takes.
    QString from(const Selection &selection) const;
    /// Their keys, by date.
    QList<int> select(const Selection &selection) const;
    /// In the order of `keys`, without those that are gone. The header and lines of a credit kind come
    /// positive; due dates and deposits come as they are stored.
    std::vector<DocumentFigures> read(const QList<int> &keys);

private:
    using Headers = QHash<int, DocumentFigures>;
    /// From a document to those that name it in one column.
    using Links = QHash<int, QList<int>>;

    const DocumentKind &kindOf(DocRole role) const;
    Headers readHeaders(const QList<int> &keys) const;
    void readLines(Headers &documents, const QList<int> &keys) const;
    void readDueDates(Headers &documents, const QList<int> &keys) const;
    void readRelated(Headers &documents);
    Links readLinks(const QString &column, const QList<int> &types) const;
    QList<int> depositsOf(int key, const DocumentKind &kind);
    QList<int> invoiceCorrectedBy(const DocumentFigures &document);

    const TradeSide &side_;
    // No index serves these two, so each is read whole when it is first needed.
    std::optional<Links> deposits_, correctedInvoices_;
};

} // namespace accounting
