#include "settlements/SettlementLinks.h"

SettlementLinks &settlementLinks()
{
    static SettlementLinks links;
    return links;
}
