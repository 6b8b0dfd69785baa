#pragma once

#include <QString>

#include <functional>

class TFilterPredicates;
class TListAliases;

/// The condition of the program's predicates or of the user's, without those on the paths that `isLeftOut`
/// names; empty when none applies. What was typed gets in only as a literal of its column's type. Throws for
/// a column that is unknown or secret.
QString BuildPredicatesSQL(const TFilterPredicates &predicates, bool system, const TListAliases &aliases,
                           const std::function<bool(const QString &path)> &isLeftOut = {});
