#pragma once

#include "foundation/lists/FilterTemplate.h"

/// The conditions that one part of a list window keeps in the filter, beside those of its tab. They carry
/// that part's mark, and are the program's, so that no filter of the user's widens them.
class MarkedConditions {
public:
    MarkedConditions(TFilterTemplate &filter, QString mark) : filter_(filter), mark_(std::move(mark)) {}

    /// Whether there were any.
    bool clear();
    void add(const QString &column, TFilterOperator comparison, const QString &value);
    /// Both bounds are included; an empty one doesn't restrict.
    void addRange(const QString &column, const QString &from, const QString &to);
    void addRange(const QString &column, QDate from, QDate to);
    /// Without values it doesn't restrict.
    void addAnyOf(const QString &column, const QStringList &values);

private:
    TFilterTemplate &filter_;
    QString mark_;
};

/// A value as predicates take it, whatever the regional settings; empty for none.
QString filterText(const QVariant &value);
