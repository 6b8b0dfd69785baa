#pragma once

#include "maintenance/exchange/DelimiterVotes.h"

#include <QFlags>

#include <memory>
#include <vector>

class QIODevice;
class TTextFile;

enum TTextFileKind { tfkDelimited, tfkFixedRecords, tfkFixedFields };

enum TTextFileOption {
    tfoFieldsFromFirstLine = 0x01, ///< `Open` makes the fields from the first line, `Close` removes them
    tfoFirstLineNames = 0x02,      ///< the first line that isn't empty names the fields, and is passed over
    tfoFieldsPerLine = 0x04,       ///< each line replaces the fields by one for each of its values
    tfoSkipEmptyLines = 0x08,
    tfoEndsWithTerminator = 0x10, ///< a terminator at the very end opens no further line
};
Q_DECLARE_FLAGS(TTextFileOptions, TTextFileOption)
Q_DECLARE_OPERATORS_FOR_FLAGS(TTextFileOptions)

/// One column of a text file; its values are those of the file's current line or row.
class TTextFileField {
public:
    explicit TTextFileField(TTextFile &file) : file_(file) {}

    QString Name;
    int Start = 0; ///< in characters from 1, for the fixed kinds
    int Length = 0;
    int Finish() const { return Start > 0 ? Start + Length - 1 : 0; }

    const QString &RawValue() const;
    /// Trimmed.
    QString GetValue() const;
    /// From the digits and the sign alone; 0 when they make no number.
    int AsInteger() const;

private:
    friend class TTextFile;
    TTextFile &file_;
    QString rawValue_;
};

class TTextFileFields {
public:
    explicit TTextFileFields(TTextFile &file) : file_(file) {}

    TTextFileField &Add() { return *items_.emplace_back(std::make_unique<TTextFileField>(file_)); }
    TTextFileField &GetItem(int index) const { return *items_.at(index); }
    int Count() const { return int(items_.size()); }
    void Clear() { items_.clear(); }

private:
    TTextFile &file_;
    std::vector<std::unique_ptr<TTextFileField>> items_;
};

/// Reads a text file a block at a time, and splits its rows into fields at a separator or by position. A row
/// is a line, or more where a quoted value holds line breaks. It is read as UTF-8 when it is that, else as
/// Windows-1252. Lines of every kind end at their terminator; only fixed records without one are cut by their
/// length.
///
/// Moves and queries throw while the file is closed.
class TTextFile {
public:
    /// In bytes. What follows is read as another line.
    static constexpr qint64 LongestLine = 1'000'000;

    TTextFile();
    ~TTextFile();
    Q_DISABLE_COPY_MOVE(TTextFile)

    QString FileName;
    bool InMemory = false; ///< `Open` gives an empty `Stream` for the caller to fill
    bool DosText = false;  ///< the bytes are in code page 850
    TTextFileKind Kind = tfkDelimited;
    TTextFileOptions Options;
    QString Separator = ","; ///< one character, like the quote, or none
    QString Quote = "\"";
    QByteArray Terminator = "\r\n";
    TTextFileFields Fields{*this};

    /// An empty name keeps `FileName`.
    void Open(const QString &fileName = {}, bool goFirst = true);
    void Close();
    /// Empties a file in memory.
    void Reopen(bool goFirst = true);
    bool Active() const { return stream_ != nullptr; }
    void CheckActive() const;
    QIODevice &Stream() const;

    /// Until it is opened again, the file begins at that physical line, from 1; nothing is copied. False when
    /// there is no such line.
    bool beginAtLine(int number);

    void AddField(const QString &name, int start, int length);
    /// Fixed records are as long as their fields reach.
    void UpdateRecordLength();
    /// Appends a field for each value of the first line that isn't empty.
    void ReadFieldNames();

    /// `First` and `Next` move by rows and obey the options; the other four move by lines.
    void First();
    void Next();
    void FirstLine();
    void NextLine();
    void PriorLine();
    void LastLine();
    /// To line `number`, from 1. Returns `Eof`.
    bool MoveTo(int number);
    bool IsFirstLine() const;
    bool IsLastLine() const;
    bool Bof() const { return bof_; }
    /// A move beyond the last line was asked for; that line stays the current one.
    bool Eof() const { return eof_; }

    const QString &Line() const { return line_; }
    bool isLineTooLong() const { return end_ - start_ >= LongestLine; }
    void ParseLine();
    /// The parsed values. A short line gives fewer than there are fields.
    const DelimitedRow &row() const { return row_; }

    /// Lines, empty ones too.
    int RecordCount() const;
    int MaxLineLength() const;

    /// Sets terminator, kind, separator and quote from all rows, and goes before the first. True when that
    /// looks like DOS text.
    bool Detect();

    // The rest of the interface, which nothing in the program calls.

    /// In characters; -1 when there is no current line.
    int LineLength() const { return start_ < 0 ? -1 : int(line_.size()); }
    /// Fills this file in memory with `count` lines of `source`, or for 0 with all its bytes from physical
    /// line `fromLine` on.
    bool CopyLinesFrom(TTextFile &source, int fromLine, int count);

private:
    /// Bytes from `start` up to `end`, without the terminator.
    struct Span {
        qint64 start;
        qint64 end;
    };

    void ResetPosition();
    QByteArray bytes(Span span) const;
    qint64 firstByte() const;
    qint64 startOfLine(int number) const;
    Span lineFrom(qint64 start) const;
    Span lineUpTo(qint64 end) const;
    qint64 after(Span line) const { return line.end + Terminator.size(); }
    bool isCutByLength() const
    {
        return Terminator.isEmpty() && Kind == tfkFixedRecords && recordLength_ > 0;
    }
    QString textOf(Span line) const;
    void goTo(Span line);
    void skipEmptyLines();
    void readRow();
    void split(const LineSource &nextLine);
    DelimiterVotes votesWith(const QString &quote);
    bool detectLayout();

    std::unique_ptr<QIODevice> stream_;
    mutable QByteArray block_; ///< of a file on disk: the bytes read last, from `blockStart_`
    mutable qint64 blockStart_ = 0;
    qint64 skipped_ = 0; ///< the bytes before the line of `beginAtLine`
    qint64 start_ = -1, end_ = -1;
    int recordLength_ = -1;
    QString line_;
    DelimitedRow row_;
    bool parsed_ = false, bof_ = false, eof_ = false;
};
