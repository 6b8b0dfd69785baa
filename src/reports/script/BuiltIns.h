#pragma once

#include <QString>

#include <optional>

class QJSEngine;

/// Takes from a new engine every built-in that a report doesn't need. Texts, numbers, dates, `Math` and plain
/// arrays remain.
///
/// The engine notices an interruption, or a recursion without end, only in script code and never inside a
/// built-in. So those that can call back or run long are put behind a function of script, which first refuses
/// what is too large: more than 100,000 items, more than a million characters, or a pattern that could take
/// long on its text.
void restrictBuiltIns(QJSEngine &engine);

struct RefusedCode {
    int line;
    QString reason;
};

/// The first "use strict" or class. In such code a function that ends by calling itself becomes a
/// loop of the engine's, which nothing interrupts.
std::optional<RefusedCode> findStrictCode(const QString &source);
