#pragma once

// What a remittance holds and what it debits, as the tables say it. File, total, marks and payments all
// follow from this one reading. Every function throws when the database fails.
//
// - Until its file is first written, a remittance debits what is still open of each due date, in whole cents.
// - The first writing keeps those amounts in `ecMontant`, and they never change again. In a remittance from
//   before that column existed, they are the amounts of the due dates.
// - A due date that was returned may be in several remittances. It belongs to the one that took it last; for
//   the others it is history, and they change nothing about it.

#include "business/records/BankAndTaxNumbers.h"
#include "platform/values/Currency.h"

#include <QDate>

struct RemittanceEntry {
    int linkID;
    int dueDateID;
    QString state;     ///< `ehEtat`; empty when the due date has gone
    bool belongsHere;  ///< no later remittance has taken the due date
    bool amountIsKept; ///< `ecMontant` has a value
    Currency amount;   ///< 0 for one that the file leaves out
    QDate dueDate;
    QString documentNumber;
    QString documentName; ///< the customer as the document names him
    QString customerCode;
    QString customerName;
    BankAccount account;

    bool isDebited() const { return amount > 0; }
};

struct RemittanceEntries {
    bool written = false;
    QList<RemittanceEntry> all; ///< in the order of the file

    Currency total() const;
    QList<RemittanceEntry> debits() const;
    /// The keys of the due dates that belong here and have gone to the bank.
    QList<int> transmittedDueDates() const;
};

RemittanceEntries readRemittanceEntries(int remittanceID);

/// What a file can ask for of an amount: whole cents, and nothing of a credit.
Currency debitableAmount(Currency amount);
