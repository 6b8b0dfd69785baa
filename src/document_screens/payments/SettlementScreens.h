#pragma once

// What the screens of due dates, payments and remittances share.

#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/catalogue/PrintScreenIds.h"
#include "screens/windows/ScreenWindow.h"
#include "settlements/TradeSide.h"

namespace Screen {
inline constexpr int PaymentReminders = printFormId(print_screens::PaymentReminders);
} // namespace Screen

/// The screens, pictures and words of one side of the trade.
struct SettlementScreens {
    const TradeSide &side;
    int thirdPartyForm;
    int thirdPartyTab; ///< on which their list opens for picking
    int documentList;
    int invoiceKind;
    int dueDateList;
    int paymentForm;
    int thirdPartyPicture;
    int documentPicture;
    int newPaymentPicture;
    TextId thirdPartyName;

    LookupSpec thirdPartyLookup() const { return {.listId = thirdPartyForm, .filterId = thirdPartyTab}; }
    /// What is open has changed: the lists of documents, due dates and third parties read again.
    void announceBalances(WindowId sender) const;
    /// Whether that is what `message` says. Documents and payments say it too when they are saved.
    bool isOfBalances(const WM_DATACHANGED &message) const;
    /// As `announceBalances`, for payments made or removed elsewhere than in their own screens, which then
    /// follow too, as do the open invoices.
    void announcePayments(WindowId sender) const;

    // Commands that lead from a payment to other screens; each is hidden while that screen isn't registered.
    // `thirdParty` is also asked by update handlers, so it may not read the database.

    using CodeSource = std::function<QString()>;
    ActionSpec thirdPartyCommand(ScreenWindow &window, const CodeSource &thirdParty) const;
    ActionSpec invoicesCommand(ScreenWindow &window, const QString &name, const CodeSource &thirdParty) const;
    static ActionSpec paymentTermsCommand(ScreenWindow &window);
    static ActionSpec remindersCommand(ScreenWindow &window, const CodeSource &customer);
};

const SettlementScreens &screensOf(const TradeSide &side);

/// With the company's decimals and thousands separators.
QString amountText(Currency amount);
