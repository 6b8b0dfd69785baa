#pragma once

#include "platform/database/Connection.h"

class ConnectionSettings;

/// What an engine gives `Rows`. The typed readers go through `value` unless the engine has a quicker way.
class Cursor {
public:
    virtual ~Cursor() = default;

    virtual bool next() = 0;
    virtual int columnCount() const = 0;
    virtual QString name(int column) const = 0;
    virtual ColumnType type(int column) const = 0;
    virtual QVariant value(int column) const = 0;

    virtual bool isNull(int column) const;
    virtual qint64 integer(int column) const;
    virtual QString text(int column) const;
    virtual QDateTime dateTime(int column) const;
};

/// What an engine gives `Connection`, which keeps the levels of a transaction and its registered actions
/// itself. A driver is open as long as it lives, and reports every failure as a `DatabaseError`.
class Driver {
public:
    virtual ~Driver() = default;

    virtual qint64 execute(const QString &sql, const QVariantList &values) = 0;
    virtual std::unique_ptr<Cursor> query(const QString &sql, const QVariantList &values) = 0;
    virtual std::unique_ptr<Cursor> snapshot(const QString &sql, const QVariantList &values) = 0;
    virtual Schema schema() = 0;

    /// Level 1 is the transaction, the deeper ones are savepoints.
    virtual void begin(int level) = 0;
    virtual void commit(int level) = 0;
    virtual void rollback(int level) = 0;
    /// Whether the transaction that was begun still exists for the engine.
    virtual bool transactionAlive() const = 0;

    virtual void setExclusive(bool) {}
    virtual bool isExclusive() const { return false; }
    virtual bool areOthersIn() const { return false; }
};

/// `limits` is read at every statement and must outlive the driver.
std::unique_ptr<Driver> openSqlite(const ConnectionSettings &settings, const Connection::Limits &limits);
std::unique_ptr<Driver> openOdbc(const ConnectionSettings &settings, const Connection::Limits &limits);

/// An int when it fits, else a qlonglong.
QVariant wholeNumber(qint64 number);
