#include "business/company/QuoteStates.h"

#include "business/company/Parameters.h"

QList<NamedQuoteState> quoteStates()
{
    QList<NamedQuoteState> states;
    for (int state = 1; state <= QuoteStateCount; ++state)
        states.append({state, nameOfQuoteState(state)});
    return states;
}

QString nameOfQuoteState(int state)
{
    return GetAppParams().text(parameterOfQuoteState(state));
}

QString parameterOfQuoteState(int state)
{
    return "soEtatDev" + QString::number(state);
}
