#pragma once

// The vocabulary of settlements: the rules that give a due date, and the means of payment. Codes are what is
// stored and passed around; labels are only shown.

#include "foundation/installation/NumberedTexts.h"

#include <QDate>
#include <QStringList>

namespace DueRule {
inline constexpr char Cash[] = "CPT";
inline constexpr char Net[] = "NET";
inline constexpr char FixedDay[] = "NL";
inline constexpr char EndOfMonth[] = "FM";
inline constexpr char EndOfMonthThenFixedDay[] = "FML";
inline constexpr char EndOfTenDays[] = "FD";
inline constexpr char FromEndOfMonth[] = "FMJ";
} // namespace DueRule

namespace Means {
inline constexpr char Cheque[] = "CHQ";
inline constexpr char Cash[] = "ESP";
inline constexpr char CreditNote[] = "AVO";
inline constexpr char Receipt[] = "RCB";
} // namespace Means

struct TCalculDateEcheance {
    QDate Date = {};       ///< from which the delay runs
    QString ModePmnt = {}; ///< a `DueRule`, whatever its case; any other text only adds the delay
    int NbrJ = 0;          ///< the delay, in days
    int Jour = 0;          ///< the day of the month, for the rules that need one; brought within 1 to 31
    bool MoisCpt = false;  ///< a delay that is a multiple of 30 counts as calendar months
};

/// No date without a base date. The 31st already ends its period of ten days, and stays.
QDate CalcDateEcheance(const TCalculDateEcheance &calculation);
int MonthLength(QDate date);
bool NeedsDayOfMonth(const QString &rule);
bool isCashRule(const QString &rule);

/// Between amounts of one sign, the one nearer to zero is less: -3 is less than -5. Any negative amount is
/// less than zero and than any positive one.
bool CurrLess(Currency a, Currency b);
inline bool CurrGreater(Currency a, Currency b)
{
    return CurrLess(b, a);
}
/// Zero counts as positive.
inline bool SameSign(Currency a, Currency b)
{
    return (a < 0) == (b < 0);
}

/// Codes with their labels, in the order in which lists offer them.
class TPaiement {
public:
    const QStringList &codes() const { return codes_; }
    const QStringList &labels() const { return labels_; }
    /// Empty unless the code is there exactly so.
    QString GetLibelle(const QString &code) const { return labels_.value(codes_.indexOf(code)); }

protected:
    void AddValue(const QString &code, TextId label);

private:
    QStringList codes_;
    QStringList labels_;
};

/// The rules.
class TModePaiement : public TPaiement {
public:
    TModePaiement();
};

/// The means of payment.
class TMoyenPaiement : public TPaiement {
public:
    explicit TMoyenPaiement(bool withCreditNote = true);
};
