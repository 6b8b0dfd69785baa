#pragma once

#include "maintenance/exchange/ColumnForm.h"
#include "maintenance/exchange/SavedFormats.h"
#include "maintenance/exchange/TextFile.h"

#include <QDateTime>

/// A file to import, in steps that build on each other: lines, then the rows and cells that a layout makes of
/// them, then the values that a table's fields receive. Samples and the run read through the same steps, so
/// they agree on every value.
///
/// It is read a block at a time and never copied. What is no text, or has lines or columns beyond all reason,
/// throws in words for the user.
class ImportFile {
public:
    /// Reads all once, to guess the layout. Then it gives whole lines from the first.
    explicit ImportFile(const QString &fileName);
    /// Whether it is that file, as it is now.
    bool isCurrent(const QString &fileName) const;

    const TextLayout &guessedLayout() const { return guessed_; }
    /// The line behind the first row, if that holds names or captions of the table's fields, or words above
    /// columns of numbers or dates; else 1.
    int lineAfterHeadings(const TTableIO &table);
    bool hasLine(int number);
    /// Reads all at its first call.
    int longestLine();

    /// Goes before the first line to import, and forgets the fields.
    void cut(const TextLayout &layout);
    /// The same, then gives the columns their fields. Reads all, unless it has done so for this layout: only
    /// the whole file tells how many columns there are, and what their numbers and dates mean.
    void map(const ImportFormat &format, TTableIO &table);
    const QMap<int, TColumnIO *> &mapped() const { return mapped_; }
    /// After `map`: those of the widest row.
    int columnCount() const { return int(forms_.size()); }
    int rowCount() const { return rowCount_; }
    /// After `map`: says how a number such as "1.250" is read, when nothing in the file decides it; else
    /// empty.
    QString doubtfulReading() const;

    /// To the next line; false after the last.
    bool nextLine();
    const QString &line() const { return text_.Line(); }
    /// To the next row with something in it. Throws at a quote that is never closed.
    bool nextRow();
    /// Of the line or of the row's first one, in the file from 1.
    int lineNumber() const { return lineNumber_; }
    /// How many cells the row has.
    int width() const { return int(text_.row().values.size()); }
    /// The row fills more columns than have a heading, so its cells may have been shifted.
    bool exceedsHeadings() const { return isExamined_ && headings_ > 0 && filledWidth() > headings_; }

    struct Cell {
        QVariant value;
        /// False for what is no number or date, for a formula that failed, and for a code that was rounded.
        bool readable = true;
    };
    /// As the type of its field. Null, which leaves the field alone, where it can't be read, where a number
    /// or date is empty, and where the row ends before that column.
    Cell cell(int column) const;
    /// As it stands in the file, cut to a length that can be shown. A password is masked.
    QString shownText(int column) const;
    /// The same, but as the field will receive it.
    QString shownValue(int column) const;
    /// What stands in several rows of that column. Reads all, but stays at the present row.
    QSet<QString> repeatedTexts(int column) const;

private:
    void rewind(int firstLine);
    void examine();
    void findDecimalSign();
    /// The last column of each gap that runs down the first lines.
    QList<int> gaps();
    bool standAboveNumbers(const QStringList &headings);
    int widthAbove(int line);
    int filledWidth() const;
    Cell number(int column) const;
    QString text(int column) const { return text_.row().values.value(column).trimmed(); }

    TTextFile text_;
    qint64 size_ = 0;
    QDateTime written_;
    TextLayout guessed_, layout_;
    TextLayout examined_; ///< the one for which the next three hold
    std::vector<ColumnForm> forms_;
    int rowCount_ = 0;
    int headings_ = 0;        ///< how many columns the line of headings fills; 0 when there is none
    bool isExamined_ = false; ///< in the present layout
    std::optional<int> longestLine_;
    QMap<int, TColumnIO *> mapped_;
    QChar usualDecimalSign_ = ',';
    QString doubtfulNumber_;
    int lineNumber_ = 0, linesTaken_ = 1;
};
