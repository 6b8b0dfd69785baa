#include "widgets/editing/Typing.h"

#include <QFocusEvent>
#include <QLineEdit>
#include <QValidator>

namespace {

/// What follows the caret was there before, and so was the start that both texts share.
TypedText changeOf(const QString &before, const QString &after, int caret)
{
    const qsizetype longestHead = std::min<qsizetype>(caret, before.size() - (after.size() - caret));
    qsizetype head = 0;
    while (head < longestHead && after[head] == before[head])
        ++head;
    return {after.left(head), after.mid(head, caret - head), after.mid(caret)};
}

class TypingRule : public QValidator {
public:
    TypingRule(QLineEdit &edit, std::function<bool(TypedText &)> rule)
        : QValidator(&edit), edit_(edit), rule_(std::move(rule)), before_(edit.text())
    {
        connect(&edit, &QLineEdit::textChanged, this, [this] { before_ = edit_.text(); });
        // Qt drops the mark when a validator changes the text.
        connect(&edit, &QLineEdit::textEdited, this, [this] { edit_.setModified(true); });
    }

    State validate(QString &text, int &caret) const override
    {
        // `setText` clears the modified mark before it validates: that tells the program from the user.
        // Undoing brings back what was there, whoever put it.
        if (!edit_.isModified() || edit_.isRedoAvailable() || text == before_)
            return Acceptable;
        TypedText typed = changeOf(before_, text, caret);
        if (!rule_(typed) || typed.whole() == before_)
            return Invalid;
        text = typed.whole();
        caret = int(text.size() - typed.tail.size());
        return Acceptable;
    }

private:
    QLineEdit &edit_;
    std::function<bool(TypedText &)> rule_;
    QString before_;
};

class EnteringClick : public QObject {
public:
    EnteringClick(QWidget &field, QLineEdit &edit) : QObject(&edit), edit_(edit)
    {
        field.installEventFilter(this);
        edit.installEventFilter(this);
    }

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::FocusIn)
            entering_ = static_cast<QFocusEvent *>(event)->reason() == Qt::MouseFocusReason;
        else if (event->type() == QEvent::MouseButtonRelease && std::exchange(entering_, false) &&
                 !edit_.hasSelectedText())
            edit_.selectAll();
        return false;
    }

    QLineEdit &edit_;
    bool entering_ = false;
};

} // namespace

void restrainTyping(QLineEdit &edit, std::function<bool(TypedText &)> rule)
{
    edit.setValidator(new TypingRule(edit, std::move(rule)));
}

QString fittingPart(const QString &text, int maxLength)
{
    if (maxLength <= 0 || text.size() <= maxLength)
        return text;
    const QString part = text.left(maxLength);
    return !part.isEmpty() && part.back().isHighSurrogate() ? part.chopped(1) : part;
}

void selectOnEnteringClick(QWidget &field, QLineEdit &edit)
{
    new EnteringClick(field, edit);
}
