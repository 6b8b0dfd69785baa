#pragma once

// A grid's rows as a file, with its visible columns in the user's order and its preview field last. Rows are
// fetched and written as they come, with progress for a long list. A failure throws and a cancellation throws
// `EAbort`; neither leaves a file or harms one that was there.

#include <QString>

class DataGrid;

enum class ExportedRows { All, Selected };

struct TextExportFormat {
    QString separator = ";";
    /// Around each value; an end text within a value is doubled.
    QString beginText = "\"";
    QString endText = "\"";
};

/// Numbers and dates stay what they are.
void exportToXls(const DataGrid &grid, const QString &path, ExportedRows rows);
/// Both write the texts of the screen, in UTF-8.
void exportToHtml(const DataGrid &grid, const QString &path, ExportedRows rows);
void exportToText(const DataGrid &grid, const QString &path, ExportedRows rows,
                  const TextExportFormat &format);
/// For other programs: stored values, numbers with ".", ISO dates; a Null has no element.
void exportToXml(const DataGrid &grid, const QString &path, ExportedRows rows);
