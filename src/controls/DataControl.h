#pragma once

#include "business/ControlBinding.h"

#include <QFocusEvent>
#include <QWheelEvent>

/// Calls the handler, if there is one, and shows what it throws. The handler may replace itself.
void fireEvent(NotifyEvent handler, QObject *sender);

/// False when the focus is only lent to a pop-up, a menu or another window.
bool leavesControl(const QFocusEvent &event);

/// What all bindable widgets share: the change and exit events, and being disabled when read-only.
///
/// `OnChange` fires whenever the value changes, by the user or by the program. A binder takes both events
/// over; a screen that wants to listen as well connects to the widget's signals.
template <class Widget>
class DataControl : public Widget, public virtual IEDataControl {
public:
    explicit DataControl(QWidget *parent) : Widget(parent) {}

    NotifyEvent OnChange;
    NotifyEvent OnExit;

    void SetReadOnly(bool readOnly) override { this->setEnabled(!readOnly); }
    NotifyEvent GetOnChange() const override { return OnChange; }
    void SetOnChange(NotifyEvent handler) override { OnChange = std::move(handler); }
    NotifyEvent GetOnExit() const override { return OnExit; }
    void SetOnExit(NotifyEvent handler) override { OnExit = std::move(handler); }

protected:
    void DoChange() { fireEvent(OnChange, this); }
    /// Makes a complete value of what was typed, just before `OnExit`.
    virtual void settle() {}

    /// Scrolling a page must not change the values that pass under the pointer.
    void wheelWhenFocused(QWheelEvent *event)
    {
        if (this->hasFocus())
            Widget::wheelEvent(event);
        else
            event->ignore();
    }

    void focusOutEvent(QFocusEvent *event) override
    {
        Widget::focusOutEvent(event);
        if (leavesControl(*event)) {
            settle();
            fireEvent(OnExit, this);
        }
    }
};

/// The value as an edit shows it: empty for Empty, Null and what has no text.
QString shownText(const QVariant &value);
