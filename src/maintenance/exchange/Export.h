#pragma once

// A table as a delimited text file, in UTF-8 with its mark, the same on every computer. Texts are quoted as
// spreadsheets do it; without quotes a line break becomes a blank. Numbers have no thousands separator but a
// decimal comma, and then quotes too, or a point where commas part the fields. Three decimals become four, so
// that nobody takes them for thousands. Dates are as in Spain. A column that the export doesn't offer, such
// as a password, is never read.

#include "maintenance/exchange/RowProgress.h"
#include "maintenance/exchange/SavedFormats.h"

/// The first rows of a table, with all columns that the export offers.
class ExportSample {
public:
    static constexpr int MostRows = 10;

    ExportSample() = default;
    /// An empty table gives one empty row.
    explicit ExportSample(TTableIO &table);

    bool isEmpty() const { return rows_.isEmpty(); }
    QList<QStringList> cells(const QStringList &fields) const;
    /// As the file would begin, without the record separators.
    QStringList lines(const ExportFormat &format) const;

private:
    QList<QStringList> texts(const ExportFormat &format) const;

    QList<TColumnIO> columns_;
    QList<QVariantList> rows_;
};

/// Writes the rows as they are at one moment, holding up nobody's save meanwhile. The file takes its name
/// only when it is complete: after Cancel, which gives false, or a failure, which throws, an older one is as
/// it was.
bool runExport(const ExportFormat &format, TTableIO &table, const RowProgress &progress = {});
