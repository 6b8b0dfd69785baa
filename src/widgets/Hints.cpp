#include "widgets/Hints.h"

#include <QAction>
#include <QKeySequence>

QString hintWithKey(const QString &hint, const QKeySequence &key)
{
    return hint.isEmpty() || key.isEmpty() ? hint
                                           : hint + " (" + key.toString(QKeySequence::NativeText) + ')';
}

void nameKeyInHint(QAction &action, const QKeySequence &key)
{
    action.setToolTip({}); // then it is the caption
    action.setToolTip(hintWithKey(action.toolTip(), key));
}
