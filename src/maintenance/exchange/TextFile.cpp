#include "maintenance/exchange/TextFile.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/TextTools.h"
#include "platform/Error.h"
#include "platform/files/CodePage.h"
#include "platform/messages/Prompts.h"

#include <QBuffer>
#include <QFile>
#include <QScopedValueRollback>

namespace {

constexpr TextId FileCannotBeRead{352};
constexpr TextId DetectionTitle{354};

constexpr qint64 BlockSize = 1 << 16, SearchStep = 256;
constexpr int SampleSize = 10'000;

bool isLineBreak(char byte)
{
    return byte == '\r' || byte == '\n';
}

/// ü, é, ç, è or ï in DOS, all of them signs that Windows text hardly ever holds. à, ö and û are the dots,
/// curly quotes and dashes there.
bool isDosAccent(uchar byte)
{
    return QByteArrayView("\x81\x82\x87\x8A\x8B").contains(char(byte));
}

/// á, ç, è, í, ñ, ó or ú in Windows, all of them signs that DOS text hardly ever holds.
bool isWindowsAccent(uchar byte)
{
    return QByteArrayView("\xE1\xE7\xE8\xED\xF1\xF3\xFA").contains(char(byte));
}

/// The second byte of Á and Ç in UTF-8 is an accented letter under DOS.
bool looksLikeDosText(QByteArrayView sample)
{
    const auto dosAccents = std::ranges::count_if(sample, isDosAccent);
    return !isUtf8(sample) && dosAccents > std::max(2, int(std::ranges::count_if(sample, isWindowsAccent)));
}

QByteArray terminatorIn(const QByteArray &data)
{
    const qsizetype first = std::find_if(data.begin(), data.end(), isLineBreak) - data.begin();
    const QByteArray two = data.mid(first, 2);
    return two == "\r\n" || two == "\n\r" ? two : two.left(1);
}

QString withOnlyFirst(QChar sign, const QString &text)
{
    const qsizetype rest = text.indexOf(sign) + 1;
    return text.left(rest) + text.mid(rest).remove(sign);
}

} // namespace

TTextFile::TTextFile() = default;

TTextFile::~TTextFile() = default;

void TTextFile::Open(const QString &fileName, bool goFirst)
{
    if (!fileName.isEmpty())
        FileName = fileName;
    std::unique_ptr<QIODevice> stream;
    if (InMemory)
        stream = std::make_unique<QBuffer>();
    else
        stream = std::make_unique<QFile>(FileName);
    if (!stream->open(InMemory ? QIODevice::ReadWrite : QIODevice::ReadOnly))
        throw Error(FormatText(FileCannotBeRead, FileName) + '\n' + stream->errorString());
    stream_ = std::move(stream);
    block_.clear();
    skipped_ = 0;
    ResetPosition();
    if (Options & tfoFieldsFromFirstLine)
        ReadFieldNames();
    if (goFirst)
        First();
}

void TTextFile::Close()
{
    ResetPosition();
    if (Options & tfoFieldsFromFirstLine)
        Fields.Clear();
    stream_.reset();
    skipped_ = 0;
    bof_ = eof_ = true;
}

void TTextFile::Reopen(bool goFirst)
{
    Close();
    UpdateRecordLength();
    Open({}, goFirst);
}

void TTextFile::CheckActive() const
{
    if (!stream_)
        throw Error("TTextFile must opened before performing thisoperation");
}

QIODevice &TTextFile::Stream() const
{
    CheckActive();
    return *stream_;
}

void TTextFile::ResetPosition()
{
    start_ = end_ = -1;
    line_.clear();
    parsed_ = false;
}

void TTextFile::AddField(const QString &name, int start, int length)
{
    TTextFileField &field = Fields.Add();
    field.Name = name;
    field.Start = start;
    field.Length = length;
    parsed_ = false;
}

void TTextFile::UpdateRecordLength()
{
    recordLength_ = -1;
    for (int i = 0; i < Fields.Count(); ++i)
        recordLength_ = std::max(recordLength_, Fields.GetItem(i).Finish());
}

// Bytes and lines

QByteArray TTextFile::bytes(Span span) const
{
    const qint64 size = span.end - span.start;
    if (const auto *memory = qobject_cast<QBuffer *>(&Stream()))
        return memory->data().mid(span.start, size);
    const qint64 blockEnd = blockStart_ + block_.size();
    if (span.start < blockStart_ || (span.end > blockEnd && blockEnd < stream_->size())) {
        blockStart_ = span.start;
        block_ = stream_->seek(span.start) ? stream_->read(std::max(size, BlockSize)) : QByteArray();
        if (block_.size() < std::min(size, stream_->size() - span.start))
            throw Error(FormatText(FileCannotBeRead, FileName));
    }
    return block_.mid(span.start - blockStart_, size);
}

qint64 TTextFile::firstByte() const
{
    return skipped_ > 0 ? skipped_ : bytes({0, 3}) == "\xEF\xBB\xBF" ? 3 : 0;
}

