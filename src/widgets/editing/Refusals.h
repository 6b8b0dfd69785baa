#pragma once

// What an edit can't keep as it was meant, it refuses whole: it says why and goes back to its former value.
// The command that ended the entry then doesn't run, since it would work with a value that the user never
// saw. Whoever types without looking has still lost it, so it is remembered until something else is typed
// there or `forgetRefusals` is called: a window asks before it keeps the rest
// (screens/windows/RefusedEntries.h).

#include <QPointer>
#include <QWidget>

#include <functional>

/// An edit whose text can only be judged once it is complete.
class JudgedEntry {
public:
    /// When what has been typed can't be kept: tells so, brings the former value back and answers true.
    /// Otherwise the typing can go on.
    virtual bool refusesEntry() = 0;

protected:
    ~JudgedEntry() = default;
};

/// An edit, or a cell of a grid, which gets a new edit each time.
struct EntryPlace {
    QPointer<QWidget> control;
    int row = -1;   ///< of a cell: the number of its `RowNode`
    QString column; ///< of a cell

    bool operator==(const EntryPlace &) const = default;
};
/// For the edit of a cell.
void setEntryPlace(QWidget &edit, const EntryPlace &place);

/// Beeps and says for a few seconds, above `edit`, why it didn't keep what was typed. It takes neither the
/// focus nor a click, so it may be called while the edit is being left. The tip goes when the edit is hidden,
/// or the grid of its cell, and when a box opens.
void tellRefusal(QWidget &edit, const QString &typed, const QString &reason);
/// The user is correcting `edit`: the tip above it goes, and the refusal is forgotten.
void withdrawRefusal(QWidget &edit);
/// `text` has been typed in a cell of `grid`. If another one refused it before, it is now where it was meant,
/// and isn't lost. A number may be one that only looks the same.
void forgetRefusedText(const QWidget &grid, const QString &text);

/// Runs `commit`, which hands what was typed in `edit` to its record. An error that the record answers with
/// is told as a refusal: a box would take the keys that were meant for the next edit.
void tellErrorsAsRefusals(QWidget &edit, const std::function<void()> &commit);

struct RefusedEntry {
    EntryPlace place;
    QString typed;
    QString reason;
};
/// What is remembered in that window, oldest first.
QList<RefusedEntry> refusedEntries(const QWidget &window);
/// The values in that window are now what the user wants, or those of another record.
void forgetRefusals(const QWidget &window);

/// Runs `commit`, which ends the typing; false when an edit refused what it held.
bool keepsTyping(const std::function<void()> &commit);
/// Runs `cancel`, which drops the typing: what an edit refuses meanwhile isn't told.
void dropsTyping(const std::function<void()> &cancel);

/// Before an action or a button runs: true when it mustn't, as the focused edit has just refused its entry.
bool isStoppedByEntry(const QObject &command);
/// For an action or a button that no entry stops: it cancels, or works on the text that is being typed.
void letPassEntries(QObject &command);

/// Whether `letPassEntries` was called for it.
bool passesEntries(const QObject &command);

/// From now on a button doesn't take the click or the key that ended a refused entry. Nor does it take a
/// click that opened a message on its way: that has had the release, and the button would stay pressed.
void guardButtons();
