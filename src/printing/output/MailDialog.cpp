#include "printing/output/MailDialog.h"

#include "controls/edits/ListEdits.h"
#include "controls/panels/PlainControls.h"
#include "printing/output/FormatDevices.h"

namespace {

constexpr TextId ModelCaption{500};
constexpr TextId FormatCaption{501};

} // namespace

void TfrmMailInfo::CreateControls()
{
    using namespace Form;
    addContent(Stack{note(remark_).when(!remark_.isEmpty()),
                     make(LoadText(ModelCaption), model_).named("model").stretch(),
                     make(LoadText(FormatCaption), format_).named("format").stretch()});
    addOkCancel();
    ActiveControl = btnOk; // what is proposed is nearly always right, and Enter in a list only moves on

    for (int i = 0; i < models_.count(); ++i) {
        model_->AddItem(models_.Values()[i], models_.itemText(i));
        model_->setItemIcon(i, models_.itemIcon(i));
    }
    model_->SetValue(models_.Value());
    for (const TFormatDevice &format : formats_)
        if (format.forMail)
            format_->AddItem(format.Key, format.Description);
    format_->SetItemIndex(std::max(format_->findData(proposedKey_), 0));
}

QString TfrmMailInfo::ModelFile() const
{
    return model_->Value();
}

QString TfrmMailInfo::FormatKey() const
{
    return format_->Value();
}
