#include "accounting/formats/PreviewTables.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Value.h"

namespace accounting {

namespace {

QVariant cut(const QString &text, int length)
{
    return SQLBoundValue(text.left(length));
}

void insertAccounts(const TComptes &accounts, TAppDatabase &database)
{
    // Numbers that the table can't tell apart share a row, which the later account fills.
    QMap<QString, const TCompte *> rows;
    for (const TCompte *account : accounts.listed())
        rows[account->number.left(15).toUpper()] = account;

    for (const TCompte *account : std::as_const(rows))
        database.execute(
            "INSERT INTO CptaCptes (ccNumCompte,ccLibelle,ccRaisonSociale,ccAdresse,ccCP,ccVille,"
            "ccPays,ccInterlocuteur,ccTel,ccFax) VALUES (?,?,?,?,?,?,?,?,?,?)",
            {cut(account->number, 15), cut(account->name, 60), cut(account->exportName, 30),
             cut(account->address, 100), cut(account->postCode, 5), cut(account->city, 30),
             cut(account->country, 35), cut(account->contact, 35), cut(account->phone, 20),
             cut(account->fax, 20)});
}

void insertLines(const TGrdLivre &entries, TAppDatabase &database)
{
    const QString sql = "INSERT INTO CptaEcr (ceNumLigne,ceTypeLigne,ceDate,ceCodeJrnl,ceCompte,ceLibelle,"
                        "ceNumPiece,ceMontant,ceSens) VALUES (?,?,?,?,?,?,?,?,?)";
    int count = 0;
    for (const TEcritureCpta &entry : entries) {
        for (const TEcritureLigne &line : entry.lines)
            database.execute(sql, {++count, EntryTypeToText(entry.type), toValue(entry.date),
                                   cut(entry.journal, 4), cut(line.account, 15), cut(line.label, 100),
                                   cut(entry.number, 10), toValue(line.amount), SenseToText(line.sense)});
    }
}

} // namespace

void TComptaFileFormatDB::WriteTables(const TComptaInfo &ledger)
{
    CHECK_INVARIANT(ledger.Errors.isEmpty());
    TAppDatabase &database = GetAppDatabase();
    database.transaction([&] {
        database.execute("DELETE FROM CptaEcr");
        database.execute("DELETE FROM CptaCptes");
        insertAccounts(ledger.Accounts, database);
        insertLines(ledger.Entries(), database);
    });
}

} // namespace accounting
