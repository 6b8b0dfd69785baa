#pragma once

#include <QIcon>
#include <QList>
#include <QObject>

#include <functional>

class QKeyEvent;
class QWidget;

/// The buttons inside the frame of an edit, at its right edge unless told, numbered from left to right.
///
/// They never take the focus. A line edit's text is kept clear of them; another widget asks for `width()`.
/// The edit passes its keys to `handleKey`, so that every button can be reached without a mouse.
class EditButtons : public QObject {
public:
    enum Kind { Ellipsis, DropDown, Glyph };

    /// Belongs to `edit`. What `onClick` throws is shown to the user.
    EditButtons(QWidget &edit, std::function<void(int index)> onClick);

    QKeyCombination clickKey{Qt::Key_F4};

    int count() const { return int(buttons_.size()); }
    /// The first button ever added is the default one.
    void add(Kind kind) { insert(count(), kind); }
    void insert(int index, Kind kind);
    void remove(int index);

    Kind kind(int index) const;
    /// Makes it a `Glyph` button. The hint, when there is one, is also its accessible name.
    void setGlyph(int index, const QIcon &glyph, const QString &hint = {});
    bool isVisible(int index) const;
    void setVisible(int index, bool visible);
    /// Puts it before the text. It keeps its number.
    void setLeftAligned(int index, bool leftAligned);
    QWidget &widget(int index) const;

    /// -1 when there is none.
    int defaultIndex() const;
    void setDefault(int index);

    /// Nothing for a button that is missing or hidden.
    void click(int index);
    /// `clickKey` and Alt+Down click the default button, Shift+F4 the first other one. True for these keys.
    bool handleKey(const QKeyEvent &event);
    /// The room that the visible buttons take.
    int width() const;
    /// The part of it that lies before the text.
    int leftWidth() const;

private:
    class Button;

    bool eventFilter(QObject *watched, QEvent *event) override;
    int buttonWidth() const;
    void arrange();

    QWidget &edit_;
    std::function<void(int)> onClick_;
    QList<Button *> buttons_;
    Button *default_ = nullptr;
    int addedLeftMargin_ = 0;
};

/// The click beside `popup` that closes it also does what it does elsewhere. On `edit` it only closes it,
/// since its button would open it again.
void passOnClickBeside(QWidget &popup, QWidget &edit);
/// Shows `popup` under `edit`, or above it at the foot of the screen. It is deleted when it closes.
void dropDown(QWidget *popup, QWidget &edit);
