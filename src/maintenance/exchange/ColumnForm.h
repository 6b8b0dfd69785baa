#pragma once

#include <QDate>
#include <QString>

#include <optional>

/// How a column writes its numbers and dates. Where one value alone could mean two things, such as "1.250" or
/// "05/03/2026", all the others decide. The settings of the computer have no say.
class ColumnForm {
public:
    void learn(const QString &value);
    bool hasDecimalComma() const { return hasDecimalComma_; }
    bool hasDecimalPoint() const { return hasDecimalPoint_; }
    /// The digits of the first number, such as "1.250", whose point or comma may part decimals or thousands.
    const QString &ambiguousNumber() const { return ambiguous_; }

    /// Blanks, currencies and the like around the digits are passed over; "(12,50)" is negative. The decimal
    /// sign is `usualDecimalSign` when no value of the column proves another. An apostrophe may part
    /// thousands or be the comma of "12'50".
    std::optional<double> number(const QString &value, QChar usualDecimalSign = ',') const;
    /// Day, month and year, month, day and year, or year, month and day. A time behind them is passed over. A
    /// year of two digits comes last, and is at most 20 years ahead.
    std::optional<QDate> date(const QString &value) const;

private:
    bool hasDecimalComma_ = false, hasDecimalPoint_ = false, hasDecimalApostrophe_ = false;
    QString ambiguous_;
    bool monthComesFirst_ = false;
};

/// Whether a spreadsheet has shortened a long code to something like "8,41001E+12".
bool isRoundedCode(const QString &value);

/// Whether a formula has failed there: "#DIV/0!", "#N/D", "Err:502", or "####" for a value that was too wide.
bool isFormulaError(const QString &value);

/// False for nothing, for the words that say so, and for a number that is 0.
bool meansYes(const QString &value);
