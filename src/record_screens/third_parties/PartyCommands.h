#pragma once

#include "screens/windows/ScreenWindow.h"
#include "settlements/TradeSide.h"

/// The work that starts from a customer or a supplier, for his form and his list alike. Each command is
/// disabled without a third party.
struct PartyCommands {
    ScreenWindow &window;
    const TradeSide &side;
    /// Empty for none. Update handlers ask it, so it may not read the database.
    std::function<QString()> code;
    /// Asked before a document or a reminder is made from what is stored; false gives it up.
    std::function<bool()> ready = [] { return true; };

    ActionSpec newQuote() const;
    ActionSpec newInvoice() const;
    ActionSpec newPayment() const;
    ActionSpec reminder() const;
    ActionSpec history() const;
    ActionSpec statistics() const;

private:
    ActionSpec newDocument(const QString &name, TextId caption, int picture, int formId) const;
    TEAction::UpdateHandler onceChosen() const;
};

/// Opens a new payment for the oldest open due date of that third party, or an empty cheque without one.
bool NewTiersPayment(ScreenWindow &caller, const TradeSide &side, const QString &code);

/// Writes to the address that `address` gives; nothing happens for an empty one.
ActionSpec mailCommand(std::function<QString()> address);
/// Turns a prospect into a customer by `convert`, if the user may modify customers.
ActionSpec conversionCommand(int picture, std::function<void()> convert);
