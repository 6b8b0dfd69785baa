#pragma once

// The states of a quote, which `veEtat` holds: 0 for none, and from 1 those that the company names itself.
//
// For another one, raise the count and give it a row in ParameterTable.cpp; all that lists them follows.

#include <QList>
#include <QString>

inline constexpr int QuoteStateCount = 10;

/// Those that the program sets.
enum QuoteState { PendingQuote = 1, TransformedQuote = 4 };

struct NamedQuoteState {
    int state;
    QString name; ///< as the open company calls it
};
QList<NamedQuoteState> quoteStates();
/// Empty for a number that is no state.
QString nameOfQuoteState(int state);
/// The company's parameter that holds its name.
QString parameterOfQuoteState(int state);
