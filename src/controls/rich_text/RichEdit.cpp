#include "controls/rich_text/RichEdit.h"

#include "controls/commands/Actions.h"
#include "controls/edits/TextEdits.h"
#include "controls/rich_text/PastedText.h"
#include "controls/rich_text/SpellingMarks.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/office_formats/Rtf.h"
#include "widgets/Look.h"
#include "widgets/WindowTools.h"
#include "widgets/editing/EditKeys.h"

#include <QColorDialog>
#include <QDialogButtonBox>
#include <QFontDialog>
#include <QMimeData>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTextDocumentFragment>

namespace {

constexpr TextId ColorCaption{5031};

/// Qt's font dialog, with a button for the colour.
class FontAndColorDialog : public QFontDialog {
public:
    explicit FontAndColorDialog(QTextEdit &edit) : QFontDialog(&edit)
    {
        setOption(DontUseNativeDialog);
        setCurrentFont(edit.currentFont().resolve(edit.document()->defaultFont()));
        button_ =
            findChild<QDialogButtonBox *>()->addButton(LoadText(ColorCaption), QDialogButtonBox::ResetRole);
        button_->setAutoDefault(false);
        connect(button_, &QPushButton::clicked, this, [this] {
            if (const QColor color = QColorDialog::getColor(ink_.color(), this); color.isValid())
                setInk(color);
        });
        setInk(edit.currentCharFormat().foreground());
    }

    QTextCharFormat chosen() const
    {
        QTextCharFormat format;
        format.setFont(selectedFont());
        format.setForeground(ink_);
        return format;
    }

private:
    void setInk(const QBrush &ink)
    {
        ink_ = ink;
        QPixmap swatch(button_->iconSize());
        swatch.fill(ink.color());
        button_->setIcon(swatch);
    }

    QPushButton *button_ = nullptr;
    QBrush ink_; ///< no brush for the automatic colour
};

struct Defaults {
    QString fontName = "Arial";
    int fontSize = 10;
    RichEditHook imageHook;
    RichEditHook createHook;

    QFont font() const { return {fontName, fontSize}; }
};

Defaults &defaults()
{
    static Defaults values;
    return values;
}

struct Command {
    const char *name;
    TextId caption;
    const char *key;
    int image;
};

TEAction &addCommand(TERichEdit &edit, const Command &command, TEAction::ExecuteHandler execute,
                     TEAction::UpdateHandler update)
{
    TEAction &action = *InitAction(edit.ActionList(), {.name = command.name,
                                                       .imageIndex = command.image,
                                                       .execute = std::move(execute),
                                                       .update = std::move(update)});
    action.setShortcutContext(Qt::WidgetShortcut);
    AddActionMenuItem(edit.PopupMenu(), action, LoadText(command.caption), QKeySequence(command.key));
    return action;
}

void addSeparator(TERichEdit &edit, const char *name)
{
    AddMenuItem(edit.PopupMenu(), {.name = name, .caption = "-"});
}

} // namespace

TERichEdit::TERichEdit(QWidget *parent)
    : DataControl(parent), actions_(new TEActionList(this)), menu_(new TEPopupMenu(this)),
      textFont_(defaults().font())
{
    setTabChangesFocus(true);
    document()->setDefaultFont(textFont_);
    for (const RichEditHook &hook : {defaults().imageHook, defaults().createHook}) {
        if (hook)
            hook(*this);
    }
    setSpeller(speller());

    addClipboardCommands();
    addFormatCommands();
    if (SpellCheck)
        addSpellingCommand();
    connect(this, &QTextEdit::textChanged, this, &TERichEdit::contentChanged);
}

void TERichEdit::addClipboardCommands()
{
    const auto whenWritable = [this](TEAction &action) {
        action.setEnabled(holdsFocus(*this) && !isReadOnly());
    };
    addCommand(
        *this, {"Cut", TextId{5024}, "Ctrl+X", ImageIndexes.cut}, [this] { cut(); }, whenWritable);
    addCommand(
        *this, {"Copy", TextId{5025}, "Ctrl+C", ImageIndexes.copy}, [this] { copy(); },
        [this](TEAction &action) { action.setEnabled(holdsFocus(*this)); });
    addCommand(
        *this, {"Paste", TextId{5026}, "Ctrl+V", ImageIndexes.paste}, [this] { paste(); }, whenWritable);
}

