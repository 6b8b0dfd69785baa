#pragma once

#include "controls/panels/PlainControls.h"

class QTabWidget;

/// Stands beside the tabs of `pages`, and is shortened rather than cover them. What needs no answer is told
/// here, since a box would take the keys of somebody who types on.
class CornerLabel : public TELabel {
public:
    explicit CornerLabel(QTabWidget &pages);

    void say(const QString &text) { put(text, false); }
    void warn(const QString &text) { put(text, true); }

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return {0, TELabel::minimumSizeHint().height()}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void put(const QString &text, bool bold);

    const QTabWidget &pages_;
};
