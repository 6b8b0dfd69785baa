#include "accounting/conversion/DocumentEntries.h"
#include "accounting/formats/PreviewTables.h"
#include "documents/trade/StoredDocuments.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

#include <QRandomGenerator>

using namespace accounting;
using namespace DocType;

namespace {

QVariant money(Currency amount)
{
    return toValue(amount);
}

Currency amount(QByteArray text)
{
    return *Currency::fromString(QString(text.trimmed().replace(',', '.')));
}

/// Debits less credits of each entry in a file, as its reader would add them up.
QMap<QByteArray, Currency> balancesIn(const QByteArray &file, int format)
{
    QMap<QByteArray, Currency> balances;
    for (const QByteArray &record : file.chopped(1).split('\n')) {
        if (format == Sp) {
            balances[record.left(6)] += amount(record.mid(238, 16)) - amount(record.mid(254, 16));
            balances["pesetas" + record.left(6)] += amount(record.mid(38, 16)) - amount(record.mid(79, 16));
        } else if (format == IslaSoft) {
            balances[record.split(';')[5]] += amount(record.split(';')[8]);
        } else if (const QByteArrayList fields = record.split('\t'); !record.startsWith('#')) {
            balances[fields[2] + fields[5]] += amount(fields[8]) - amount(fields[9]);
        }
    }
    return balances;
}

/// The taxes of each sale and purchase, less those of the VAT register: nothing, when both agree.
QMap<QByteArray, Currency> taxesMissingIn(const QByteArray &vatRegister, const QByteArray &entries)
{
    QMap<QByteArray, Currency> taxes;
    for (const QByteArray &record : entries.chopped(1).split('\n')) {
        const QByteArrayList fields = record.split(';');
        if (fields[1].startsWith("477"))
            taxes["R" + fields[2]] -= amount(fields[8]);
        else if (fields[1].startsWith("472"))
            taxes["S" + fields[2]] += amount(fields[8]);
    }
    for (const QByteArray &record : vatRegister.chopped(1).split('\n')) {
        const QByteArrayList fields = record.split(';');
        taxes[fields[9] + fields[3]] -= amount(fields[15]) + amount(fields[16]);
    }
    return taxes;
}

/// Documents of every kind, with all that makes their figures awkward.
void tradeAtRandom(const BookkeepingShop &shop, int documents)
{
    QRandomGenerator dice(44);
    const auto oneIn = [&](int n) { return dice.bounded(n) == 0; };
    const auto cents = [&](int most) { return Currency::fromRaw(100 * (1 + dice.bounded(most))); };
    const auto rate = [&] { return oneIn(15) ? 100.0 : dice.bounded(3000) / 100.0; };
    const QList<int> kinds{SalesInvoice, SalesInvoice, SalesCreditNote, PurchaseInvoice, PurchaseCreditNote};

    for (int n = 0; n < documents; ++n) {
        const int type = kinds[n % kinds.size()];
        const bool isSale = TVyPceAchVte::IsTypeVente(type);
        const QString party = !isSale ? "ACME" : oneIn(2) ? "ANA" : "REC";
        Items items;
        for (int line = dice.bounded(5); line >= 0; --line)
            items << Item{oneIn(2) ? "NAIL" : "GLUE", oneIn(6) ? -1.0 : 1 + dice.bounded(900) / 100.0,
                          cents(9999), oneIn(3) ? rate() : 0, dice.bounded(4)};
        FieldValues header;
        for (const char *percentage : {"veRemise", "veDPP"}) {
            if (oneIn(2))
                header.append({percentage, rate()});
        }
        if (oneIn(3))
            header.append({"veIRPF", 15.0});
        if (oneIn(2))
            header << FieldValues{{"vePortTvID", dice.bounded(4)},
                                  {"vePortHT", money(cents(oneIn(3) ? 20 : 3000))}};

        const auto document = shop.draft(type, party, items, header);
        while (type == SalesInvoice && oneIn(3)) {
            const Doc deposit = shop.enter(oneIn(4) ? DepositCreditNote : DepositInvoice, party, {},
                                           {{"vlAcTvID", dice.bounded(4)}, {"vlAcTTC", money(cents(2000))}});
            QVERIFY(document->AddAcompte(deposit.key));
        }
        // Some totals, such as a negative one, can't be saved.
        if (document->Post() && document->kind().is(DocRole::Invoice) && oneIn(5))
            turn({type, document->key()}, isSale ? SalesCorrective : PurchaseCorrective);
    }
}

} // namespace

