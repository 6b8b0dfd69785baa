#pragma once

// What an upload leaves in the web log.
//
// Before the records are read, their pending rows lose their date of change. Whoever saves a record gives it
// back, so afterwards the rows without a date are those whose change has really gone out. That needs no
// clock, but only one upload may run at a time. The rows of an upload that failed are pending as before.

#include "business/records/WebShopLog.h"
#include "webshop/Sites.h"

/// A record as it stands in the data file.
struct SentRecord {
    QString code;
    QString info; ///< what the shop needs in order to delete it
    bool deleted = false;
};
using SentRecords = QList<SentRecord>;

void claimPendingChanges(WebLogKind kind, int site);

/// Inside the caller's transaction; throws on failure. Each record gets one transferred row. What has changed
/// since the claim stays pending, and the deletion of what has gone meanwhile becomes so.
void markTransferred(WebLogKind kind, int site, const SentRecords &records, const QDateTime &sendTime,
                     const StepProgress &progress);
