#include "foundation/dictionary/EngineConnector.h"
#include "tests/platform/DatabaseFixture.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

namespace {

class RecordingConnector : public TroDicoConnectorSQL {
public:
    QStringList run;

protected:
    void ExecuteStatement(const QString &statement) override
    {
        run << QString("%1/%2 ").arg(StepPosition()).arg(StepCount()) + statement;
    }
};

/// Knows the defaults of a server that isn't there.
class TestConnector : public TroDicoConnectorADO {
protected:
    QString defaultConstraintName(const QString &, const QString &column) const override
    {
        return column == u"clPays" ? "DF_old" : "";
    }
};

void addIndex(TroDicoTable &table, const QString &name, const QString &column, bool primary = false)
{
    TroDicoIndex *index = table.Indexes().Add(name);
    index->SetPrimary(primary);
    index->Columns().Add(column);
}

} // namespace

class SchemaConnectorTest : public QObject {
    Q_OBJECT

    std::optional<ScratchDatabase> scratch_;
    std::unique_ptr<TroDictionary> declared_;
    std::unique_ptr<TroDictionary> live_;
    std::unique_ptr<TestConnector> connector_;

    Connection &db() { return scratch_->db; }
    TroDicoTable &client() { return *declared_->FindTable("Client"); }
    TroDicoColumn &column(const QString &name) { return *client().ColumnByName(name); }

    QString script(UpdateMode mode = umKeepUserColumns)
    {
        connector_->SyncDatabaseDictionary();
        return connector_->BuildUpdateScript(mode).join('\n');
    }

    void update(UpdateMode mode = umKeepUserColumns)
    {
        connector_->SyncDatabaseDictionary();
        connector_->UpdateDatabase(mode);
    }

    QString everything()
    {
        return rowsAsText(db(), "SELECT sql FROM sqlite_master ORDER BY name") +
               rowsAsText(db(), "SELECT * FROM Client");
    }

    void declareNextVersion()
    {
        column("clID").SetSize(12);
        column("clNom").SetSize(40);
        column("clNom").SetNullable(false);
        column("clPays").SetDefaultExpression("ES");
        client().Columns().Delete(column("clFax").Index());
        client().Columns().AddColumn("clRang", "Rango", dtInteger, -1, -1, false);
        client().Columns().AddColumn("clSolde", {}, dtCurrency)->SetDefaultExpression("2,50");
    }

private slots:
    void init()
    {
        scratch_.emplace();
        declared_ = create<TroDictionary>();
        live_ = create<TroDictionary>();
        connector_ = create<TestConnector>();
        connector_->SetDictionary(declared_.get());
        connector_->SetDatabaseDictionary(live_.get());
        connector_->SetConnection(&db());

        declared_->SetUserTablePrefix("XX");
        declared_->SetUserColumnPrefix("XX");
        TroDicoTable &table = *declared_->Tables().Add("Client");
        table.Columns().AddColumn("clID", {}, dtVarChar, 8, -1, false);
        table.Columns().AddColumn("clNom", {}, dtVarChar, 30);
        table.Columns().AddColumn("clPays", {}, dtVarChar, 9)->SetDefaultExpression("d'Oc");
        table.Columns().AddColumn("clFax", {}, dtVarChar, 20);
        table.Columns().AddColumn("clActif", {}, dtBoolean)->SetDefaultExpression("True");
        addIndex(table, "clPK", "clID", true);
        addIndex(table, "clNomIdx", "clNom");
        update();
        db().execute("INSERT INTO Client (clID, clNom) VALUES ('A', 'Ana'), ('B', NULL)");
    }

    void aScriptRunsWhatAMarkerOrACommentEnds()
    {
        const auto runner = create<RecordingConnector>();
        runner->Script() = {"CREATE TABLE A (", "   x INTEGER", ")", "go", "-- next", "DROP TABLE B"};
        runner->ExecuteScript();
        runner->Script() = {"one", "GO", "go", "two", "-- end"};
        runner->ExecuteScript();
        QCOMPARE(runner->run, (QStringList{"1/1 CREATE TABLE A (   x INTEGER )", "1/2 one", "2/2 two"}));
        QCOMPARE(runner->StepPosition(), -1);
    }

