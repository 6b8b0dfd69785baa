#pragma once

// What keeps every part of a window whole and in reach when the window or the screen is smaller than its
// content.

#include "controls/panels/PlainControls.h"

#include <QBoxLayout>

/// A row of buttons. Without room for all of them it breaks into lines that end at the right edge; the last
/// buttons stay on the last line.
class ButtonRow : public QHBoxLayout {
public:
    using QHBoxLayout::QHBoxLayout;

    QSize sizeHint() const override;
    QSize minimumSize() const override;
    QSize maximumSize() const override;
    void setGeometry(const QRect &bounds) override;

private:
    /// Returns the height of all lines but one.
    int breakIntoLines(const QRect &room);

    int addedHeight_ = 0;
};

/// Where on that screen a window may lie without its frame: all of it then shows.
QRect roomOn(const QScreen &screen);

/// The parts of a window, one under the other. A window never needs more than its screen has: the highest
/// part gives way, and should scroll.
class WindowColumn : public QVBoxLayout {
public:
    using QVBoxLayout::QVBoxLayout;

    QSize minimumSize() const override;
};

/// Asks for the room that its content wants, and scrolls it when there is less.
class ContentBox : public TEScrollBox {
public:
    explicit ContentBox(QWidget *content);

    QSize sizeHint() const override { return content()->sizeHint() + barSizes(); }
    QSize minimumSizeHint() const override { return content()->minimumSizeHint() + barSizes(); }
    bool hasHeightForWidth() const override { return content()->hasHeightForWidth(); }
    int heightForWidth(int width) const override;

protected:
    bool event(QEvent *event) override;

private:
    QSize barSizes() const;
};

/// As high as its content while there is room; it scrolls that instead of squeezing it.
class StripBox : public ContentBox {
public:
    explicit StripBox(QWidget *content);

    QSize minimumSizeHint() const override;
    bool hasHeightForWidth() const override { return false; }
};

/// Scrolls whatever hides `control`, or a part of it, until it shows.
void scrollIntoView(QWidget &control);