qint64 TTextFile::startOfLine(int number) const
{
    const qint64 size = Stream().size();
    qint64 start = firstByte();
    for (int line = 1; line < number && start < size; ++line)
        start = after(lineFrom(start));
    return std::min(start, size);
}

bool TTextFile::beginAtLine(int number)
{
    skipped_ = 0;
    skipped_ = startOfLine(number);
    ResetPosition();
    return skipped_ < stream_->size();
}

TTextFile::Span TTextFile::lineFrom(qint64 start) const
{
    if (Terminator.isEmpty())
        return {start, isCutByLength() ? std::min(start + recordLength_, Stream().size()) : Stream().size()};
    for (qint64 from = start; from < start + LongestLine; from += SearchStep) {
        const QByteArray piece = bytes({from, from + SearchStep + Terminator.size()});
        // QByteArray's own search for two bytes takes ten times as long.
        const std::string_view text(piece.data(), size_t(piece.size()));
        if (const size_t found = text.find(Terminator.data()); found != text.npos)
            return {start, from + qint64(found)};
        if (piece.size() <= SearchStep)
            return {start, from + piece.size()};
    }
    return {start, start + LongestLine};
}

TTextFile::Span TTextFile::lineUpTo(qint64 end) const
{
    const qint64 first = firstByte();
    if (isCutByLength())
        return {first + std::max<qint64>(end - first - 1, 0) / recordLength_ * recordLength_, end};
    for (qint64 to = end; to > first && !Terminator.isEmpty(); to -= SearchStep) {
        const qint64 from = std::max(to - SearchStep - Terminator.size(), first);
        if (const qsizetype found = bytes({from, to}).lastIndexOf(Terminator); found >= 0)
            return {from + found + Terminator.size(), end};
    }
    return {first, std::max(first, end)};
}

QString TTextFile::textOf(Span line) const
{
    QByteArray text = bytes(line);
    // The first line break may be one within a quoted value, which spreadsheets write without the return.
    if (Terminator == "\n" && text.endsWith('\r'))
        text.chop(1);
    return DosText ? decode(text, CodePage::Dos850) : decodeText(text);
}

void TTextFile::goTo(Span line)
{
    start_ = line.start;
    end_ = line.end;
    line_ = textOf(line);
    parsed_ = false;
    if (Options & tfoFieldsPerLine)
        ParseLine();
}

// Moves

bool TTextFile::IsFirstLine() const
{
    return start_ <= firstByte();
}

bool TTextFile::IsLastLine() const
{
    const qint64 following =
        bytes({std::max<qint64>(end_, 0), std::max<qint64>(end_, 0) + Terminator.size() + 1}).size();
    const bool closes = (Options & tfoEndsWithTerminator) || Terminator.size() == 1;
    return following <= (closes ? Terminator.size() : 0);
}

void TTextFile::FirstLine()
{
    goTo(lineFrom(firstByte()));
    bof_ = true;
    eof_ = false;
}

void TTextFile::NextLine()
{
    if (start_ < 0)
        return FirstLine();
    bof_ = false;
    eof_ = IsLastLine();
    if (!eof_)
        goTo(lineFrom(after({start_, end_})));
}

void TTextFile::PriorLine()
{
    eof_ = false;
    bof_ = IsFirstLine();
    if (bof_)
        return;
    goTo(lineUpTo(start_ - Terminator.size()));
    bof_ = line_.isEmpty() && IsFirstLine();
}

void TTextFile::LastLine()
{
    qint64 end = Stream().size();
    const bool closes = (Options & tfoEndsWithTerminator) || Terminator.size() == 1;
    if (closes && end >= Terminator.size() && bytes({end - Terminator.size(), end}) == Terminator)
        end -= Terminator.size();
    goTo(lineUpTo(end));
    bof_ = false;
    eof_ = true;
}

void TTextFile::skipEmptyLines()
{
    while (line_.isEmpty() && !eof_)
        NextLine();
}

void TTextFile::First()
{
    FirstLine();
    if (Options & tfoFirstLineNames) {
        skipEmptyLines();
        NextLine();
    }
    if (Options & tfoSkipEmptyLines)
        skipEmptyLines();
    readRow();
}

void TTextFile::Next()
{
    NextLine();
    if (Options & tfoSkipEmptyLines)
        skipEmptyLines();
    readRow();
}

bool TTextFile::MoveTo(int number)
{
    First();
    for (int line = 1; line < number && !eof_; ++line)
        Next();
    return eof_;
}

int TTextFile::RecordCount() const
{
    int count = 0;
    for (qint64 start = firstByte(), size = Stream().size(); start < size; start = after(lineFrom(start)))
        ++count;
    return count;
}

int TTextFile::MaxLineLength() const
{
    qsizetype longest = 0;
    for (qint64 start = firstByte(), size = Stream().size(); start < size;) {
        const Span line = lineFrom(start);
        longest = std::max(longest, textOf(line).size());
        start = after(line);
    }
    return int(longest);
}

