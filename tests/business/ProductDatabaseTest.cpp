#include "business/company/ProductDatabase.h"
#include "business/company/DataUpgrades.h"
#include "business/company/DefaultRows.h"
#include "business/company/ProductParameters.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "tests/business/ProductCompany.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>

class ProductDatabaseTest : public QObject {
    Q_OBJECT

    std::optional<ProductCompany> company;

    TAppDatabase &db() const { return company->db(); }
    QString select(const QString &sql) const { return company->select(sql); }

    void closeAs(const QString &version, int level) const
    {
        db().execute("UPDATE AppInfo SET aiVersion=?, aiLevel=?", {version, level});
        db().Close();
    }
    bool open(const QList<Answer> &answers) const
    {
        scriptedPrompts().answers = answers;
        return db().Open();
    }
    void addSetting(const QString &name, const QString &value) const
    {
        db().execute("INSERT INTO Societe (soField, soValue, soUser, soWks) VALUES (?, ?, '', '')",
                     {name, value});
    }
    void addDocument(int id, int kind, QDate date, int total = 100, int toPay = 100) const
    {
        company->insert("PceVenEnt", {{"veID", id},
                                      {"veType", kind},
                                      {"veTiersID", "ANA"},
                                      {"veNumero", QString::number(id)},
                                      {"veDate", toValue(date)},
                                      {"veMontTTC", total},
                                      {"veNetPayer", toPay}});
    }
    void addDueDate(int document, int amount, int due, bool ofPurchase = false) const
    {
        company->insert("Echeance", {{"ehID", takeNumbers(db(), "Echeance")},
                                     {"ehIDDoc", document},
                                     {"ehType", ofPurchase},
                                     {"ehMontant", amount},
                                     {"ehSoldeDu", due},
                                     {"ehSoldee", due == 0}});
    }

    /// Something for each step to do.
    void addOldData() const
    {
        db().execute("DELETE FROM Depots");
        company->insert("ModeReg", {{"mrID", "OLD"}, {"mrMoyenPmnt", "CHQ"}, {"mrNbrJ", 45}});
        company->insert(
            "Article", {{"arID", "NAIL"}, {"arCpteVte", "700"}, {"arCpteVte3", "703"}, {"arSuiviStk", true}});
        company->insert("Client", {{"clID", "ANA"}, {"clNom", "Ana"}, {"clCIF", "B12345678"}});
        addDocument(1, 11, {2007, 3, 5});
        addDocument(2, 10, {2007, 1, 9});
        addSetting("acPieceOrdre", "10");
        addSetting("tvTaux3", "21");
        addSetting("cpCpteVe", "701");
        for (const char *name : {"soNomBqe", "soAgenceRIB", "soGuichetRIB", "soCleRIB", "soSuffixe"})
            addSetting(name, "");
        addSetting("soCpteRIB", "0200051332");
    }

    void expectConvertedData() const
    {
        QCOMPARE(select("SELECT aiVersion, aiLevel FROM AppInfo"),
                 QString("%1,%2").arg(db().GetDictionary().Version()).arg(db().GetDictionary().Level()));
        QCOMPARE(select("SELECT COUNT(*) FROM ModeRegEch"), "23");
        QCOMPARE(select("SELECT mePercent, meModePmnt, meNbrJ FROM ModeRegEch WHERE memrID='OLD'"),
                 "100,NET,45");
        QCOMPARE(select("SELECT arCpteVte0, arCpteVte3, arCpteVte10 FROM Article"), "700,703,700");
        QCOMPARE(select("SELECT clTypeCIF FROM Client"), "1");
        QCOMPARE(select("SELECT veID, veOrdre, veDocPaye FROM PceVenEnt ORDER BY veID"), "1,11,PA|2,10,NN");
        QCOMPARE(select("SELECT bqID, bqNom, bqCpteRIB FROM Banque WHERE bqPrincipale<>0"),
                 "01,Banco principal,0200051332");
        QCOMPARE(select("SELECT soValue FROM Societe WHERE soField='soCpteRIB'"), "");
        QCOMPARE(select("SELECT deID FROM Depots"), "0");
        QCOMPARE(GetAppParamsVy().vatRate(2), 7.0);
        QCOMPARE(GetAppParamsVy().vatRate(3), 21.0);
    }

public:
    /// Upgrades the company, and dies when the instalments have been written.
    static int child(const QStringList &arguments)
    {
        const ProductClasses registered;
        scriptedPrompts().answers = {Answer::Yes, Answer::No};
        GetAppDatabase().GetConnection().onStatement = [](const QString &sql) {
            if (sql.contains("arCpteVte10="))
                std::raise(SIGKILL);
        };
        return GetAppDatabase().Open(arguments.last());
    }

private slots:
    void init() { company.emplace(); }
    void cleanup() { company.reset(); }