    void theTextOfANewTable()
    {
        QCOMPARE(connector_->Script().join('\n'), R"(-- Creation of table Client
CREATE TABLE "Client" (
   "clID" VARCHAR(8) NOT NULL,
   "clNom" VARCHAR(30),
   "clPays" VARCHAR(9) DEFAULT 'd''Oc',
   "clFax" VARCHAR(20),
   "clActif" BIT DEFAULT -1
)
go
-- Create index clPK
ALTER TABLE "Client" ADD CONSTRAINT "clPK" PRIMARY KEY (
   "clID"
)
go
-- Add contraint clNomIdx
CREATE INDEX "clNomIdx" ON "Client" (
   "clNom"
)
go)");
    }

    void everyTypeReadsBackAsDeclared()
    {
        const std::pair<TroDicoDataType, const char *> types[] = {{dtAutoInc, "+7"},
                                                                  {dtBigInt, "9007199254740993"},
                                                                  {dtBinary, ""},
                                                                  {dtBoolean, "1"},
                                                                  {dtChar, "(a)"},
                                                                  {dtCurrency, "-0.50"},
                                                                  {dtDate, "28/02/2007"},
                                                                  {dtDecimal, "1.5"},
                                                                  {dtDouble, "1e-3"},
                                                                  {dtFloat, "0"},
                                                                  {dtGUID, ""},
                                                                  {dtInteger, "0"},
                                                                  {dtLongVarBinary, ""},
                                                                  {dtLongVarChar, "a\ngo\n-- b; #1#"},
                                                                  {dtNumeric, "2"},
                                                                  {dtSingle, "0.25"},
                                                                  {dtSmallInt, "-1"},
                                                                  {dtTime, ""},
                                                                  {dtTimeStamp, "2007-03-05 14:07:09"},
                                                                  {dtTinyInt, "3"},
                                                                  {dtVarBinary, ""},
                                                                  {dtVarChar, "NULL"}};
        TroDicoTable &table = *declared_->Tables().Add("Order \"by\"");
        for (const auto &[type, byDefault] : types) {
            table.Columns()
                .AddColumn(QString("with %1").arg(type), {}, type, 10, 2)
                ->SetDefaultExpression(byDefault);
            table.Columns().AddColumn(QString("without %1").arg(type), {}, type, 10, 2, type % 2 == 0);
        }
        addIndex(table, "clNomIdx", "with 17");
        update();
        QCOMPARE(script(), "");

        column("clFax").SetDataType(dtInteger);
        column("clFax").SetDefaultExpression("0); DROP TABLE Client");
        QVERIFY(errorOf([&] { update(); }).contains("clFax"));
    }

    void anUpgradeKeepsTheRowsAndLeavesNothingToDo()
    {
        db().execute("CREATE TABLE Obsolete (a INTEGER)");
        db().execute("CREATE INDEX stray ON Client (clActif)");
        db().execute("CREATE INDEX ix_mine ON Client (clActif)");
        db().execute("CREATE INDEX ix_fax ON Client (clFax)");
        db().execute("CREATE INDEX ix_narrow ON Client (clPays)");
        db().execute("ANALYZE");
        declareNextVersion();
        addIndex(client(), "ix_clPays_clID", "clPays");
        client().IndexByName("ix_clPays_clID")->Columns().Add("clID");
        update();

        QCOMPARE(rowsAsText(db(),
                            "SELECT clID, clNom, clPays, clActif, clRang, clSolde FROM Client ORDER BY clID"),
                 "A,Ana,d'Oc,True,0,2.5|B,,d'Oc,True,0,2.5");
        QCOMPARE(script(), "");
        QCOMPARE(live_->Tables().GetNames(), QStringList{"Client"});
        QCOMPARE(live_->FindTable("Client")->Indexes().GetNames(),
                 (QStringList{"clPK", "ix_mine", "clNomIdx", "ix_clPays_clID"}));
        QVERIFY(!live_->FindColumn("Client", "clFax"));
    }

    void aFailureAtAnyStatementUndoesTheWholeUpgrade()
    {
        const QString before = everything();
        declareNextVersion();
        int failures = 0;
        for (;; ++failures) {
            StatementProbe probe(db());
            probe.failAt(failures + 1);
            const bool thrown = failureOf([&] { update(); }) != NoFailure;
            QCOMPARE(thrown, probe.hasFailed());
            QVERIFY(!db().isExclusive() && connector_->StepPosition() == -1);
            if (!thrown)
                break;
            QCOMPARE(everything(), before);
        }
        QVERIFY(failures > 10);
        QCOMPARE(script(), "");
    }

