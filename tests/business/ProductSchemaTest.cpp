#include "business/schema/ProductSchema.h"
#include "business/schema/DocumentFamilies.h"
#include "foundation/dictionary/EngineConnector.h"
#include "foundation/tools/SqlText.h"
#include "platform/database/Connection.h"
#include "platform/database/ConnectionString.h"
#include "tests/support/Test.h"

namespace {

/// With the one table that the product leaves undeclared.
class WholeDictionary : public TAppDictionaryVy {
protected:
    void BuildSettings() override
    {
        TAppDictionaryVy::BuildSettings();
        SetOptions(Options() | doMultiBases);
    }
};

QStringList entries(const QString &list)
{
    return (list.endsWith(';') ? list.chopped(1) : list).split(';');
}

/// What is wrong with the declaration of a column; empty when nothing is.
QString faultOf(const TroDicoColumn &column)
{
    const TroDicoTable &table = *column.GetTable();
    if (!column.Name().startsWith(table.Prefix()))
        return "lacks the prefix of its table";
    if (column.Visible() && column.Description().isEmpty())
        return "has no caption";
    if (!column.ColumnCategoryName().isEmpty() && !column.GetColumnCategory())
        return "has an unknown category";
    if (column.DataType() == dtUnknownType || (column.DataType() == dtVarChar && column.Size() == 0))
        return "has no type or no length";
    if (column.TypeRtf() && !table.ColumnByName(column.FieldNameRtfAsClear()))
        return "has no plain twin";
    if (column.IsInPrimaryIndex() && column.Nullable())
        return "is a key that may be Null";
    if (column.Values().isEmpty() && column.DisplayValues().isEmpty())
        return {};

    const QStringList values = entries(column.Values());
    QStringList captions = entries(column.DisplayValues());
    if (captions.size() != values.size() || captions.removeDuplicates() > 0)
        return "lacks a caption of its own for each value";
    if (captions.indexOf("") != values.indexOf(""))
        return "shows nothing for a value";
    if (!column.Images().isEmpty() && entries(column.Images()).size() != values.size())
        return "lacks a picture for each value";
    return {};
}

} // namespace

class ProductSchemaTest : public QObject {
    Q_OBJECT

private slots:
    void everyDeclarationResolves()
    {
        const auto dictionary = create<WholeDictionary>();
        QStringList faults;
        QSet<QString> names; // SQLite has one name space for all tables and indexes
        for (const TroDicoTable *table : dictionary->Tables())
            names << table->Name().toLower();

        for (const TroDicoTable *table : dictionary->Tables()) {
            if (table->Description().isEmpty())
                faults << table->Name() + " has no caption";
            for (const TroDicoColumn *column : table->Columns()) {
                if (const QString fault = faultOf(*column); !fault.isEmpty())
                    faults << column->Name() + ' ' + fault;
            }
            for (const TroDicoIndex *index : table->Indexes()) {
                if (names.contains(index->Name().toLower()))
                    faults << "index " + index->Name() + " has a name that is taken";
                names << index->Name().toLower();
                for (const QString &name : index->Columns().GetNames()) {
                    if (!table->ColumnByName(name))
                        faults << "index " + index->Name() + " names no column with " + name;
                }
            }
            for (const TroDicoKey *key : table->Keys()) {
                const TroDicoKeyColumn *pair = key->Columns().GetItem(0);
                const TroDicoColumn *own = table->ColumnByName(pair->Name());
                const TroDicoColumn *related =
                    dictionary->FindColumn(key->RelatedTableName(), pair->RelatedColumnName());
                if (!own || !related || own->DataType() != related->DataType())
                    faults << "key " + pair->Name() + " doesn't join " + key->RelatedTableName();
            }
        }
        QVERIFY2(faults.isEmpty(), qPrintable(faults.join('\n')));
    }

