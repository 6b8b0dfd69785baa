#include "tests/accounting/BookkeepingShop.h"

#include "accounting/Registration.h"
#include "accounting/conversion/DocumentEntries.h"
#include "accounting/conversion/PaymentEntries.h"
#include "platform/Error.h"
#include "platform/database/SqliteFile.h"

#include <QDir>

using namespace accounting;

namespace {

std::unique_ptr<TComptaInfo> soundLedger(const FormatNeeds &needs)
{
    auto ledger = BookkeepingShop::ledger(needs);
    if (!ledger->Errors.isEmpty())
        throw Error(ledger->Errors.text());
    return ledger;
}

} // namespace

BookkeepingShop::BookkeepingShop()
{
    registerAccounting();
    setParameter("tvTaux3", 18.0);
    setParameter("tvTauxRE3", 4.0);
    setParameter("tvTaux2", 8.0);
    setParameter("cpJrlVte", QString("VEN"));
    setParameter("cpJrlAch", QString("COM"));
    setParameter("cpJrlBqe", QString("BAN"));
    customer("ANA", {{"clTypeCIF", "1"}, {"clCIF", "12345678Z"}});
    supplier("ACME", {{"foTypeCIF", "1"}, {"foCIF", "B12345674"}});
    article("NAIL", {{"arSuiviStk", false}});
    insert("Banque", {{"bqID", "B1"}, {"bqNom", "Caja Sur"}});
}

int BookkeepingShop::banked(const QString &party, Currency amount, const QString &bank, const TradeSide &side,
                            QDate date) const
{
    const int key = payment(party, amount, {}, side);
    db().execute("UPDATE Reglement SET rgbqID=?,rgDate=? WHERE rgID=?",
                 {bank.isEmpty() ? nullValue() : bank, toValue(date), key});
    return key;
}

Doc BookkeepingShop::invoiceLess(const QString &customer, const Items &items, const QList<Doc> &deposits,
                                 const FieldValues &header)
{
    const Document invoice = draft(DocType::SalesInvoice, customer, items, header);
    for (const Doc deposit : deposits)
        CHECK_INVARIANT(invoice->AddAcompte(deposit.key));
    return post(*invoice);
}

std::unique_ptr<TComptaInfo> BookkeepingShop::ledger(const FormatNeeds &needs)
{
    auto ledger = std::make_unique<TComptaInfo>(needs);
    for (const auto transfer : {TransferDocumentsToCpta, TransferPaymentsToCpta}) {
        transfer(salesSide(), {}, *ledger, {});
        transfer(purchaseSide(), {}, *ledger, {});
    }
    ledger->MergeAccounts();
    return ledger;
}

QStringList BookkeepingShop::entries()
{
    QStringList texts;
    for (const auto books = soundLedger({}); const TEcritureCpta &entry : books->Entries()) {
        QStringList lines;
        for (const TEcritureLigne &line : entry.lines)
            lines << SenseToText(line.sense) + ' ' + line.account + ' ' + line.amount.toString();
        texts << lines.join(", ");
    }
    return texts;
}

QList<QByteArray> BookkeepingShop::files(int formatId)
{
    const TComptaFileFormat &format = *FindComptaFileFormat(formatId);
    QList<QByteArray> contents(format.otherFileNames().size() + 1);
    QList<FileSink> sinks;
    for (QByteArray &content : contents)
        sinks << [&content](QByteArrayView bytes) { content.append(bytes); };
    format.WriteFiles(*soundLedger(format.needs()), sinks);
    return contents;
}

QString provideChart(const ProductCompany &company, const QStringList &statements)
{
    QDir().mkpath(company.path("Libros"));
    company.setParameter("cpRepDossier", company.path("Libros"));
    const QString fileName = company.path("Libros/Cpta.dic");
    SqliteFile file(fileName, SqliteFile::New);
    file.run("CREATE TABLE Compte (Numero TEXT PRIMARY KEY, Intitule TEXT)");
    file.run("CREATE TABLE Codejal (Code TEXT PRIMARY KEY, Libelle TEXT, Devise TEXT, Type INTEGER)");
    file.run(
        "INSERT INTO Compte VALUES ('4','Acreedores y deudores'),('40','Proveedores'),('4000001','Aceros'),"
        "('41','Acreedores varios'),('4100001','Gestoría Núñez'),('4300001','Reformas Ana')");
    file.run("INSERT INTO Codejal VALUES "
             "('COM','Compras','EUR',0),('VEN','Ventas','EUR',1),('BAN','Banco','EUR',2)");
    for (const QString &statement : statements)
        file.run(statement);
    return fileName;
}
