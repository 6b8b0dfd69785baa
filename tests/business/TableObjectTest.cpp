#include "business/objects/NameValueObject.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/values/Clock.h"
#include "tests/business/SampleObjects.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

using namespace sample;

namespace {

class Event : public TAppObjDB {
protected:
    void BindTable() override
    {
        TableName = "Log";
        KeyFields = "leID";
        setOption(ooCounterKeys);
        setOption(ooCheckDictionary, false);
    }
};

class Country : public TAppObjDB {
protected:
    void BindTable() override
    {
        TableName = "Pays";
        KeyFields = "paID";
        AddDeleteCheck({"clpaID", "Client"});
        AddDeleteCheck(
            {.Column = "fopaID", .Table = "Fournisseur", .ExtraColumn = "foDelais", .ExtraValue = "1"});
        AddDeleteCheck({"clLivrpaID", "Client"});
    }
    bool DoDelete() override { return passesDeleteChecks() && TAppObjDB::DoDelete(); }
};

class Settings : public TAppObjDBFlat {
protected:
    void BindTable() override
    {
        TableName = "Societe";
        SetKeyColumn("soField");
        ValueColumn = "soValue";
        UserColumn = "soUser";
        WorkstationColumn = "soWks";
        UserParams = "xColour;";
    }
    void DeclareFields() override
    {
        AddParamDefault("xName", "Nombre", "Nom", varString, "Empresa");
        AddParamDefault("xDays", "Días", {}, varInteger, 30);
        AddParam("xColour", "Color", {}, varString);
    }
};

QString storedSettings()
{
    return selected("SELECT soField, soUser, soValue FROM Societe WHERE soField LIKE 'x%' ORDER BY 1, 2");
}

} // namespace

class TableObjectTest : public QObject {
    Q_OBJECT

    std::optional<TestCompany> company;
    TAppDatabase &db() { return company->db(); }

private slots:
    void initTestCase() { registerRooms(); }
    void init()
    {
        setClock(wallTime({2024, 3, 5}));
        company.emplace();
        db().execute("INSERT INTO Pays (paID, paPays) VALUES ('ZZ', 'Zembla')");
        const auto ana = appended<Customer>("ana");
        ana->field("clNom").SetAsString("Ana O'Neil");
        QVERIFY2(ana->Post(), qPrintable(ana->GetErrors().text()));
    }
    void cleanup()
    {
        QCOMPARE(lockCount(), 0);
        company.reset();
    }

    void aRecordIsLoadedChangedAndDeleted()
    {
        setClock(wallTime({2024, 4, 1}));
        const auto ana = loaded<Customer>("ANA");
        QCOMPARE(ana->CategoryField, "clacID");
        QCOMPARE(ana->field("clNom").GetAsString(), "Ana O'Neil");
        ana->field("clEncoursM").SetAsCurrency("1200.50"_eur);
        QCOMPARE(lockCount(), 1);
        QCOMPARE(failEachStatement(db(), [&] { return ana->Post(); }), "");
        QCOMPARE(selected("SELECT clEncoursM, clCreaDate, clModiDate, clModiUser FROM Client"),
                 "1200.5 2024-03-05 00:00:00 2024-04-01 00:00:00 ADM");
        QVERIFY(ana->Delete());
        QCOMPARE(selected("SELECT clID FROM Client"), "");
    }

