#include "document_screens/periodic/PeriodicInvoiceForm.h"

#include "business/objects/ControlLinks.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/pickers/PeriodicityBox.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "platform/Translation.h"
#include "platform/values/Clock.h"

#include <QLabel>

using namespace Form;

namespace {

constexpr TextId FrequencyCaption{12081};
constexpr TextId LastInvoiceCaption{12082};
constexpr TextId NextInvoiceCaption{12083};

} // namespace

void TfrmNDFFactPerio::CreateControls()
{
    TfrmNDForm::CreateControls();
    createPeriodicityBox();
    const auto startOrToday = [this] {
        return std::max(today(), dataObject()->field("fpDateDebut").GetAsDate());
    };
    addPage(Page{::tr("Détail"), modelItem(), shown("fldveNom").caption(::tr("Nom du client")),
                 Group{TEPeriodiciteGroupBox::heading(), control(periodicity_).wide()},
                 Group{::tr("Période de facturation"),
                       Row{field("fpDateDebut").dateSense(DateSense::Coming),
                           field("fpDateFin").dateSense(DateSense::Coming, startOrToday)}}});
}

Item TfrmNDFFactPerio::modelItem()
{
    constexpr int NumberWidth = 20;
    const auto formOfModel = [this](QObject *, LookupPurpose purpose) {
        return purpose == LookupPurpose::OpenRecord ? objectAs<TVyFactPerio>().modelType() : Screen::None;
    };
    // Without a refresh, the number of a picked document would be looked up again, and might find another.
    return lookup("fldveNumero", {.listId = Screen::recordOf(Screen::SalesDocuments),
                                  .table = "PceVenEnt",
                                  .keyColumn = "veID",
                                  .displayColumn = "veNumero",
                                  .targetField = "fpveID",
                                  .refreshAfterPick = true,
                                  .filterId = DocType::SalesInvoice,
                                  .onGetListId = formOfModel})
        .caption(::tr("Facture de référence"))
        .width(NumberWidth);
}

void TfrmNDFFactPerio::createPeriodicityBox()
{
    using Box = TEPeriodiciteGroupBox;
    auto &rule = objectAs<TVyFactPerio>();
    Box &box = *Box::CreateEx(this, rule, Box::ShowLastDate | Box::ShowNextDate);
    const std::pair<QObject *, const char *> links[] = {{box.imePeriodicite, "fpFrequence"},
                                                        {box.ramPeriodicite, "fpTypeFreq"},
                                                        {box.imeTypeJour, "fpTypeJour"},
                                                        {box.imeJourSem1, "fpJourSem"},
                                                        {box.imeJourSem2, "fpJourSem"},
                                                        {box.imeMois1, "fpMois"},
                                                        {box.imeMois2, "fpMois"},
                                                        {box.spnJour, "fpNumJour"},
                                                        {box.daeDerniere, "fpDatePrec"},
                                                        {box.daeProchaine, "fpDateSuiv"}};
    for (const auto &[editor, name] : links)
        rule.GetCtrlLinks().AddLink(editor, name);
    box.daeDerniere->setEnabled(false);
    box.daeProchaine->Completion.sense = DateSense::Coming;
    box.lblFrequence->setText(LoadText(FrequencyCaption));
    box.lblDerniere->setText(LoadText(LastInvoiceCaption));
    box.lblProchaine->setText(LoadText(NextInvoiceCaption));

    periodicity_ = &box;
    rule.OnPeriodicityChanged = [shown = QPointer(&box)](TVyFactPerio &) {
        if (shown)
            shown->UpdateControls();
    };
    box.UpdateControls();
}

bool TfrmNDFFactPerio::DoAppend()
{
    if (!TfrmNDForm::DoAppend())
        return false;
    dataObject()->field("fpDateDebut").SetAsDate(today());
    // A proposal is no change that closing would have to ask about.
    dataObject()->SetModified(false);
    return true;
}

void TfrmNDFFactPerio::DataChanged()
{
    TfrmNDForm::DataChanged();
    const auto hasEnded = [this](BusyFlag operation) { return dataObject()->OperationEnded(operation); };
    if (periodicity_ && std::ranges::any_of(QList{bfLoading, bfAppending, bfCancelling}, hasEnded))
        periodicity_->UpdateControls();
}