void TERichEdit::addFormatCommands()
{
    const std::tuple<Command, bool (*)(const QTextEdit *), void (*)(QTextEdit &)> styles[] = {
        {{"Bold", TextId{5027}, "Ctrl+N", ImageIndexes.bold}, IsSelBold, ToggleSelBold},
        {{"Italic", TextId{5028}, "Ctrl+K", ImageIndexes.italic}, IsSelItalic, ToggleSelItalic},
        {{"Underline", TextId{5029}, "Ctrl+U", ImageIndexes.underline}, IsSelUnderline, ToggleSelUnderline},
        {{"StrikeOut", TextId{5030}, "Ctrl+B", ImageIndexes.strikeOut}, IsSelStrikeOut, ToggleSelStrikeOut}};
    const auto whenUsable = [this](TEAction &action) { action.setEnabled(takesCommands(action)); };

    addSeparator(*this, "Line1");
    for (const auto &[command, isSet, toggle] : styles) {
        const auto update = [this, whenUsable, isSet = isSet](TEAction &action) {
            whenUsable(action);
            action.setChecked(isSet(this));
        };
        addCommand(
            *this, command, [this, toggle = toggle] { toggle(*this); }, update)
            .setCheckable(true);
    }
    addSeparator(*this, "Line2");
    addCommand(
        *this, {"Font", TextId{5032}, "Ctrl+L", ImageIndexes.font}, [this] { ChooseSelFont(*this); },
        whenUsable);
    addCommand(
        *this, {"Color", ColorCaption, "Ctrl+R", ImageIndexes.color}, [this] { ChooseSelColor(*this); },
        whenUsable);
}

void TERichEdit::addSpellingCommand()
{
    addSeparator(*this, "Line3");
    addCommand(
        *this, {"SpellCheck", TextId{5033}, "", ImageIndexes.spellCheck},
        [this] { checkSpelling(*this, *speller()); },
        [this](TEAction &action) { action.setEnabled(takesCommands(action) && speller()); });
}

bool TERichEdit::takesCommands(const QAction &action) const
{
    return IsActionActive(action) && holdsFocus(*this) && !isReadOnly();
}

QString TERichEdit::Rtf() const
{
    // The text is compared too, because Qt's own setters leave the document unmodified.
    if (!document()->isModified() && toPlainText() == givenAsShown_)
        return given_;
    return document()->isEmpty() ? QString() : writeRtf(RichText::fromDocument(*document()));
}

void TERichEdit::SetValue(const QVariant &value)
{
    const QString given = shownText(value);
    if (given == Rtf())
        return;
    {
        const QScopedValueRollback setting(setting_, true);
        readRtf(given).toDocument(*document(), logicalDpiX());
        moveCursor(QTextCursor::Start);
        document()->setModified(false);
    }
    given_ = given;
    givenAsShown_ = toPlainText();
    contentChanged();
}

void TERichEdit::contentChanged()
{
    if (setting_)
        return;
    if (document()->isEmpty()) {
        const QScopedValueRollback setting(setting_, true);
        setCurrentCharFormat({});
    }
    // The marks of the spell checker change the document too, but not its value.
    if (const QString value = Rtf(); std::exchange(announced_, value) != value)
        DoChange();
}

void TERichEdit::SetReadOnly(bool readOnly)
{
    setReadOnly(readOnly);
    viewport()->setBackgroundRole(readOnly ? QPalette::Window : QPalette::Base);
}

QPoint TERichEdit::GetCaretPos() const
{
    return GetEditCaretPos(textCursor());
}

void TERichEdit::SetCaretPos(QPoint position)
{
    setTextCursor(withCaretPos(textCursor(), position));
}

Speller *TERichEdit::speller() const
{
    return qobject_cast<Speller *>(speller_);
}

void TERichEdit::setSpeller(Speller *speller)
{
    speller_ = speller;
    delete std::exchange(marks_, nullptr);
    if (SpellCheck && speller)
        marks_ = new SpellingMarks(*document(), *speller);
}

void TERichEdit::DockControlAbove(QWidget &control)
{
    docked_ = &control;
    control.setParent(this);
    control.setBackgroundRole(QPalette::Window);
    control.setAutoFillBackground(true);
    control.show();
    setViewportMargins(0, control.sizeHint().height(), 0, 0);
    placeDocked();
    updateGeometry();
}

void TERichEdit::placeDocked()
{
    if (docked_)
        docked_->setGeometry(viewport()->x(), frameWidth(), viewport()->width(), viewportMargins().top());
}

QSize TERichEdit::sizeFor(int characters, int lines) const
{
    const int margin = frameWidth() + qCeil(document()->documentMargin());
    return {editSize(*this, characters).width(),
            lines * fontMetrics().lineSpacing() + 2 * margin + viewportMargins().top()};
}

