#include "document_screens/payments/SettlementScreens.h"

#include "business/company/ProductParameters.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/ThirdPartyFilter.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Format.h"
#include "screens/windows/RelatedScreens.h"

namespace {

constexpr TextId Invoices{3198};
constexpr TextId PaymentTerms{3205};

} // namespace

const SettlementScreens &screensOf(const TradeSide &side)
{
    static const SettlementScreens sales{.side = salesSide(),
                                         .thirdPartyForm = RecordType::Customer,
                                         .thirdPartyTab = 1,
                                         .documentList = Screen::SalesDocuments,
                                         .invoiceKind = DocType::SalesInvoice,
                                         .dueDateList = Screen::listOf(RecordType::CustomerDueDate),
                                         .paymentForm = RecordType::CustomerPayment,
                                         .thirdPartyPicture = Picture::Client,
                                         .documentPicture = Picture::PceVte,
                                         .newPaymentPicture = Picture::ReglementN,
                                         .thirdPartyName = TextId{3216}};
    static const SettlementScreens purchases{.side = purchaseSide(),
                                             .thirdPartyForm = RecordType::Supplier,
                                             .thirdPartyTab = 3,
                                             .documentList = Screen::PurchaseDocuments,
                                             .invoiceKind = DocType::PurchaseInvoice,
                                             .dueDateList = Screen::listOf(RecordType::SupplierDueDate),
                                             .paymentForm = RecordType::SupplierPayment,
                                             .thirdPartyPicture = Picture::Fournisseur,
                                             .documentPicture = Picture::PceAch,
                                             .newPaymentPicture = Picture::PaiementN,
                                             .thirdPartyName = TextId{3222}};
    return side.isPurchases ? purchases : sales;
}

void SettlementScreens::announceBalances(WindowId sender) const
{
    SendMessageToAllForms(WM_DATACHANGED{sender, Screen::recordOf(documentList)});
    SendMessageToAllForms(WM_DATACHANGED{sender, thirdPartyForm});
}

bool SettlementScreens::isOfBalances(const WM_DATACHANGED &message) const
{
    return message.dataType == Screen::recordOf(documentList);
}

void SettlementScreens::announcePayments(WindowId sender) const
{
    SendMessageToAllForms(WM_DATACHANGED{sender, paymentForm});
    announceBalances(sender);
}

ActionSpec SettlementScreens::thirdPartyCommand(ScreenWindow &window, const CodeSource &thirdParty) const
{
    return {"actNavTiers", LoadText(thirdPartyName), thirdPartyPicture,
            [this, &window, thirdParty] { window.openScreen(thirdPartyForm, {.key = thirdParty()}); },
            enabledWhen([thirdParty] { return !thirdParty().isEmpty(); })};
}

ActionSpec SettlementScreens::invoicesCommand(ScreenWindow &window, const QString &name,
                                              const CodeSource &thirdParty) const
{
    return {name, LoadText(Invoices), documentPicture, [this, &window, thirdParty] {
                showForThirdParty(window, documentList, thirdParty(), invoiceKind);
            }};
}

ActionSpec SettlementScreens::paymentTermsCommand(ScreenWindow &window)
{
    constexpr int List = Screen::listOf(RecordType::PaymentTerms);
    return {"actNavModeReg", LoadText(PaymentTerms), Picture::ModeReglement,
            [&window] { window.openScreen(List); }};
}

ActionSpec SettlementScreens::remindersCommand(ScreenWindow &window, const CodeSource &customer)
{
    const auto print = [&window, customer] {
        printScreenOpener()({.printId = Screen::PaymentReminders,
                             .paramNames = {"ClientDu", "ClientAu"},
                             .paramValues = {customer(), customer()},
                             .modal = window.isModal()});
    };
    return {"actNavRelances", LoadText(Text::Reminders), Picture::RelanceEcheance, print};
}

QString amountText(Currency amount)
{
    return formatNumber(amount, GroupedNumberFormat({}, GetAppParamsVy().GetMoneyDecimals()));
}
