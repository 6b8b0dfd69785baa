#pragma once

#include "platform/Error.h"

/// A failure of the database. Its kind says what happened whatever the engine, and its text says so to the
/// user. It holds neither the statement nor its values, which may be secret.
class DatabaseError : public Error {
public:
    enum Kind {
        Other,     ///< a faulty statement, or whatever has no kind of its own
        Duplicate, ///< a primary or unique key exists already
        Refused,   ///< a value doesn't fit its column: Null, too long, too large
        Busy,      ///< somebody else's save didn't end in time
        InUse,     ///< exclusive use was refused, or somebody else has it (SQL state "3045")
        ReadOnly,  ///< no right to write
        DiskFull,
        Missing, ///< the file doesn't exist or can't be opened
        NotOurs, ///< the file is no database of this program
        Damaged,
        LinkLost,        ///< the server or the shared folder went away (SQL state "08S01" or "3043")
        TransactionLost, ///< the engine ended the transaction; only a rollback helps
        TimedOut,
        Cancelled,
        Closed, ///< the connection isn't open
    };

    /// The text is the kind's own sentence, followed by `detail`: a file, a column, the words of the engine.
    explicit DatabaseError(Kind kind, const QString &detail = {}, int nativeNumber = -1,
                           const QString &sqlState = {});

    Kind kind() const { return kind_; }
    /// The engine's own number; -1 when it gave none.
    int nativeNumber() const { return nativeNumber_; }
    const QString &sqlState() const { return sqlState_; }

private:
    Kind kind_;
    int nativeNumber_;
    QString sqlState_;
};