    /// When this fails after a deliberate change, raise the version too (`BuildSettings`): only that upgrades
    /// companies. The level stays: raising it runs old conversions again.
    void theStoredFormatIsThatOfItsLevel()
    {
        const QList<std::pair<QString, int>> expected = {{"PceAchEnt", 110},
                                                         {"PceAchLig", 37},
                                                         {"PceAchFact", 3},
                                                         {"Article", 62},
                                                         {"ArticleTarifFr", 24},
                                                         {"Banque", 19},
                                                         {"Civilite", 9},
                                                         {"Client", 67},
                                                         {"CptaCptes", 10},
                                                         {"CptaEcr", 9},
                                                         {"Contact", 19},
                                                         {"Representant", 22},
                                                         {"CodePost", 12},
                                                         {"Departement", 11},
                                                         {"Depots", 9},
                                                         {"Echeance", 18},
                                                         {"EchReg", 8},
                                                         {"Log", 8},
                                                         {"FamArt", 11},
                                                         {"FamCli", 10},
                                                         {"FamFour", 9},
                                                         {"Fournisseur", 62},
                                                         {"Localisation", 9},
                                                         {"ModeReg", 14},
                                                         {"ModeRegEch", 16},
                                                         {"Pays", 9},
                                                         {"PceVenEnt", 143},
                                                         {"PceVenLig", 34},
                                                         {"PceVenFact", 3},
                                                         {"Reglement", 18},
                                                         {"StockDepots", 15},
                                                         {"StockMvmts", 23},
                                                         {"PceStkEnt", 15},
                                                         {"PceStkLig", 18},
                                                         {"Societe", 8},
                                                         {"Unite", 10},
                                                         {"FactPerio", 16},
                                                         {"GrilleTarifEnt", 12},
                                                         {"GrilleTarifLigne", 12},
                                                         {"CSB19", 8},
                                                         {"EchCSB", 8},
                                                         {"WebLog", 13}};
        const auto dictionary = create<TAppDictionaryVy>();
        QList<std::pair<QString, int>> declared;
        for (const TroDicoTable *table : dictionary->Tables()) {
            if (table->Options().testFlag(toArchivable))
                declared.emplaceBack(table->Name(), table->Columns().Count());
        }
        QCOMPARE(declared, expected);
        QCOMPARE(dictionary->ColumnCategories().Count(), 100);
        QCOMPARE(dictionary->Version(), "1.0196");
        QCOMPARE(dictionary->Level(), 20);
    }

    void aNewCompanyMatchesTheDictionary()
    {
        const UseSQLDialect dialect(sdAccess);
        const auto dictionary = create<WholeDictionary>();
        const auto live = create<TroDictionary>();
        Connection connection;
        const auto connector = create<TroDicoConnectorADO>();
        QVERIFY(connector->CreateAccessDatabase("new.db"));
        connection.open(connectionStringFor(FileSource{"new.db"}));
        connector->SetConnection(&connection);
        connector->SetDictionary(dictionary.get());
        connector->SetDatabaseDictionary(live.get());

        connector->UpdateDatabase(umKeepUserColumns);
        connector->SyncDatabaseDictionary();

        QCOMPARE(live->Tables().Count(), dictionary->Tables().Count());
        QVERIFY(live->FindTable("EchCSB")->IndexByName("ix_ecehID"));
        QCOMPARE(connector->BuildUpdateScript(umApplyUserColumns).join('\n'), "");
    }

    void defaults_data()
    {
        QTest::addColumn<QString>("table");
        QTest::addColumn<QString>("value");
        QTest::newRow("veOrdre") << "PceVenEnt"
                                 << "0";
        QTest::newRow("vlsmID") << "PceVenLig"
                                << "-1";
        QTest::newRow("veIDPrec") << "PceVenEnt"
                                  << "-1";
        QTest::newRow("veDocPaye") << "PceVenEnt"
                                   << "NN";
        QTest::newRow("veMontTTC") << "PceVenEnt"
                                   << "0";
        QTest::newRow("mrModePmnt") << "ModeReg"
                                    << "NET";
        QTest::newRow("arSuiviStk") << "Article" << SQLBoolToStr(true);
        QTest::newRow("arSommeil") << "Article" << SQLBoolToStr(false);
        QTest::newRow("dpIndic") << "Departement"
                                 << "";
    }

