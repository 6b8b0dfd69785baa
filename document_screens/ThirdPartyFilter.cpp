#include "document_screens/ThirdPartyFilter.h"

#include "screens/N.h"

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
