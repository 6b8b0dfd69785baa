#include "business/records/UserRecords.h"
#include "foundation/installation/NumberedTexts.h"
#include "tests/business/ProductCompany.h"
#include "tests/support/Test.h"

class UserRecordsTest : public QObject {
    Q_OBJECT

    std::optional<ProductCompany> company;

    static std::unique_ptr<TUser> newUser(const QString &code, const QString &name = "Nombre")
    {
        auto user = create<TUser>();
        user->Append();
        user->SetKeyValue(code);
        user->field("utNom").SetAsString(name);
        return user;
    }
    static std::unique_ptr<TUser> storedUser(const QString &code)
    {
        auto user = create<TUser>();
        user->SetKeyValue(code);
        user->Refresh();
        return user;
    }
    static std::unique_ptr<TUserGroup> groupWithoutOptions(const QString &name)
    {
        auto group = create<TUserGroup>();
        group->Append();
        group->field("ugNom").SetAsString(name);
        group->Rights->Rights().FindByID(Right::Options)->Value = 0;
        return group;
    }
    static void typePassword(TUser &user, const QString &password, const QString &confirmation)
    {
        user.field("utMotDePas").SetAsString(password);
        user.PasswordConfirmation = confirmation;
    }
    static bool mayOpenOptions(const TUserCom &user) { return user.HasRight(Right::Options, 0xFF); }
    bool logsIn(const QString &code, const QString &password) const
    {
        company->db().Logout();
        return company->db().Login({code, password}, loTryGiven | loNoDialog);
    }

private slots:
    void init() { company.emplace(); }
    void cleanup() { company.reset(); }

    void aPasswordIsConfirmedExactlyAndStaysUntouched()
    {
        auto user = newUser("BEA");
        typePassword(*user, "Clave ", "clave ");
        QVERIFY(!user->Post());
        QCOMPARE(user->GetErrors().text(), LoadText(TextId{1121}));
        user->PasswordConfirmation = "Clave ";
        QCOMPARE(failEachStatement(company->db(), [&] { return user->Post(); }), "");
        QCOMPARE(user->field("utMotDePas").GetAsString(), TUser::PasswordPlaceholder);

        user = storedUser("BEA");
        QCOMPARE(user->field("utMotDePas").GetAsString(), TUser::PasswordPlaceholder);
        user->field("utNom").SetAsString("Beatriz");
        QVERIFY(user->Post());
        QVERIFY(!logsIn("BEA", ""));
        QVERIFY(logsIn("BEA", "Clave "));

        typePassword(*user, "", "");
        QVERIFY(user->Post());
        QVERIFY(logsIn("BEA", ""));
    }

    void aCopyHasNoPasswordAndIsNotBlocked()
    {
        auto user = newUser("BEA");
        typePassword(*user, "clave", "clave");
        user->SetBlocked(true);
        user->Rights->Rights().FindByID(Right::Options)->Value = 0;
        QVERIFY(user->Post());

        auto copy = newUser("EVA");
        user->AssignTo(*copy);
        QVERIFY(copy->Post());
        QVERIFY(!mayOpenOptions(*storedUser("EVA")));
        QVERIFY(!company->db().SelectString("SELECT utMotDePas FROM Utilisat WHERE utID='EVA'").isEmpty());
        QVERIFY(logsIn("EVA", ""));
    }

    void aSaveLeavesTheSessionFlagAlone()
    {
        company->addUser("BEA");
        auto user = storedUser("BEA");
        const auto colleague = company->colleague("BEA");
        user->field("utNom").SetAsString("Beatriz");
        QVERIFY(user->Post());
        QVERIFY(storedUser("BEA")->GetConnected());
    }

    void aMemberHasTheRightsOfHisGroup()
    {
        auto group = groupWithoutOptions("Ventas");
        QVERIFY(group->Post());
        QVERIFY(!groupWithoutOptions("ventas")->Post());

        auto user = newUser("BEA");
        int told = 0;
        user->OnRightsLoaded = [&told](TUserCom &) { ++told; };
        user->field("utugID").SetAsString("99");
        QVERIFY(!user->Post());
        QVERIFY(mayOpenOptions(*user));
        user->field("utugID").SetValue(group->GetKeyValue());
        QCOMPARE(told, 2);
        QVERIFY(user->Post());
        QCOMPARE(company->select("SELECT utInfos FROM Utilisat WHERE utID='BEA'"), "-");
        QCOMPARE(storedUser("BEA")->field("fldGroupe").GetAsString(), "Ventas");
        QVERIFY(!mayOpenOptions(*storedUser("BEA")));

        group->field("ugAdminist").SetAsBoolean(true);
        QVERIFY(group->Post());
        QVERIFY(mayOpenOptions(*storedUser("BEA")));
    }

    void theAdministratorIsKnownByHisCodeAlone()
    {
        auto namesake = newUser("BEA", "ADM");
        auto administrator = storedUser("ADM");
        for (TUser *user : {namesake.get(), administrator.get()})
            user->Rights->Rights().FindByID(Right::Options)->Value = 0;
        QVERIFY(!mayOpenOptions(*namesake));
        QVERIFY(mayOpenOptions(*administrator));
    }

    void aRenamingBringsNothingBackThatWasRevokedMeanwhile()
    {
        const auto group = groupWithoutOptions("Jefes");
        group->field("ugAdminist").SetAsBoolean(true);
        QVERIFY(group->Post() && newUser("BEA")->Post());
        const auto user = storedUser("BEA");
        company->db().execute("UPDATE UtilGrou SET ugAdminist=0 WHERE ugNom='Jefes'");
        company->db().execute("UPDATE Utilisat SET utBloque=-1 WHERE utID='BEA'");

        group->field("ugNom").SetAsString("Ventas");
        user->field("utNom").SetAsString("Beatriz");
        QVERIFY(group->Post() && user->Post());
        QCOMPARE(company->select("SELECT ugAdminist FROM UtilGrou WHERE ugNom='Ventas'"), "False");
        QCOMPARE(company->select("SELECT utNom,utBloque FROM Utilisat WHERE utID='BEA'"), "Beatriz,True");
    }
};

TARVOS_TEST(UserRecordsTest)
#include "UserRecordsTest.moc"