bool TTextFile::CopyLinesFrom(TTextFile &source, int fromLine, int count)
{
    source.CheckActive();
    Reopen();
    if (!InMemory)
        return false;
    if (count > 0) {
        for (source.MoveTo(fromLine); count > 0 && !source.Eof(); source.Next(), --count)
            stream_->write(source.bytes({source.start_, source.end_}) + source.Terminator);
    } else {
        const qint64 size = source.Stream().size();
        for (qint64 start = source.startOfLine(fromLine); start < size; start += BlockSize)
            stream_->write(source.bytes({start, start + BlockSize}));
    }
    source.First();
    First();
    return true;
}

// Rows and fields

void TTextFile::readRow()
{
    if (Kind != tfkDelimited || Quote.isEmpty() || eof_)
        return ParseLine();
    QList<Span> ahead;
    Span last{start_, end_};
    split([&](QString &line) {
        if (after(last) >= stream_->size() || last.end - start_ >= LongestLine)
            return false;
        last = lineFrom(after(last));
        ahead << last;
        line = textOf(last);
        return true;
    });
    if (row_.lines > 1) {
        end_ = ahead[row_.lines - 2].end;
        line_ = textOf({start_, end_});
    }
}

void TTextFile::ParseLine()
{
    if (!parsed_)
        split({});
}

void TTextFile::split(const LineSource &nextLine)
{
    parsed_ = true;
    if (Kind == tfkDelimited) {
        row_ = splitRow(line_, Separator, Quote, nextLine);
    } else {
        row_ = {};
        for (int i = 0; i < Fields.Count() && Fields.GetItem(i).Start <= line_.size(); ++i)
            row_.values << line_.mid(Fields.GetItem(i).Start - 1, Fields.GetItem(i).Length);
    }
    if ((Options & tfoFieldsPerLine) && !line_.isEmpty()) {
        Fields.Clear();
        while (Fields.Count() < row_.values.size())
            Fields.Add();
    }
    for (int i = 0; i < Fields.Count(); ++i)
        Fields.GetItem(i).rawValue_ = row_.values.value(i);
}

void TTextFile::ReadFieldNames()
{
    FirstLine();
    skipEmptyLines();
    if (Kind != tfkDelimited)
        return;
    readRow();
    if ((Options & tfoFieldsPerLine) || line_.isEmpty())
        return;
    for (const QString &value : std::as_const(row_.values)) {
        TTextFileField &field = Fields.Add();
        (Options & tfoFirstLineNames ? field.Name : field.rawValue_) = value;
    }
}

const QString &TTextFileField::RawValue() const
{
    file_.ParseLine();
    return rawValue_;
}

QString TTextFileField::GetValue() const
{
    QStringView value = RawValue();
    while (!value.isEmpty() && value.front() <= ' ')
        value = value.sliced(1);
    while (!value.isEmpty() && value.back() <= ' ')
        value.chop(1);
    return value.toString();
}

int TTextFileField::AsInteger() const
{
    return withOnlyFirst('-', KeepChars(RawValue(), "-0123456789")).toInt();
}

// Guessing the layout

bool TTextFile::Detect()
{
    Kind = tfkFixedRecords;
    if (Active())
        return detectLayout();
    if (FileName.isEmpty())
        return false;

    auto file = std::make_unique<QFile>(FileName);
    if (!file->open(QIODevice::ReadOnly)) {
        showError(FormatText(FileCannotBeRead, FileName), LoadText(DetectionTitle));
        Terminator.clear();
        return false;
    }
    stream_ = std::move(file);
    block_.clear();
    const auto closed = qScopeGuard([this] { stream_.reset(); });
    return detectLayout();
}

bool TTextFile::detectLayout()
{
    const QByteArray beginning = bytes({skipped_, skipped_ + LongestLine});
    Terminator = terminatorIn(beginning);
    if (Terminator.isEmpty())
        return false;
    const qint64 size = stream_->size();
    if (bytes({size - Terminator.size(), size}).startsWith(Terminator.front()))
        Options |= tfoEndsWithTerminator;

    Quote = '"';
    DelimiterVotes votes = votesWith(Quote);
    if (votes.hasLeadingApostrophes()) {
        const DelimiterVotes others = votesWith("'");
        if (others.needQuotes() && others.quotedValues() > votes.quotedValues()) {
            votes = others;
            Quote = '\'';
        }
    }
    const QString separator = votes.separator();
    Kind = separator.isEmpty() ? tfkFixedRecords : tfkDelimited;
    if (!separator.isEmpty())
        Separator = separator;
    // Whole lines: half a character would make it look like no UTF-8.
    const qsizetype sampleEnd = beginning.indexOf(Terminator, SampleSize);
    return looksLikeDosText(sampleEnd < 0 ? beginning : beginning.left(sampleEnd));
}

DelimiterVotes TTextFile::votesWith(const QString &quote)
{
    const QScopedValueRollback kind(Kind, tfkDelimited);
    const QScopedValueRollback options(Options, {});
    const QScopedValueRollback separator(Separator, DelimiterVotes::Candidates);
    const QScopedValueRollback triedQuote(Quote, quote);
    DelimiterVotes votes;
    for (First(); !eof_ && !isLineTooLong(); Next())
        votes.count(row_);
    ResetPosition();
    return votes;
}
