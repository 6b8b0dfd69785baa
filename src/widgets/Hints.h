#pragma once

class QAction;
class QKeySequence;
class QString;

/// The hint of a button, with the key that does the same in brackets.
QString hintWithKey(const QString &hint, const QKeySequence &key);
/// The same for an action whose key its window answers, so that it has no shortcut of its own.
void nameKeyInHint(QAction &action, const QKeySequence &key);
