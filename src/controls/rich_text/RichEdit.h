#pragma once

#include "controls/DataControl.h"

#include <QPointer>
#include <QTextEdit>

class Speller;
class TEActionList;
class TEPopupMenu;

/// The shared pictures of a rich edit's commands; -1 for none.
struct RichEditImages {
    int bold = -1;
    int color = -1;
    int font = -1;
    int italic = -1;
    int strikeOut = -1;
    int underline = -1;
    int cut = -1;
    int copy = -1;
    int paste = -1;
    int spellCheck = -1;
};

/// A formatted text, whose value is RTF.
///
/// Until the user edits it (or once he has undone all he did) it gives back exactly the text that was set,
/// with whatever it can't show. Enter moves on; Enter with Shift or Ctrl starts a paragraph.
class TERichEdit : public DataControl<QTextEdit> {
    Q_OBJECT
public:
    explicit TERichEdit(QWidget *parent = nullptr);

    /// For the two hooks to set: they count while it is constructed.
    RichEditImages ImageIndexes;
    bool SpellCheck = false;

    /// Empty when the user has emptied it.
    QString Rtf() const;
    QVariant GetValue() override { return Rtf(); }
    /// What is not RTF is taken as plain text.
    void SetValue(const QVariant &value) override;
    /// It stays enabled, so that it can be scrolled and copied from.
    void SetReadOnly(bool readOnly) override;
    QPoint GetCaretPos() const override;
    void SetCaretPos(QPoint position) override;

    Speller *speller() const;
    /// The language of this field; null for none. It has no effect without `SpellCheck`.
    void setSpeller(Speller *speller);

    TEPopupMenu &PopupMenu() const { return *menu_; }
    TEActionList &ActionList() const { return *actions_; }
    /// Takes `control`, a tool bar, into the top of its frame.
    void DockControlAbove(QWidget &control);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent *event) override;
    void changeEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void insertFromMimeData(const QMimeData *source) override;

private:
    void addClipboardCommands();
    void addFormatCommands();
    void addSpellingCommand();
    bool takesCommands(const QAction &action) const;
    QAction *commandFor(const QKeyEvent &event) const;
    void contentChanged();
    void placeDocked();
    QSize sizeFor(int characters, int lines) const;

    TEActionList *actions_;
    TEPopupMenu *menu_;
    QFont textFont_;
    QPointer<QObject> speller_;
    QObject *marks_ = nullptr;
    QPointer<QWidget> docked_;
    QString given_;
    QString givenAsShown_;
    QString announced_; ///< the value when `OnChange` last fired
    bool setting_ = false;
};

/// All are false for no edit.
bool IsSelBold(const QTextEdit *edit);
bool IsSelItalic(const QTextEdit *edit);
bool IsSelUnderline(const QTextEdit *edit);
bool IsSelStrikeOut(const QTextEdit *edit);
void ToggleSelBold(QTextEdit &edit);
void ToggleSelItalic(QTextEdit &edit);
void ToggleSelUnderline(QTextEdit &edit);
void ToggleSelStrikeOut(QTextEdit &edit);
/// Each asks in a dialog. The font dialog leaves the colour as it is.
void ChooseSelColor(QTextEdit &edit);
void ChooseSelFont(QTextEdit &edit);

/// For the rich edits made from now on; Arial 10 at first.
void SetRichEditDefaultFont(const QString &name, int size);
using RichEditHook = std::function<void(TERichEdit &edit)>;
/// Both run while a rich edit is constructed, in this order, before its commands are made.
void SetRichEditImageHook(RichEditHook hook);
void SetRichEditCreateHook(RichEditHook hook);

// The rest of the interface, which nothing in the program calls.

void SetRichText(TERichEdit &edit, const QString &rtf);
QString GetRichText(const TERichEdit &edit);
