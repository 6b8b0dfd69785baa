#pragma once

// A due date that has gone to the bank in a remittance isn't replaced without the user's consent: the one
// that takes its place could be debited again.

#include "platform/values/Currency.h"

#include <QDate>
#include <QStringList>

class TVyPceAchVte;

/// Names such a due date, and the risk.
QString secondDebitWarning(QDate date, Currency amount);

/// One warning for each transmitted due date of a stored sales document.
QStringList secondDebitWarnings(int document);

/// Whether a remittance whose file hasn't been written is going to debit that sales document.
bool awaitsDebit(int document);
/// Whether the bank has been asked for something that is still open of it.
bool isAtBank(int document);

/// What a change of a credit note opens of an invoice whose receipt has been paid is in no later remittance
/// and no reminder. This is made before the change; `tell` has the user told of it after the commit.
class OpenedBesideReceipt {
public:
    explicit OpenedBesideReceipt(const TVyPceAchVte &creditNote);
    void tell() const;

private:
    int invoice_;
    Currency before_;
};

/// Shows the warnings, if there are any, with a question whose default is No. When `silent`, or inside a
/// transaction, nobody can be asked: it throws them as an `Error`.
bool acceptsSecondDebit(const QStringList &warnings, const QString &question, bool silent);
