#pragma once

#include "platform/values/Currency.h"
#include "settlements/TradeSide.h"

#include <array>

/// Amounts are averages, before tax. Purchases have no margin.
struct DocumentFigures {
    int count = 0;
    Currency margin;
    Currency amount;
};

/// Which open due dates are meant. All but `CreditNotes` take positive amounts only; months are counted back
/// from today, and a due date exactly a month old is still in `LastMonth`.
enum class DueAge { NotYetDue, LastMonth, MonthBefore, Older, CreditNotes, Overdue };
inline constexpr int DueAgeCount = int(DueAge::Overdue) + 1;

/// What documents, due dates and payments say about one third party.
struct PartyFigures {
    DocumentFigures quotes;
    DocumentFigures invoices;
    DocumentFigures creditNotes;
    std::array<Currency, DueAgeCount> openByAge;
    /// Nothing has fallen due yet, or for every ten past due dates there are nine payments of settled ones
    /// that came at most three days late.
    bool goodPayer = true;
};

/// Passes once over each of the three. Throws `DatabaseError` when it can't read them.
PartyFigures figuresOf(const TradeSide &side, const QString &code);
