#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/Error.h"
#include "tests/support/Test.h"

namespace {

/// A category "Code", and a table "Client" with one column of that category.
class SmallDictionary : public TroCustomDictionary {
public:
    TroDicoColumnCategory *code() const { return ColumnCategories().Find("Code"); }
    TroDicoTable *client() const { return FindTable("Client"); }
    TroDicoColumn *id() const { return FindColumn("Client", "clID"); }

protected:
    void BuildSettings() override
    {
        SetUserTablePrefix("XX");
        SetUserColumnPrefix("XX");
        SetUserIndexPrefix("XX");
    }

    void DeclareColumnCategories() override
    {
        TroDicoColumnCategory *category = ColumnCategories().Add("Code");
        category->SetDataType(dtVarChar);
        category->SetSize(10);
        category->SetCharCase(ccUpperCase);
    }

    void DeclareTables() override { Tables().Add("Client")->Columns().AddColCat("clID", "Código", "Code"); }
};

class MultiBaseDictionary : public TAppDictionary {
protected:
    void BuildSettings() override { SetOptions(Options() | doMultiBases); }
};

QString userSection(int number, const QString &name, const QString &more = {})
{
    return QString("[OBJ%1]\r\nType=C\r\nParent=Client\r\nName=%2\r\n%3\r\n").arg(number).arg(name, more);
}

} // namespace

class DictionaryTest : public QObject {
    Q_OBJECT

private slots:
    void namesAreUniqueWhateverTheirCase()
    {
        TroDicoTables tables(nullptr);
        TroDicoTable *client = tables.Add("Client");
        tables.Add("fournisseur");

        client->SetName("CLIENT");
        QVERIFY_THROWS_EXCEPTION(Error, client->SetName("Fournisseur"));
        QVERIFY_THROWS_EXCEPTION(Error, client->SetName(""));
        QVERIFY_THROWS_EXCEPTION(Error, tables.Add("client"));
        QCOMPARE(tables.GetNames(), QStringList({"CLIENT", "fournisseur"}));

        client->SetName("Élan");
        QCOMPARE(tables.Find("ÉLAN"), client);
        QVERIFY(!tables.Exists("élan"));
        QVERIFY(!tables.Exists("Client"));
        tables.Delete(client->Index());
        QVERIFY(!tables.Exists("Élan"));
    }

    void defaultNamesSkipThoseTaken()
    {
        TroDicoColumns columns(nullptr);
        TroDicoColumn *first = columns.Add();
        QCOMPARE(first->Name(), "roDicoColumn1");
        first->SetName("roDicoColumn2");
        QCOMPARE(columns.Add()->Name(), "roDicoColumn3");
    }

    void aSortedCollectionStaysSorted()
    {
        TroDicoTables tables(nullptr);
        for (const char *name : {"b", "A", "c"})
            tables.Add(name);
        tables.SetSorted(true);
        QCOMPARE(tables.GetNames(), QStringList({"A", "b", "c"}));
        tables.Find("a")->SetName("Élan");
        tables.Add("d");
        QCOMPARE(tables.GetNames(), QStringList({"b", "c", "d", "Élan"}));
        QCOMPARE(tables.Find("élan"), tables.GetItem(3));
    }

    void aCategoryImposesWhatItsOptionsName()
    {
        const auto dictionary = create<SmallDictionary>();
        TroDicoColumnCategory *code = dictionary->code();
        TroDicoColumn *id = dictionary->id();
        QCOMPARE(code->Options().toInt(), 0x164BBFEDu);
        QCOMPARE(id->CharCase(), ccUpperCase);
        QCOMPARE(id->GetCaption(), "Código");

        dictionary->Loaded();
        id->SetSize(10);
        QVERIFY(!dictionary->IsDirty());
        id->SetSize(99);
        QVERIFY(dictionary->IsDirty());
        code->SetSize(12);
        code->SetNullable(false);
        code->SetDescription("Clave");
        QCOMPARE(id->Size(), 12);
        QCOMPARE(id->Description(), "Clave");
        QVERIFY(id->Nullable());

        code->SetOptions({});
        code->SetDataType(dtChar);
        QCOMPARE(id->Size(), 99);
        QCOMPARE(id->CharCase(), ccNormal);
        QCOMPARE(id->DataType(), dtChar);
    }