    void theDictionaryIsChecked_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QVariant>("value");
        QTest::addColumn<QString>("message");
        QTest::newRow("taken") << "clID" << QVariant("Ana") << "Ya existe una ficha con el código 'ANA'";
        QTest::newRow("required") << "clID" << QVariant(" ") << "es obligatorio";
        QTest::newRow("too low") << "clEncoursM" << QVariant(-0.01) << "inferior a 0";
        QTest::newRow("too high") << "clEncoursM" << QVariant(1e9) << "superior a 999999999";
        QTest::newRow("not listed") << "clType" << QVariant("X") << "no permitido";
        QTest::newRow("listed in other case") << "clType" << QVariant("p") << "";
    }
    void theDictionaryIsChecked()
    {
        QFETCH(QString, name);
        QFETCH(QVariant, value);
        QFETCH(QString, message);
        const auto customer = appended<Customer>("BEA");
        customer->field(name).SetValue(value);
        QCOMPARE(customer->Post(), message.isEmpty());
        QCOMPARE(customer->GetErrorCount(), message.isEmpty() ? 0 : 1);
        QVERIFY2(customer->GetErrors().text().contains(message), qPrintable(customer->GetErrors().text()));
    }

    void aNewRecordSurvivesEveryFailure()
    {
        const auto customer = appended<Customer>("BEA");
        QCOMPARE(failEachStatement(db(), [&] { return customer->Post(); }), "");
        QCOMPARE(selected("SELECT clID FROM Client ORDER BY clID"), "ANA, BEA");
    }

    void othersWorkIsNeverOverwritten()
    {
        const auto colleague = company->colleague();
        const auto ana = loaded<Customer>("ANA");
        QVERIFY(colleague->LockRecord("Client", {"ANA"}));
        QVERIFY(!ana->Edit() && !ana->Delete());
        colleague->execute("UPDATE Client SET clVille='Soria', clEditCntr=clEditCntr+1");
        QVERIFY(colleague->UnlockRecord("Client", {"ANA"}));

        ana->field("clNom").SetAsString("Ana");
        colleague->execute("UPDATE Client SET clSolde=75");
        QVERIFY(ana->Post());
        QCOMPARE(selected("SELECT clNom, clVille, clSolde, clEditCntr FROM Client"), "Ana Soria 75 3");

        ana->field("clSolde").SetAsCurrency(5);
        QVERIFY(ana->Post());
        QCOMPARE(selected("SELECT clSolde FROM Client"), "5");
    }

    void whoeverIsLateOverwritesNothing_data()
    {
        QTest::addColumn<QString>("table");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("asLoaded");
        QTest::addColumn<QString>("saved");
        const QString later = "paModiDate='2024-03-05 00:00:01'";
        QTest::newRow("counter") << "Client"
                                 << "clNom"
                                 << "clEditCntr=7"
                                 << "clEditCntr=8";
        QTest::newRow("empty counter") << "Client"
                                       << "clNom"
                                       << "clEditCntr=NULL"
                                       << "clEditCntr=1";
        QTest::newRow("date") << "Pays"
                              << "paPays"
                              << "paModiDate='2024-03-05 00:00:00'" << later;
        QTest::newRow("no date yet") << "Pays"
                                     << "paPays"
                                     << "paModiDate=NULL" << later;
    }
    void whoeverIsLateOverwritesNothing()
    {
        QFETCH(QString, table);
        QFETCH(QString, name);
        QFETCH(QString, asLoaded);
        QFETCH(QString, saved);
        const auto stored = [&] { return selected("SELECT " + name + " FROM " + table); };
        db().execute("UPDATE " + table + " SET " + asLoaded);
        const std::unique_ptr<TAppObjDB> record =
            table == "Client" ? std::unique_ptr<TAppObjDB>(loaded<Customer>("ANA")) : loaded<Country>("ZZ");
        record->field(name).SetAsString("Typed");

        // Somebody takes the lock for one that a crash has left.
        QVERIFY(db().removeLockRows(TAppDatabase::everybody));
        db().execute("UPDATE " + table + " SET " + name + "='Saved meanwhile'," + saved);
        for (int attempt = 0; attempt < 2; ++attempt) {
            QVERIFY(!record->Post());
            QVERIFY2(record->GetErrors().text().contains("Anote lo que quiera conservar"),
                     qPrintable(record->GetErrors().text()));
            QCOMPARE(record->field(name).GetAsString(), "Typed");
            QCOMPARE(stored(), "Saved meanwhile");
        }

        QVERIFY(record->Cancel());
        QCOMPARE(record->field(name).GetAsString(), "Saved meanwhile");
        record->field(name).SetAsString("Typed again");
        QVERIFY(record->Post());
        QCOMPARE(stored(), "Typed again");
    }

    void anUpdateHitsItsOwnRecordOrFails()
    {
        QVERIFY(appended<Customer>("BEA")->Post());
        const auto ana = loaded<Customer>("ANA");
        ana->field("clID").SetAsString("BEA");
        QVERIFY(!ana->Post());
        QCOMPARE(selected("SELECT clNom FROM Client WHERE clID='BEA'"), "NULL");

        ana->field("clID").SetAsString("ANA");
        db().execute("DELETE FROM Client WHERE clID='ANA'");
        ana->setOption(ooSilent, false);
        QVERIFY(!ana->Post());
        QVERIFY(scriptedPrompts().takeShown().join("").contains("eliminado"));
        QVERIFY(ana->Cancel() && !ana->Edit());
    }

    void lookupsAreReadOnlyWhenTheirSourceChanges()
    {
        const auto ana = loaded<Customer>("ANA");
        const StatementProbe probe(db().GetConnection());
        ana->field("clpaID").SetAsString("zz");
        ana->updating([&] { ana->field("clNom").SetAsString("Ana"); });
        QVERIFY(ana->Post());
        QCOMPARE(ana->field("country").GetAsString(), "Zembla");
        QCOMPARE(probe.countContaining("FROM Pays"), 1);

        db().execute("UPDATE Pays SET paPays='Nueva Zembla' WHERE paID='ZZ'");
        ana->RefreshLookups();
        QCOMPARE(ana->field("country").GetAsString(), "Nueva Zembla");
        QCOMPARE(ana->State(), osBrowse);
    }

    void aRollbackReturnsTheObjectToItsEdit()
    {
        const auto ana = loaded<Customer>("ANA");
        int told = 0;
        ana->OnCommitted = [&](TAppObjData &) { ++told; };
        const auto postAndRollBack = [&](const QString &name) {
            ana->field("clNom").SetAsString(name);
            const Transaction transaction(db().GetConnection());
            return ana->Post() && ana->State() == osBrowse;
        };

        QVERIFY(postAndRollBack("Ana"));
        QVERIFY(ana->State() == osEdit && ana->IsModified() && told == 0);
        QCOMPARE(ana->field("clNom").LoadedValue(), "Ana O'Neil");
        QVERIFY(ana->Post());
        QCOMPARE(selected("SELECT clNom, clEditCntr FROM Client"), "Ana 2");
        QCOMPARE(told, 1);

        QVERIFY(postAndRollBack("Anita"));
        db().execute("UPDATE Client SET clNom='Doña Ana', clEditCntr=3");
        QVERIFY(!ana->Post());
        QCOMPARE(selected("SELECT clNom FROM Client"), "Doña Ana");

        QVERIFY(ana->Reload());
        {
            const Transaction transaction(db().GetConnection());
            QVERIFY(ana->Delete());
        }
        QCOMPARE(ana->field("clNom").GetAsString(), "Doña Ana");
    }

    void counterKeysAreNeverShared()
    {
        const auto first = create<Event>(), second = create<Event>();
        QVERIFY(first->Append() && first->Cancel() && first->Append());
        QCOMPARE(first->GetKeyValue(), 1);
        QVERIFY(first->Post());
        {
            const Transaction transaction(db().GetConnection());
            QVERIFY(first->Append() && first->Post());
        }
        QVERIFY(second->Append() && second->Post() && first->Post());
        QCOMPARE(selected("SELECT leID FROM Log ORDER BY leID"), "1, 2, 3");

        StatementProbe probe(db().GetConnection());
        probe.failOn("Societe");
        QVERIFY(!first->Append());
        QCOMPARE(first->GetKeyValue(), 3);
    }

    void aWideRecordIsQueuedInBlocks_data()
    {
        QTest::addColumn<int>("columns");
        QTest::addColumn<int>("statements");
        for (const auto &[columns, statements] : {std::pair{127, 1}, {128, 2}, {254, 2}, {255, 3}})
            QTest::addRow("%d", columns) << columns << statements;
    }
    void aWideRecordIsQueuedInBlocks()
    {
        QFETCH(int, columns);
        const auto country = loaded<Country>("ZZ");
        QVERIFY(country->Edit());
        while (country->GetStoredFieldCount() < columns)
            country->GetFields().AddField("pa" + QString::number(country->GetFieldCount()), varInteger,
                                          fkStored);
        country->setOption(ooSQLBatch);
        country->field("paPays").SetAsString("Otra");
        QVERIFY(country->Post());
        QTEST(int(country->GetSQLBatch().size()), "statements");
        QVERIFY(country->GetSQLBatch().last().contains(" WHERE (paID='ZZ')"));
        QCOMPARE(selected("SELECT paPays FROM Pays WHERE paID='ZZ'"), "Zembla");
    }

    void aRecordInUseIsNotDeleted()
    {
        db().execute("UPDATE Client SET clLivrpaID='ZZ'");
        db().execute("INSERT INTO Fournisseur (foID, fopaID, foDelais) VALUES ('F', 'ZZ', 2)");
        const auto country = loaded<Country>("ZZ");
        country->GetErrors().AddError("anterior");
        {
            const StatementProbe probe(db().GetConnection());
            QVERIFY(!country->Delete());
            QCOMPARE(probe.countContaining("FROM Client"), 1);
        }
        QCOMPARE(country->GetErrorCount(), 2);
        QCOMPARE(country->GetErrors().last().Description, "anterior");

        db().execute("UPDATE Client SET clLivrpaID=NULL");
        QCOMPARE(failEachStatement(db(), [&] { return country->Delete(); }), "");
        QCOMPARE(selected("SELECT paID FROM Pays WHERE paID='ZZ'"), "");
        // The last attempt may be the one whose lock row couldn't be removed.
        db().UnlockRecord("Pays", {"ZZ"});
    }

    void settingsAreWrittenAllOrNothing()
    {
        db().execute(
            "INSERT INTO Societe (soField, soUser, soWks, soValue) VALUES ('xColour', 'BEA', '', 'rojo')");
        db().execute("INSERT INTO Societe (soField, soUser, soWks) VALUES ('xDays', '', '')");
        const auto settings = create<Settings>();
        QVERIFY(settings->Refresh());
        QVERIFY(settings->field("xColour").IsNull());
        QCOMPARE(settings->field("xDays").GetAsInteger(), 30);

        settings->field("xName").SetAsString("");
        settings->field("xDays").SetAsInteger(60);
        settings->field("xColour").SetAsString("azul");
        {
            StatementProbe probe(db().GetConnection());
            probe.failOn("COMMIT");
            QVERIFY(!settings->Post());
        }
        QCOMPARE(storedSettings(), "xColour BEA rojo, xDays  NULL");
        QCOMPARE(lockCount(), 1);
        QVERIFY(settings->Post());
        QCOMPARE(storedSettings(), "xColour ADM azul, xColour BEA rojo, xDays  60, xName  ");

        QVERIFY(settings->EnsureEditing(false));
        settings->ResetList = {"xColour", "xDays"};
        QVERIFY(settings->Post());
        QCOMPARE(storedSettings(), "xColour BEA rojo, xName  ");
        QCOMPARE(settings->field("xDays").GetAsInteger(), 30);
    }

    void companySettingsWaitForTheOthers()
    {
        const auto settings = create<Settings>();
        settings->LockSettings = true;
        QVERIFY(settings->Refresh() && settings->Edit());
        QCOMPARE(lockCount(), 1);
        QVERIFY(settings->Cancel());

        const auto colleague = company->colleague();
        QVERIFY(!settings->Edit());
        QVERIFY(scriptedPrompts().takeShown().value(0).startsWith(settings->LockedMessage));
        db().EditingLocalSettings = true;
        QVERIFY(settings->Edit());
        QCOMPARE(lockCount(), 0);
        QVERIFY(errorOf([&] { settings->AddParam("x", "x", "Inventada", varString); }).contains("Inventada"));
    }
};

TARVOS_TEST(TableObjectTest)
#include "TableObjectTest.moc"
