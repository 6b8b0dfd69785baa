#pragma once

#include <QString>

class ScreenWindow;
struct TradeSide;

/// A list that can be narrowed to one customer or supplier.
class IThirdPartyFilter {
public:
    /// Shows the result at once; an empty code stands for all.
    virtual void SetThirdPartyFilter(const QString &code) = 0;

protected:
    ~IThirdPartyFilter() = default;
};

/// Opens such a list on that third party, and on the tab `filterId` unless that is -1.
void showForThirdParty(ScreenWindow &caller, int listId, const QString &code, int filterId = -1);

/// The form of that third party: a customer's, a prospect's or a supplier's.
int ThirdPartyScreenId(const TradeSide &side, const QString &code);
