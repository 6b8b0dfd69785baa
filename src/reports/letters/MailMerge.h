#pragma once

#include "reports/letters/LetterFile.h"
#include "reports/letters/MergeError.h"

/// Merges records into the user's letter. The result is one editable document, a .docx from a .docx and an
/// .odt from any other, in which each record's letter begins a page.
///
/// The letter is only read, and nothing that it names is run or fetched. A merge that fails (`Error`) or is
/// cancelled (`EAbort`) leaves no file and can be run again. Opening the result is left to the caller.
class TMailMerge {
public:
    std::function<void(const QString &status)> OnStatusChange;
    MergeProgress OnProgress;
    LetterConverter Converter;

    /// Forgets columns, records, letter and result.
    void Clear();

    /// The names of the merge fields, with ";" between them. Setting adds to those that there are.
    QString Columns() const { return columns_.join(';'); }
    void SetColumns(const QString &names);

    /// Adds a blank record, which `SetValue` fills. The case of a column's name doesn't matter.
    void AppendRecord();
    void SetValue(const QString &column, const QString &value);

    /// The absolute path of an existing letter.
    void SetDocumentFile(const QString &fileName);

    /// Writes the result into `folder`, under a name that is free there.
    void Execute(const QString &folder);
    /// Empty unless the last `Execute` succeeded.
    const QString &ResultFile() const { return resultFile_; }

    // The rest of the interface, which nothing in the program calls.

    const QString &Status() const { return status_; }

private:
    void setStatus(const QString &status);

    QStringList columns_;
    MergeRecords records_;
    QString documentFile_;
    QString resultFile_;
    QString status_ = "Idle";
};
