#pragma once

#include "platform/values/Clock.h"

#include <QString>

/// The numbers are stored in `wlType`.
enum WebLogKind { wlArticle = 1, wlCustomer = 2, wlRepresentative = 3, wlPicture = 4, wlDeletedOrder = 5 };

inline constexpr char WebLogUpdate[] = "UPDATE";
inline constexpr char WebLogDelete[] = "DELETE";

/// One change that the web shop has to hear of. For each record, kind and site the log holds at most two
/// rows: the pending change, and what was sent last.
///
/// The caller asks `TAppOptions::IsWebLogActive` first, and registers inside the transaction of its save.
/// Both operations are all or nothing; after a false, the database's `LastErrorText` tells why.
///
///     TWebLog{.LogType = wlArticle, .ID = code, .Action = WebLogUpdate, .InfoCompl = label}.Register()
struct TWebLog {
    int LogType = 0;
    QString ID = {};
    QString Action = {};
    QString InfoCompl = {}; ///< what the shop needs to know once the record has gone

    // Of `SetTransferred`
    QDateTime DateImage = {};
    int TailleImage = 0;
    QDateTime DateTSF = now();

    /// Makes this the pending change for every site that takes its kind. The deletion of a record that a site
    /// never got leaves nothing to send.
    bool Register() const;
    /// The pending row, if there is one, takes the place of the one sent before.
    bool SetTransferred(int site) const;
};

// The shop goes on offering an order that was deleted here. So the log keeps its number too, which counts
// only for the shop that the company had then: another one may give it to another order. All three throw.

/// To be called inside the transaction of the delete.
void rememberDeletedWebOrder(const QString &number, const QVariant &cameIn);
/// A shop that is emptied after its trial orders counts from 1 again: what was `placed` after the deleted one
/// came in is another order.
bool wasWebOrderDeleted(const QString &number, const QDateTime &placed);
/// Forgets what came in before that day.
void forgetDeletedWebOrders(QDate day);

// The rest of the interface, which nothing in the program calls.

/// Empty when nothing is pending. Throws when the log can't be read.
QString GetWebLogPendingAction(int kind, int site, const QString &id);
