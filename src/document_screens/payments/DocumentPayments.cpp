#include "document_screens/payments/DocumentPayments.h"

#include "document_screens/payments/PaymentForm.h"
#include "documents/kinds/TradeKinds.h"
#include "documents/trade/StoredDocuments.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/ScreenRegistry.h"
#include "settlements/due_dates/OpenDueDates.h"
#include "settlements/due_dates/Schedule.h"

namespace {

constexpr TextId NothingToPay{10574};

} // namespace

void SettleDocument(ScreenWindow &caller, int documentKey, bool sale)
{
    const TradeSide &side = sale ? salesSide() : purchaseSide();
    const QVariantList header = StoredDocuments(side).row("veType,veTiersID", documentKey);
    const DocumentKind *kind = findDocumentKind(valueAs<int>(header.value(0)));
    if (!kind || !kind->isPayable())
        return;

    NewPayment proposal{.thirdParty = valueAs<QString>(header[1])};
    if (const auto oldest = oldestOwedDueDate(side, documentKey)) {
        proposal.dueDate = oldest->key;
        proposal.means = oldest->means;
    } else {
        showInformation(LoadText(NothingToPay));
    }
    openNewPayment(caller, side, proposal);
}

void proposeDepositPayment(TVyPceAchVte &document, bool modal)
{
    NewPayment proposal{.thirdParty = document.field(document.MapFieldEnt("veTiersID")).GetAsString(),
                        .date = document.field(document.MapFieldEnt("veDate")).GetAsDate(),
                        .means = Means::Cheque,
                        .onlyThatDueDate = true};
    if (const TEcheance *deposit = document.GetEcheancier().GetAcompteEcheance(false))
        proposal.dueDate = deposit->ehID;
    OpenRequest request = newPaymentRequest(proposal);
    request.modal = request.showModal = modal;
    OpenNavigator(screensOf(document.side()).paymentForm, request);
}