    void defaults()
    {
        QFETCH(QString, table);
        const auto dictionary = create<TAppDictionaryVy>();
        QTEST(dictionary->FindColumn(table, QTest::currentDataTag())->DefaultExpression(), "value");
    }

    void passwordsAreSecret()
    {
        const auto dictionary = create<TAppDictionaryVy>();
        QStringList secrets;
        for (const TroDicoTable *table : dictionary->Tables()) {
            for (const TroDicoColumn *column : table->Columns()) {
                if (column->Secret())
                    secrets << column->Name();
            }
        }
        QCOMPARE(secrets.join(' '), "utMotDePas clWebPassWord rpWebPassWord foWebPassWord");
    }

    void whatIsComposedWhileDeclaring()
    {
        const auto dictionary = create<TAppDictionaryVy>();
        QCOMPARE(dictionary->FindColumn("Article", "arCpteVte10")->Description(), "Cuenta de ventas 10");
        QCOMPARE(dictionary->FindColumn("Client", "clSolde")->ValidChars(), "+-0123456789,");
        QCOMPARE(dictionary->FindColumn("Client", "clTypeCompta")->Values(), "F;C;E;X;");
        QVERIFY(dictionary->FindTable("Client")->IndexByName("ix_clType_clID")->isSpeedIndex());
        QCOMPARE(TiersColumnName(*dictionary->FindTable("Fournisseur"), "Adr1", true), "foLivrAdr1");
        QCOMPARE(TiersColumnName(*dictionary->FindTable("Contact"), "Adr1", true), "coAdr1");
    }

    void sqlOfAnotherFamily()
    {
        const struct {
            const char *sales, *purchases, *stock;
        } cases[] = {
            {"SELECT veNumero FROM PceVenEnt WHERE veTiersID=?",
             "SELECT aeNumero FROM PceAchEnt WHERE aeTiersID=?",
             "SELECT seNumero FROM PceStkEnt WHERE seTiersID=?"},
            {"PceVenLig ON vlveID=veID", "PceAchLig ON alaeID=aeID", "PceStkLig ON slseID=seID"},
            {"Client,FamCli WHERE fcID=clfcID", "Fournisseur,FamFour WHERE ffID=foffID", nullptr},
            {"vetvID%1=vlarID", "aetvID%1=alarID", "setvID%1=slarID"},
            {"veNom='veRojo''s Client' AND veID=2", "aeNom='veRojo''s Client' AND aeID=2",
             "seNom='veRojo''s Client' AND seID=2"},
            {"rgType='C' AND Clients.level>cleft", nullptr, nullptr},
        };
        using enum DocFamily;
        for (const auto &[sales, purchases, stock] : cases) {
            QCOMPARE(onSide(Sales, sales), sales);
            for (const auto &[family, twin] : {std::pair(Purchases, purchases), std::pair(Stock, stock)}) {
                const QString translated = onSide(family, sales);
                QCOMPARE(translated, twin ? twin : sales);
                QCOMPARE(onSide(family, translated), translated);
            }
        }
        QCOMPARE(scriptOnSide(Purchases, "Documento['veNumero'] + Cliente['clfcID']"),
                 "Documento['aeNumero'] + Cliente['foffID']");
    }

    void everySalesColumnIsKnownAsOne()
    {
        const auto dictionary = create<TAppDictionaryVy>();
        for (const QString name : {"PceVenEnt", "PceVenLig", "PceVenFact", "Client", "FamCli"}) {
            const TroDicoTable *twin = dictionary->FindTable(onSide(DocFamily::Purchases, name));
            for (const TroDicoColumn *column : dictionary->FindTable(name)->Columns()) {
                const QString translated = onSide(DocFamily::Purchases, column->Name());
                QVERIFY2(translated.startsWith(twin->Prefix()), qPrintable(column->Name()));
            }
        }
    }
};

TARVOS_TEST(ProductSchemaTest)
#include "ProductSchemaTest.moc"
