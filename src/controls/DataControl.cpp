#include "controls/DataControl.h"

#include "platform/Error.h"
#include "platform/values/Value.h"

#include <QApplication>

void fireEvent(NotifyEvent handler, QObject *sender)
{
    if (handler)
        guarded([&] { handler(sender); });
}

bool leavesControl(const QFocusEvent &event)
{
    if (const QWidget *popup = QApplication::activePopupWidget();
        popup && popup->isAncestorOf(QApplication::focusWidget()))
        return false;
    return event.reason() != Qt::PopupFocusReason && event.reason() != Qt::MenuBarFocusReason &&
           event.reason() != Qt::ActiveWindowFocusReason;
}

QString shownText(const QVariant &value)
{
    return convertValue<QString>(value).value_or(QString());
}
