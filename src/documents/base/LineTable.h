#pragma once

#include "documents/base/RowWriter.h"

class TreeColumn;
class TVyNodePce;
class TVyPce;

/// The value with the opposite sign.
QVariant turned(const QVariant &number);

/// Carries the lines of one document to and from their table: the values that each line keeps, and every cell
/// whose column the table has. It computes nothing, but turns the signs of a credit kind both ways.
/// Statements that fail throw.
class LineTable {
public:
    /// The document's columns are complete.
    explicit LineTable(TVyPce &document);

    QString keyColumn() const;
    QString linkColumn() const;

    /// Adds a line for each row of the result.
    void load(const QString &sql, const QVariantList &values);
    /// Writes the deletions and the new and changed lines, all of which have their ids. False when a row has
    /// gone.
    bool save();

private:
    struct Property;
    struct Cell {
        const TreeColumn *column;
        bool turned;
    };

    static const QList<Property> &properties();
    QStringList findStoredColumns();
    bool isTurned(const TreeColumn &column) const;
    QVariantList valuesOf(const TVyNodePce &line) const;

    TVyPce &document_;
    QList<const Property *> properties_;
    QList<Cell> cells_;
    RowWriter writer_;
};
