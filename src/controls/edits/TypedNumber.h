#pragma once

#include <QString>

/// A number as a person has typed or pasted it, read without a guess.
///
/// A single "." or "," is the decimal separator. Where the other one is the region's, it isn't read before
/// exactly three digits, since it may stand for thousands there; only after a leading 0 it can't. Thousands
/// separators count only as the program shows them: between groups of three digits, before a decimal
/// separator. Blanks, "€" and "%" are passed over.
struct TypedNumber {
    /// Without any digit it is 0.
    explicit TypedNumber(const QString &text);

    bool readable = false;
    bool negative = false;
    QString whole;    ///< its digits, without leading zeros
    QString fraction; ///< its digits, as typed

    /// "-1250.50"
    QString plain() const;
    double toDouble() const { return plain().toDouble(); }
    /// Why an edit with that many decimals can't keep it; empty when it can.
    QString objection(int decimals) const;
};
