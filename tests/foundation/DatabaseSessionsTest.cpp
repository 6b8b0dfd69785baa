#include "foundation/Registration.h"
#include "foundation/options/Options.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/Passwords.h"
#include "platform/values/Clock.h"
#include "tests/foundation/SmallDictionary.h"
#include "tests/foundation/TestCompany.h"
#include "tests/support/Test.h"

namespace {

class SeveralBases : public SmallDictionary {
protected:
    void BuildSettings() override
    {
        SmallDictionary::BuildSettings();
        SetOptions(Options() | doMultiBases);
    }
};

bool logIn(TAppDatabase &database, const QString &user, const QString &password = {})
{
    return database.Login({.userCode = user, .password = password}, loTryGiven | loNoDialog);
}

} // namespace

class DatabaseSessionsTest : public QObject {
    Q_OBJECT

    QList<Credentials> typed_; ///< for the next dialogs; then they are cancelled
    int dialogs_ = 0;

private slots:
    void initTestCase()
    {
        registerFoundation();
        setLoginDialog([this](TAppDatabase &, Credentials &credentials) {
            ++dialogs_;
            if (typed_.isEmpty())
                return false;
            credentials = typed_.takeFirst();
            return true;
        });
    }
    void init()
    {
        SetAppDictionaryClass<SmallDictionary>();
        typed_.clear();
        dialogs_ = 0;
    }
    void cleanup() { setClock({}); }

    void whoIsLetIn_data()
    {
        QTest::addColumn<QString>("user");
        QTest::addColumn<QString>("state");
        QTest::addColumn<QString>("password");
        QTest::addColumn<QString>("refusal");
        QTest::newRow("right password") << "bea"
                                        << ""
                                        << "secreto"
                                        << "";
        QTest::newRow("wrong in its last letter") << "BEA"
                                                  << ""
                                                  << "secreta"
                                                  << "contraseña";
        QTest::newRow("no password") << "BEA"
                                     << ""
                                     << ""
                                     << "contraseña";
        QTest::newRow("unknown") << "X'"
                                 << ""
                                 << "secreto"
                                 << "no existe";
        QTest::newRow("blocked") << "BEA"
                                 << "utBloque=-1"
                                 << "secreto"
                                 << "bloqueado";
        QTest::newRow("after her own crash") << "BEA"
                                             << "utConnecte=-1"
                                             << "secreto"
                                             << "";
        QTest::newRow("connected elsewhere") << "BEA"
                                             << "utConnecte=-1, utMachine='OTHER'"
                                             << "secreto"
                                             << "ya está conectado";
        QTest::newRow("connected as another system user") << "BEA"
                                                          << "utConnecte=-1, utWinUser='other'"
                                                          << "secreto"
                                                          << "ya está conectado";
        QTest::newRow("damaged rights") << "BEA"
                                        << "utInfos='802=x'"
                                        << "secreto"
                                        << "802";
        QTest::newRow("blocked ADM") << "ADM"
                                     << "utBloque=-1"
                                     << "secreto"
                                     << "";
        QTest::newRow("blocked ADM, wrong password") << "ADM"
                                                     << "utBloque=-1"
                                                     << "x"
                                                     << "contraseña";
        QTest::newRow("ADM after his own crash") << "ADM"
                                                 << "utConnecte=-1"
                                                 << "secreto"
                                                 << "";
        QTest::newRow("ADM connected elsewhere") << "ADM"
                                                 << "utConnecte=-1, utBloque=-1, utWinUser='other'"
                                                 << "secreto"
                                                 << "ya está conectado";
    }
    void whoIsLetIn()
    {
        QFETCH(QString, user);
        QFETCH(QString, state);
        QFETCH(QString, password);
        QFETCH(QString, refusal);
        TestCompany company;
        auto &db = company.db();
        QVERIFY(company.colleague("BEA")->ChangePassword("secreto") && db.ChangePassword("secreto") &&
                db.Logout());
        if (!state.isEmpty())
            db.execute("UPDATE Utilisat SET " + state);
        const QStringList before = contentOf(db);

        QCOMPARE(logIn(db, user, password), refusal.isEmpty());
        QCOMPARE(db.GetAppUser().LoggedIn, refusal.isEmpty());
        if (refusal.isEmpty()) {
            QCOMPARE(db.GetAppUser().UserCode, user.toUpper());
            QCOMPARE(GetAppOptions().LastUser(), user.toUpper());
            QCOMPARE(db.SelectRows("SELECT utConnecte, utBloque FROM Utilisat WHERE utID=?", {user}),
                     (QList<QVariantList>{{true, false}}));
        } else {
            const QString shown = scriptedPrompts().shown.join('|');
            QVERIFY2(shown.contains(refusal), qPrintable(shown));
            QCOMPARE(contentOf(db), before);
        }
    }

