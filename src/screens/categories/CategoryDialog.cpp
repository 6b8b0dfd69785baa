#include "screens/categories/CategoryDialog.h"

#include "controls/edits/TextEdits.h"

void TfrmDPropCategories::CreateControls()
{
    using namespace Form;
    constexpr int LongestName = 30;
    addContent(Stack{make(tr("Nom"), edtNom).named("edtNom"),
                     make(tr("Description"), memDesc).lines(4).grow().named("memDesc")});
    edtNom->SetEditFormat(ecNormal, LongestName);
    addOkCancel();
}

TModalResult ShowCategoryDialog(QString &name, QString &description)
{
    const auto dialog = create<TfrmDPropCategories>();
    dialog->edtNom->SetValue(name);
    dialog->memDesc->SetValue(description);
    const TModalResult answer = dialog->ShowModal();
    name = dialog->edtNom->text();
    description = dialog->memDesc->Text();
    return answer;
}
