#pragma once

#include "maintenance/exchange/ImportFile.h"
#include "maintenance/exchange/RowProgress.h"

struct ImportResult {
    enum Outcome { Complete, Cancelled, Failed } outcome = Complete;
    int rowsKept = 0;
    TAppErrors reasons; ///< of a failure
    QString refusedRow; ///< in words for the user, when the failure was that of one row
    TAppErrors notes;   ///< what was dropped or replaced, each with its line
};

/// Writes the rows of a file through the table's business object, and stops at the first that fails. One that
/// fills more columns than have a heading is only noted.
///
/// Rows are committed in blocks of at most a hundred, with a pause now and then for other users' saves. A row
/// is there whole or not at all. A refused row keeps those before it; Cancel or a failed commit loses the
/// running block. It neither throws nor shows anything.
ImportResult runImport(ImportFile &file, const ImportFormat &format, TTableIO &table,
                       const RowProgress &progress = {});

/// Tells the user how it ended and how many rows stayed.
void showImportResult(const ImportResult &result);