    void aColumnFollowsItsCategoryAsItComesAndGoes()
    {
        const auto dictionary = create<SmallDictionary>();
        TroDicoColumnCategories &categories = dictionary->ColumnCategories();
        dictionary->code()->SetSize(12);

        dictionary->code()->SetName("Other");
        QCOMPARE(dictionary->id()->Size(), 10);
        categories.Add("CODE")->SetSize(5);
        QCOMPARE(dictionary->id()->Size(), 5);
        dictionary->BeginUpdate();
        categories.Clear();
        QVERIFY(!dictionary->id()->GetColumnCategory());
        dictionary->EndUpdate();

        QVERIFY_THROWS_EXCEPTION(Error, dictionary->client()->Columns().AddColCat("clNom", "", "Code"));
        QCOMPARE(dictionary->client()->Columns().Count(), 1);
    }

    void primaryAndUnique()
    {
        const auto dictionary = create<SmallDictionary>();
        TroDicoColumn *id = dictionary->id();
        id->SetPrimary(true);
        id->SetUnique(true);
        QVERIFY(id->Unique() && !id->Primary());

        TroDicoIndex *index = dictionary->client()->Indexes().Add("clPK");
        index->Columns().Add("CLID");
        QVERIFY(!id->IsInPrimaryIndex());
        index->SetPrimary(true);
        index->SetUnique(false);
        QVERIFY(index->Unique() && id->IsInPrimaryIndex());
    }

    void aVersionIsANumber()
    {
        const auto dictionary = create<TroDictionary>();
        dictionary->SetVersion("1.0191");
        for (const char *bad : {"1.0.1", "1.0b", "nan", ""})
            QVERIFY_THROWS_EXCEPTION(Error, dictionary->SetVersion(bad));
        QCOMPARE(dictionary->Version(), "1.0191");
    }

    void userColumnsSurviveTheirText()
    {
        const auto saved = create<SmallDictionary>();
        TroDicoColumn *column = saved->client()->Columns().AddColCat("XXZona", "Zona = año; [1]", "Code");
        column->SetNullable(false);
        column->SetRequired(true);
        saved->client()->Columns().AddColumn("xxPeso", "Peso", dtDouble)->SetMinValue("-1.5");
        const QString text = saved->GetUserColumnsText();
        QVERIFY(text.startsWith(
            "[OBJ1]\r\nType=C\r\nParent=Client\r\nName=XXZona\r\nAlignment=0\r\n"
            "AutoUnique=0\r\nCharCase=1\r\nCurrency=0\r\nCustomConstraint=\r\nDataType=36\r\n"));
        QVERIFY(text.contains("Visible=1\r\n\r\n[OBJ2]\r\n"));

        const auto loaded = create<SmallDictionary>();
        loaded->LoadUserColumnsText(text);
        QCOMPARE(loaded->GetUserColumnsText(), text);
        column = loaded->FindColumn("Client", "XXZona");
        QCOMPARE(column->Description(), "Zona = año; [1]");
        QVERIFY(!column->Nullable() && column->Required());

        loaded->LoadUserColumnsText(userSection(1, "XXZona", "DataType=77\r\nSize=many\r\nCharCase=-1"));
        QCOMPARE(column->DataType(), dtUnknownType);
        QCOMPARE(column->Size(), 0);
        QCOMPARE(column->CharCase(), ccNormal);
        QVERIFY(column->Nullable() && column->Description().isEmpty());
    }

