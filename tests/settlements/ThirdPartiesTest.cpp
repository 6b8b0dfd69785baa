#include "business/records/WebShopLog.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/options/ProductOptions.h"
#include "settlements/third_parties/Balances.h"
#include "settlements/web_lookups/MapProviders.h"
#include "settlements/web_lookups/SolvencyProviders.h"
#include "tests/platform/StatementProbe.h"
#include "tests/settlements/Shop.h"
#include "tests/support/Test.h"

namespace {

QString texts(const TAppObjData &object, const QString &names)
{
    QStringList values;
    for (const QString &name : names.split(' '))
        values << object.field(name).GetAsString();
    return values.join(',');
}

/// Writes documents, due dates and payments as bare rows. Each side numbers its documents from 1.
class Ledger {
public:
    Ledger(const Shop &shop, const TradeSide &side, QString code)
        : shop_(shop), side_(side), code_(std::move(code))
    {
    }

    void document(int kind, int amount = 0)
    {
        FieldValues row{{"veID", ++document_},
                        {"veDate", toValue(today())},
                        {"veType", kind},
                        {"veTiersID", code_},
                        {"veMontHT", amount}};
        for (auto &column : row)
            column.first = side_.sql(column.first);
        shop_.insert(side_.documentTable, row);
    }

    /// Of the last document.
    void due(QDate date, int amount, int open, bool settled)
    {
        shop_.insert("Echeance", {{"ehID", due_ = ++lastId_},
                                  {"ehIDDoc", document_},
                                  {"ehType", side_.isPurchases},
                                  {"ehDate", toValue(date)},
                                  {"ehMontant", amount},
                                  {"ehSoldeDu", open},
                                  {"ehSoldee", settled}});
        recalcBalance(shop_.db(), side_, code_);
    }

    /// Of the last due date, if there is one.
    void payment(QDate date, int amount)
    {
        shop_.insert("Reglement", {{"rgID", ++lastId_},
                                   {"rgType", side_.paymentType},
                                   {"rgTiersID", code_},
                                   {"rgDate", toValue(date)},
                                   {"rgMontant", amount},
                                   {"rgAffected", due_ ? amount : 0},
                                   {"rgAllAffected", due_ != 0}});
        if (due_)
            shop_.insert("EchReg",
                         {{"egID", lastId_}, {"egehID", due_}, {"egrgID", lastId_}, {"egMontant", amount}});
        moveBalance(shop_.db(), side_, code_, -amount);
    }

private:
    static inline int lastId_ = 0;
    const Shop &shop_;
    const TradeSide &side_;
    QString code_;
    int document_ = 0;
    int due_ = 0;
};

} // namespace

class ThirdPartiesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void postCodeBringsTownProvinceAndCountry()
    {
        Shop shop;
        shop.insert("CodePost", {{"cpID", 1}, {"cpCode", "28001"}, {"cpVille", "Madrid"}, {"cppaID", "ES"}});
        shop.insert("CodePost",
                    {{"cpID", 2}, {"cpCode", "28001"}, {"cpVille", "Recoletos"}, {"cppaID", "ES"}});
        const auto ana = create<TVyClient>();
        QVERIFY(ana->Append());

        Shop::fill(*ana, {{"clCP", "28001"}});
        QCOMPARE(texts(*ana, "clVille fldProv clpaID clPays fldCPID clLivrVille"),
                 "Madrid,Madrid,ES,España,1,");
        Shop::fill(*ana, {{"fldLivrCPID", 2}});
        QCOMPARE(texts(*ana, "clLivrCP clLivrVille fldLivrProv clVille"), "28001,Recoletos,Madrid,Madrid");
        Shop::fill(*ana, {{"clCP", ""}});
        QCOMPARE(texts(*ana, "clVille fldProv fldCPID"), ",,-1");

        Shop::fill(*ana, {{"clCP", "08999"}, {"clVille", "Vilanova"}, {"clAdr1", "Rambla 1"}});
        ana->CopyAddressToDelivery();
        QCOMPARE(texts(*ana, "clLivrAdr1 clLivrCP clLivrVille fldLivrProv"),
                 "Rambla 1,08999,Vilanova,Barcelona");
        Shop::fill(*ana, {{"clLivrpaID", "FR"}});
        QCOMPARE(texts(*ana, "fldLivrProv fldProv"), ",Barcelona");
    }

    void theUpgradeCorrectsBalances()
    {
        Shop shop;
        shop.bill(shop.customer("ANA"), {100});
        shop.payment("ANA", 30);
        shop.db().execute("UPDATE Client SET clSolde=7, clSoldeInit=5");
        shop.db().execute("UPDATE AppInfo SET aiVersion='1.0193'");
        shop.db().Close();
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(shop.db().Open());
        QCOMPARE(shop.owedBy("ANA"), 75);
    }

    void automaticCodesAreNeverHandedOutTwice()
    {
        Shop shop;
        shop.setParameter("acUseClient", false);
        shop.customer("CL00002");
        shop.setParameter("acUseClient", true);
        const auto first = create<TVyClient>(), second = create<TVyClient>();
        QVERIFY(first->Append() && second->Append());
        QCOMPARE(first->code() + ' ' + second->code(), "CL00001 CL00003");

        first->Cancel();
        QVERIFY(first->Append());
        QCOMPARE(first->code(), "CL00004");
        QVERIFY(first->Append());
        QCOMPARE(first->code(), "CL00004");

        shop.setParameter("acnClient", QString("CLIENTE-99"));
        QVERIFY(second->Append() && !first->Append());
        QCOMPARE(second->code(), "CLIENTE-99");
        QVERIFY(first->GetErrors().text().contains("CLIENTE-100"));
        QCOMPARE(shop.select("SELECT soValue FROM Societe WHERE soField='acnClient'"), "CLIENTE-100");
    }

    void accounts_data()
    {
        QTest::addColumn<int>("mode");
        QTest::addColumn<bool>("zeros");
        QTest::addColumn<QString>("code");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("account");
        QTest::newRow("short code") << 0 << true << "123"
                                    << "Ana"
                                    << "4300000123";
        QTest::newRow("long code") << 0 << true << "A-12345678"
                                   << "Ana"
                                   << "4302345678";
        QTest::newRow("code with a sign") << 0 << true << "A-1"
                                          << "Ana"
                                          << "43000000A1";
        QTest::newRow("unfilled") << 0 << false << "123"
                                  << "Ana"
                                  << "430123";
        QTest::newRow("long and unfilled") << 0 << false << "123456789"
                                           << "Ana"
                                           << "4303456789";
        QTest::newRow("short name") << 1 << true << "1"
                                    << "Inés"
                                    << "430000INES";
        QTest::newRow("long name") << 1 << false << "1"
                                   << "Pérez y López"
                                   << "430PEREZYL";
        QTest::newRow("typed") << 2 << true << "1"
                               << "Ana"
                               << "-";
    }
    void accounts()
    {
        QFETCH(int, mode);
        QFETCH(bool, zeros);
        QFETCH(QString, code);
        QFETCH(QString, name);
        Shop shop;
        planAccounts(shop, mode, zeros);
        shop.customer(code, {{"clNom", name}});
        Shop::save(*Shop::open<TVyClient>(code), {{"clNom", "Renamed"}});
        QTEST(shop.select("SELECT clCompte FROM Client"), "account");
    }

    void typedAccountIsFilledAndLookedUp()
    {
        Shop shop;
        planAccounts(shop, amTyped, true);
        const auto ana = Shop::open<TVyClient>(shop.customer("ANA", {{"clCompte", "4307"}}));
        QCOMPARE(texts(*ana, "clCompte"), "4300000007");

        setChartOfAccounts([](const QString &) { return ChartAnswer::Missing; });
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        Shop::fill(*ana, {{"clCompte", "44"}});
        const QString refused = texts(*ana, "clCompte");
        Shop::fill(*ana, {{"clCompte", "44"}});
        setChartOfAccounts({});
        QCOMPARE(refused + ' ' + texts(*ana, "clCompte"), "4300000007 4400000000");
        QCOMPARE(scriptedPrompts().shown.size(), 2);
    }

    void unknownReferencesAndBadNumbersAreTold()
    {
        Shop shop;
        shop.insert("FamCli", {{"fcID", "OBRA"}, {"fcLib", "Obra"}});
        const auto ana = Shop::open<TVyClient>(shop.customer("ANA", {{"clfcID", "OBRA"}}));
        Shop::fill(*ana, {{"clfcID", "NADA"}, {"clmrID", "NADA"}});
        QCOMPARE(texts(*ana, "clfcID clmrID"), "OBRA,");
        QCOMPARE(scriptedPrompts().takeShown().size(), 2);

        Shop::fill(*ana, {{"clCIF", "123"}, {"clIBAN", "FR1420041010050500013M02606"}});
        QVERIFY(ana->field("clTypeCIF").GetReadOnly());
        QVERIFY(!ana->Validate() && !ana->GetErrors().HasErrors());
        QCOMPARE(ana->GetErrorCount(), 2);
        Shop::fill(*ana, {{"clCIF", ""}, {"clIBAN", ""}});
        QVERIFY(ana->Validate() && !ana->field("clTypeCIF").GetReadOnly());
        Shop::fill(*ana, {{"clTypeCIF", "1"}});
        QVERIFY(!ana->Post());
    }

    void openingBalanceMovesWhatIsStored()
    {
        Shop shop;
        const auto ana = Shop::open<TVyClient>(shop.customer("ANA", {{"clSoldeInit", 100}}));
        Shop::fill(*ana, {{"clSoldeInit", 150}});
        QCOMPARE(ana->field("clSolde").GetAsCurrency(), 150);

        Ledger(shop, salesSide(), "ANA").payment(today(), 50);
        QCOMPARE(failEachStatement(shop.db(), [&] { return ana->Post(); }), "");
        QCOMPARE(shop.owedBy("ANA"), 100);

        Shop::fill(*ana, {{"clNom", "Ana Ruiz"}});
        Ledger(shop, salesSide(), "ANA").payment(today(), 30);
        Shop::save(*ana);
        QCOMPARE(shop.owedBy("ANA"), 70);
    }

    void overrunFollowsTheLimitWithoutAQuery()
    {
        Shop shop;
        const auto ana = Shop::open<TVyClient>(shop.customer("ANA", {{"clSoldeInit", 1250}}));
        QCOMPARE(texts(*ana, "fldDepass"), "0,00");
        QString told;
        ana->OnBalanceChange = [&] { told = texts(*ana, "fldDepass"); };
        QVERIFY(ana->Edit());

        const StatementProbe probe(shop.db().GetConnection());
        Shop::fill(*ana, {{"clEncoursM", 1000}});
        QCOMPARE(told, "250,00");
        QCOMPARE(probe.count(), 0);
    }

    void balancesAreRecomputedForEachSide()
    {
        Shop shop;
        Ledger sales(shop, salesSide(), shop.customer("ANA", {{"clSoldeInit", 10}}));
        Ledger purchases(shop, purchaseSide(), shop.supplier("ANA"));
        shop.customer("BEA");
        sales.document(11);
        sales.due(today(), 101, 1, true);
        sales.payment(today(), 100);
        sales.due(today(), 20, 20, false);
        purchases.document(56);
        purchases.due(today(), 500, 493, false);
        purchases.payment(today(), 7);

        shop.db().execute("UPDATE Client SET clSolde=999");
        shop.db().execute("UPDATE Fournisseur SET foSolde=999");
        QCOMPARE(shop.disagreements().size(), 3);
        RecalcCustomerBalance(shop.db(), nullptr, "ANA");
        QCOMPARE(shop.owedBy("ANA"), 30);
        QCOMPARE(shop.owedBy("BEA"), 999);
        RecalcCustomerBalance(shop.db(), nullptr, {});
        RecalcSupplierBalance(shop.db(), nullptr, {});
        QCOMPARE(shop.owedTo("ANA"), 493);
    }

    void figuresKeepToTheirSide()
    {
        Shop shop;
        Ledger sales(shop, salesSide(), shop.customer("ANA"));
        Ledger purchases(shop, purchaseSide(), shop.supplier("ANA"));
        const QDate due = today().addDays(-20);
        for (int n = 1; n <= 10; ++n) {
            sales.document(11, n * 10);
            sales.due(due, 10, 0, true);
            sales.payment(due.addDays(n <= 9 ? 3 : 4), 10);
            purchases.document(n <= 2 ? 52 : 56, 7);
            purchases.due(due, 10, 0, true);
            purchases.payment(due.addDays(n <= 8 ? 0 : 4), 10);
        }
        const QString figures = "fldBonPayeur fldNbDevis fldNbFactures fldCAFac fldMargeFac";
        const auto ana = Shop::open<TVyClient>("ANA");
        QCOMPARE(texts(*ana, figures), "Pagos al día,0,10,55,00,0,00");
        QCOMPARE(texts(*Shop::open<TVyFournisseur>("ANA"), figures), "Pagos con retraso,2,8,7,00,0,00");
        QVERIFY(ana->Append());
        QCOMPARE(texts(*ana, figures), "Pagos al día,0,0,0,00,0,00");
    }

    void openDueDatesByAge()
    {
        Shop shop;
        Ledger sales(shop, salesSide(), shop.customer("ANA"));
        sales.document(11);
        sales.due({2010, 3, 15}, 1, 1, false);
        sales.due({2010, 2, 15}, 9, 2, false);
        sales.payment(today(), 7);
        sales.due({2010, 1, 15}, 4, 4, false);
        sales.due({2010, 1, 14}, 8, 8, false);
        sales.due({2010, 1, 14}, -16, -16, false);
        sales.due({2010, 1, 14}, 32, 32, true);

        const auto ana = Shop::open<TVyClient>("ANA");
        QStringList amounts;
        using enum DueAge;
        for (const DueAge age : {NotYetDue, LastMonth, MonthBefore, Older, CreditNotes, Overdue})
            amounts << ana->GetOpenBalance(age);
        QCOMPARE(amounts.join(' '), "1,00 2,00 4,00 8,00 -16,00 14,00");
    }

    void thoseInUseAreNotDeleted()
    {
        Shop shop;
        shop.customer("ANA", {{"clrpID", shop.representative("LUIS")}});
        Ledger(shop, salesSide(), "ANA").payment(today(), 5);
        Ledger(shop, purchaseSide(), shop.supplier("ACME")).document(56);
        QVERIFY(!Shop::open<TVyClient>("ANA")->Delete());
        QVERIFY(!Shop::open<TVyRepresentant>("LUIS")->Delete());
        QVERIFY(!Shop::open<TVyFournisseur>("ACME")->Delete());
        QVERIFY(Shop::open<TVyFournisseur>(shop.supplier("ANA"))->Delete());
    }

    void theWebShopHearsOfCustomersAndRepresentatives()
    {
        Shop shop;
        const QString log =
            "SELECT wlType, wlID, wlAction, wlInfoCompl FROM WebLog WHERE wlTsf=0 ORDER BY wlType";
        const auto ana = Shop::open<TVyClient>(shop.customer("ANA"));
        Shop::save(*ana, {{"clMail", "ana@example.com"}});
        shop.representative("ANA");
        shop.prospect("BEA");
        shop.supplier("ACME");
        QCOMPARE(shop.select(log), "2,ANA,UPDATE,ana@example.com|3,ANA,UPDATE,-");

        const TWebLog sent{.LogType = wlCustomer, .ID = "ANA"};
        QVERIFY(sent.SetTransferred(0) && sent.SetTransferred(0));
        QCOMPARE(GetWebLogPendingAction(wlCustomer, 0, "ANA"), "");
        QVERIFY(ana->Delete() && Shop::open<TVyRepresentant>("ANA")->Delete());
        QCOMPARE(shop.select(log), "2,ANA,DELETE,ana@example.com");
        QCOMPARE(failEachStatement(shop.db(), [&] { return sent.SetTransferred(0); }), "");
        QCOMPARE(shop.select("SELECT wlAction FROM WebLog"), "DELETE");
    }

    void aChangeIsLoggedForEverySiteOrForNone()
    {
        Shop shop;
        GetAppVars().WeblogSites.AddSite(1).Codes = {wlCustomer};
        GetAppVars().WeblogSites.AddSite(2).Codes = {wlArticle};
        const TWebLog entry{.LogType = wlArticle, .ID = "NAIL", .Action = WebLogUpdate};
        QCOMPARE(failEachStatement(shop.db(), [&] { return entry.Register(); }), "");
        QCOMPARE(shop.select("SELECT wlSite FROM WebLog ORDER BY wlSite"), "0|2");
    }

    void aListShowsOneKind()
    {
        Shop shop;
        shop.customer("ANA");
        shop.prospect("BEA");
        TListTemplate list("Client");
        list.Columns().Add("clID");
        create<TVyProspect>()->PrepareListTemplate(list);
        QCOMPARE(shop.select(list.GetSQL()), "BEA");
    }

    void lookUpAddresses()
    {
        Shop shop;
        const TWebMapProvider &bing = GetWebMapProviders().Items(0);
        const WebMapAddress ana{.name = "Peña&Co", .street1 = "Mayor 1", .street2 = "B"}, bea{.name = "Bea"};
        QCOMPARE(bing.GetMapURL(ana), "");

        GetAppOptionsVy().SetLookupServiceURL("https://example.com/");
        QVERIFY(bing.GetMapURL(ana).startsWith("https://example.com/map/?ShortName=Tarvos&Version="));
        QVERIFY(bing.GetMapURL(ana).endsWith(
            "&LanguageID=ES&CoName=Pe%C3%B1a%26Co&CoStreet=Mayor%201%2C%20B&CoZipCode="
            "&CoCity=&CoCountry=&CoLatitude=&CoLongitude=&Provider=BING"));
        QVERIFY(bing.GetRouteURL(ana, bea).contains("&DstCoName=Bea&"));
        QVERIFY(GetWebMapProviders()
                    .FindByName("Google Maps")
                    ->GetRouteURL(ana, bea)
                    .contains("&SrcCoName=Bea&"));
        QVERIFY(GetWebSolvencyProviders().Items(1).GetURL({.id = "B1"}).contains("&CoID=B1&"));
        QCOMPARE(GetWebMapProviders().Add<TWebMapProviderMappy>(), 2);
        QCOMPARE(GetWebMapProviders().Count(), 4);
    }

private:
    static void planAccounts(const Shop &shop, int mode, bool zeros)
    {
        shop.setParameter("cpLenCpTiers", 10);
        shop.setParameter("cpClient", QString("430"));
        shop.setParameter("cpTypeNoCpteTiers", mode);
        shop.setParameter("cpFillTiersWithZeros", zeros);
    }
};

TARVOS_TEST(ThirdPartiesTest)
#include "ThirdPartiesTest.moc"
