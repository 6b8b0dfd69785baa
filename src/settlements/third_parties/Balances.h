#pragma once

// The stored balance of a third party is its opening balance, plus the due dates of its documents, less its
// payments, less what was left open on the due dates that were written off.
//
// A save moves the balance by what it changes, since adding up a long history takes time. Each operation here
// is one statement, so it loses nobody else's change; a failure throws `DatabaseError`.

#include "platform/values/Currency.h"
#include "settlements/TradeSide.h"

class TAppDatabase;

/// Hears how a long task gets on.
class TaskProgress {
public:
    virtual ~TaskProgress() = default;

    virtual void showStatus(const QString &text) = 0;
    /// 0 of 0 marks the end, and a position of -1 a failure.
    virtual void showPosition(int position, int count) = 0;
};

/// Recomputes and stores the balance of one third party or, given an empty code, of all of that side.
/// `progress` may be null.
void recalcBalance(TAppDatabase &database, const TradeSide &side, const QString &code,
                   TaskProgress *progress = nullptr);

/// Adds `amount` to the stored balance.
void moveBalance(TAppDatabase &database, const TradeSide &side, const QString &code, Currency amount);
/// 0 for an unknown code.
Currency storedBalance(TAppDatabase &database, const TradeSide &side, const QString &code);

// The rest of the interface, which nothing in the program calls.

/// `recalcBalance` of one side.
void RecalcCustomerBalance(TAppDatabase &database, TaskProgress *progress, const QString &code);
void RecalcSupplierBalance(TAppDatabase &database, TaskProgress *progress, const QString &code);
