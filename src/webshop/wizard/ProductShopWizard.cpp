#include "webshop/wizard/ProductShopWizard.h"

#include "business/RecordTypes.h"
#include "business/company/ProductParameters.h"
#include "controls/edits/ButtonEdits.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/messages/Prompts.h"
#include "screens/options/OptionsDialog.h"
#include "screens/windows/LookupHandles.h"
#include "screens/windows/ScreenRegistry.h"
#include "webshop/upload/Selection.h"

namespace {

constexpr TextId WizardCaption{12545};
constexpr TextId NotACustomer{12546};

} // namespace

QString TfrmWdSiteWebVy::GetCaption() const
{
    return FormatText(WizardCaption, GetAppParamsVy().GetSiteAddress());
}

int TfrmWdSiteWebVy::GetOptionsPage() const
{
    return OptionsPage::WebShop;
}

void TfrmWdSiteWebVy::SetReceiveMode(bool receive)
{
    TfrmWdSiteWeb::SetReceiveMode(receive);
    wizard().SetHeaderImage(loadResIcon(receive ? PictureName::WebReceive : PictureName::WebSend));
}

void TfrmWdSiteWebVy::OpenCreatedOrders()
{
    // Each has a tag of its own, or one window would show them in turn.
    for (const int key : std::as_const(link().Fetcher->CreatedOrders))
        OpenNavigator(DocType::SalesOrder, {.key = key, .tag = key});
}

void TfrmWdSiteWebVy::PrepareSelector(TfrmNavigator &list)
{
    const TFormHandle *handle = FormHandles().FindByPicker(list.Handle());
    const auto *edit = handle ? qobject_cast<const TEButtonEdit *>(handle->Control) : nullptr;
    if (edit && !edit->text().isEmpty())
        list.SetKey(edit->text());
}

void TfrmWdSiteWebVy::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    const TFormHandle *handle = FormHandles().FindByPicker(picker);
    if (handle && handle->listId == RecordType::Customer && isProspect(selection.Values.value(0)))
        showError(LoadText(NotACustomer));
    else
        TfrmWdSiteWeb::ReceiveSelection(picker, selection);
}
