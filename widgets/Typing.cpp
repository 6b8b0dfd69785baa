#include "widgets/Typing.h"

#include <QLineEdit>
#include <QValidator>

namespace {

class TypingRule : public QValidator {
public:
    TypingRule(QLineEdit &edit, std::function<bool(TypedText &)> rule)
        : QValidator(&edit), edit_(edit), rule_(std::move(rule)), before_(edit.text())
    {
        connect(&edit, &QLineEdit::textChanged, this, [this] { before_ = edit_.text(); });
    }

    State validate(QString &text, int &caret) const override
    {
        // `setText` clears the modified mark before it validates: that tells the program from the user.
        if (!edit_.isModified() || text == before_)
            return Acceptable;
        TypedText typed{text, caret, before_};
        if (!rule_(typed))
            return Invalid;
        text = typed.text;
        caret = typed.caret;
        return Acceptable;
    }

private:
    QLineEdit &edit_;
    std::function<bool(TypedText &)> rule_;
    QString before_;
};

} // namespace

void restrainTyping(QLineEdit &edit, std::function<bool(TypedText &)> rule)
{
    edit.setValidator(new TypingRule(edit, std::move(rule)));
}

bool limitLength(TypedText &typed, int maxLength)
{
    if (maxLength <= 0 || typed.text.size() <= maxLength)
        return true;

    // What follows the caret was there before, and so was the start that both texts share.
    const qsizetype tail = typed.text.size() - typed.caret;
    const qsizetype longestHead = std::min<qsizetype>(typed.caret, typed.before.size() - tail);
    qsizetype head = 0;
    while (head < longestHead && typed.text[head] == typed.before[head])
        ++head;

    qsizetype keep = std::max(head, maxLength - tail);
    if (keep > head && typed.text[keep - 1].isHighSurrogate())
        --keep;
    typed.text.remove(keep, typed.caret - keep);
    typed.caret = int(keep);
    return typed.text != typed.before;
}
