#include "documents/Registration.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "documents/periodic/Periodicity.h"
#include "foundation/options/ProductOptions.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <iostream>

namespace {

const Items Rent{{"NAIL", 2, 50}};
constexpr int Patience = 120'000;

QDate day(int day, int month, int year = 2027)
{
    return {year, month, day};
}

/// Counts the boxes, which the scripted prompts don't tell from the lines of a list.
struct CountingPrompts : Prompts {
    Answer show(const Message &) override { return ++boxes, Answer::Ok; }
    ErrorListAnswer showErrors(const TAppErrors &errors, const ErrorListOptions &) override
    {
        lists << errors.size();
        return {};
    }
    bool showProgress(const Progress &) override { return --stepsUntilCancel != 0; }

    int boxes = 0;
    int stepsUntilCancel = 0;
    QList<qsizetype> lists;
    Prompts *former = installPrompts(this);
    ~CountingPrompts() override { installPrompts(former); }
};

} // namespace

class PeriodicInvoicesTest : public QObject {
    Q_OBJECT

public:
    /// Generates up to the end of March, when it is told to; the user VIC freezes in his second invoice.
    static int child(const QStringList &arguments)
    {
        const ShopOpening opening;
        registerDocuments();
        TestCompany::open(GetAppDatabase(), arguments[0], arguments[1]);
        const auto waitAs = [](const char *state) {
            std::cout << state << std::endl;
            std::cin.get();
        };
        int invoices = 0;
        GetAppDatabase().GetConnection().onStatement = [&](const QString &sql) {
            if (arguments[1] == u"VIC" && sql.startsWith("INSERT INTO Echeance") && ++invoices == 2)
                waitAs("frozen");
        };
        if (arguments[1] != u"VIC")
            waitAs("ready");
        QList<int> keys;
        const bool succeeded = TVyFactPerio::GenerateInvoices({.upTo = day(31, 3)}, keys);
        FreeAppDatabase();
        return succeeded ? 0 : 1;
    }

private:
    std::optional<TradeShop> shop;
    QList<int> keys;
    QString vatNotice;

