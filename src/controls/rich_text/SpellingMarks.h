#pragma once

// Spelling on the screen: the marks under wrong words, and the dialog that goes through them.

#include "controls/rich_text/Speller.h"

#include <QPointer>
#include <QSyntaxHighlighter>

class QTextEdit;

/// Underlines the wrong words of a document. The marks are no part of its content.
class SpellingMarks : public QSyntaxHighlighter {
public:
    SpellingMarks(QTextDocument &document, Speller &speller);

protected:
    void highlightBlock(const QString &text) override;

private:
    QPointer<Speller> speller_;
};

/// Asks the user, in a modal dialog, what to do with each wrong word, and tells him when none is left.
void checkSpelling(QTextEdit &edit, Speller &speller);
