#include "screens/list_editors/ListPropertiesDialog.h"

#include "business/objects/ObjectRegistry.h"
#include "business/objects/TableObject.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/ProgramFacts.h"
#include "screens/list_editors/DefinitionsPage.h"
#include "widgets/HelpContext.h"
#include "widgets/Look.h"

namespace {

QString tableOfList(int listId)
{
    const ObjDataClass *type = FindObjDataClass(listId);
    const std::unique_ptr<TAppObjData> object = type ? type->create(nullptr) : nullptr;
    const auto *stored = dynamic_cast<const TAppObjDB *>(object.get());
    return stored ? stored->TableName : QString();
}

} // namespace

QString TfrmDPropList::GetCaption() const
{
    return tr("Propriétés");
}

QSize TfrmDPropList::sizeHint() const
{
    constexpr int Characters = 80, Lines = 15;
    const QSize line = editSize(*this, Characters);
    return TfrmDialog::sizeHint().expandedTo({line.width(), Lines * line.height()});
}

void TfrmDPropList::CreateControls()
{
    settings_.Assign(request_.settings);
    const DefinitionRequest list{request_.listId, request_.masterTable.isEmpty()
                                                      ? tableOfList(request_.listId)
                                                      : request_.masterTable};
    Form::Items pages{declareGeneral()};
    for (const auto kind : {DefinitionKind::Columns, DefinitionKind::Filter, DefinitionKind::Order})
        pages.push_back(
            (new DefinitionsPage(*this, kind, list, settings_, [this] { setModified(true); }))->declare());

    TEPageControl *tabs = nullptr;
    addContent(Form::Tabs{pages}.named("PageControl").into(tabs));
    tabs->OnChange = [this, tabs](QObject *) { setHelpContext(*this, helpContextOf(tabs->ActivePage())); };
    if (!GetAppVars().Features.testFlag(Feature::ListCategories)) {
        tabs->setCurrentIndex(1);
        tabs->setTabVisible(0, false);
    }

    addOkCancel();
    btnApply = addButton(tr("A&ppliquer"), [this] { apply(); });
    btnApply->setObjectName("btnApply");
    showGeneral();
    setModified(false);
}

Form::Item TfrmDPropList::declareGeneral()
{
    using namespace Form;
    return Page{
        tr("Général"),
        make(tr("Afficher la boîte de regroupement"), chkShowGroupPanel).wide().named("chkShowGroupPanel"),
        make(tr("Afficher les filtres systèmes"), chkShowSystemFilters).wide().named("chkShowSystemFilters"),
        Group{
            tr("Catégories"),
            make(tr("Afficher les catégories"), chkShowCategories).wide().named("chkShowCategories"),
            make(tr("Afficher le contenu des sous-catégories"), chkShowSubCategories)
                .wide()
                .named("chkShowSubCategories"),
            make(tr("Afficher la description"), chkShowCategoriesDesc).wide().named("chkShowCategoriesDesc"),
            make(tr("Largeur de la liste"), speCategoriesWidth).width(6).named("speCategoriesWidth")}}
        .help(HelpContext);
}

void TfrmDPropList::showGeneral()
{
    chkShowGroupPanel->SetValue(settings_.ShowGroupPanel());
    chkShowCategories->SetValue(settings_.ShowCategories());
    chkShowSubCategories->SetValue(settings_.ShowSubCategories());
    chkShowCategoriesDesc->SetValue(settings_.ShowCategoriesDesc());
    chkShowSystemFilters->SetValue(false);
    speCategoriesWidth->setRange(10, 500);
    speCategoriesWidth->SetValue(settings_.CategoriesWidth());

    const NotifyEvent changed = [this](QObject *) { setModified(true); };
    speCategoriesWidth->OnChange = changed;
    for (TECheckBox *box : {chkShowGroupPanel, chkShowCategories, chkShowSubCategories, chkShowCategoriesDesc,
                            chkShowSystemFilters})
        box->OnChange = changed;
}

void TfrmDPropList::setModified(bool modified)
{
    setWindowTitle(GetCaption() + (modified ? " *" : ""));
    btnOk->setEnabled(modified);
    btnApply->setEnabled(modified);
}

bool TfrmDPropList::apply()
{
    settings_.SetCategoriesWidth(speCategoriesWidth->value());
    settings_.SetShowGroupPanel(chkShowGroupPanel->Checked());
    settings_.SetShowCategories(chkShowCategories->Checked());
    settings_.SetShowSubCategories(chkShowSubCategories->Checked());
    settings_.SetShowCategoriesDesc(chkShowCategoriesDesc->Checked());

    TListProperties &owners = request_.settings;
    TListProperties former;
    former.Assign(owners);
    owners.Assign(settings_);
    owners.Modified = true;
    SendMessageToAllForms(WM_SAVELAYOUT{request_.owner, request_.listId});
    if (owners.Modified) {
        owners.Assign(former);
        return false;
    }
    SendMessageToAllForms(WM_RELOADLISTSETTINGS{request_.listId});
    return true;
}

TModalResult ShowListProperties(const ListPropertiesRequest &request)
{
    return create<TfrmDPropList>(request)->ShowModal();
}
