#pragma once

#include "maintenance/exchange/SavedFormats.h"
#include "maintenance/exchange/TextFile.h"

/// A file to import, cut by a layout. Samples and the run both read through it, so they agree on every value.
/// It is read a block at a time and never copied. What is no text, or has lines or columns beyond all reason,
/// throws in words for the user.
class ImportFile {
public:
    /// Until `cut`, it gives whole lines from the first.
    explicit ImportFile(const QString &fileName);

    /// What the beginning of the file suggests.
    const TextLayout &guessedLayout() const { return guessed_; }
    /// The same with the separator and the quote that the lines from `firstLine` on suggest.
    TextLayout guessDelimiters(int firstLine);
    bool hasLine(int number);

    /// The first line to import that isn't empty gives the number of delimited columns.
    void cut(const TextLayout &layout);
    int columnCount() const { return text_.Fields.Count(); }
    /// Both read all from the first line to import.
    int lineCount() const { return text_.RecordCount(); }
    int longestLine() const { return text_.MaxLineLength(); }

    /// Gives the columns their fields. The first ones that show a date's form and a decimal separator decide
    /// for the whole file.
    void map(const QMap<int, QString> &fields, TTableIO &table);
    const QMap<int, TColumnIO *> &mapped() const { return mapped_; }

    /// To the next line, at first to the first one to import; false after the last.
    bool nextLine();
    /// The same, passing over empty lines.
    bool nextRow();
    /// In the file, from 1.
    int lineNumber() const { return lineNumber_; }
    const QString &line() const { return text_.Line(); }

    struct Cell {
        QVariant value;
        bool readable = true; ///< false for the 0 or the 1 January 1980 that stands in for what was there
    };
    /// As the type of its field; an empty date is Null.
    Cell cell(int column);
    /// As it stands in the file, cut to a length that can be shown. A password is masked.
    QString shownText(int column) const;
    /// The same, but as the field will receive it.
    QString shownValue(int column);

private:
    void rewind();
    Cell number(int column);
    Cell date(int column);

    TTextFile text_;
    TextLayout guessed_;
    QMap<int, TColumnIO *> mapped_;
    int firstLine_ = 1;
    int lineNumber_ = 0;
};