class EntriesTest : public QObject {
    Q_OBJECT

private slots:
    void aDocumentIsBooked_data()
    {
        QTest::addColumn<FieldValues>("parameters");
        QTest::addColumn<int>("type");
        QTest::addColumn<Items>("items");
        QTest::addColumn<FieldValues>("header");
        QTest::addColumn<QString>("entry");
        const auto row = [](const char *name, const FieldValues &parameters, int type, const Items &items,
                            const FieldValues &header, const QString &entry) {
            QTest::newRow(name) << parameters << type << items << header << entry;
        };
        const Items hundred{goods(100)}, twoCodes{goods("10.10"_eur, 2), goods("10.10"_eur)};
        const FieldValues surcharge{{"veTiersRE", true}},
            carriage{{"vePortTvID", 3}, {"vePortHT", money(10)}};
        const FieldValues discounts{{"veRemise", 10.0}, {"veDPP", 5.0}}, apart{{"cpTransRemVte", true}};

        // clang-format off
        row("invoice", {}, SalesInvoice, hundred, {}, "D 430 118, H 700 100, H 47703 18");
        row("surcharge", {}, SalesInvoice, hundred, surcharge, "D 430 122, H 700 100, H 47713 18, H 47713 4");
        row("prompt payment keeps its cent", {}, SalesInvoice, twoCodes, {{"veDPP", 5.0}},
            "D 430 21.69, D 665 1.01, H 700 20.2, H 47702 0.77, H 47703 1.73");
        row("credit note", {}, SalesCreditNote, hundred, carriage + discounts,
            "H 430 112.69, H 665 4.5, D 700 90, D 705 10, D 47703 17.19");
        row("withholding", {}, SalesInvoice, hundred, {{"veIRPF", 15.0}}, "D 430 103, D 473 15, H 700 100, H 47703 18");
        row("discounts apart", apart, SalesInvoice, hundred, discounts,
            "D 430 100.89, D 709 10, D 665 4.5, H 700 100, H 47703 15.39");
        row("all is discounted", apart, SalesInvoice, hundred, {{"veRemise", 100.0}}, "H 700 100, D 709 100");
        row("lines that cancel", {}, SalesInvoice, {goods(100), {"NAIL", -1, 100}}, {}, "");
        row("a negative code", {{"tvCpteVeAr2", "702"}}, SalesInvoice, {goods(100), {"NAIL", -1, 50, 0, 2}}, {},
            "D 430 64, D 702 50, D 47702 4, H 700 100, H 47703 18");
        row("an exchange", apart + FieldValues{{"tvCpteVeAr2", "702"}}, SalesInvoice,
            {goods(120), {"NAIL", -1, "119.90"_eur, 0, 2}}, {{"veRemise", 5.0}},
            "D 430 11.5, D 702 119.9, D 709 0.01, D 47702 9.11, H 700 120, H 47703 20.52");
        row("carriage with surcharge", {}, SalesInvoice, hundred, surcharge + carriage,
            "D 430 134.2, H 700 100, H 705 10, H 47713 19.8, H 47713 4.4");
        row("no account for VAT with surcharge", {{"tvCpteColTVASiRE3", ""}}, SalesInvoice, hundred, surcharge + carriage,
            "D 430 134.2, H 700 100, H 705 10, H 4770 18, H 47713 4.4, H 47703 1.8");
        row("carriage with surcharge but no VAT", {{"tvTauxRE0", 1.0}, {"tvCpteColRE0", "4775"}}, SalesInvoice, hundred,
            surcharge + FieldValues{{"vePortTvID", 0}, {"vePortHT", money(10)}},
            "D 430 132.1, H 700 100, H 705 10, H 47713 18, H 47713 4, H 4775 0.1");
        row("filled accounts", {{"cpFillTiersWithZeros", true}, {"cpFillVteAchWithZeros", true}, {"cpLenCpTiers", 7}},
            SalesInvoice, hundred, {}, "D 4300000 118, H 7000000 100, H 4770300 18");
        row("purchase", apart, PurchaseInvoice, hundred, carriage + discounts + FieldValues{{"veIRPF", 10.0}},
            "H 400 103.14, H 475 9.55, H 609 10, H 765 4.5, D 600 100, D 624 10, D 47203 17.19");
        row("purchase credit note", {}, PurchaseCreditNote, hundred, {}, "D 400 118, H 600 100, H 47203 18");
        // clang-format on
    }

