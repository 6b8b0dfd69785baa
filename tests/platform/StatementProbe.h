#pragma once

#include "platform/database/Connection.h"

/// Watches the statements of a connection while it lives, and can make one of them fail.
///
///     for (int n = 1;; ++n) {
///         StatementProbe probe(connection);
///         probe.failAt(n);
///         const bool saved = invoice.Post();
///         if (!probe.hasFailed())
///             break;
///         …
///     }
class StatementProbe {
public:
    explicit StatementProbe(Connection &connection) : connection_(connection)
    {
        connection_.onStatement = [this](const QString &sql) { note(sql); };
    }
    ~StatementProbe() { connection_.onStatement = nullptr; }
    Q_DISABLE_COPY_MOVE(StatementProbe)

    /// The statements that were tried, without "BEGIN" and "COMMIT".
    const QStringList &statements() const { return statements_; }
    int count() const { return int(statements_.size()); }
    int countContaining(const QString &text) const
    {
        return int(statements_.filter(text, Qt::CaseInsensitive).size());
    }

    /// The n-th step from now on fails, counted from 1; the outermost "BEGIN" and "COMMIT" are steps too.
    void failAt(int n, DatabaseError::Kind kind = DatabaseError::Other) { failOn({}, n, kind); }

    /// The same among the steps that contain `text`, whatever its case.
    void failOn(const QString &text, int n = 1, DatabaseError::Kind kind = DatabaseError::Other)
    {
        text_ = text;
        stepsLeft_ = n;
        kind_ = kind;
        failed_ = false;
    }

    bool hasFailed() const { return failed_; }

private:
    void note(const QString &sql)
    {
        if (sql != u"BEGIN" && sql != u"COMMIT")
            statements_ << sql;
        if (stepsLeft_ > 0 && sql.contains(text_, Qt::CaseInsensitive) && --stepsLeft_ == 0) {
            failed_ = true;
            throw DatabaseError(kind_, "failure forced by the test");
        }
    }

    Connection &connection_;
    QStringList statements_;
    QString text_;
    int stepsLeft_ = 0;
    DatabaseError::Kind kind_ = DatabaseError::Other;
    bool failed_ = false;
};