    Doc model(const QString &customer, int type = DocType::SalesInvoice)
    {
        return shop->enter(type, customer, Rent, {{"veDate", toValue(day(10, 1))}});
    }
    /// On the last day of each month.
    int monthly(Doc model, const FieldValues &more = {})
    {
        return shop
            ->add<TVyFactPerio>(FieldValues{{"fpveID", model.key},
                                            {"fpDateDebut", toValue(day(10, 1))},
                                            {"fpTypeFreq", 2},
                                            {"fpNumJour", 31}} +
                                more)
            .toInt();
    }
    bool generate(GenerationRequest request = {})
    {
        request.upTo = request.upTo.isValid() ? request.upTo : day(31, 3);
        return TVyFactPerio::GenerateInvoices(request, keys, &vatNotice);
    }
    QString generated(const QString &columns) const
    {
        QStringList headers;
        for (const int key : keys)
            headers << shop->headerOf({DocType::SalesInvoice, key}, columns);
        return headers.join('|');
    }
    QString datesGenerated() const
    {
        QStringList dates;
        for (const int key : keys)
            dates << shop->reopen({DocType::SalesInvoice, key})->pe().Date.date().toString("dd/MM");
        return dates.join(' ');
    }
    QDate nextDateOf(int rule) const { return shop->open<TVyFactPerio>(rule)->nextDate(); }
    int count(const QString &table) const { return shop->select("SELECT COUNT(*) FROM " + table).toInt(); }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->customer("ANA", {{"clmrID", shop->terms("T2", {30, 60})}, {"clAdr1", "Calle Vieja"}});
        shop->article("NAIL");
    }
    void cleanup() { shop.reset(); }

    void datesComeRound()
    {
        constexpr int Sunday = 1, Monday = 2, Friday = 6;
        const struct {
            int frequency, mode, weekday, rankOrDay, month;
            QDate start, end;
            const char *dates;
        } cases[] = {
            {365, 0, 0, 0, 0, day(30, 12), {}, "30/12/27 31/12/27 01/01/28"},
            {0, 0, Monday, 0, 0, day(4, 1), {}, "04/01/27 11/01/27 18/01/27"},
            {0, 0, Sunday, 0, 0, day(4, 1), day(17, 1), "10/01/27 17/01/27 "},
            {1, 2, 0, 31, 0, day(15, 1, 2028), {}, "31/01/28 29/02/28 31/03/28"},
            {3, 2, 0, 10, 2, day(1, 1), {}, "10/02/27 10/05/27 10/08/27"},
            {3, 2, 0, 10, 5, day(1, 11), {}, "10/01/28 10/04/28 10/07/28"},
            {12, 2, 0, 29, 2, day(1, 3), {}, "29/02/28 28/02/29 28/02/30"},
            {1, 1, Friday, 5, 0, day(1, 1), {}, "29/01/27 26/02/27 26/03/27"},
            {6, 1, Monday, 2, 6, day(15, 6), {}, "13/12/27 12/06/28 11/12/28"},
            {2, 1, Monday, 1, 1, day(1, 3), {}, "01/03/27 03/05/27 05/07/27"},
        };
        for (const auto &each : cases) {
            TAppObjPeriodicite rule;
            rule.setFrequency(each.frequency);
            rule.setFrequency(4); // there is no such frequency
            rule.setMonthlyMode(each.mode);
            rule.setWeekday(each.weekday);
            rule.setWeekdayRank(each.rankOrDay);
            rule.setMonthInPeriod(each.month);
            rule.dayNumber = each.rankOrDay;
            rule.startDate = each.start;
            rule.endDate = each.end;
            rule.timeOfDay = {9, 30};
            QStringList dates;
            for (int n = 0; n < 3; ++n)
                dates << rule.NextDate().toString("dd/MM/yy");
            QCOMPARE(dates.join(' '), each.dates);
            QCOMPARE(rule.LastDate().time(), QTime(9, 30));
            const QDateTime second = rule.dates()[1];
            rule.SetLastDate(rule.dates().first().date());
            QCOMPARE(rule.NextDate(), second);
        }
    }

    void eachPeriodIsBilledOnce()
    {
        const int endless = monthly(model("ANA"));
        const int ending = monthly(model("ANA"), {{"fpDateFin", toValue(day(15, 3))}});
        QVERIFY(generate());
        QCOMPARE(datesGenerated(), "31/01 28/02 31/03 31/01 28/02");
        QCOMPARE(generated("veNumero"), "FA00000003|FA00000004|FA00000005|FA00000006|FA00000007");
        QCOMPARE(nextDateOf(endless), day(30, 4));
        QCOMPARE(nextDateOf(ending), QDate());
        QVERIFY(generate() && keys.isEmpty());

        QVERIFY(generate({.upTo = day(31, 5), .datedToday = true}));
        QCOMPARE(datesGenerated(), "15/03 15/03");
        QCOMPARE(nextDateOf(endless), day(30, 6));
        QCOMPARE(count("AppLock"), 0);
    }

    void theCopyHasNoneOfTheModelsHistory()
    {
        const Doc deposit = shop->deposit("ANA", 21);
        const auto draft = shop->draft(DocType::SalesInvoice, "ANA", Rent, {{"veDate", toValue(day(10, 1))}});
        QVERIFY(draft->AddAcompte(deposit.key));
        const Doc paid = shop->post(*draft);
        shop->pay(paid, 100);
        shop->db().execute("UPDATE PceVenEnt SET veTransCpta=-1 WHERE veID=?", {paid.key});
        shop->db().execute("UPDATE Client SET clAdr1='Calle Nueva'");
        monthly(paid);

        QVERIFY(generate({.upTo = day(31, 1)}));
        QCOMPARE(generated("veDocPaye,veTransCpta,veHasAcompte,veAcompte,veNetPayer,veAdr1"),
                 "NP,False,False,0,121,Calle Vieja");
        QCOMPARE(shop->dueDatesOf({paid.type, keys[0]}), "60.5 on 02/03/2027, 60.5 on 01/04/2027");
        QVERIFY(generate({.upTo = day(28, 2), .rereadCustomer = true}));
        QCOMPARE(generated("veAdr1,veNetPayer"), "Calle Nueva,121");
    }

    void thePresentVatIsCharged()
    {
        monthly(model("ANA"));
        monthly(shop->enter(DocType::SalesInvoice, shop->customer("BEA"), {{"NAIL", 2, 50, 0, 2}},
                            {{"veDate", toValue(day(10, 1))}}));
        QVERIFY(generate({.upTo = day(31, 1)}));
        QCOMPARE(generated("veMontTTC") + vatNotice, "121|110");

        // With a code that has been emptied, the goods would go out untaxed.
        shop->setParameter("tvTaux3", 25.0);
        shop->setParameter("tvTaux2", 0.0);
        QVERIFY(generate({.upTo = day(28, 2)}));
        QCOMPARE(generated("veNumero,veMontTTC"), "FA00000005,125|FA00000006,110");
        QCOMPARE(shop->dueDatesOf({DocType::SalesInvoice, keys[0]}),
                 "62.5 on 30/03/2027, 62.5 on 29/04/2027");
        QVERIFY(vatNotice.contains("actuales: FA00000005.") &&
                vatNotice.contains("no tiene tipo: FA00000006."));
    }

    void withoutTermsTheCopyIsNotDueWithTheModel()
    {
        monthly(shop->enter(DocType::SalesInvoice, shop->customer("BEA"), Rent,
                            {{"veDate", toValue(day(10, 1))}, {"veDateEch", toValue(day(10, 2))}}));
        QVERIFY(generate({.upTo = day(31, 1)}));
        QCOMPARE(shop->dueDatesOf({DocType::SalesInvoice, keys[0]}), "121 on 31/01/2027");
    }

    void aCorrectiveInvoiceGivesOrdinaryOnes()
    {
        const Doc billed = turn(model("ANA", DocType::SalesDeliveryNote), DocType::SalesInvoice);
        const Doc corrective = turn(billed, DocType::SalesCorrective);
        QCOMPARE(shop->linesOf(corrective, "vlType"), "T|T|A");
        monthly(corrective);
        QVERIFY(generate({.upTo = day(31, 1)}));
        QCOMPARE(generated("veType,veNumero,veIDPrec,veNetPayer"), "11,FA00000002,-1,121");

        // Its goods leave anew: it cites neither the note nor the invoice.
        QCOMPARE(shop->linesOf({DocType::SalesInvoice, keys[0]}, "vlType"), "A");
        QCOMPARE(shop->onHand("NAIL"), -4);
    }

    void customersAreChosenByTheirCodes()
    {
        monthly(model("ANA"));
        for (const QString code : {"MAR", "O'NEIL", "ZOE"})
            monthly(model(shop->customer(code)));
        const struct {
            const char *from, *to, *billed;
        } cases[] = {{"m", "", "MAR|O'NEIL|ZOE"}, {"", "MAR", "ANA|MAR"}, {"o'neil", "MAR", "MAR|O'NEIL"}};
        for (const auto &[from, to, billed] : cases) {
            const Transaction undone(shop->db().GetConnection());
            QVERIFY(generate({.customerFrom = from, .customerTo = to, .upTo = day(31, 1)}));
            QCOMPARE(generated("veTiersID"), billed);
        }
    }

    void onlyAnInvoiceCanBeTheModel()
    {
        shop->setParameter("soEdtNumDoc", true);
        const auto numbered = [&](int type, const QString &number) {
            return shop->enter(type, "ANA", Rent, {{"veNumero", number}}).key;
        };
        numbered(DocType::SalesQuote, "N1");
        const int corrective = numbered(DocType::SalesCorrective, "N1");
        const int invoice = numbered(DocType::SalesInvoice, "N1");
        numbered(DocType::SalesCreditNote, "N2");

        const auto rule = create<TVyFactPerio>();
        QVERIFY(rule->Append());
        const auto choose = [&](const QString &name, const QVariant &value) {
            rule->field(name).SetValue(value);
            return std::pair(rule->field("fpveID").GetAsInteger(), rule->field("fldveNumero").GetAsString());
        };
        QCOMPARE(choose("fldveNumero", "n1"), std::pair(invoice, QString("N1")));
        QCOMPARE(choose("fldveNumero", "N2"), std::pair(invoice, QString("N1")));
        QVERIFY(wasShown(12128));
        QCOMPARE(choose("fldveNumero", "N3"), std::pair(invoice, QString("N1")));
        QCOMPARE(scriptedPrompts().takeShown(), QStringList(FormatText(TextId{24320}, "N3")));
        QCOMPARE(choose("fpveID", corrective), std::pair(corrective, QString("N1")));
        QCOMPARE(choose("fldveNumero", ""), std::pair(-1, QString()));
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());
    }

    void anUnsoundRuleIsNotSaved()
    {
        const int key = monthly(model("ANA"));
        const std::pair<FieldValues, int> cases[] = {
            {{{"fpveID", -1}}, 12130},
            {{{"fpDateFin", toValue(day(9, 1))}}, 12131},
            {{{"fpDateFin", toValue(day(1, 3))}, {"fpDateSuiv", toValue(day(2, 3))}}, 12132},
            {{{"fpDatePrec", toValue(day(28, 2))}, {"fpDateSuiv", toValue(day(31, 1))}}, 12133},
            {{{"fpTypeFreq", 0}}, 24300},
            {{{"fpNumJour", nullValue()}}, 24300},
        };
        for (const auto &[changes, text] : cases) {
            const auto rule = shop->open<TVyFactPerio>(key);
            shop->fill(*rule, changes);
            QVERIFY(!rule->Post());
            QCOMPARE(rule->GetErrors().first().Description, LoadText(TextId(text)));
            QCOMPARE(rule->nextDate().isValid(), text != 24300 && text != 12131);
        }

        // A new one that would end before it bills.
        const auto copy = create<TVyFactPerio>();
        shop->open<TVyFactPerio>(key)->AssignTo(*copy);
        shop->fill(*copy, {{"fpveID", model("ANA").key}, {"fpDateFin", toValue(day(30, 1))}});
        QVERIFY(!copy->Post());
        QCOMPARE(copy->GetErrors().text(), LoadText(TextId{12132}));
    }

    void aRuleThatDoesNotAdvanceFailsTheRun()
    {
        monthly(model("ANA"));
        const int stuck = monthly(model("ANA"));
        for (const QString damage : {"fpJourSem=NULL", "fpJourSem=2,fpTypeFreq=0"}) {
            shop->db().execute("UPDATE FactPerio SET " + damage + " WHERE fpID=?", {stuck});
            const QStringList before = contentOf(shop->db(), {});
            QVERIFY(!generate() && keys.isEmpty());
            QVERIFY(scriptedPrompts().takeShown().join('|').contains(
                FormatText(TextId{12129}, "FA00000002", "31/01/2027") + "\n\n"));
            QCOMPARE(contentOf(shop->db(), {}), before);
        }
    }

    void warningsComeAsOneListAndCancelUndoesAll()
    {
        for (const Doc each : {model("ANA"), model("ANA")})
            monthly(each);
        const QStringList before = contentOf(shop->db(), {});
        CountingPrompts user;
        user.stepsUntilCancel = 5;
        QVERIFY(!generate() && keys.isEmpty());
        QCOMPARE(contentOf(shop->db(), {}), before);
        QVERIFY(generate());
        QCOMPARE(user.boxes, 0);
        QCOMPARE(user.lists, QList<qsizetype>{2});
    }

    void eachStatementOfARunFails()
    {
        monthly(model("ANA"));
        QCOMPARE(
            failEachStatementOfCopy([&] { return generate({.upTo = day(28, 2), .rereadCustomer = true}); }),
            "");
        QCOMPARE(generated("veNumero"), "FA00000002|FA00000003");
    }

    void aColleagueIsThereFirst()
    {
        monthly(model("ANA"));
        const int second = monthly(model("ANA"));
        const auto colleague = shop->colleague();
        QVERIFY(colleague->LockRecord("FactPerio", {second}));
        QVERIFY(generate() && keys.isEmpty());
        QVERIFY(wasShown(608));
        QVERIFY(colleague->UnlockRecord("FactPerio", {second}));
        QCOMPARE(count("AppLock"), 0);

        // He bills the second rule between our choice of the rules and their locks.
        shop->db().GetConnection().onStatement = [&](const QString &sql) {
            if (sql.contains("fpID IN"))
                colleague->execute("UPDATE FactPerio SET fpDateSuiv=NULL WHERE fpID=?", {second});
        };
        QVERIFY(generate());
        shop->db().GetConnection().onStatement = nullptr;
        QCOMPARE(keys.size(), 3);
    }

    void twoWorkstationsGenerateAtOnce()
    {
        for (int n = 0; n < 5; ++n)
            monthly(model("ANA"));
        QList<std::shared_ptr<QProcess>> stations;
        for (const QString user : {"UNO", "DOS"}) {
            shop->addUser(user);
            stations << startChild({shop->fileName(), user});
            QVERIFY(stations.last()->waitForReadyRead(Patience));
        }
        for (const auto &station : stations)
            QVERIFY(station->write("\n") && station->waitForBytesWritten(Patience));
        for (const auto &station : stations)
            QVERIFY(station->waitForFinished(Patience) && station->exitCode() == 0);
        QCOMPARE(count("PceVenEnt"), 5 + 5 * 3);
    }

    void aKilledRunLeavesNothing()
    {
        monthly(model("ANA"));
        shop->addUser("VIC");
        const QStringList sessions{"AppLock", "Utilisat", "UtilLog"};
        const QStringList before = contentOf(shop->db(), sessions);
        const auto victim = startChild({shop->fileName(), "VIC"});
        QVERIFY(victim->waitForReadyRead(Patience));
        victim->kill();
        QVERIFY(victim->waitForFinished(Patience));
        QCOMPARE(contentOf(shop->db(), sessions), before);
        QVERIFY(generate());
        QCOMPARE(datesGenerated(), "31/01 28/02 31/03");
        QCOMPARE(generated("veNumero"), "FA00000002|FA00000003|FA00000004");
    }
};

TARVOS_TEST(PeriodicInvoicesTest)
#include "PeriodicInvoicesTest.moc"
