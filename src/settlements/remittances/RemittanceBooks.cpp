#include "settlements/remittances/RemittanceBooks.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "platform/values/Clock.h"
#include "settlements/LockGroup.h"
#include "settlements/remittances/RemittanceEntries.h"

namespace {
constexpr TextId UpdatingDueDates{12173};
}

void setDueDateState(int ehID, const char *state)
{
    TAppDatabase &database = GetAppDatabase();
    database.execute("UPDATE Echeance SET ehEtat=?,ehModiDate=?,ehModiUser=? WHERE ehID=?",
                     {QString(state), now(), database.GetAppUser().UserCode, ehID});
}

void deleteRemittanceLink(int linkID)
{
    GetAppDatabase().execute("DELETE FROM EchCSB WHERE ecID=?", {linkID});
}

void storeRemittanceTotal(int remittanceID)
{
    TAppDatabase &database = GetAppDatabase();
    const Currency total = readRemittanceEntries(remittanceID).total();
    database.execute("UPDATE CSB19 SET csMontant=?,csModiDate=?,csModiUser=? WHERE csID=?",
                     {toValue(total), now(), database.GetAppUser().UserCode, remittanceID});
}

void followDueDates(const QList<int> &dueDates)
{
    if (dueDates.isEmpty())
        return;
    const QString sql =
        "SELECT DISTINCT eccsID FROM EchCSB WHERE ecMontant IS NULL AND " + SQLKeyIn("ecehID", dueDates);
    for (const QVariantList &row : GetAppDatabase().rows(sql))
        storeRemittanceTotal(valueAs<int>(row.first()));
}

RemittanceProgress::RemittanceProgress(qsizetype count, bool shown)
    : progress_{.text = LoadText(UpdatingDueDates), .maximum = count}
{
    if (shown)
        scope_.emplace();
}

void RemittanceProgress::step()
{
    ++progress_.position;
    if (scope_)
        scope_->show(progress_);
}
