#include "settlements/remittances/RemittanceEntries.h"

#include "foundation/company/Database.h"
#include "settlements/payments/ProductPayments.h"

namespace {

constexpr char Select[] =
    "SELECT ecID,ecehID,ehEtat,(SELECT MAX(later.ecID) FROM EchCSB later WHERE later.ecehID=EchCSB.ecehID),"
    "ecMontant,ehMontant,ehSoldeDu,ehSoldee,ehTypePaie,ehDate,veNumero,veNom,veTiersID,clNom,clAgence,"
    "clGuichet,clCpteRIB,clCleRIB,clIBAN FROM EchCSB LEFT JOIN Echeance ON ehID=ecehID "
    "LEFT JOIN PceVenEnt ON veID=ehIDDoc LEFT JOIN Client ON clID=veTiersID "
    "WHERE eccsID=? ORDER BY veTiersID,ecID";

// clang-format off
enum Column { LinkID, DueDateID, State, LatestLink, Kept, Amount, Open, Settled, PaymentMeans, DueDate,
              DocumentNumber, DocumentName, CustomerCode, CustomerName, Bank, Office, Account, Key, Iban };
// clang-format on

RemittanceEntry entryOf(const QVariantList &row)
{
    const auto text = [&](Column column) { return valueAs<QString>(row[column]); };
    return {.linkID = valueAs<int>(row[LinkID]),
            .dueDateID = valueAs<int>(row[DueDateID]),
            .state = text(State),
            .belongsHere = valueAs<int>(row[LatestLink]) == valueAs<int>(row[LinkID]),
            .amountIsKept = !isNothing(row[Kept]),
            .amount = {},
            .dueDate = valueAs<QDate>(row[DueDate]),
            .documentNumber = text(DocumentNumber),
            .documentName = text(DocumentName),
            .customerCode = text(CustomerCode),
            .customerName = text(CustomerName),
            .account = TRIBHelper::orFromIban(
                {.bank = text(Bank), .office = text(Office), .account = text(Account), .key = text(Key)},
                text(Iban))};
}

bool waitsForTheFile(const RemittanceEntry &entry)
{
    return entry.belongsHere && entry.state == DueState::InRemittance;
}

Currency debitOf(const RemittanceEntry &entry, const QVariantList &row, bool written)
{
    if (entry.amountIsKept)
        return valueAs<Currency>(row[Kept]);
    if (valueAs<QString>(row[PaymentMeans]) != Means::Receipt)
        return 0;
    if (written)
        return debitableAmount(valueAs<Currency>(row[Amount]));
    const bool owed = waitsForTheFile(entry) && !valueAs<bool>(row[Settled]);
    return owed ? debitableAmount(valueAs<Currency>(row[Open])) : 0;
}

} // namespace

Currency debitableAmount(Currency amount)
{
    return std::max(amount.rounded(2, Rounding::TowardZero), Currency());
}

RemittanceEntries readRemittanceEntries(int remittanceID)
{
    const QList<QVariantList> rows = GetAppDatabase().rows(Select, {remittanceID});
    RemittanceEntries entries;
    for (const QVariantList &row : rows)
        entries.all << entryOf(row);
    entries.written = std::ranges::any_of(entries.all, &RemittanceEntry::amountIsKept) ||
                      (!rows.isEmpty() && std::ranges::none_of(entries.all, waitsForTheFile));
    for (qsizetype index = 0; index < rows.size(); ++index)
        entries.all[index].amount = debitOf(entries.all[index], rows[index], entries.written);
    return entries;
}

Currency RemittanceEntries::total() const
{
    Currency sum;
    for (const RemittanceEntry &entry : all)
        sum += entry.amount;
    return sum;
}

QList<RemittanceEntry> RemittanceEntries::debits() const
{
    QList<RemittanceEntry> debited = all;
    debited.removeIf([](const RemittanceEntry &entry) { return !entry.isDebited(); });
    return debited;
}

QList<int> RemittanceEntries::transmittedDueDates() const
{
    QList<int> keys;
    for (const RemittanceEntry &entry : all) {
        if (entry.belongsHere && entry.state == DueState::Transmitted)
            keys << entry.dueDateID;
    }
    return keys;
}
