#pragma once

#include "controls/edits/FolderDialog.h"
#include "controls/edits/TextEdits.h"
#include "foundation/installation/Paths.h"
#include "widgets/editing/EditButtons.h"

/// A text with buttons in its frame, at first one with an ellipsis. F4 clicks the default button and
/// Shift+F4 the other.
class TEButtonEdit : public TEEdit, public IEButtonControl {
    Q_OBJECT
public:
    explicit TEButtonEdit(QWidget *parent = nullptr);

    ButtonClickEvent OnButtonClick;
    /// The text was changed from outside, not typed.
    NotifyEvent OnEditTextSet;

    EditButtons &GetButtons() override { return buttons(); }
    QString GetText() const override { return text(); }
    /// As if typed: it marks the edit modified and fires the events. The same text again does nothing.
    void SetText(const QString &text) override;
    void SetValue(const QVariant &value) override { SetText(shownText(value)); }
    void SetOnButtonClick(ButtonClickEvent handler) override { OnButtonClick = std::move(handler); }

    // The rest of the interface, which nothing in the program calls.

    /// Clicks the default button in place of F4.
    void SetClickKey(QKeyCombination key) { buttons().clickKey = key; }

protected:
    void buttonClicked(int index) override;
};

/// Gives the first buttons of `control` these pictures, adding buttons as needed. It leaves alone what is no
/// `IEButtonControl` or has no button. Without `images`, the indexes are those of the shared pictures.
void SetButtonGlyphs(QObject *control, const QList<int> &indexes, const ImageSource &images = {});

class TEFolderEdit : public TEButtonEdit {
    Q_OBJECT
public:
    using TEButtonEdit::TEButtonEdit;

    TEBrowseForFolder Dialog;

protected:
    void buttonClicked(int index) override;
};

class TEFileOpenEdit : public TEButtonEdit {
    Q_OBJECT
public:
    using TEButtonEdit::TEButtonEdit;

    /// Its `FileName` is the last one chosen through the button.
    FileDialog Dialog;
    /// A chosen name keeps at most one extension.
    bool CheckOneExt = false;
    /// A text without an extension is the folder in which the dialog opens.
    bool CheckInitFileNameExt = true;

    /// Makes it the edit of an attached document: a second button opens the file.
    void InitButtons(const QString &filter);

protected:
    void buttonClicked(int index) override;

private:
    void browse();
    void openFile();

    bool hasOpenButton_ = false;
};

class TEFileSaveEdit : public TEButtonEdit {
    Q_OBJECT
public:
    using TEButtonEdit::TEButtonEdit;

    /// Its `FileName` is the last one chosen through the button.
    FileDialog Dialog{.Open = false};

protected:
    void buttonClicked(int index) override;
};

/// A web or e-mail address. Its button, `StartKey` and a double click open it; a single click does with
/// `SingleClick`, when it is read-only, and in a grid's cell.
class TEHyperLinkEdit : public TEButtonEdit {
    Q_OBJECT
public:
    explicit TEHyperLinkEdit(QWidget *parent = nullptr);

    bool SingleClick = false;
    QKeyCombination StartKey{Qt::ControlModifier, Qt::Key_Return};
    /// Replaces the opening of the link.
    NotifyEvent OnStartClick;

    QColor LinkColor() const;
    void SetLinkColor(const QColor &color);
    void Start();

protected:
    void buttonClicked(int index) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    bool isLive() const;
};
