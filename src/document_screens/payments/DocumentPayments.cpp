#include "document_screens/payments/DocumentPayments.h"

#include "document_screens/payments/PaymentForm.h"
#include "documents/kinds/TradeKinds.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/ScreenRegistry.h"
#include "settlements/due_dates/Schedule.h"

namespace {

constexpr TextId NothingToPay{10574};

constexpr int PayableKinds[] = {DocType::SalesInvoice, DocType::DepositInvoice, DocType::SalesCorrective,
                                DocType::PurchaseInvoice, DocType::PurchaseCorrective};

} // namespace

void SettleDocument(ScreenWindow &caller, int documentKey, bool sale)
{
    const TradeSide &side = sale ? salesSide() : purchaseSide();
    TAppDatabase &database = GetAppDatabase();
    const QString ofDocument =
        QString("SELECT %1Type,%1TiersID FROM %2 WHERE %1ID=?").arg(side.documentPrefix, side.documentTable);
    const QVariantList header = database.rows(ofDocument, {documentKey}).value(0);
    if (std::ranges::count(PayableKinds, valueAs<int>(header.value(0))) == 0)
        return;

    const QString ofOpenDueDates =
        QString("SELECT ehID,ehTypePaie FROM Echeance WHERE ehIDDoc=? AND ehType=%1 AND ehSoldee=%2 AND "
                "ehSoldeDu>0 ORDER BY ehDate,ehID")
            .arg(SQLBoolToStr(side.isPurchases), SQLBoolToStr(false));
    const QVariantList oldest = database.rows(ofOpenDueDates, {documentKey}).value(0);
    NewPayment proposal{.thirdParty = valueAs<QString>(header[1])};
    if (oldest.isEmpty()) {
        showInformation(LoadText(NothingToPay));
    } else {
        proposal.dueDate = valueAs<int>(oldest[0]);
        proposal.means = valueAs<QString>(oldest[1]);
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
