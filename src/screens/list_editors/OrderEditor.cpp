#include "screens/list_editors/OrderEditor.h"

#include "controls/edits/CheckAndRadio.h"
#include "platform/Translation.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId NamePrompt{1137};
constexpr TextId NewName{1138};

constexpr char Ascending[] = "ASC";
constexpr char Descending[] = "DESC";

} // namespace

TfrmDPropOrder::TfrmDPropOrder(const DefinitionRequest &request)
    : FieldPicker(DefinitionKind::Order, request, {::tr("Paramétrage des tris"), NewName, NamePrompt}),
      order_(request.masterTable)
{
}

void TfrmDPropOrder::CreateControls()
{
    using namespace Form;
    addContent(Stack{declarePicker(), Group{tr("Propriétés"), choices({}, {{Ascending, tr("As&cendant")},
                                                                           {Descending, tr("Descen&dant")}})
                                                                  .caption(tr("Ordre de tri :"))
                                                                  .inRow()
                                                                  .into(direction_)}}
                   .grow());
    addValidateCancel();
    direction_->OnChange = [this](QObject *) {
        if (TOrderColumn *column = order_.FindColumn(currentPath()); column && !showing_)
            column->SetSortOrder(direction_->Value() == Ascending ? soAscending : soDescending);
    };

    load([this](const QString &fileName) { loadDefinition(order_, fileName); });
    refill();
}

void TfrmDPropOrder::showProperties()
{
    const QScopedValueRollback showing(showing_, true);
    const TOrderColumn *column = order_.FindColumn(currentPath());
    direction_->SetValue(!column || column->SortOrder() == soAscending ? Ascending : Descending);
    direction_->SetReadOnly(!column || isReadOnly());
}

bool TfrmDPropOrder::CanAccept()
{
    order_.SetListType(request_.listId);
    order_.SetSystem(false);
    return save([this](const QString &fileName) { order_.SaveToFile(fileName); });
}

TModalResult EditSortOrder(const DefinitionRequest &request)
{
    return create<TfrmDPropOrder>(request)->ShowModal();
}
