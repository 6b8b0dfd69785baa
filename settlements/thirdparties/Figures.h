#pragma once

// What documents, due dates and payments say about one third party. Every function throws `DatabaseError`
// when it can't read them.

#include "platform/Currency.h"
#include "settlements/TradeSide.h"

/// Amounts are averages, before tax. Purchases have no margin.
struct DocumentFigures {
    int count = 0;
    Currency margin;
    Currency amount;
};

struct PartyFigures {
    DocumentFigures quotes;
    DocumentFigures invoices;
    DocumentFigures creditNotes;
    bool goodPayer = true;
};

PartyFigures figuresOf(const TradeSide &side, const QString &code);

/// Nothing has fallen due yet, or for every ten past due dates there are nine payments of settled ones that
/// came at most three days late.
bool paysOnTime(const TradeSide &side, const QString &code);

/// Which open due dates are meant. All but `CreditNotes` take positive amounts only; months are counted back
/// from today, and a due date exactly a month old is still in `LastMonth`.
enum class DueAge { NotYetDue, LastMonth, MonthBefore, Older, CreditNotes, Overdue };

Currency openAmount(const TradeSide &side, const QString &code, DueAge age);
