#include "record_screens/third_parties/PartyCommands.h"

#include "controls/panels/PlainControls.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/payments/PaymentForm.h"
#include "document_screens/payments/SettlementScreens.h"
#include "documents/statistics/Statistics.h"
#include "record_screens/SharedTexts.h"
#include "screens/windows/RelatedScreens.h"
#include "settlements/due_dates/DueDateRules.h"
#include "settlements/due_dates/OpenDueDates.h"

namespace {

constexpr TextId NewQuote{3184};
constexpr TextId NewInvoice{3185};
constexpr TextId NewReceipt{3186};
constexpr TextId MakeCustomer{3191};
constexpr TextId NewSupplierPayment{3213};
constexpr TextId NewPriceRequest{3214};

} // namespace

TEAction::UpdateHandler PartyCommands::onceChosen() const
{
    return enabledWhen([code = code] { return !code().isEmpty(); });
}

ActionSpec PartyCommands::newDocument(const QString &name, TextId caption, int picture, int formId) const
{
    const auto open = [*this, formId] {
        if (!ready())
            return;
        const auto address = [this, party = code()](TfrmNavigator &form) {
            TAppObjDB *document = GetNavigatorTableObject(&form);
            CHECK_INVARIANT(document);
            document->field(side.sql("veTiersID")).SetAsString(party);
        };
        window.openScreen(formId, {.append = true, .prepare = address});
    };
    return {name, LoadText(caption), picture, open, onceChosen()};
}

ActionSpec PartyCommands::newQuote() const
{
    return newDocument("actDevisN", side.isPurchases ? NewPriceRequest : NewQuote, Picture::PceVteDevN,
                       side.isPurchases ? DocType::PurchaseQuote : DocType::SalesQuote);
}

ActionSpec PartyCommands::newInvoice() const
{
    return newDocument("actFactN", NewInvoice, Picture::PceVteFacN, screensOf(side).invoiceKind);
}

ActionSpec PartyCommands::newPayment() const
{
    return {"actReglement", LoadText(side.isPurchases ? NewSupplierPayment : NewReceipt),
            screensOf(side).newPaymentPicture, [*this] { NewTiersPayment(window, side, code()); },
            onceChosen()};
}

ActionSpec PartyCommands::reminder() const
{
    const auto print = [ready = ready, open = SettlementScreens::remindersCommand(window, code).execute] {
        if (ready())
            open();
    };
    return {"actRelance", LoadText(Text::Reminders), Picture::RelanceEcheance, print, onceChosen()};
}

ActionSpec PartyCommands::history() const
{
    const int formId = side.isPurchases ? Screen::SupplierHistory : Screen::CustomerHistory;
    return {"actHistorique", LoadText(Text::History), Picture::HistoriqueClients,
            [*this, formId] { showHistory(window, formId, {.thirdParty = code()}); }, onceChosen()};
}

ActionSpec PartyCommands::statistics() const
{
    const QString category = captionOf(side.isPurchases ? StatCategory::Suppliers : StatCategory::Customers);
    return {"actStats", LoadText(Text::Statistics), Picture::Stat,
            [*this, category] { showStatistics(window, {.category = category, .code = code()}); },
            onceChosen()};
}

bool NewTiersPayment(ScreenWindow &caller, const TradeSide &side, const QString &code)
{
    NewPayment proposal{.thirdParty = code};
    if (const auto oldest = oldestOpenDueDate(side, code)) {
        proposal.dueDate = oldest->key;
        proposal.means = oldest->means;
    }
    if (proposal.means.isEmpty())
        proposal.means = Means::Cheque;
    return openNewPayment(caller, side, proposal);
}

ActionSpec mailCommand(std::function<QString()> address)
{
    return {"actEMail", LoadText(Text::SendByMail), Picture::MailTo, [address] { openLink(address()); }};
}

ActionSpec conversionCommand(int picture, std::function<void()> convert)
{
    return {"actToggleProspect", LoadText(MakeCustomer), picture, [convert] {
                if (CheckUserRight(Right::Customers, RightBit::Modify, false))
                    convert();
            }};
}
