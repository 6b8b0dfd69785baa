#pragma once

#include <QObject>

#include <functional>

class QWidget;

/// Work that the user needn't wait for, and that is wasted on a widget which nobody sees: it runs once the
/// widget has been painted, hence for a hidden or covered one when that comes into sight. Requests that
/// arrive meanwhile count as one. It never runs inside a transaction, and what it throws is shown.
class AfterPicture : public QObject {
public:
    /// It belongs to the widget.
    AfterPicture(QWidget &widget, std::function<void()> work);

    void request();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget &widget_;
    std::function<void()> work_;
    bool requested_ = false;
};