    void aDocumentIsBooked()
    {
        QFETCH(FieldValues, parameters);
        QFETCH(int, type);
        QFETCH(Items, items);
        QFETCH(FieldValues, header);
        const BookkeepingShop shop;
        for (const auto &[name, value] : parameters)
            shop.setParameter(name, value);
        shop.enter(type, TVyPceAchVte::IsTypeVente(type) ? "ANA" : "ACME", items, header);
        QTEST(shop.entries().join('|'), "entry");
    }

    void goodsGoToTheAccountOfTheLineModeAndRegime()
    {
        const BookkeepingShop shop;
        for (const char *pair : {"cpCpteVe=701", "cpCpteVeGlo=702", "cpCpteVeCEE=703", "cpCpteVeExp=704",
                                 "cpCpteVeExo=706", "tvCpteVeAr2=707", "tvCpteVeAr3=", "cpCpteAch=601",
                                 "cpCpteAchCEE=603", "cpCpteAchExp=604", "cpCpteAchExo=606"})
            shop.setParameter(QString(pair).section('=', 0, 0), QString(pair).section('=', 1));
        shop.article("GLUE", {{"arSuiviStk", false}});
        shop.db().execute(
            "UPDATE Article SET arCpteVte3='71',arCpteVteCEE='73',arCpteVteExp='74',arCpteVteExo='76',"
            "arCpteAch='61',arCpteAchCEE='63',arCpteAchExp='64',arCpteAchExo='66' WHERE arID='GLUE'");
        const Items items{{"GLUE", 1, 10, 0, 3}, goods(20, 2), goods(30)};
        shop.invoice("ANA", items);
        shop.purchase("ACME", items);

        // clang-format off
        const QList<QStringList> expected{
            {"D", "F", "71=10 707=20 701=30", "61=10 601=50"},
            {"D", "C", "73=10 703=50",        "63=10 603=50"},
            {"D", "E", "74=10 704=50",        "64=10 604=50"},
            {"D", "X", "76=10 706=50",        "66=10 606=50"},
            {"D", "",  "700=60",              "600=60"},
            {"G", "F", "702=40 707=20",       "601=60"},
            {"G", "C", "703=60",              "603=60"},
            {"G", "E", "704=60",              "604=60"},
            {"G", "X", "706=60",              "606=60"},
            {"U", "F", "702=60",              "601=60"},
            {"U", "C", "702=60",              "603=60"},
        };
        // clang-format on
        for (const QStringList &row : expected) {
            shop.setParameter("cpTransLigne", row[0]);
            shop.db().execute("UPDATE Client SET clTypeCompta=?", {row[1]});
            shop.db().execute("UPDATE Fournisseur SET foTypeCompta=?", {row[1]});
            QStringList found = row.first(2);
            for (const auto ledger = shop.ledger(); const TEcritureCpta &entry : ledger->Entries()) {
                QStringList lines;
                for (const TEcritureLigne &line : entry.lines) {
                    if (!line.account.startsWith('4'))
                        lines << line.account + '=' + line.amount.toString();
                }
                found << lines.join(' ');
            }
            QCOMPARE(found, row);
        }
    }

    void depositsAreReceivedAndDeducted()
    {
        const BookkeepingShop shop;
        shop.invoiceLess("ANA", {goods(300)}, {shop.deposit("ANA", 118)});
        const Doc paid = shop.deposit("ANA", 236), refunded = shop.deposit("ANA", 59, DepositCreditNote);
        shop.invoiceLess("ANA", {goods(300)}, {paid, refunded});
        // These two cancel with tax, but not without.
        const Doc atEighteen = shop.deposit("ANA", 118);
        const Doc exempt =
            shop.enter(DepositCreditNote, "ANA", {}, {{"vlAcTvID", 0}, {"vlAcTTC", money(118)}});
        shop.invoiceLess("ANA", {goods(300)}, {atEighteen, exempt});

        QCOMPARE(shop.entries(), QStringList({
                                     "D 430 118, H 437 100, H 47703 18",
                                     "D 430 236, D 437 100, H 700 300, H 47703 36",
                                     "D 430 236, H 437 200, H 47703 36",
                                     "H 430 59, D 437 50, D 47703 9",
                                     "D 430 177, D 437 150, H 700 300, H 47703 27",
                                     "D 430 118, H 437 100, H 47703 18",
                                     "H 430 118, D 437 118",
                                     "D 430 354, H 437 18, H 700 300, H 47703 36",
                                 }));
        const auto number = [&](Doc deposit) { return shop.headerOf(deposit, "veNumero"); };
        QCOMPARE(shop.ledger()->Entries()[4].lines[1].label,
                 "Anticipo N° " + number(paid) + ", " + number(refunded));
    }

