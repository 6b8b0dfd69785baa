#pragma once

#include <QList>
#include <QString>

struct ConcealedColumn {
    QString table;
    QString column;
};

/// For a statement from outside that must not get at some columns. While this lives, a read of the file
/// engine sees them as Null, also through aliases, expressions, conditions and "*"; such a read is prepared
/// for itself and never kept. What an engine can't conceal is refused beforehand, by the two `refuse…`.
///
/// Main thread only. Without columns it does nothing.
class ConcealedColumns {
public:
    explicit ConcealedColumns(QList<ConcealedColumn> columns);
    ~ConcealedColumns();
    Q_DISABLE_COPY_MOVE(ConcealedColumns)

    /// Null while none with columns lives.
    static const ConcealedColumns *current();
    bool conceals(const QString &table, const QString &column) const;

private:
    const QList<ConcealedColumn> columns_;
    const ConcealedColumns *const outer_;
};

/// For a file. Throws for a NATURAL or USING join, whose columns SQLite compares without asking.
void refuseImplicitJoins(const QString &sql);
/// For a server, which conceals nothing. Throws when the statement names one of the columns, or takes "*"
/// from its table.
void refuseNamedColumns(const QString &sql, const QList<ConcealedColumn> &columns);
