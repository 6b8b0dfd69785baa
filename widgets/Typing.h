#pragma once

// Rules for what the user types or pastes. Unlike a validator or a maximum length, they never touch a text
// that the program sets.

#include <QString>

#include <functional>

class QLineEdit;

/// The text of an edit as the user is about to leave it; the caret stands after what was put in.
struct TypedText {
    QString text;
    int caret = 0;
    QString before;
};

/// `rule` may change the text and the caret; when it answers false, the edit stays as it was.
void restrainTyping(QLineEdit &edit, std::function<bool(TypedText &)> rule);

/// Drops as much of what was put in as makes the text longer than `maxLength` (0: no limit).
/// False when nothing of the change is left.
bool limitLength(TypedText &typed, int maxLength);
