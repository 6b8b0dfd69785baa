#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/DirectDebitFile.h"
#include "settlements/remittances/Remittance.h"
#include "tests/platform/StatementProbe.h"
#include "tests/settlements/Shop.h"
#include "tests/support/Test.h"

#include <QDir>

namespace {

const QDate ChargeDate(2010, 3, 20);

struct HandFilledWriter : TAppObjCSB19 {
    explicit HandFilledWriter(const QList<Currency> &amounts, const QString &name = "Ana Muñoz")
    {
        FileName = QDir::current().filePath("new folder/hand.C19");
        QFile::remove(FileName);
        FileDate = QDate(2024, 3, 5);
        ChargeDate = QDate(2024, 3, 9);
        PresenterNIF = "B12345674";
        PresenterSuffix = "1";
        PresenterName = "Sol";
        PresenterBank = "49";
        PresenterOffice = "x";
        TEnregTireurCSB19 &party = AddTireur() = {"B123 567", "1", "Sol", "2100", "418", "0200051332", "45"};
        for (Currency amount : amounts)
            party.AddDetail() = {"REFERENCE-13C", name, "2100", "0418", "0200051332", "45", amount, "ANA f1"};
    }
    bool FillRecords(TEnregTireurCSB19 &) override { return true; }
};

QByteArray padded(const QByteArray &text, int width)
{
    return text.leftJustified(width, ' ');
}

/// ANA and BEA pay by direct debit through bank 3.
struct RemittingShop : Shop {
    RemittingShop()
    {
        remittingBank("3");
        debtor("ANA");
        debtor("BEA");
    }

    QString file() const { return path("out/remesa.C19"); }
    bool write(int remittance, bool withPayments = true) const
    {
        if (QFile::exists(file()))
            scriptedPrompts().answers = {Answer::Yes};
        return TVyRemiseCSB19::Generate(nullptr, remittance, withPayments, file(), ChargeDate);
    }
    /// "ANA 6000|=6000": the debits and the general total, in cents.
    QString debitsInFile() const
    {
        QStringList found;
        for (const QByteArray &line : readFile(file()).split('\n')) {
            const QString cents = QString::number(line.mid(88, 10).toLongLong());
            if (line.startsWith("5680"))
                found << line.mid(16, 12).trimmed() + ' ' + cents;
            else if (line.startsWith("5980"))
                found << '=' + cents;
        }
        return found.join('|');
    }
    QStringList filesWritten() const { return QDir(path("out")).entryList(QDir::Files | QDir::Hidden); }
    QString states() const { return select("SELECT ehEtat FROM Echeance ORDER BY ehID"); }
    QString payments() const { return select("SELECT rgTiersID,rgMontant FROM Reglement ORDER BY rgID"); }
    Currency totalOf(int remittance) const
    {
        return valueAs<Currency>(db().value("SELECT csMontant FROM CSB19 WHERE csID=?", {remittance}));
    }
    QString locks() const { return select("SELECT lkID FROM AppLock"); }
    std::unique_ptr<TVyRemiseCSB19> draft() const
    {
        auto remittance = create<TVyRemiseCSB19>();
        remittance->Append();
        fill(*remittance, {{"csbqID", "3"}});
        return remittance;
    }
    /// The bank returns the debit, its payment is deleted, and it is set back to be collected again.
    static void returnAndReopen(int dueDate)
    {
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes, Answer::Yes};
        TObjEcheanceVyClient::SwitchToR(dueDate);
        TObjEcheanceVyClient::SwitchToR(dueDate);
        scriptedPrompts().reset();
    }
};

QString shown()
{
    return scriptedPrompts().takeShown().join('\n');
}

} // namespace

class RemittancesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init() { scriptedPrompts().reset(); }

    void theFileHasTheBanksLayoutAtEachWriting()
    {
        const auto debit = [](const QByteArray &cents) {
            return padded("5680"
                          "0B1230567001"
                          "REFERENCE-13" +
                              padded("ANA MU\xF1OZ", 40) + "21000418450200051332" + cents,
                          114) +
                   "ANA f1";
        };
        QByteArray expected;
        for (const QByteArray &line :
             QByteArrayList{padded("5180B12345674001050324      SOL", 88) + "00490000",
                            padded("53800B1230567001050324090324SOL", 68) + "21000418450200051332        01",
                            debit("0000010000"), debit("0000002550"),
                            padded("58800B1230567001", 88) + "0000012550      00000000020000000004",
                            padded("5980B12345674001", 68) + padded("0001", 20) +
                                "0000012550      00000000020000000006"})
            expected += padded(line, 162) + "\r\n";

        HandFilledWriter writer({100, "25.50"_eur});
        for (int writing = 0; writing < 2; ++writing) {
            QVERIFY(writer.Generate());
            QCOMPARE(readFile(writer.FileName), expected);
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        }
    }

    void totalsAreTheCentsWrittenAndNoTextBreaksARecord()
    {
        HandFilledWriter writer({"12.3456"_eur, "0.0199"_eur}, "Ana\r\n5680 😀" + QString(50, 'x'));
        QVERIFY(writer.Generate());
        const QByteArrayList lines = readFile(writer.FileName).chopped(1).split('\n');
        QCOMPARE(lines.size(), 6);
        for (const QByteArray &line : lines)
            QCOMPARE(line.size(), 163);
        QCOMPARE(lines[2].mid(68, 30), "210004184502000513320000001234");
        QCOMPARE(lines[5].mid(88, 10), "0000001235");
    }

    void anAmountThatDoesNotFitWritesNothing()
    {
        for (const QList<Currency> &amounts :
             {QList<Currency>{-1}, {100'000'000}, {60'000'000, 60'000'000}}) {
            HandFilledWriter writer(amounts);
            QVERIFY(!writer.Generate());
            QVERIFY(!QFile::exists(writer.FileName));
        }
    }

    void anIbanAloneIsEnough()
    {
        RemittingShop shop;
        const QString iban = "ES91 2100 0418 4502 0005 1332";
        shop.db().execute(
            "UPDATE Banque SET bqAgenceRIB='',bqGuichetRIB='',bqCleRIB='',bqCpteRIB='',bqIBAN=?", {iban});
        shop.db().execute("UPDATE Client SET clAgence='',clGuichet='',clCleRIB='',clCpteRIB='',clIBAN=?",
                          {iban});
        QVERIFY(shop.write(shop.remit(shop.directDebits("ANA", {100}), "3")));
        QCOMPARE(readFile(shop.file()).count("21000418450200051332"), 2);
    }

    void whatIsStillOpenIsDebitedMarkedAndPaidOnce()
    {
        RemittingShop shop;
        const QList<int> bea = shop.directDebits("BEA", {"25.50"_eur});
        const QList<int> ana = shop.directDebits("ANA", {100, 50, 30, 20});
        const int remittance = shop.remit(bea + ana);
        QCOMPARE(shop.totalOf(remittance), "225.50"_eur);
        QCOMPARE(shop.states(), "S|S|S|S|S");

        shop.payment("ANA", 40, {ana[0]});
        shop.payment("ANA", 50, {ana[1]});
        TVyEcheancierClient schedule("ANA");
        QVERIFY(schedule.Refresh() && schedule.SetSoldee(ana[2]) && schedule.Save());
        shop.db().execute("UPDATE Echeance SET ehTypePaie='CHQ' WHERE ehID=?", {ana[3]});

        for (int writing = 0; writing < 2; ++writing) {
            QVERIFY2(shop.write(remittance), qPrintable(shown()));
            QCOMPARE(shop.debitsInFile(), "ANA 6000|BEA 2550|=8550");
            QCOMPARE(shop.totalOf(remittance), "85.50"_eur);
            QCOMPARE(shop.states(), "T|T|N|N|N");
            QCOMPARE(shop.payments(), "ANA,40|ANA,50|ANA,60|BEA,25.5");
        }
        QCOMPARE(shop.owedBy("ANA"), 20);
        QCOMPARE(
            shop.db()
                .value("SELECT COUNT(*) FROM Reglement WHERE rgTypeReg='RCB' AND rgbqID='3' AND rgDate=?",
                       {toValue(ChargeDate)})
                .toInt(),
            2);
        QCOMPARE(shop.locks(), "");
    }

    void aLaterWritingKeepsTheAmountsAndPaysNothing()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100});
        shop.payment("ANA", 40, dues);
        const int remittance = shop.remit(dues);
        QCOMPARE(shop.totalOf(remittance), 60);
        QVERIFY(shop.write(remittance, false));
        shop.payment("ANA", 10, dues);
        QVERIFY(shop.write(remittance, true));
        QCOMPARE(shop.debitsInFile(), "ANA 6000|=6000");

        shop.db().execute("UPDATE EchCSB SET ecMontant=NULL");
        QVERIFY(shop.write(remittance, true));
        QCOMPARE(shop.debitsInFile(), "ANA 10000|=10000");
        QCOMPARE(shop.payments(), "ANA,40|ANA,10");

        QVERIFY(!Shop::open<TVyRemiseCSB19>(remittance)
                     ->Selection()
                     .AddEcheance(shop.directDebits("BEA", {5})[0]));
    }

    void aNewRemittanceProposesOnlyTheMainBank()
    {
        RemittingShop shop;
        for (const bool isMain : {false, true}) {
            shop.db().execute("UPDATE Banque SET bqPrincipale=? WHERE bqID='3'", {isMain});
            const auto remittance = create<TVyRemiseCSB19>();
            QVERIFY(remittance->Append());
            QCOMPARE(remittance->field("csbqID").GetAsString(), isMain ? "3" : "");
        }
    }

    void theSelectionTakesOnlyWhatIsFreeAndOwed()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {1, 2, 4, 8, 16, 32, 64, -5, 128});
        shop.remit({dues[0]});
        QVERIFY(shop.write(shop.remit({dues[1]}), false));
        shop.payment("ANA", 4, {dues[2]});
        shop.db().execute("UPDATE Echeance SET ehEtat='S',ehTypePaie='CHQ' WHERE ehID=?", {dues[3]});
        shop.db().execute("UPDATE Echeance SET ehEtat='R' WHERE ehID=?", {dues[4]});
        shop.db().execute("UPDATE Echeance SET ehEtat='S' WHERE ehID=?", {dues[5]});
        const auto colleague = shop.colleague();
        QVERIFY(colleague->LockRecord("Echeance", {dues[6]}));

        const auto remittance = shop.draft();
        remittance->Selection().addAll(dues + dues + shop.bill(shop.supplier("ACME"), {256}, purchaseSide()));
        QCOMPARE(remittance->Selection().total(), 32 + 128);
        QVERIFY(colleague->LockRecord("Echeance", {dues[0]}));
        QVERIFY(!colleague->LockRecord("Echeance", {dues[8]}));
        remittance->Selection().RemoveEcheance(dues[8]);
        QVERIFY(colleague->LockRecord("Echeance", {dues[8]}));
        remittance->Cancel();
        QVERIFY(colleague->LockRecord("Echeance", {dues[5]}));
    }

    void aDueDateTakenDespiteItsLockStopsTheSave()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100});
        const auto remittance = shop.draft();
        QVERIFY(!remittance->Post());
        QVERIFY(remittance->Selection().AddEcheance(dues[0]));
        shop.db().execute("UPDATE Echeance SET ehEtat='T'");
        QVERIFY(!remittance->Post());
        QCOMPARE(shop.select("SELECT csID FROM CSB19"), "");
    }

    void anEarlierRemittanceLeavesAReturnedDebitToItsNewOne()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100, 50});
        const int first = shop.remit(dues);
        QVERIFY(shop.write(first));
        RemittingShop::returnAndReopen(dues[0]);
        const int second = shop.remit({dues[0]});

        QVERIFY(shop.write(first));
        QCOMPARE(shop.debitsInFile(), "ANA 10000|ANA 5000|=15000");
        QCOMPARE(shop.states(), "S|T");
        QCOMPARE(shop.payments(), "ANA,50");

        QVERIFY(shop.write(second));
        const auto earlier = Shop::open<TVyRemiseCSB19>(first);
        earlier->DeletePayments = true;
        QVERIFY(earlier->Delete());
        QCOMPARE(shop.states(), "T|N");
        QCOMPARE(shop.payments(), "ANA,100");
        QCOMPARE(shop.select("SELECT eccsID FROM EchCSB"), QString::number(second));
    }

    void aReturnedDebitTakesItsOwnPaymentAlong_data()
    {
        QTest::addColumn<int>("paidBefore");
        QTest::addColumn<bool>("withPayments");
        QTest::addColumn<QString>("meanwhile");
        QTest::addColumn<QString>("left");
        const QString own = "50,2010-03-15 00:00:00";
        QTest::newRow("half was paid in the same way") << 50 << true << "" << own;
        QTest::newRow("transferred to accounting") << 50 << true << "UPDATE Reglement SET rgTrans=-1" << own;
        QTest::newRow("nobody has entered one") << 50 << false << "" << own;
        QTest::newRow("a remittance from before amounts were kept")
            << 0 << true << "UPDATE EchCSB SET ecMontant=NULL"
            << "";
    }

    void aReturnedDebitTakesItsOwnPaymentAlong()
    {
        QFETCH(int, paidBefore);
        QFETCH(bool, withPayments);
        QFETCH(QString, meanwhile);
        QFETCH(QString, left);
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100});
        if (paidBefore > 0)
            shop.payment("ANA", paidBefore, dues);
        shop.db().execute("UPDATE Reglement SET rgTypeReg='RCB',rgbqID='3'");
        setClock(wallTime({2010, 3, 16}));
        QVERIFY(shop.write(shop.remit(dues), withPayments));
        if (!meanwhile.isEmpty())
            shop.db().execute(meanwhile);

        scriptedPrompts().unplannedFails = false; // Enter on each question
        QVERIFY(TObjEcheanceVyClient::SwitchToR(dues[0]));
        scriptedPrompts().unplannedFails = true;
        QCOMPARE(shop.select("SELECT rgMontant,rgDate FROM Reglement"), left);
        QCOMPARE(shop.openOf(dues[0]), 100 - paidBefore);
        QCOMPARE(shop.states(), "R");
    }

    void aCopyLeavesAReopenedDueDateOpen()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100});
        const int key = shop.remit(dues);
        QVERIFY(shop.write(key));
        RemittingShop::returnAndReopen(dues[0]);
        QVERIFY(shop.write(key));
        QCOMPARE(shop.states(), "N");
    }

    void aPaymentInTheAccountsKeepsItsRemittance()
    {
        RemittingShop shop;
        const int key = shop.remit(shop.directDebits("ANA", {100, 50}));
        QVERIFY(shop.write(key));
        shop.db().execute("UPDATE Reglement SET rgTrans=-1 WHERE rgMontant=50");
        const auto remittance = Shop::open<TVyRemiseCSB19>(key);
        remittance->DeletePayments = true;
        QVERIFY(!remittance->Delete());
        QVERIFY(remittance->GetErrors().text().contains("50,00 €, ya se ha traspasado"));
        QCOMPARE(shop.payments(), "ANA,100|ANA,50");

        shop.setParameter("cpUnLockDocTransfCpta", true);
        QVERIFY(remittance->Delete());
        QCOMPARE(shop.payments(), "");
    }

    void aCompanyFromBeforeTheKeptAmountsIsUpgraded()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100});
        const int key = shop.remit(dues);
        shop.db().execute("ALTER TABLE EchCSB DROP COLUMN ecMontant");
        shop.db().execute("UPDATE AppInfo SET aiVersion='1.0191'");
        shop.db().Close();
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(shop.db().Open());

        shop.payment("ANA", 40, dues);
        QCOMPARE(shop.openOf(dues[0]), 60);
        QCOMPARE(shop.totalOf(key), 60);
    }

    void itsDeleteFreesWhatTheBankHasNotCollected_data()
    {
        QTest::addColumn<int>("daysAfterTheCharge");
        QTest::addColumn<QString>("kept");
        QTest::newRow("a mistake, or a file that is refused") << 7 << "ANA,40";
        QTest::newRow("whoever tidies up has been paid") << 8 << "ANA,40|ANA,60";
    }
    void itsDeleteFreesWhatTheBankHasNotCollected()
    {
        QFETCH(int, daysAfterTheCharge);
        QFETCH(QString, kept);
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100});
        shop.payment("ANA", 40, dues);
        const int key = shop.remit(dues);
        QVERIFY(shop.write(key));
        shown();

        setClock(wallTime(ChargeDate.addDays(daysAfterTheCharge)));
        const auto remittance = Shop::open<TVyRemiseCSB19>(key);
        remittance->setOption(ooSilent, false);
        scriptedPrompts().unplannedFails = false; // Enter
        QVERIFY(remittance->HasReglements() && remittance->Delete());
        scriptedPrompts().unplannedFails = true;
        QVERIFY(shown().endsWith("\n\n20/03/2010  ANA  60,00 €")); // she has paid the rest herself
        QCOMPARE(shop.payments(), kept);
        QCOMPARE(shop.states(), "N");
    }

    void itsDeleteKeepsWhatACustomerHasPaidHerself()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100});
        const int key = shop.remit(dues + shop.directDebits("BEA", {50}));
        QVERIFY(shop.write(key, false));
        setClock(wallTime(ChargeDate));
        const auto payment = create<TVyReglementClient>();
        payment->Append();
        Shop::fill(
            *payment,
            {{"rgTiersID", "ANA"}, {"rgMontant", 100}, {"rgbqID", "3"}, {"rgDate", toValue(ChargeDate)}});
        payment->SetTypeReg(Means::Receipt);
        QVERIFY(payment->GetEcheancier().AutoAllocate(dues[0]));
        Shop::save(*payment);
        QVERIFY(shop.write(key, false)); // a copy

        const auto remittance = Shop::open<TVyRemiseCSB19>(key);
        remittance->setOption(ooSilent, false);
        scriptedPrompts().unplannedFails = false; // Enter
        QVERIFY(remittance->Delete());
        scriptedPrompts().unplannedFails = true;
        QCOMPARE(shop.payments(), "ANA,100");
    }

    void itsDeleteFreesWhatIsLeftOfItsPayments()
    {
        RemittingShop shop;
        const int key = shop.remit(shop.directDebits("ANA", {100}) + shop.directDebits("BEA", {50}));
        QVERIFY(shop.write(key));
        // Her invoice was wrong, and the remittance is made again.
        const QString hers = shop.select("SELECT rgID FROM Reglement WHERE rgTiersID='BEA'");
        QVERIFY(Shop::open<TVyReglementClient>(hers)->Delete());

        setClock(wallTime(ChargeDate.addDays(2)));
        const auto remittance = Shop::open<TVyRemiseCSB19>(key);
        remittance->setOption(ooSilent, false);
        scriptedPrompts().unplannedFails = false; // Enter
        QVERIFY(remittance->Delete());
        scriptedPrompts().unplannedFails = true;
        QCOMPARE(shop.payments(), "");
    }

    void aRefusedWritingChangesNothing_data()
    {
        QTest::addColumn<QString>("damage");
        QTest::addColumn<QString>("told");
        QTest::newRow("control digits") << "UPDATE Client SET clCleRIB='44'"
                                        << "cliente BEA (BEA)";
        QTest::newRow("half an account") << "UPDATE Client SET clCpteRIB=NULL,clCleRIB=NULL"
                                         << "cliente ANA";
        QTest::newRow("own account") << "UPDATE Banque SET bqCpteRIB=NULL"
                                     << "cuenta del banco";
        QTest::newRow("no suffix") << "UPDATE Banque SET bqSuffixe=NULL"
                                   << "sufijo";
        QTest::newRow("no direct debit") << "UPDATE Echeance SET ehTypePaie='VRT'"
                                         << "ningún recibo";
        QTest::newRow("a prospect's payment") << "UPDATE Client SET clType='P' WHERE clID='BEA'"
                                              << "crear el cobro";
    }
    void aRefusedWritingChangesNothing()
    {
        QFETCH(QString, damage);
        QFETCH(QString, told);
        RemittingShop shop;
        const int remittance = shop.remit(shop.directDebits("ANA", {100}) + shop.directDebits("BEA", {50}));
        shop.db().execute(damage);
        const QStringList before = contentOf(shop.db(), {});
        QVERIFY(!shop.write(remittance));
        const QString messages = shown();
        QVERIFY2(messages.contains(told), qPrintable(messages));
        QCOMPARE(contentOf(shop.db(), {}), before);
        QCOMPARE(shop.filesWritten(), QStringList());
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
    }

    void aBusyCustomerOrAKeptFileStopsTheWriting()
    {
        RemittingShop shop;
        const int remittance = shop.remit(shop.directDebits("ANA", {100}));
        const auto colleague = shop.colleague();
        QVERIFY(colleague->LockRecord("Client", {"ANA"}));
        QVERIFY(!shop.write(remittance));
        QVERIFY(!Shop::open<TVyRemiseCSB19>(remittance)->Delete());
        QVERIFY(colleague->UnlockRecord("Client", {"ANA"}));
        QCOMPARE(shop.locks(), "");

        writeFile(shop.path("other.C19"), "another remittance");
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!TVyRemiseCSB19::Generate(nullptr, remittance, true, shop.path("other.C19"), ChargeDate));
        QCOMPARE(readFile(shop.path("other.C19")), "another remittance");
        QVERIFY(!TVyRemiseCSB19::Generate(nullptr, remittance, true, shop.path("other.C19/x"), ChargeDate));
        QCOMPARE(shop.states(), "S");
    }

    void aFileThatCannotTakeItsNameIsWrittenAgainWithoutPayingTwice()
    {
        RemittingShop shop;
        const int remittance = shop.remit(shop.directDebits("ANA", {100}));
        shop.db().GetConnection().onStatement = [&](const QString &sql) {
            if (sql.startsWith("UPDATE CSB19"))
                QDir().mkpath(shop.file() + "/in the way");
        };
        QVERIFY(!shop.write(remittance));
        shop.db().GetConnection().onStatement = nullptr;
        QVERIFY(shown().contains("Vuelva a generar"));
        QDir(shop.file()).removeRecursively();

        QVERIFY(shop.write(remittance));
        QCOMPARE(shop.debitsInFile(), "ANA 10000|=10000");
        QCOMPARE(shop.payments(), "ANA,100");
    }

    void eachOperationIsAllOrNothing()
    {
        RemittingShop shop;
        const QList<int> dues = shop.directDebits("ANA", {100, 7}) + shop.directDebits("BEA", {50});
        const auto remittance = shop.draft();
        remittance->Selection().addAll(dues);
        QCOMPARE(failEachStatement(shop.db(), [&] { return remittance->Post(); }), "");
        const int key = remittance->id();
        QCOMPARE(shop.totalOf(key), 157);
        shop.payment("ANA", 7, {dues[1]});

        bool leftAFile = false;
        QCOMPARE(failEachStatement(shop.db(),
                                   [&] {
                                       const bool written = shop.write(key);
                                       leftAFile = leftAFile || (!written && !shop.filesWritten().isEmpty());
                                       return written;
                                   }),
                 "");
        QVERIFY(!leftAFile);
        QCOMPARE(shop.debitsInFile(), "ANA 10000|BEA 5000|=15000");
        QCOMPARE(shop.payments(), "ANA,7|ANA,100|BEA,50");

        remittance->DeletePayments = true;
        QCOMPARE(failEachStatement(shop.db(), [&] { return remittance->Delete(); }), "");
        QCOMPARE(shop.states(), "N|N|N");
        QCOMPARE(shop.payments(), "ANA,7");
        QCOMPARE(shop.select("SELECT ecID FROM EchCSB"), "");
    }

    void itsOwnPaymentsDoNotAddARemittanceUpAgain()
    {
        RemittingShop shop;
        const int remittance = shop.remit(shop.directDebits("ANA", {100, 50, 30, 20}));
        const StatementProbe probe(shop.db().GetConnection());
        QVERIFY(shop.write(remittance));
        QCOMPARE(probe.countContaining("SET csMontant"), 1);
    }

    void theTotalFollowsTheDueDatesThatLeave()
    {
        RemittingShop shop;
        const QList<int> ana = shop.directDebits("ANA", {100, 50}), bea = shop.directDebits("BEA", {25});
        const int key = shop.remit(ana + bea);
        const auto documentOf = [&](int due) {
            return shop.db().value("SELECT ehIDDoc FROM Echeance WHERE ehID=?", {due}).toInt();
        };

        TVyEcheancierClient schedule;
        QVERIFY(schedule.LoadDocument(documentOf(ana[1])));
        schedule.DeleteEcheance(*schedule.FindEcheance(ana[1]));
        QCOMPARE(failEachStatement(shop.db(), [&] { return schedule.Save(); }), "");
        QCOMPARE(shop.totalOf(key), 125);

        QVERIFY(Shop::open<TVyRemiseCSB19>(key)->RemoveDocumentEcheances(documentOf(bea[0]), false));
        QCOMPARE(shop.totalOf(key), 100);
        QCOMPARE(shop.states(), "S|S");
    }
};

TARVOS_TEST(RemittancesTest)
#include "RemittancesTest.moc"
