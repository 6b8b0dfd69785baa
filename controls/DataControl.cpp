#include "controls/DataControl.h"

#include "platform/Error.h"
#include "platform/Value.h"

void fireEvent(NotifyEvent handler, QObject *sender)
{
    if (handler)
        guarded([&] { handler(sender); });
}

bool leavesControl(const QFocusEvent &event)
{
    return event.reason() != Qt::PopupFocusReason && event.reason() != Qt::MenuBarFocusReason &&
           event.reason() != Qt::ActiveWindowFocusReason;
}

QString shownText(const QVariant &value)
{
    return convertValue<QString>(value).value_or(QString());
}
