#pragma once

#include "platform/messages/ErrorList.h"

#include <optional>

class TAppObjDB;

/// A column of another table that holds the key of a record, which therefore can't be deleted.
struct TCheckDelete {
    QString Column;
    QString Table;
    QString Message = {}; ///< empty: one that names the table
    TAppErrorKind Kind = ekError;
    QString ExtraColumn = {}; ///< with `ExtraValue`, an SQL literal: only such rows count
    QString ExtraValue = {};

    QString GetMessage() const;
    /// Throws when the query fails.
    bool IsReferenced(const QString &keyLiteral) const;
};

/// What keeps the records of a table object from being deleted. Its `DoDelete` asks `CanDelete` first.
class TCheckDeletes {
public:
    explicit TCheckDeletes(TAppObjDB &owner) : owner_(owner) {}

    /// Replaces a check of the same column.
    void AddCheck(const TCheckDelete &check);

    /// One query and at most one message for each table; a table with several checks ignores their extra
    /// conditions. A query that fails refuses. With `silent`, the messages go before those that the owner
    /// had; otherwise they are shown, and the user may overrule warnings.
    bool CanDelete(const QString &keyLiteral, bool silent) const;

    // The rest of the interface, which nothing in the program calls.

    const TCheckDelete *FindCheck(const QString &column) const;
    const QList<TCheckDelete> &checks() const { return checks_; }

private:
    TAppErrors objections(const QString &keyLiteral) const;

    TAppObjDB &owner_;
    QList<TCheckDelete> checks_;
};
