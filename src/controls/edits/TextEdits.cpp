#include "controls/edits/TextEdits.h"

#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "widgets/Look.h"
#include "widgets/editing/EditButtons.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Typing.h"

#include <QApplication>
#include <QListWidget>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QTextBlock>

namespace {

QString inCase(const QString &text, TEditCharCase charCase)
{
    // Letter by letter, so that "ß" doesn't become two and move the caret.
    QString converted = text;
    if (charCase != ecNormal) {
        for (QChar &letter : converted)
            letter = charCase == ecUpperCase ? letter.toUpper() : letter.toLower();
    }
    return converted;
}

QString aboutLength(int longest)
{
    return Format(tr("Il n'y a de place que pour %d caractères."), longest);
}

class PickList : public QListWidget {
public:
    std::function<void(bool forward)> onTab;
    std::function<void(QKeyEvent &key)> onDigit; ///< without it, a digit chooses as a letter does

protected:
    bool focusNextPrevChild(bool next) override
    {
        onTab(next);
        return true;
    }
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Escape || event->key() == Qt::Key_F4)
            close();
        else if (onDigit && event->text().size() == 1 && event->text().front().isDigit())
            onDigit(*event);
        else
            QListWidget::keyPressEvent(event);
        event->accept();
    }
};

} // namespace

QPoint GetEditCaretPos(const QLineEdit &edit)
{
    return {edit.hasSelectedText() ? edit.selectionEnd() : edit.cursorPosition(), 0};
}

void SetEditCaretPos(QLineEdit &edit, QPoint position)
{
    edit.deselect();
    if (position.x() >= 0)
        edit.setCursorPosition(std::min(position.x(), int(edit.text().size())));
}

TECustomEdit::TECustomEdit(QWidget *parent) : DataControl(parent)
{
    setMaxLength(std::numeric_limits<int>::max());
    setTextMargins(textInset(*this), 0, textInset(*this), 0);
    guardButtons();
    connect(this, &QLineEdit::textEdited, this, [this] { withdrawRefusal(*this); });
    connect(this, &QLineEdit::textChanged, this, [this] {
        if (showing_)
            return;
        const QScopedValueRollback changing(changing_, true);
        changedText_ = text();
        DoChange();
    });
}

void TECustomEdit::setWidthInCharacters(int characters)
{
    characters_ = characters;
    updateGeometry();
}

QSize TECustomEdit::sizeHint() const
{
    return editSize(*this, characters_).grownBy(textMargins());
}

EditButtons &TECustomEdit::buttons()
{
    if (!buttons_)
        buttons_ = new EditButtons(*this, [this](int index) { buttonClicked(index); });
    return *buttons_;
}

void TECustomEdit::showText(const QString &text)
{
    const QScopedValueRollback showing(showing_, true);
    if (text != this->text())
        setText(text);
}

void TECustomEdit::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    // The edit in which a window opens is entered as by Tab. Later the focus comes back to the caret.
    if (!std::exchange(entered_, true) && event->reason() != Qt::MouseFocusReason && !isInCell(*this))
        selectAll();
}

void TECustomEdit::keyPressEvent(QKeyEvent *event)
{
    if (HandleEditNavigationKeys(*this, *event) || (buttons_ && buttons_->handleKey(*event)))
        return;
    if (!typesText(*event))
        return QLineEdit::keyPressEvent(event);
    if (const QString typed = translateKey(event->text()); !typed.isEmpty() && !isReadOnly())
        insert(typed);
}

TEEdit::TEEdit(QWidget *parent) : TECustomEdit(parent)
{
    restrainTyping(*this, [this](TypedText &typed) {
        // A cell that was copied in a spreadsheet ends with one.
        while (typed.added.endsWith(u'\n') || typed.added.endsWith(u'\r'))
            typed.added.chop(1);
        typed.added = inCase(typed.added, charCase_);
        return true;
    });
}

QVariant TEEdit::GetValue()
{
    refusesEntry();
    return text();
}

void TEEdit::SetValue(const QVariant &value)
{
    given_ = shownText(value);
    if (given_ == text())
        return;
    setText(given_);
    // A text longer than the edit is known by its start.
    if (!hasFocus())
        home(false);
}

void TEEdit::SetEditFormat(TEditCharCase charCase, int maxLength)
{
    charCase_ = charCase;
    maxLength_ = maxLength;
}

bool TEEdit::refusesEntry()
{
    if (!isModified() || text() == given_)
        return false;
    const QString objection = Objection ? Objection(text()) : QString();
    const QString kept = objection.isEmpty() ? fittingPart(text(), maxLength_) : given_;
    if (kept == text())
        return false;
    const QString typed = displayText();
    showText(kept);
    if (hasFocus())
        selectAll();
    tellRefusal(*this, typed, objection.isEmpty() ? aboutLength(maxLength_) : objection);
    return true;
}

QString TEEdit::translateKey(const QString &text) const
{
    return inCase(text, charCase_);
}

TEPickEdit::TEPickEdit(QWidget *parent) : TEEdit(parent)
{
    buttons().add(EditButtons::DropDown);
}