QSize TERichEdit::sizeHint() const
{
    return sizeFor(40, 6);
}

QSize TERichEdit::minimumSizeHint() const
{
    return sizeFor(10, 2);
}

QAction *TERichEdit::commandFor(const QKeyEvent &event) const
{
    const QList<TEAction *> &commands = actions_->Actions();
    const auto found = std::ranges::find(commands, QKeySequence(event.keyCombination()), &QAction::shortcut);
    return event.key() == 0 || found == commands.end() ? nullptr : *found;
}

bool TERichEdit::event(QEvent *event)
{
    // Ctrl+N means bold here, whatever it means to the window.
    if (event->type() == QEvent::ShortcutOverride && commandFor(static_cast<QKeyEvent &>(*event))) {
        event->accept();
        return true;
    }
    return QTextEdit::event(event);
}

void TERichEdit::changeEvent(QEvent *event)
{
    QTextEdit::changeEvent(event);
    // Qt hands the window's font on to the text. Ours isn't set on the widget, whose menu would inherit it.
    if (document()->defaultFont() != textFont_)
        document()->setDefaultFont(textFont_);
}

void TERichEdit::keyPressEvent(QKeyEvent *event)
{
    if (HandleEditNavigationKeys(*this, *event))
        return;
    if (QAction *command = commandFor(*event)) {
        actions_->Update();
        command->trigger();
    } else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        QKeyEvent newParagraph(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        QTextEdit::keyPressEvent(&newParagraph);
    } else {
        QTextEdit::keyPressEvent(event);
    }
}

void TERichEdit::contextMenuEvent(QContextMenuEvent *event)
{
    setFocus();
    menu_->popup(event->globalPos());
}

void TERichEdit::resizeEvent(QResizeEvent *event)
{
    QTextEdit::resizeEvent(event);
    placeDocked();
}

void TERichEdit::insertFromMimeData(const QMimeData *source)
{
    if (isReadOnly())
        return;
    if (const std::optional<RichText> text = pastedRichText(*source, document()->defaultFont())) {
        QTextDocument pasted;
        text->toDocument(pasted, logicalDpiX());
        textCursor().insertFragment(QTextDocumentFragment(&pasted));
    } else {
        insertPlainText(pastedPlainText(*source));
    }
    ensureCursorVisible();
}

void SetRichText(TERichEdit &edit, const QString &rtf)
{
    edit.SetValue(rtf);
}

QString GetRichText(const TERichEdit &edit)
{
    return edit.Rtf();
}

bool IsSelBold(const QTextEdit *edit)
{
    return edit && edit->currentFont().bold();
}

bool IsSelItalic(const QTextEdit *edit)
{
    return edit && edit->currentFont().italic();
}

bool IsSelUnderline(const QTextEdit *edit)
{
    return edit && edit->currentFont().underline();
}

bool IsSelStrikeOut(const QTextEdit *edit)
{
    return edit && edit->currentFont().strikeOut();
}

void ToggleSelBold(QTextEdit &edit)
{
    edit.setFontWeight(IsSelBold(&edit) ? QFont::Normal : QFont::Bold);
}

void ToggleSelItalic(QTextEdit &edit)
{
    edit.setFontItalic(!IsSelItalic(&edit));
}

void ToggleSelUnderline(QTextEdit &edit)
{
    edit.setFontUnderline(!IsSelUnderline(&edit));
}

void ToggleSelStrikeOut(QTextEdit &edit)
{
    QTextCharFormat format;
    format.setFontStrikeOut(!IsSelStrikeOut(&edit));
    edit.mergeCurrentCharFormat(format);
}

void ChooseSelColor(QTextEdit &edit)
{
    if (const QColor color = QColorDialog::getColor(edit.textColor(), &edit); color.isValid())
        edit.setTextColor(color);
}

void ChooseSelFont(QTextEdit &edit)
{
    FontAndColorDialog dialog(edit);
    if (dialog.exec() == QDialog::Accepted)
        edit.mergeCurrentCharFormat(dialog.chosen());
}

void SetRichEditDefaultFont(const QString &name, int size)
{
    defaults().fontName = name;
    defaults().fontSize = size;
}

void SetRichEditImageHook(RichEditHook hook)
{
    defaults().imageHook = std::move(hook);
}

void SetRichEditCreateHook(RichEditHook hook)
{
    defaults().createHook = std::move(hook);
}