    void aNewCompanyHasItsDefaultRows()
    {
        db().CheckDefaultData();
        QCOMPARE(select("SELECT COUNT(*), MIN(ciID), MAX(ciID) FROM Civilite"), "7,0,6");
        QCOMPARE(select("SELECT COUNT(*) FROM ModeReg"), "17");
        QCOMPARE(select("SELECT COUNT(*), MIN(meID), MAX(meID) FROM ModeRegEch"), "22,0,21");
        QCOMPARE(select("SELECT meNbrJ, mePercent FROM ModeRegEch WHERE memrID='RCB369' ORDER BY meID"),
                 "30,33|60,33|90,34");
        QCOMPARE(select("SELECT deID FROM Depots"), "0");
        QCOMPARE(db().GetNextCounter("Depots", "0"), "1");
    }

    void aPaymentTermIsWrittenWholeOrNotAtAll()
    {
        const auto add = [this] {
            return AddPaymentTerm(db(), {"NEW", "Nueva", "RCB", {30, 60}, "FM"}), true;
        };
        QCOMPARE(failEachStatement(db(), add), "");
        QCOMPARE(select("SELECT mePercent FROM ModeRegEch WHERE memrID='NEW'"), "50|50");
    }

    void anUpgradeThatWasKilledRunsAgainWithoutDoubling()
    {
        addOldData();
        closeAs("1.0180", 19);
        const auto process = startChild({company->fileName()});
        QVERIFY(process->waitForFinished(-1));
        QCOMPARE(process->exitStatus(), QProcess::CrashExit);

        QVERIFY(open({Answer::Yes, Answer::Yes}));
        expectConvertedData();
        QCOMPARE(select("SELECT COUNT(*) FROM Article WHERE arSuiviStk<>0"), "1");
        QCOMPARE(scriptedPrompts().shown.last(), LoadText(TextId{12125}));
    }

    void anEmptyVersionRunsEveryStep()
    {
        addOldData();
        db().execute("UPDATE PceVenEnt SET vetvID0=3, veTxTva0=18 WHERE veID=2");
        closeAs("", 19);
        QVERIFY(open({Answer::Yes, Answer::No}));
        expectConvertedData();
        QCOMPARE(select("SELECT vetvID0, vetvID5, veTxTva0 FROM PceVenEnt ORDER BY veID"), "0,5,0|3,-,18");
        QCOMPARE(GetAppParams().text("cpCpteVeExp"), "701");
        QCOMPARE(select("SELECT COUNT(*) FROM Article WHERE arSuiviStk<>0"), "0");
    }

    void aStepThatFailsIsNeverOverlooked()
    {
        addOldData();
        const auto upgrade = [this] { return db().transaction([this] { runDataUpgrades(db(), {}); }), true; };
        QCOMPARE(failEachStatement(db(), upgrade), "");
    }

    void aVersionThatIsNoNumberIsRefused()
    {
        addOldData();
        closeAs("1.01b", 19);
        QVERIFY(!open({Answer::Yes, Answer::Yes}));
        QCOMPARE(scriptedPrompts().shown.size(), 1);
        db().CheckVersion = false;
        QVERIFY(db().Open());
        QCOMPARE(select("SELECT aiVersion, (SELECT COUNT(*) FROM ModeRegEch) FROM AppInfo"), "1.01b,22");
    }

    void paymentStatesFollowTheDueDates()
    {
        for (int id = 1; id <= 5; ++id)
            addDocument(id, 11, {2007, 3, 5}, 100, id == 5 ? 80 : 100);
        addDueDate(1, 100, 100); // nothing paid
        addDueDate(2, 100, 40);  // part of the due date
        addDueDate(3, 50, 0);    // one of two
        addDueDate(3, 50, 50);
        addDueDate(4, 100, 0); // all; the open one belongs to a purchase of the same key
        addDueDate(4, 70, 70, true);
        addDueDate(5, 80, 80); // a deposit was deducted
        company->insert("PceAchEnt", {{"aeID", 4},
                                      {"aeType", 56},
                                      {"aeTiersID", "SUR"},
                                      {"aeDate", toValue(QDate(2007, 3, 5))},
                                      {"aeNumero", "4"},
                                      {"aeMontTTC", 70},
                                      {"aeNetPayer", 70}});
        closeAs("1.0188", 20);
        QVERIFY(open({Answer::Yes}));
        QCOMPARE(scriptedPrompts().shown.size(), 1);
        QCOMPARE(select("SELECT veDocPaye FROM PceVenEnt ORDER BY veID"), "NP|PP|PP|PA|PP");
        QCOMPARE(select("SELECT aeDocPaye FROM PceAchEnt"), "NP");
    }
};

TARVOS_TEST(ProductDatabaseTest)
#include "ProductDatabaseTest.moc"
