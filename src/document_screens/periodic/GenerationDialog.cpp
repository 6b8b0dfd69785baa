#include "document_screens/periodic/GenerationDialog.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "printing/SharedTexts.h"
#include "screens/windows/LookupHandles.h"

namespace {

constexpr TextId UnknownCustomer{12021};
constexpr TextId UpToCaption{12022};
constexpr TextId RereadCustomers{12026};
constexpr TextId DatedToday{12028};
constexpr TextId UpToRequired{24305};

} // namespace

void TfrmNGenerer::CreateControls()
{
    using namespace Form;
    addContent(Stack{Group{from_.kindName(), from_.item(LoadText(Text::From), "bteClientDu"),
                           to_.item(LoadText(Text::To), "bteClientAu")},
                     make(LoadText(UpToCaption), date_).named("daeDate").dateSense(DateSense::Own),
                     make(LoadText(DatedToday), datedToday_).named("chkDateJour").wide(),
                     make(LoadText(RereadCustomers), reread_).named("chkRelire").wide()});
    addOkCancel();
    date_->SetDate(today());
    datedToday_->setChecked(true);
    reread_->setChecked(true);
}

void TfrmNGenerer::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    const TFormHandle *handle = FormHandles().FindByPicker(picker);
    TfrmDialog::ReceiveSelection(picker, selection);
    if (handle && handle->Control == &from_.edit() && to_.code().isEmpty())
        to_.edit().SetText(from_.code());
}

bool TfrmNGenerer::CanAccept()
{
    const auto refuse = [this](TextId reason, QWidget &control) {
        showError(LoadText(reason));
        focusControl(control);
        return false;
    };
    for (const PartyEdit *bound : {&from_, &to_}) {
        if (!bound->code().isEmpty() && !bound->partyName())
            return refuse(UnknownCustomer, bound->edit());
    }
    return date_->Date().isValid() || refuse(UpToRequired, *date_);
}

GenerationRequest TfrmNGenerer::request() const
{
    return {.customerFrom = from_.code(),
            .customerTo = to_.code(),
            .upTo = date_->Date(),
            .datedToday = datedToday_->Checked(),
            .rereadCustomer = reread_->Checked()};
}
