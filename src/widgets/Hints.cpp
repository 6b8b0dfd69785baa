#include "widgets/Hints.h"

#include <QKeySequence>

QString hintWithKey(const QString &hint, const QKeySequence &key)
{
    return hint.isEmpty() || key.isEmpty() ? hint
                                           : hint + " (" + key.toString(QKeySequence::NativeText) + ')';
}
