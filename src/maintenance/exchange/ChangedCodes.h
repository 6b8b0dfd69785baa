#pragma once

#include "maintenance/exchange/ImportFile.h"

/// Finds the codes of a file that a spreadsheet has taken for numbers: "12" was "00012", "2000" was "2E3".
/// They would add second records, or overwrite those of other codes.
class ChangedCodes {
public:
    /// The file has been mapped to the table.
    ChangedCodes(const ImportFile &file, TTableIO &table) : file_(file), table_(table) {}

    /// Tells the user what happened to a code of the file, and the way out. Empty when it can be trusted.
    QString objection(const QString &code);

private:
    const QMultiHash<QString, QString> &storedCodes();
    bool isRepeated(const QString &code);

    const ImportFile &file_;
    TTableIO &table_;
    std::optional<QMultiHash<QString, QString>> storedCodes_; ///< by what a spreadsheet makes of them
    std::optional<QSet<QString>> repeatedCodes_;
};
