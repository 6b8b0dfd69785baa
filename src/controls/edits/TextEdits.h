#pragma once

// Edits for texts. All have the shared keys of widgets/editing/EditKeys.h. Letter case restrains what is
// typed or pasted, and what is longer than it may be is cut, and told, once the edit is left; a text that the
// program sets is shown, and given back, exactly as it is.

#include "controls/DataControl.h"
#include "widgets/editing/Refusals.h"

#include <QLineEdit>
#include <QPlainTextEdit>

/// The caret of a line edit as (column, 0); see `IEDataControl`.
QPoint GetEditCaretPos(const QLineEdit &edit);
void SetEditCaretPos(QLineEdit &edit, QPoint position);

/// The base of the one-line edits: keys, caret, width, and buttons for those that have some.
class TECustomEdit : public DataControl<QLineEdit> {
    Q_OBJECT
public:
    QPoint GetCaretPos() const override { return GetEditCaretPos(*this); }
    void SetCaretPos(QPoint position) override { SetEditCaretPos(*this, position); }

    /// Asks its layout for room for that many digits, beside its buttons.
    void setWidthInCharacters(int characters);
    QSize sizeHint() const override;

protected:
    explicit TECustomEdit(QWidget *parent);

    /// There are none until they are added.
    EditButtons &buttons();
    virtual void buttonClicked(int /*index*/) {}
    /// What a key that brings `text` puts into the edit.
    virtual QString translateKey(const QString &text) const { return text; }
    /// Shows the same value in another form, so without `OnChange`.
    void showText(const QString &text);
    /// True while `OnChange` runs.
    bool isChanging() const { return changing_; }
    /// The text that `OnChange` runs for. A binder that reloads its record at the first key shows the stored
    /// value and then hands the typed one back, which must reappear as it was typed.
    const QString &changedText() const { return changedText_; }

    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    EditButtons *buttons_ = nullptr;
    int characters_ = 20;
    QString changedText_;
    bool showing_ = false;
    bool changing_ = false;
    bool entered_ = false;
};

class TEEdit : public TECustomEdit, public JudgedEntry {
    Q_OBJECT
public:
    explicit TEEdit(QWidget *parent = nullptr);

    /// Why a typed text can't be kept at all; empty when it can.
    std::function<QString(const QString &typed)> Objection;

    QVariant GetValue() override;
    void SetValue(const QVariant &value) override;
    void SetEditFormat(TEditCharCase charCase, int maxLength) override;
    TEditCharCase CharCase() const { return charCase_; }
    int MaxLength() const { return maxLength_; }
    bool refusesEntry() override;

protected:
    QString translateKey(const QString &text) const override;
    void settle() override { refusesEntry(); }

private:
    QString given_;
    TEditCharCase charCase_ = ecNormal;
    int maxLength_ = 0;
};

/// A free text with a list of suggestions, which F4 drops down.
class TEPickEdit : public TEEdit {
    Q_OBJECT
public:
    explicit TEPickEdit(QWidget *parent = nullptr);

    QStringList Items;

    void DropDown();

signals:
    void picked();

protected:
    void buttonClicked(int) override { DropDown(); }
};

/// Several lines of plain text. Enter moves on; Enter with Shift or Ctrl starts a line.
class TEMemo : public DataControl<QPlainTextEdit>, public JudgedEntry {
    Q_OBJECT
public:
    explicit TEMemo(QWidget *parent = nullptr);

    /// Lines end in "\n", unless the text is still the one that was set.
    QString Text() const;
    QVariant GetValue() override;
    void SetValue(const QVariant &value) override;
    void SetEditFormat(TEditCharCase charCase, int maxLength) override;
    bool refusesEntry() override;
    QPoint GetCaretPos() const override;
    void SetCaretPos(QPoint position) override;

    /// The height that it asks for; three lines unless set.
    void setHeightInLines(int lines);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void settle() override { refusesEntry(); }
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void insertFromMimeData(const QMimeData *source) override;

private:
    void insertTyped(const QString &typed);

    QString given_;
    QString givenAsShown_;
    bool setting_ = false;
    TEditCharCase charCase_ = ecNormal;
    int maxLength_ = 0;
    int lines_ = 3;
};

/// The caret of a text of several lines as (column, paragraph); see `IEDataControl`.
QPoint GetEditCaretPos(const QTextCursor &cursor);
QTextCursor withCaretPos(QTextCursor cursor, QPoint position);
