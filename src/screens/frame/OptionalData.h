#pragma once

// The optional data that the product offers for a new company.

#include "platform/messages/Broadcast.h"

#include <QList>

class TAppDatabase;

/// Sent by a running `TDatabaseAdd` to the window that started it.
struct DatabaseAddProgress {
    static constexpr int Finished = -1;

    QString text;
    int row = Finished;
};

struct TDatabaseAdd {
    QString Caption;
    QString WorkingText;
    bool Selected = true;
    /// Writes into the new database, which is not yet the program's. False when it failed.
    std::function<bool(TAppDatabase &database, WindowId window, const QString &workingText)> Handler;
};

/// They run in this order.
struct TDatabaseAdds {
    QString Title;
    QList<TDatabaseAdd> Items;
};
