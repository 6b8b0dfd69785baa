#pragma once

// Rules for what the user types or pastes. Unlike a validator or a maximum length, they never touch a text
// that the program sets.

#include <QString>

#include <functional>

class QLineEdit;
class QWidget;

/// A change that the user is about to make: `added` goes between two parts of the old text.
struct TypedText {
    QString head;
    QString added; ///< empty for a deletion
    QString tail;

    QString whole() const { return head + added + tail; }
};

/// `rule` may change what is added; when it answers false, the edit stays as it was.
void restrainTyping(QLineEdit &edit, std::function<bool(TypedText &)> rule);

/// As much of `text` as fits into `maxLength` characters (0: no limit).
QString fittingPart(const QString &text, int maxLength);

/// The click that enters `edit` selects its text, as Tab does: what is typed next would otherwise join it,
/// and 10 over 8 % would give 108 %. A drag still selects a part, and a further click places the caret.
/// `field` is what takes the focus: the edit itself, or the spin box around it.
void selectOnEnteringClick(QWidget &field, QLineEdit &edit);
