#pragma once

#include <QString>

#include <functional>
#include <optional>

/// Is given the present code; no answer cancels.
using AskNewCode = std::function<std::optional<QString>(const QString &code)>;

/// Gives an article another code in every table that refers to it, user columns included, all or nothing. The
/// suppliers' own references stay, also where they happen to equal the code.
///
/// It needs the right to modify articles and, once the new code is there, the company for itself: no other
/// program may have it open, and none gets in meanwhile. The caller has closed the windows that hold records.
/// The user is told of the outcome, unless he cancelled or gave an empty code.
///
/// Gives the new code, in capitals and trimmed; empty when nothing has changed.
QString changeArticleCode(const QString &code, const AskNewCode &askNewCode);