void TEPickEdit::DropDown()
{
    constexpr int MostRows = 10;
    if (Items.isEmpty() || isReadOnly())
        return;

    auto *list = new PickList;
    list->setAccessibleName(tr("Choisir"));
    list->setUniformItemSizes(true);
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list->addItems(Items);
    list->setCurrentRow(std::max(0, int(Items.indexOf(text()))));
    const int scrollBar = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    list->resize(std::max(width(), list->sizeHintForColumn(0) + scrollBar + 2 * list->frameWidth()),
                 list->sizeHintForRow(0) * std::min(list->count(), MostRows) + 2 * list->frameWidth());
    const auto take = [this, list](const QListWidgetItem *item) {
        list->close();
        setText(item->text());
        withdrawRefusal(*this);
        setModified(true);
        selectAll();
    };
    const auto pick = [this, take](const QListWidgetItem *item) {
        take(item);
        emit picked();
    };
    connect(list, &QListWidget::itemClicked, this, pick);
    connect(list, &QListWidget::itemActivated, this, pick);
    list->onTab = [this, list, take](bool forward) {
        take(list->currentItem());
        QKeyEvent key(QEvent::KeyPress, forward ? Qt::Key_Tab : Qt::Key_Backtab,
                      forward ? Qt::NoModifier : Qt::ShiftModifier);
        QApplication::sendEvent(this, &key);
    };
    // A typed 10 is 10 %, not the item that begins with code 10: only the edit's owner knows.
    if (isInCell(*this)) {
        list->onDigit = [this, list](QKeyEvent &key) {
            list->close();
            selectAll();
            keyPressEvent(&key);
        };
    }
    dropDown(list, *this);
    list->setFocus(Qt::PopupFocusReason);
}

TEMemo::TEMemo(QWidget *parent) : DataControl(parent)
{
    setTabChangesFocus(true);
    connect(this, &QPlainTextEdit::textChanged, this, [this] {
        if (setting_)
            return;
        withdrawRefusal(*this);
        DoChange();
    });
}

QString TEMemo::Text() const
{
    // The document changes line ends and hard blanks; a text that was only looked at must not change.
    const QString shown = toPlainText();
    return shown == givenAsShown_ ? given_ : shown;
}

void TEMemo::SetValue(const QVariant &value)
{
    const QString given = shownText(value);
    if (given == Text())
        return;
    {
        const QScopedValueRollback setting(setting_, true);
        setPlainText(given);
    }
    given_ = given;
    givenAsShown_ = toPlainText();
    DoChange();
}

void TEMemo::SetEditFormat(TEditCharCase charCase, int maxLength)
{
    charCase_ = charCase;
    maxLength_ = maxLength;
}

QPoint TEMemo::GetCaretPos() const
{
    return GetEditCaretPos(textCursor());
}

void TEMemo::SetCaretPos(QPoint position)
{
    setTextCursor(withCaretPos(textCursor(), position));
}

void TEMemo::setHeightInLines(int lines)
{
    lines_ = lines;
    updateGeometry();
}

QSize TEMemo::sizeHint() const
{
    const int margin = frameWidth() + qCeil(document()->documentMargin());
    return {editSize(*this, 30).width(), lines_ * fontMetrics().lineSpacing() + 2 * margin + 1};
}

QSize TEMemo::minimumSizeHint() const
{
    return {editSize(*this, 10).width(), sizeHint().height()};
}

QVariant TEMemo::GetValue()
{
    refusesEntry();
    return Text();
}

bool TEMemo::refusesEntry()
{
    const QString typed = toPlainText(), kept = fittingPart(typed, maxLength_);
    if (!document()->isModified() || kept == typed)
        return false;
    QTextCursor rest(document());
    rest.setPosition(int(kept.size()));
    rest.movePosition(QTextCursor::End, QTextCursor::KeepAnchor);
    rest.removeSelectedText();
    tellRefusal(*this, typed, aboutLength(maxLength_));
    return true;
}

void TEMemo::insertTyped(const QString &typed)
{
    if (!typed.isEmpty() && !isReadOnly()) {
        insertPlainText(inCase(typed, charCase_));
        ensureCursorVisible();
    }
}

void TEMemo::keyPressEvent(QKeyEvent *event)
{
    if (HandleEditNavigationKeys(*this, *event))
        return;
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        insertTyped("\n");
    else if (typesText(*event))
        insertTyped(event->text());
    else
        QPlainTextEdit::keyPressEvent(event);
}

void TEMemo::inputMethodEvent(QInputMethodEvent *event)
{
    // Accented letters come this way.
    if (!event->commitString().isEmpty())
        event->setCommitString(inCase(event->commitString(), charCase_), event->replacementStart(),
                               event->replacementLength());
    QPlainTextEdit::inputMethodEvent(event);
}

void TEMemo::insertFromMimeData(const QMimeData *source)
{
    insertTyped(source->text().replace("\r\n", "\n"));
}

QPoint GetEditCaretPos(const QTextCursor &cursor)
{
    const QTextBlock line = cursor.document()->findBlock(cursor.selectionEnd());
    return {cursor.selectionEnd() - line.position(), line.blockNumber()};
}

QTextCursor withCaretPos(QTextCursor cursor, QPoint position)
{
    cursor.clearSelection();
    const QTextDocument &document = *cursor.document();
    const QTextBlock line = position.y() < 0 ? cursor.block() : document.findBlockByNumber(position.y());
    if (position.x() >= 0 && line.isValid())
        cursor.setPosition(std::min(line.position() + position.x(), document.characterCount() - 1));
    return cursor;
}
