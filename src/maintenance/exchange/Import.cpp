#include "maintenance/exchange/Import.h"

#include "foundation/SharedTexts.h"
#include "foundation/company/Database.h"
#include "maintenance/exchange/ChangedCodes.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/MessageCollector.h"
#include "platform/messages/Prompts.h"

#include <QDeadlineTimer>
#include <QThread>

#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr TextId ImportCancelled{1358};
constexpr TextId RowRefused{1359};
constexpr TextId ImportDone{1360};
constexpr TextId OnLine{24604};
constexpr TextId ValueUnreadable{24605};
constexpr TextId RowsKept{24606};
constexpr TextId ImportFailed{24607};
constexpr TextId NotesTitle{24608};
constexpr TextId RepeatedCode{24610};
constexpr TextId OnLineAndOthers{24611};
constexpr TextId RowTooWide{24613};
constexpr TextId CodeRounded{24625};

constexpr int LargestBlock = 100;
/// Whoever waits for the file tries again every few milliseconds.
constexpr auto WorkBetweenPauses = 400ms, Pause = 12ms;

class ImportRun {
public:
    ImportRun(ImportFile &file, TTableIO &table, ImportResult &result)
        : file_(file), table_(table), result_(result)
    {
    }

    /// The object ends before a block that is still open is rolled back.
    ~ImportRun()
    {
        table_.Finish();
        table_.ClearValues();
        for (const Note &note : std::as_const(notes_))
            result_.notes.AddError(note.others > 0
                                       ? FormatText(OnLineAndOthers, note.line, note.others, note.text)
                                       : FormatText(OnLine, note.line, note.text),
                                   ekWarning);
    }

    void run(const RowProgress &progress)
    {
        const int total = file_.rowCount();
        const int step = std::clamp(int(std::lround(std::sqrt(total))), 1, LargestBlock);
        beginBlock();
        for (int row = 1; nextRow(); ++row) {
            if (row % step == 0) {
                if (progress && !progress(row, total)) {
                    result_.outcome = ImportResult::Cancelled;
                    return;
                }
                commitBlock();
                beginBlock();
            }
            if (!importRow(row))
                break;
        }
        commitBlock();
    }

private:
    /// What was said of one line, and how many others it was said of.
    struct Note {
        int line = 0;
        QString text;
        int others = 0;
    };

    void beginBlock()
    {
        if (nextPause_.hasExpired()) {
            QThread::msleep(Pause.count());
            nextPause_.setRemainingTime(WorkBetweenPauses);
        }
        block_.emplace(GetAppDatabase().GetConnection());
    }

    void commitBlock()
    {
        block_->commit();
        block_.reset();
        result_.rowsKept += std::exchange(pendingRows_, 0);
        for (const Note &note : std::exchange(pendingNotes_, {})) {
            const qsizetype place = placeOfNote_.value(note.text, notes_.size());
            if (place < notes_.size()) {
                ++notes_[place].others;
            } else {
                placeOfNote_.insert(note.text, place);
                notes_ << note;
            }
        }
    }

    /// A line that can't be read ends the run like a refused row.
    bool nextRow()
    {
        try {
            return file_.nextRow();
        } catch (const Error &error) {
            fail({{error.message()}});
            return false;
        }
    }

    bool importRow(int row)
    {
        if (file_.exceedsHeadings()) {
            pendingNotes_ << Note{file_.lineNumber(), FormatText(RowTooWide, quotedValues())};
            return true;
        }
        MessageCollector said;
        const TColumnIO *code = table_.findOffered(table_.KeyField, Exchange::Import);
        for (auto mapped = file_.mapped().begin(); mapped != file_.mapped().end(); ++mapped) {
            const ImportFile::Cell cell = file_.cell(mapped.key());
            (*mapped)->Value = cell.value;
            if (cell.readable)
                continue;
            const QString shown = file_.shownText(mapped.key());
            const bool isRounded = (*mapped)->Kind == ValueKind::Text && isRoundedCode(shown);
            const QString reason =
                FormatText(isRounded ? CodeRounded : ValueUnreadable, shown, (*mapped)->Caption);
            // Without its code, the row would become another record.
            if (*mapped == code)
                return refuse(row, {{reason}});
            said.texts << reason;
        }
        if (code && !isNothing(code->Value)) {
            const auto text = valueAs<QString>(code->Value);
            if (const QString objection = changedCodes_.objection(text); !objection.isEmpty())
                return refuse(row, {{objection}});
            const int earlier = std::exchange(lineOfCode_[qHash(text.toUpper())], file_.lineNumber());
            if (earlier > 0)
                said.texts << FormatText(RepeatedCode, text, earlier);
        }
        const TAppErrors reasons = table_.PostRow();
        for (const QString &text : said.texts + table_.notes())
            pendingNotes_ << Note{file_.lineNumber(), text};
        if (reasons.isEmpty()) {
            ++pendingRows_;
            return true;
        }
        return refuse(row, reasons);
    }

    bool refuse(int row, const TAppErrors &reasons)
    {
        fail(reasons);
        result_.refusedRow = FormatText(RowRefused, row, file_.lineNumber(), quotedValues());
        return false;
    }

    void fail(const TAppErrors &reasons)
    {
        result_.outcome = ImportResult::Failed;
        result_.reasons = reasons;
    }

    QString quotedValues() const
    {
        QString values;
        for (int column = 0; column < file_.width(); ++column)
            values += file_.shownText(column) + '#';
        return '\'' + values.replace('\'', "''") + '\'';
    }

    ImportFile &file_;
    TTableIO &table_;
    ImportResult &result_;
    ChangedCodes changedCodes_{file_, table_};
    std::optional<Transaction> block_;
    int pendingRows_ = 0;
    QList<Note> pendingNotes_, notes_;
    QHash<QString, qsizetype> placeOfNote_;
    /// By their hashes, since a file may have very many. Two codes with one hash would only bring a needless
    /// note.
    QHash<size_t, int> lineOfCode_;
    QDeadlineTimer nextPause_{WorkBetweenPauses};
};

} // namespace

ImportResult runImport(ImportFile &file, const ImportFormat &format, TTableIO &table,
                       const RowProgress &progress)
{
    ImportResult result;
    try {
        file.map(format, table);
        ImportRun(file, table, result).run(progress);
    } catch (const Error &error) {
        result.outcome = ImportResult::Failed;
        result.reasons.AddError(error.message());
    }
    if (const QString reading = file.doubtfulReading(); result.rowsKept > 0 && !reading.isEmpty())
        result.notes.AddError(reading, ekWarning);
    if (result.rowsKept > 0)
        SendMessageToAllForms(WM_DATACHANGED{.dataType = table.navigatorType()});
    return result;
}

void showImportResult(const ImportResult &result)
{
    const QString title = LoadText(Text::WarningTitle), kept = "\n\n" + FormatText(RowsKept, result.rowsKept);
    switch (result.outcome) {
    case ImportResult::Complete: showInformation(FormatText(ImportDone, result.rowsKept), title); break;
    case ImportResult::Cancelled: showInformation(LoadText(ImportCancelled) + kept, title); break;
    case ImportResult::Failed:
        showErrorList(result.reasons, {.okOnly = true});
        showError((result.refusedRow.isEmpty() ? LoadText(ImportFailed) : result.refusedRow) + kept, title);
    }
    if (!result.notes.isEmpty())
        showErrorList(result.notes, {.title = LoadText(NotesTitle), .okOnly = true});
}