    void aCorrectedInvoiceHasItsDepositDeductedOnce_data()
    {
        QTest::addColumn<QString>("steps");
        QTest::addColumn<QString>("balances");
        QTest::addColumn<int>("told");
        const QString deducted = "430 354, 437 0, 47703 -54, 700 -300";
        QTest::newRow("not yet in the accounts") << "amend" << deducted << 11010;
        QTest::newRow("in the accounts") << "transfer correct" << deducted << 26100;
        QTest::newRow("in the accounts, undone") << "transfer correct undo" << deducted << 26100;
        // The accounts have the invoice without its deposit, which is left for another one.
        QTest::newRow("in the accounts before it is undone")
            << "amend transfer undo"
            << "430 472, 437 -100, 47703 -72, 700 -300" << 26101;
    }

    void aCorrectedInvoiceHasItsDepositDeductedOnce()
    {
        QFETCH(QString, steps);
        QFETCH(QString, balances);
        QFETCH(int, told);
        const BookkeepingShop shop;
        const Doc deposit = shop.deposit("ANA", 118);
        const Doc invoice = shop.invoiceLess("ANA", {goods(300)}, {deposit});

        QMap<QString, Currency> books;
        const auto transfer = [&](QDate until) {
            TComptaInfo ledger({});
            for (const int key : TransferDocumentsToCpta(salesSide(), {.to = until}, ledger, {}))
                QVERIFY(StoredDocuments(salesSide()).mark(key, {{"veTransCpta", true}}));
            for (const TEcritureCpta &entry : ledger.Entries()) {
                for (const TEcritureLigne &line : entry.lines)
                    books[line.account] += line.sense == Sense::Debit ? line.amount : -line.amount;
            }
        };
        Doc corrective;
        for (const QString &step : steps.split(' ')) {
            if (step == u"transfer")
                transfer({2010, 3, 15});
            else if (step == u"correct" || step == u"amend") // in the next month, or in its own
                corrective = turn(invoice, SalesCorrective, {.date = {2010, step == u"amend" ? 3 : 4, 20}});
            else
                QVERIFY(shop.reopen(corrective)->Delete());
        }
        transfer({});

        QStringList totals;
        for (const auto &[account, balance] : books.asKeyValueRange())
            totals << account + ' ' + balance.toString();
        QCOMPARE(totals.join(", "), balances);
        QCOMPARE(shop.owedBy("ANA"), books["430"]);
        QCOMPARE(shop.headerOf(deposit, "veLinkAcFact<0") == u"1", !books["437"].isZero());
        QVERIFY(wasShown(told));
    }

    void whatIsStoredIsBookedWhateverHasChangedSince()
    {
        const BookkeepingShop shop;
        const Doc invoice = shop.invoice("ANA", {goods(100)});
        shop.setParameter("tvTaux3", 21.0);
        QCOMPARE(shop.ledger()->Entries()[0].lines[2].label, "IVA 18,00 %");
        QCOMPARE(shop.ledger()->Entries()[0].recap[0].rate, 18.0);

        Transaction undone(shop.db().GetConnection());
        shop.db().execute("UPDATE PceVenEnt SET veTvaDom0=-1,veMontTTC=100");
        QCOMPARE(shop.entries().join('|'), "D 430 100, H 700 100");

        shop.db().execute("UPDATE PceVenEnt SET veMontTTC=100.07");
        QCOMPARE(shop.ledger()->Errors.text(),
                 "Factura n.º " + shop.headerOf(invoice, "veNumero") +
                     ": el asiento no cuadra; el debe y el haber difieren en 0,07.");
    }

    void anEntryThatBalancesOnlyInThousandthsIsRefused()
    {
        const BookkeepingShop shop;
        shop.setParameter("soDecMon", 3);
        shop.setParameter("soDecPU", 3);
        shop.invoice("ANA", {goods("1.025"_eur)}); // 1.210 against 1.025 and 0.185
        QVERIFY(errorOf([&] { shop.files(IslaSoft); }).endsWith("difieren en 0,01."));
    }

