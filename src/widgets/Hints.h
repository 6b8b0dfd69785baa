#pragma once

class QKeySequence;
class QString;

/// The hint of a button, with the key that does the same in brackets.
QString hintWithKey(const QString &hint, const QKeySequence &key);
