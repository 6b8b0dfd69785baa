#include "document_screens/transfer/GroupingDialog.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "document_screens/SharedTexts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "widgets/HelpContext.h"

namespace {

constexpr TextId SalesCaption{11637};
constexpr TextId Period{11638};
constexpr TextId FirstDate{11639};
constexpr TextId LastDate{11640};
constexpr TextId FirstParty{11641};
constexpr TextId LastParty{11642};
constexpr TextId InvoiceDate{11643};
constexpr TextId PurchasesCaption{11650};
constexpr TextId SelectedNotes{11654};
constexpr TextId NotesByCriteria{11655};
constexpr TextId TooManySelected{11656};

constexpr int SalesHelp = 1902;
constexpr int PurchasesHelp = 1903;

constexpr char BySelection[] = "S";
constexpr char ByCriteria[] = "C";

} // namespace

QString TfrmNRegroupBL::GetCaption() const
{
    return LoadText(sale_ ? SalesCaption : PurchasesCaption);
}

void TfrmNRegroupBL::CreateControls()
{
    using namespace Form;
    setHelpContext(*this, sale_ ? SalesHelp : PurchasesHelp);
    const auto date = [](TextId caption, TEDateEdit *&edit, const QString &name) {
        return make(LoadText(caption), edit).named(name).dateSense(DateSense::Past);
    };
    addContent(
        Stack{choices({}, {{BySelection, LoadText(SelectedNotes)}, {ByCriteria, LoadText(NotesByCriteria)}})
                  .wide()
                  .into(mode_),
              Stack{Group{LoadText(Period), Row{date(FirstDate, daeDateBLDu, "daeDateBLDu"),
                                                date(LastDate, daeDateBLAu, "daeDateBLAu")}},
                    Group{firstParty_.kindName(), firstParty_.item(LoadText(FirstParty), "bteTiersDu"),
                          lastParty_.item(LoadText(LastParty), "bteTiersAu")}}
                  .into(criteria_),
              Group{::tr("Factures à créer"),
                    make(LoadText(InvoiceDate), daeDateFact).named("daeDateFact").dateSense(DateSense::Own),
                    note(::tr("Les bons dont les remises, la retenue ou les taux de TVA diffèrent vont sur "
                              "des factures séparées."))}});
    addOkCancel();

    daeDateBLAu->PeriodStart = [this] { return daeDateBLDu->Date(); };
    for (TEDateEdit *edit : {daeDateBLAu, daeDateFact}) {
        edit->DateOnError = deToday;
        edit->SetDate(today());
    }
    mode_->Buttons().first()->setEnabled(!selection_.isEmpty());
    mode_->OnChange = [this](QObject *) { criteria_->setEnabled(!takesSelection()); };
    mode_->SetValue(selection_.size() > 1 ? BySelection : ByCriteria);
}

bool TfrmNRegroupBL::takesSelection() const
{
    return mode_->Value() == BySelection;
}

bool TfrmNRegroupBL::CanAccept()
{
    if (takesSelection() && selection_.size() > MostSelectedNotes)
        return showError(FormatText(TooManySelected, MostSelectedNotes)), false;
    if (!daeDateFact->Date().isValid())
        return showError(LoadText(Text::DocumentDateRequired)), false;
    return true;
}

GroupingRequest TfrmNRegroupBL::request() const
{
    return {.sale = sale_,
            .invoiceDate = daeDateFact->Date(),
            .selection = takesSelection() ? std::optional(selection_) : std::nullopt,
            .partyFrom = firstParty_.code(),
            .partyTo = lastParty_.code(),
            .dateFrom = daeDateBLDu->Date(),
            .dateTo = daeDateBLAu->Date()};
}