    void anUpgradeNeedsTheFileForItselfAndNeverCutsAText()
    {
        const QString before = everything();
        column("clNom").SetSize(2);
        Connection other;
        other.open(scratch_->connectionString());
        QCOMPARE(failureOf([&] { update(); }), DatabaseError::InUse);
        other.close();
        QCOMPARE(failureOf([&] { update(); }), DatabaseError::Refused);
        QCOMPARE(everything(), before);
    }

    void userColumnsStayUnlessTheirListIsApplied()
    {
        db().execute("CREATE TABLE XXMine (a INTEGER)");
        db().execute("ALTER TABLE Client ADD XXRemise DOUBLE DEFAULT 5");
        db().execute("ALTER TABLE Client ADD XXNote VARCHAR(5) DEFAULT 'hola'");
        QCOMPARE(script(), "");
        QVERIFY(declared_->FindTable("XXMine") && client().ColumnByName("XXRemise"));

        declared_->RemoveUserObjects();
        client().Columns().AddColumn("XXNote", {}, dtInteger);
        update(umApplyUserColumns);
        QCOMPARE(script(umApplyUserColumns), "");
        QVERIFY(live_->FindTable("XXMine") && !live_->FindColumn("Client", "XXRemise"));
        QCOMPARE(rowsAsText(db(), "SELECT XXNote FROM Client"), "-|-");
    }

    void theTextOfAnUpgradeOnAServer()
    {
        connector_->SyncDatabaseDictionary();
        connector_->SetDatabaseKind(dkSQLServer);
        live_->FindColumn("Client", "clActif")->SetNullable(true);
        column("clPays").SetSize(12);
        client().Indexes().Delete(1);
        client().Columns().AddColumn("clVu", "Visto", dtBoolean, -1, -1, false)->SetDefaultExpression("-1");

        QCOMPARE(connector_->BuildUpdateScript(umKeepUserColumns).join('\n'), R"(-- Dropping index clNomIdx
DROP INDEX [Client].[clNomIdx]
go
-- Drop constraint Client.clPays DF_old
ALTER TABLE [Client] DROP CONSTRAINT [DF_old]
go
-- Altering column Client.clPays
ALTER TABLE [Client] ALTER COLUMN [clPays] varchar(12)
go
-- Add constraint Client.clPays
ALTER TABLE [Client] ADD CONSTRAINT [DF__Client__clPays__Vel] DEFAULT 'd''Oc' FOR [clPays]
go
-- Adding column Client.clVu (Visto)
ALTER TABLE [Client] ADD [clVu] bit DEFAULT 1
go
-- Updating the new column to the default value before the adding Not Null Client.clVu
UPDATE [Client] SET [clVu]=1
go
-- Adding Not Null Client.clVu
ALTER TABLE [Client] ALTER COLUMN [clVu] bit NOT NULL
go)");
    }

    void aServersBooleansAreFalseUnlessGiven()
    {
        column("clActif").SetDefaultExpression({});
        update();
        connector_->SyncDatabaseDictionary();
        connector_->SetDatabaseKind(dkSQLServer);
        QVERIFY(connector_->BuildCreateTable("Client").join('\n').contains("[clActif] bit DEFAULT 0"));

        live_->FindColumn("Client", "clActif")->SetNullable(true);
        QCOMPARE(connector_->BuildUpdateScript(umKeepUserColumns), QStringList());
        live_->FindColumn("Client", "clActif")->SetDefaultExpression({});
        const QString upgrade = connector_->BuildUpdateScript(umKeepUserColumns).join('\n');
        QVERIFY(upgrade.contains("UPDATE [Client] SET [clActif]=0 WHERE [clActif] IS NULL"));
        QVERIFY(upgrade.contains("DEFAULT 0 FOR [clActif]"));
    }

    void aDatabaseThatCantBeMadeIsExplained()
    {
        QVERIFY(!connector_->CreateAccessDatabase(scratch_->file));
        QVERIFY(!connector_->CreateSQLServerDatabase("Ventas", "127.0.0.1,1", "sa", "x", {}, {}));
        const QStringList shown = scriptedPrompts().takeShown();
        QCOMPARE(shown.size(), 2);
        QVERIFY(shown[0].contains("ya existe") && shown[1].contains("SQL State: 08"));
        QCOMPARE(db().value("SELECT COUNT(*) FROM Client"), 2);
    }
};

TARVOS_TEST(SchemaConnectorTest)
#include "SchemaConnectorTest.moc"
