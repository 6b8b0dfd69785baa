#include "accounting/entries/Accounts.h"

namespace accounting {

VatRegime vatRegimeOf(const QString &letter)
{
    return letter.size() == 1 ? VatRegime(QStringView(u"FCEX").indexOf(letter[0]) + 1) : VatRegime::Unknown;
}

TCompte &TComptes::AddAccount(const TCompte &account)
{
    TCompte *&first = byNumber_[account.number];
    if (first)
        addedTwice_.insert(first);
    else
        first = &accounts_.emplace_back(account);
    return *first;
}

void TComptes::MergeAccounts(bool keepUnused)
{
    listed_.clear();
    for (TCompte &account : accounts_) {
        if (account.isOfThirdParty() && addedTwice_.contains(&account))
            account.name = account.exportName = SharedAccountName;
        if (keepUnused || account.lineSide == LineSide::None || used_.contains(account.number))
            listed_ << &account;
    }
}

} // namespace accounting
