#include "document_screens/ThirdPartyFilter.h"

#include "foundation/company/Database.h"
#include "screens/windows/Navigator.h"
#include "settlements/TradeSide.h"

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
    const QVariant type = GetAppDatabase().value("SELECT clType FROM Client WHERE clID=?", {code});
    return valueAs<QString>(type) == "P" ? RecordType::Prospect : RecordType::Customer;
}
