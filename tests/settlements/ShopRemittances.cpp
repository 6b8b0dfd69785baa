#include "settlements/due_dates/DueDateRules.h"
#include "settlements/remittances/Remittance.h"
#include "tests/settlements/Shop.h"

#include "foundation/tools/SqlText.h"
#include "settlements/LockGroup.h"

void Shop::remittingBank(const QString &code) const
{
    setParameter("soSIRET", QString("B12345674"));
    insert("Banque", {{"bqID", code},
                      {"bqNom", "Caja del Puerto"},
                      {"bqSuffixe", "1"},
                      {"bqAgenceRIB", "2100"},
                      {"bqGuichetRIB", "0418"},
                      {"bqCleRIB", "45"},
                      {"bqCpteRIB", "0200051332"}});
}

QString Shop::debtor(const QString &code) const
{
    return customer(
        code, {{"clAgence", "2100"}, {"clGuichet", "0418"}, {"clCleRIB", "45"}, {"clCpteRIB", "0200051332"}});
}

QList<int> Shop::directDebits(const QString &customer, const QList<Currency> &amounts) const
{
    const QList<int> dueDates = bill(customer, amounts);
    db().execute(
        GetSQLUpdate("Echeance", {"ehTypePaie"}, {QString(Means::Receipt)}, SQLKeyIn("ehID", dueDates)));
    db().execute("UPDATE PceVenEnt SET veNom=veTiersID WHERE veTiersID=? AND veNom IS NULL", {customer});
    return dueDates;
}

int Shop::remit(const QList<int> &dueDates, const QString &bank) const
{
    const auto remittance = create<TVyRemiseCSB19>();
    remittance->Append();
    remittance->Selection().addAll(dueDates);
    if (remittance->Selection().Count() != dueDates.size())
        throw Error("The remittance refused a due date");
    save(*remittance, {{"csbqID", bank}});
    return remittance->id();
}
