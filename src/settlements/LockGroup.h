#pragma once

#include <QSet>
#include <QString>

/// Record locks on rows of one table with an integer key, given back together and at the latest at its end.
class LockGroup {
public:
    LockGroup(QString table, QString keyColumn);
    ~LockGroup() { release(); }
    Q_DISABLE_COPY_MOVE(LockGroup)

    /// Adds the rows that it doesn't hold yet. A refusal is shown, and what was held before stays.
    bool lock(const QList<int> &keys);
    bool holds(const QList<int> &keys) const;
    void release();

private:
    QString table_;
    QString keyColumn_;
    QSet<int> keys_;
    QStringList groups_;
};

/// "ehID IN (1,2,3)"; there must be a key.
QString SQLKeyIn(const QString &column, const QList<int> &keys);