    void loadingUserColumns_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("columns");
        const QString second = userSection(2, "XXB");
        QTest::newRow("a gap ends it")
            << userSection(1, "XXA") + second + userSection(4, "XXD") << "clID XXA XXB";
        QTest::newRow("another type")
            << userSection(1, "XXA").replace("Type=C", "Type=c") + second << "clID XXB";
        QTest::newRow("unknown table")
            << userSection(1, "XXA").replace("Client", "Gone") + second << "clID XXB";
        QTest::newRow("no name") << userSection(1, "") + second << "clID XXB";
        QTest::newRow("SQL in a name") << userSection(1, "XXA INT;DROP TABLE Client") + second << "clID XXB";
        QTest::newRow("not a user's name") << userSection(1, "clNew") + second << "clID XXB";
        QTest::newRow("a declared column") << userSection(1, "clID") + second << "clID XXB";
    }

    void loadingUserColumns()
    {
        QFETCH(QString, text);
        const auto dictionary = create<SmallDictionary>();
        dictionary->LoadUserColumnsText(text);
        QTEST(dictionary->client()->Columns().GetNames().join(' '), "columns");
        QCOMPARE(dictionary->id()->Description(), "Código");
    }

    void aLineBreakInACaptionWritesNoKey()
    {
        const auto dictionary = create<SmallDictionary>();
        dictionary->client()->Columns().AddColumn("XXA", "One\r\n[OBJ2]\nTwo", dtVarChar, 8);
        dictionary->LoadUserColumnsText(dictionary->GetUserColumnsText());
        QCOMPARE(dictionary->FindColumn("Client", "XXA")->Size(), 8);
    }

    void onlyUserObjectsAreMergedAndRemoved()
    {
        const auto live = create<TroDictionary>();
        for (const char *name : {"Client", "Old", "XXMine"}) {
            TroDicoTable *table = live->Tables().Add(name);
            table->Columns().AddColumn("clXXOld", "", dtInteger);
            table->Columns().AddColumn("xxRemise", "", dtVarChar, 7);
            table->Indexes().Add("old" + table->Name());
            table->Indexes()
                .Add("XXIndex")
                ->Columns()
                .Add("xxRemise")
                ->SetSortOrder(TroDicoSortOrder::soDescending);
            table->Keys().Add();
        }

        const auto dictionary = create<SmallDictionary>();
        TroDicoTable *client = dictionary->client();
        dictionary->MergeUserObjects(*live);
        dictionary->MergeUserObjects(*live);
        QCOMPARE(dictionary->Tables().GetNames(), QStringList({"Client", "XXMine"}));
        QCOMPARE(client->Columns().GetNames(), QStringList({"clID", "xxRemise"}));
        QCOMPARE(client->ColumnByName("XXRemise")->Size(), 7);
        QCOMPARE(client->Indexes().GetNames(), QStringList({"XXIndex"}));
        QCOMPARE(client->Indexes().GetItem(0)->ColumnByName("xxRemise")->SortOrder(),
                 TroDicoSortOrder::soDescending);
        QCOMPARE(dictionary->FindTable("XXMine")->Columns().Count(), 2);
        QCOMPARE(dictionary->FindTable("XXMine")->Keys().Count(), 0);

        dictionary->RemoveUserObjects();
        QCOMPARE(dictionary->Tables().GetNames(), QStringList({"Client"}));
        QCOMPARE(client->Columns().GetNames(), QStringList({"clID"}));
        QCOMPARE(client->Indexes().Count(), 0);
    }

    void theTableOfBasesComesWithItsOption()
    {
        const auto single = create<TAppDictionary>();
        QCOMPARE(single->Tables().GetNames().join(' '),
                 "AppCategor UtilGrou Utilisat UtilLog AppLock AppInfo");
        QVERIFY(single->IsMultiBasesTable("appcategor"));
        QVERIFY(!single->FindColumn("AppCategor", "acBaseID")->Nullable());

        const auto multiple = create<MultiBaseDictionary>();
        QVERIFY(multiple->FindColumn("AppBases", "abID")->IsInPrimaryIndex());
    }
};

TARVOS_TEST(DictionaryTest)
#include "DictionaryTest.moc"
