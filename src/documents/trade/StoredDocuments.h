#pragma once

#include "platform/values/Value.h"
#include "settlements/TradeSide.h"

#include <QHash>

/// The header table of one family, for the few questions and marks that concern another document than the one
/// at hand, and for which loading that document with its lines would be a waste.
///
/// Columns and conditions are written for sales, as `onSide` takes them. All operations throw
/// `DatabaseError`.
class StoredDocuments {
public:
    using Changes = QList<std::pair<QString, QVariant>>;

    explicit StoredDocuments(DocFamily family) : family_(family) {}
    explicit StoredDocuments(const TradeSide &side) : family_(side.family) {}

    /// `rows("veID, veNumero", "veIDPrec=? ORDER BY veID", {key})`
    QList<QVariantList> rows(const QString &columns, const QString &condition,
                             const QVariantList &values) const;
    /// Of the first row; Null when there is none.
    QVariant first(const QString &column, const QString &condition, const QVariantList &values) const;
    /// Empty when there is no such document.
    QVariantList row(const QString &columns, int key) const;
    QVariant value(const QString &column, int key) const { return row(column, key).value(0, nullValue()); }

    /// Of the article lines with their headers: `lineRows("vlarID,SUM(vlQte)", "veID=? GROUP BY vlarID",
    /// {key})`
    QList<QVariantList> lineRows(const QString &columns, const QString &condition,
                                 const QVariantList &values) const;
    /// "Factura n.º FA00000012"; empty when there is no such document.
    QString description(int key) const;

    /// Writes these columns and nothing else, as a save of the present user: an object that shows the
    /// document reloads it before its next edit. False when there is no such document, or when it doesn't
    /// meet `condition`.
    bool mark(int key, const Changes &changes, const QString &condition = {},
              const QVariantList &values = {}) const;

private:
    const DocFamily family_;
};