    void theShortFormOfAPasswordIsStillAccepted()
    {
        TestCompany company;
        auto &db = company.db();
        db.InsertRecord("Utilisat", {"utID", "utNom", "utMotDePas"},
                        {"BEA", "Bea", EncodeShortPassword("abc", "BEA")}, true);
        QVERIFY(!logIn(db, "BEA", "abd"));
        QVERIFY(logIn(db, "bea", "abc"));
    }

    void theLoneAdministratorIsNotAsked()
    {
        TestCompany company;
        auto &db = company.db();
        db.OnLogin = [](TAppDatabase &opened) { return opened.Login({.userCode = "OLD"}); };
        const auto reopen = [&] {
            db.Close();
            return db.Open();
        };
        QVERIFY(reopen());
        QVERIFY(db.ChangePassword("") && reopen());
        db.execute("DELETE FROM Utilisat");
        QVERIFY(reopen());
        QCOMPARE(db.SelectString("SELECT utID FROM Utilisat"), "ADM");
        QCOMPARE(dialogs_, 0);
        QCOMPARE(scriptedPrompts().shown, QStringList());

        QVERIFY(db.ChangePassword("clave"));
        typed_ = {{"ADM", "a"}, {"ADM", "b"}, {"ADM", "c"}, {"ADM", "clave"}};
        QVERIFY(!reopen());
        QCOMPARE(dialogs_, 3);
        QVERIFY(reopen());
    }

    void rightsAreThoseOfTheGroupAndOfNobodyBefore()
    {
        TestCompany company;
        auto &db = company.db();
        db.execute("INSERT INTO UtilGrou (ugID, ugNom, ugInfos) VALUES ('VEN', 'Ventas', '806=0')");
        db.execute("INSERT INTO Utilisat (utID, utNom, utInfos) VALUES ('BEA', 'Bea', '802=0')");
        db.execute(
            "INSERT INTO Utilisat (utID, utNom, utInfos, utugID) VALUES ('EVA', 'Eva', '802=0', 'VEN')");
        const auto granted = [] {
            return QList{CheckUserRight(Right::Options, RightBit::Access, true),
                         CheckUserRight(Right::UserFields, RightBit::Access, true)};
        };
        QVERIFY(logIn(db, "BEA"));
        QCOMPARE(granted(), (QList{false, true}));
        QVERIFY(logIn(db, "EVA"));
        QCOMPARE(granted(), (QList{true, false}));
        QCOMPARE(db.CountConnectedUsers(), 1);
    }

    void aSessionThatCannotBeReadOrWrittenDoesNotChange()
    {
        TestCompany company;
        auto &db = company.db();
        db.execute("INSERT INTO UtilGrou (ugID, ugNom) VALUES ('VEN', 'Ventas')");
        db.execute("INSERT INTO Utilisat (utID, utNom, utugID) VALUES ('EVA', 'Eva', 'VEN')");
        QCOMPARE(failEachStatement(db, [&] { return db.Logout(); }), "");
        QCOMPARE(failEachStatement(db, [&] { return logIn(db, "EVA"); }), "");
        QCOMPARE(failEachStatement(db, [&] { return db.CountConnectedUsers().has_value(); }), "");
        QCOMPARE(db.CountConnectedUsers(), 1);
    }

    void sessionsAreLogged()
    {
        TestCompany company;
        setClock(wallTime({2024, 3, 5}, {9, 0}));
        auto bea = company.colleague("BEA");
        setClock(wallTime({2024, 3, 5}, {14, 0}));
        bea.reset();
        QCOMPARE(company.db().SelectRows("SELECT lgType FROM UtilLog WHERE lgutID='BEA' ORDER BY lgDateLog"),
                 (QList<QVariantList>{{"I"}, {"O"}}));
    }

    void ofSeveralBasesOneIsAlwaysAskedFor()
    {
        SetAppDictionaryClass<SeveralBases>();
        TestCompany company;
        auto &db = company.db();
        QVERIFY(db.MultiBase);
        QCOMPARE(db.CurrentBaseID, 1);
        QCOMPARE(db.GetNextCounter("AppBases", "1"), "2");

        typed_ = {{"ADM", "", 2}};
        QVERIFY(db.Login({.userCode = "ADM"}, loTryGiven));
        QCOMPARE(db.CurrentBaseID, 2);
        QCOMPARE(GetAppOptions().LastBaseID(), 2);
    }
};

TARVOS_TEST(DatabaseSessionsTest)
#include "DatabaseSessionsTest.moc"
