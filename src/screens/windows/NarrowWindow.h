#pragma once

// What keeps every part of a window whole and in reach when the window is narrower than its content.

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

/// As high as its content while there is room; it scrolls that instead of squeezing it.
class StripBox : public TEScrollBox {
public:
    explicit StripBox(QWidget *content);

    QSize sizeHint() const override { return content()->sizeHint() + QSize(0, barHeight()); }
    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent *event) override;

private:
    int barHeight() const;
};

/// Scrolls whatever hides `control` until it shows.
void scrollIntoView(QWidget &control);
