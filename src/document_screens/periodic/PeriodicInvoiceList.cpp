#include "document_screens/periodic/PeriodicInvoiceList.h"

#include "controls/pickers/PeriodPicker.h"
#include "document_screens/payments/SettlementScreens.h"
#include "document_screens/periodic/GenerationDialog.h"
#include "platform/messages/Prompts.h"
#include "printing/SharedTexts.h"
#include "screens/search/MarkedConditions.h"

namespace {

constexpr TextId FilterHeading{12018};
constexpr TextId NextInvoiceCaption{12019};
constexpr TextId ApplyFilter{12020};
constexpr TextId OpenInvoices{12023};
constexpr TextId GenerationFailed{12024};
constexpr TextId NothingGenerated{12025};
constexpr TextId InvoicesGenerated{12027};

constexpr int MostInvoicesToOpen = 20;

QString ofModel(const QString &column)
{
    return "\\FactPerio.fpveID\\PceVenEnt." + column;
}

} // namespace

DefaultColumns TfrmNDLFactPerio::defaultColumns() const
{
    return {.shown = {ofModel("veTiersID"), ofModel("veNom"), ofModel("veNumero"), "fpFrequence",
                      "fpDatePrec", "fpDateSuiv"},
            .order = ofModel("veTiersID") + ';' + ofModel("veNumero")};
}

void TfrmNDLFactPerio::BuildActions()
{
    TfrmNDList::BuildActions();
    AddAction({"actGenerer", LoadText(TfrmNGenerer::CaptionText), -1, [this] { actGenererExecute(); }});
}

void TfrmNDLFactPerio::CreateControls()
{
    TfrmNDList::CreateControls();
    TEAction *apply = InitAction(
        ActionList(), {"actApplyFilter", LoadText(ApplyFilter), Picture::Refresh, [this] { Refresh(); }});

    using namespace Form;
    TEPickDateList *period = nullptr;
    addToHeader(Group{LoadText(FilterHeading),
                      Row{make(LoadText(NextInvoiceCaption), period).named("period"),
                          make(LoadText(Text::From), from_).named("from"),
                          make(LoadText(Text::To), to_).named("to"), spacer()},
                      Row{customer_.item(customer_.kindName(), "thirdParty"), button(*apply)}});
    period->linkDates(*from_, *to_);
    period->SetPeriod(Period::Custom);
}

void TfrmNDLFactPerio::OpenList()
{
    MarkedConditions conditions(ListTemplate()->Filter(), "FiltreAvance");
    conditions.clear();
    conditions.addRange("fpDateSuiv", from_->Date(), to_->Date());
    if (!customer_.code().isEmpty())
        conditions.add(ofModel("veTiersID"), foEqual, customer_.code());
    TfrmNDList::OpenList();
}

QStringList TfrmNDLFactPerio::GetPrintParamNames() const
{
    return TfrmNDList::GetPrintParamNames() + QStringList{"ClientDu", "ClientAu"};
}

QVariantList TfrmNDLFactPerio::GetPrintParamValues() const
{
    return TfrmNDList::GetPrintParamValues() + QVariantList{customer_.code(), customer_.code()};
}

void TfrmNDLFactPerio::actGenererExecute()
{
    if (const auto dialog = ::create<TfrmNGenerer>(); dialog->ShowModal() == mrOk)
        generate(dialog->request());
    else
        Refresh();
}

void TfrmNDLFactPerio::generate(const GenerationRequest &request)
{
    QList<int> invoices;
    QString vatNotice;
    const bool succeeded = TVyFactPerio::GenerateInvoices(request, invoices, &vatNotice);
    Refresh();
    if (!succeeded)
        return showError(LoadText(GenerationFailed));
    if (invoices.isEmpty())
        return showInformation(LoadText(NothingGenerated));

    NotifyDataChanged();
    screensOf(salesSide()).announceBalances(Handle());
    const int count = int(invoices.size());
    if (!vatNotice.isEmpty())
        vatNotice += "\n\n";
    if (count > MostInvoicesToOpen)
        return showInformation(vatNotice + FormatText(InvoicesGenerated, count));
    if (!confirm(vatNotice + FormatText(OpenInvoices, count)))
        return;
    // Each has a tag of its own, or one window would show them all in turn.
    for (const int key : std::as_const(invoices))
        openScreen(DocType::SalesInvoice, {.key = key, .tag = count > 1 ? key : -1});
}
