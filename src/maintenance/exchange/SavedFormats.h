#pragma once

// The choices of an import or an export, and the ini files in the format folder that keep them. Fields are
// named by their columns, never by their captions.

#include "business/exchange/TableDescriptors.h"

/// How a file to import is cut into values.
struct TextLayout {
    int firstLine = 1; ///< counts empty lines too
    bool dosText = false;
    bool fixed = false;
    QString separator = {}; ///< one character or none, like the quote
    QString quote = {};
    QList<int> markers = {}; ///< the last position of each fixed field but the last, ascending

    bool operator==(const TextLayout &) const = default;
    /// Whether the same columns come out of a line.
    bool cutsLike(const TextLayout &other) const;
};

struct ImportFormat {
    TextLayout layout;
    QMap<int, QString> fields; ///< by column of the file, from 0; the others are ignored
};

struct ExportFormat {
    QString fileName = {};
    QString separator = ";";
    QString quote = "\"";
    QString recordSeparator = "CR LF"; ///< one of `recordSeparators()`
    bool namesLine = false;
    QStringList fields = {};
};

QStringList recordSeparators();

/// "," and ";" stand for themselves, any other is "#" and its code.
QString EncodeSeparator(const QString &separator);
QString DecodeSeparator(const QString &stored);

/// The bare names of that table's formats. What can't be read is passed over.
QStringList listFormats(Exchange exchange, const TTableIO &table);
/// Gives a bare name the format folder, and ".ini" to one without extension. Throws for an empty one.
QString formatFileName(const QString &name);

/// What couldn't be used is left out of `format`.
template <class Format>
struct Loaded {
    Format format;
    bool allFields = true;
    bool allMarkers = true;
};

/// Both throw when the file is missing, or is no such format of that table.
Loaded<ImportFormat> loadImportFormat(const QString &name, TTableIO &table);
Loaded<ExportFormat> loadExportFormat(const QString &name, TTableIO &table);

/// Both replace a format without asking, but only by a complete one; they throw on failure.
void saveFormat(const QString &name, const TTableIO &table, const ImportFormat &format);
void saveFormat(const QString &name, const TTableIO &table, const ExportFormat &format);
