#pragma once

#include <QStringList>
#include <QVariant>

/// The Booleans among some columns of a table of the open company. For Null a file stores 0 by itself; a
/// server would keep it, and "is false" would miss the row.
class BooleanColumns {
public:
    BooleanColumns(const QString &table, const QStringList &columns);

    /// `values` are those of the columns.
    void makeNullFalse(QVariantList &values) const;

private:
    QList<qsizetype> positions_;
};