    void paymentsGoBetweenThirdPartyAndBank()
    {
        const BookkeepingShop shop;
        shop.setParameter("cpFillTiersWithZeros", true);
        shop.setParameter("cpFillBqWithZeros", true);
        shop.insert("Banque",
                    {{"bqID", "B2"}, {"bqNom", "Caja Norte"}, {"bqCompte", "5721"}, {"bqJournal", "NOR"}});
        shop.insert("Banque", {{"bqID", "B3"}, {"bqNom", "Caja Este"}, {"bqCompte", "5721"}});
        shop.customer("BEA");
        shop.db().execute("UPDATE Client SET clCompte='4307' WHERE clID='BEA'");
        shop.invoice("BEA", {goods(100)});
        shop.banked("BEA", 30, "B2");
        shop.banked("ANA", 100);
        shop.banked("ANA", 7, "");
        shop.banked("ACME", 50, "B3", purchaseSide());

        QCOMPARE(shop.entries(),
                 QStringList({"D 4307000000 118, H 700 100, H 47703 18", "H 4300000000 100, D 5720000000 100",
                              "H 4307000000 30, D 5721 30", "D 4000000000 50, H 5721 50"}));
        const auto ledger = shop.ledger();
        QCOMPARE(ledger->Entries()[1].journal + ledger->Entries()[2].journal, "BANNOR");
        QCOMPARE(ledger->Accounts.FindByNumber("5720000000")->ownerKey, "Caja Sur");
        QCOMPARE(ledger->Accounts.FindByNumber("5721")->ownerKey, "SUBCUENTA DUPLICADA");
    }

    void thePreviewTablesHoldOneTransferOrStayAsTheyWere()
    {
        const BookkeepingShop shop;
        shop.invoice("ANA", {goods(100)});
        TComptaFileFormatDB::WriteTables(*shop.ledger());
        shop.banked("ACME", 50, "B1", purchaseSide());
        const auto ledger = shop.ledger();
        QCOMPARE(
            failEachStatement(shop.db(), [&] { return TComptaFileFormatDB::WriteTables(*ledger), true; }),
            "");
        QCOMPARE(
            shop.select("SELECT ceNumLigne,ceTypeLigne,ceCodeJrnl,ceCompte,ceMontant,ceSens FROM CptaEcr"),
            "1,V,VEN,430,118,D|2,V,VEN,700,100,H|3,V,VEN,47703,18,H|4,D,BAN,400,50,D|5,D,BAN,572,50,H");
        QCOMPARE(shop.select("SELECT ccNumCompte,ccLibelle FROM CptaCptes ORDER BY 1"),
                 "400,ACME|430,ANA|47703,IVA 18,00 %|572,Banco");
    }

    void randomDocumentsBalanceInEveryModeAndFile()
    {
        const BookkeepingShop shop;
        shop.customer("REC", {{"clRE", true}, {"clTypeCIF", "1"}, {"clCIF", "87654321X"}});
        shop.article("GLUE", {{"arSuiviStk", false}, {"arCpteVte3", "7003"}, {"arCpteAch", "6001"}});
        shop.setParameter("tvCpteVeAr2", QString("7002"));
        shop.setParameter("cpTVAAttente", QString("4779"));
        tradeAtRandom(shop, 200);
        QCOMPARE(shop.select("SELECT COUNT(DISTINCT veType) FROM PceVenEnt"), "5");
        QCOMPARE(shop.select("SELECT COUNT(DISTINCT aeType) FROM PceAchEnt"), "3");

        for (const char *mode : {"D", "G", "U"}) {
            for (const bool discountsApart : {false, true}) {
                shop.setParameter("cpTransLigne", QString(mode));
                shop.setParameter("cpTransRemVte", discountsApart);
                QCOMPARE(shop.ledger()->Errors.text(), "");
                for (const int format : {IslaSoft, Sp, Librato}) {
                    const QList<QByteArray> files = shop.files(format);
                    const QMap<QByteArray, Currency> balances = balancesIn(files.first(), format);
                    QVERIFY(balances.size() > 200);
                    QCOMPARE(balances.keys(0).size(), balances.size());
                    if (format != IslaSoft)
                        continue;
                    const QMap<QByteArray, Currency> taxes = taxesMissingIn(files.last(), files.first());
                    QCOMPARE(taxes.keys(0).size(), taxes.size());
                }
            }
        }
    }
};

TARVOS_TEST(EntriesTest)
#include "EntriesTest.moc"
