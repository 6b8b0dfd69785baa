#pragma once

#include "platform/database/SqlTokens.h"

#include <QDateTime>
#include <QVariant>

#include <array>

/// A statement of the file dialect in the words of SQLite: `#…#` is a stored date and `TOP n` a LIMIT.
/// Where it changes nothing else, literals are parameters, so that statements of one shape have one text.
struct Translation {
    QString sql;
    /// One for each parameter of `sql`: the literal that stood there, or Empty where the statement had a "?".
    QVariantList literals;
    bool hasLiterals = false;
};

/// Throws for a date that doesn't exist and for more than one statement.
Translation translateFileDialect(SqlTokens tokens);

/// `tokens` without the ";" that may end them; throws when another statement follows.
SqlTokens singleStatement(SqlTokens tokens);

/// The one stored form of a moment: YYYY-MM-DD HH:MM:SS. Throws for a year that doesn't fit.
using StoredMoment = std::array<char, 19>;
StoredMoment storedMoment(const QDateTime &moment);

/// Reads that form, or a date alone; invalid for anything else.
QDateTime readMoment(std::string_view text);
