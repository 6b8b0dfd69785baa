#include "document_screens/ThirdPartyFilter.h"

#include "screens/windows/Navigator.h"
#include "settlements/TradeSide.h"
#include "settlements/third_parties/StoredParties.h"

void showForThirdParty(ScreenWindow &caller, int listId, const QString &code, int filterId)
{
    const auto narrow = [&](TfrmNavigator &list) {
        if (filterId != -1 && list.GetFilterId() != filterId)
            list.SetFilterId(filterId);
        if (auto *filter = dynamic_cast<IThirdPartyFilter *>(&list))
            filter->SetThirdPartyFilter(code);
    };
    caller.openScreen(listId, {.filterId = filterId, .prepare = narrow});
}

int ThirdPartyScreenId(const TradeSide &side, const QString &code)
{
    if (side.isPurchases)
        return RecordType::Supplier;
    const auto party = storedParty(side, code);
    return party && party->isProspect() ? RecordType::Prospect : RecordType::Customer;
}
