#pragma once

#include <QSize>

class QAbstractButton;
class QStyleOptionButton;

/// What a style can't do for a check box or a radio button: wrap and align its caption.
struct ChoiceLook {
    Qt::Alignment horizontal = Qt::AlignLeft;
    Qt::Alignment vertical = Qt::AlignVCenter;
    bool markOnRight = false;
    bool wordWrap = false;
    bool pushLike = false;

    bool operator==(const ChoiceLook &) const = default;
    bool isPlain() const { return *this == ChoiceLook(); }

    /// Tells the button's layout that its size may have changed.
    void applyTo(QAbstractButton &button) const;
    /// The size wanted within `width`; -1 leaves the width to be chosen.
    QSize size(const QAbstractButton &button, int width = -1) const;
    void paint(QAbstractButton &button, QStyleOptionButton option) const;
};
