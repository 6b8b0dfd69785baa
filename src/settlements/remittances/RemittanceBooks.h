#pragma once

// The statements by which a remittance changes the books. They belong inside a transaction, and throw.

#include "platform/messages/Prompts.h"

void setDueDateState(int ehID, const char *state);
void deleteRemittanceLink(int linkID);
/// Makes `csMontant` the sum of what the remittance debits.
void storeRemittanceTotal(int remittanceID);
/// After these due dates have changed: a remittance that hasn't been written yet debits what is open now.
void followDueDates(const QList<int> &dueDates);

/// Shows how a loop over due dates gets on.
class RemittanceProgress {
public:
    RemittanceProgress(qsizetype count, bool shown);
    void step();

private:
    std::optional<ProgressScope> scope_;
    Progress progress_;
};
