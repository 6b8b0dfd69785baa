#include "foundation/lists/ListTemplate.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"
#include "tests/foundation/OrchardDictionary.h"
#include "tests/support/Test.h"

#include <QBuffer>

namespace {

void addColumns(TListTemplate &list, const QStringList &names)
{
    for (const QString &name : names)
        list.Columns().Add(name);
}

QString conditionOf(TListTemplate &list)
{
    return list.GetSQL().section(" WHERE ", 1);
}

QString textOf(const TListTemplate &list)
{
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    list.SaveToStream(buffer);
    return QString::fromUtf8(buffer.readAll());
}

} // namespace

class ListTemplateTest : public QObject {
    Q_OBJECT

private slots:
    void init()
    {
        SetAppDictionaryClass<OrchardDictionary>();
        SetSQLDialect(sdAccess);
        setClock(wallTime({2026, 5, 4}));
        scriptedPrompts().reset();
    }

    void cleanup() { FreeAppDatabase(); }

    void joinsFollowTheKeys()
    {
        TListTemplate users("Utilisat");
        QCOMPARE(users.GetSQL(), "");
        addColumns(users, {"\\UTILISAT.UTNOM", "\\UTILISAT.UTUGID\\UTILGROU.UGNOM"});
        QCOMPARE(
            users.GetSQL(),
            "SELECT T0.UTNOM, T1.UGNOM FROM (Utilisat AS T0 LEFT JOIN UTILGROU AS T1 ON T1.ugID=T0.utugID)");

        TListTemplate growers("Grower");
        addColumns(growers, {RegionName, "Nom", TownName});
        growers.Order().Columns().AddColumn(TownName);
        growers.Order().Columns().AddColumn("\\Grower.grHeir\\Grower.grOwes", soNone);
        const QString expected = "SELECT T1.Nom, T0.Nom AS Nom_1, T2.Nom AS Nom_2 FROM (((Grower AS T0"
                                 " LEFT JOIN GROWER AS T3 ON T3.grID=T0.grHeir)"
                                 " LEFT JOIN TOWN AS T2 ON T2.toID=T0.grtoID)"
                                 " LEFT JOIN REGION AS T1 ON T1.reID=T2.toreID)"
                                 " ORDER BY T2.Nom COLLATE SPANISH ASC, T3.grOwes DESC";
        QCOMPARE(growers.GetSQL(), expected);
        QCOMPARE(growers.GetSQL(), expected);

        growers.Columns().Delete(0);
        QCOMPARE(growers.FindColumnByFieldName("NOM_1")->Name(), TownName);
    }

    void limitsCountsAndSummaries()
    {
        TListTemplate list("Grower");
        addColumns(list, {"grHands", "grOwes"});
        list.Order().Columns().AddColumn("grHands");
        list.SetSummaryMode(smTotals);
        QCOMPARE(list.GetSQL(), "");

        list.FindColumn("grOwes")->SetSummaryType(lstSum);
        list.SetBuildOptions(BuildWithoutOrder);
        QCOMPARE(list.GetSQL(), "SELECT SUM(T0.grOwes) AS SumOfgrOwes FROM Grower AS T0");
        list.SetBuildOptions(0);
        list.SetSummaryMode(smGroups);
        QCOMPARE(list.GetSQL(),
                 "SELECT T0.grHands AS grHands, SUM(T0.grOwes) AS SumOfgrOwes FROM Grower AS T0 "
                 "GROUP BY T0.grHands ORDER BY T0.grHands ASC");

        list.SetSummaryMode(smRows);
        list.Columns().SetDistinct(true);
        list.Columns().SetTopLine(10);
        QCOMPARE(list.GetSQL(),
                 "SELECT DISTINCT TOP 10 T0.grHands, T0.grOwes FROM Grower AS T0 ORDER BY T0.grHands ASC");

        list.Columns().SetCountLine(true);
        QCOMPARE(list.GetSQL(), "SELECT COUNT(*) FROM Grower AS T0 ORDER BY T0.grHands ASC");
        SetSQLDialect(sdSQLServer);
        QCOMPARE(list.GetSQL(), "SELECT COUNT(*) FROM Grower AS T0");
    }

    void typedValuesBecomeLiterals_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<TFilterOperator>("op");
        QTest::addColumn<QString>("value");
        QTest::addColumn<QString>("sql");
        const auto row = [](const char *field, TFilterOperator op, const char *value, const char *sql) {
            QTest::addRow("%s", sql) << field << op << value << sql;
        };
        row("Nom", foEqual, "O'Neil", "T0.NOM = 'O''Neil'");
        row("Nom", foEqual, "García", "T0.NOM COLLATE SPANISH = 'García'");
        row("grID", foEqual, "peña", "T0.GRID = 'PEÑA'");
        row("grID", foIn, "peña;b", "T0.GRID IN ('PEÑA','B')");
        row("grID", foBetween, "ñ", "T0.GRID BETWEEN 'Ñ' AND '28/02/2007'");
        row("Nom", foNotEqual, "", "T0.NOM <> ''");
        row("Nom", foLess, "b", "T0.NOM COLLATE SPANISH < 'b'");
        row("Nom", foLike, "ab", "T0.NOM LIKE '%ab%'");
        row("Nom", foNotBeginWith, "5%_", "T0.NOM NOT LIKE '5\\%\\_%' ESCAPE '\\'");
        row("Nom", foEndWith, "ez", "T0.NOM LIKE '%ez'");
        row("Nom", foIn, "a; b');--", "T0.NOM IN ('a','b'')','--')");
        row("Nom", foIsNotNull, "x", "T0.NOM IS NOT NULL");
        row("grWide", foEqual, "1 OR 1=1", "T0.GRWIDE = '1 OR 1=1'");
        row("grNote", foEqual, "ab", "T0.GRNOTEC LIKE 'ab'");
        row("grHands", foIn, "1; 2;3", "T0.GRHANDS IN (1,2,3)");
        row("grHands", foIn, "", "T0.GRHANDS IN (NULL)");
        row("grHands", foLike, "12", "T0.GRHANDS LIKE '%12%'");
        row("grOwes", foGreater, "-12,5", "T0.GROWES > -12.5");
        row("grOwes", foLessOrEqual, "1; DELETE", "T0.GROWES <= 0");
        row("grOwes", foEqual, "1e999", "T0.GROWES = 0");
        row("grSince", foBetween, "01/02/2007", "T0.GRSINCE BETWEEN #2007-02-01# AND #2007-02-28#");
        row("grSince", foEqual, "31/02/2007", "T0.GRSINCE = #2026-05-04#");
        row("grOwner", foEqual, "False", "T0.GROWNER = 0");
        row("grOwner", foEqual, "1 OR 1=1", "T0.GROWNER = -1");
        row("grOwner", foIsTrue, "", "T0.GROWNER <>0");
    }

    void typedValuesBecomeLiterals()
    {
        QFETCH(QString, field);
        QFETCH(TFilterOperator, op);
        QFETCH(QString, value);
        QFETCH(QString, sql);
        GetAppDatabase().GetDictionary().FindTable("Grower")->Columns().Add("grWide")->SetDataType(
            dtVarWChar);
        TListTemplate list("Grower");
        list.Columns().Add("grID");
        list.Filter().Predicates().AddPredicate(field, value, op, "28/02/2007");
        QCOMPARE(conditionOf(list), u'(' + sql + u')');
    }

    void usersAndProgramsPredicatesStayApart()
    {
        TListTemplate list("AppCategor");
        list.Columns().Add("acID");
        TFilterPredicates &predicates = list.Filter().Predicates();
        predicates.addGroup();
        predicates.AddPredicate("acNavigato", "9", foEqual, {}, boOr, false, true);
        predicates.addGroup()->GroupPredicates().AddPredicate("acNom", "x", foNone);
        predicates.AddPredicate("acID", "A", foEqual, {}, boOr, true);
        TFilterPredicate *group = predicates.addGroup(boOr);
        group->SetNegation(true);
        group->GroupPredicates().AddPredicate("acID", "B");
        group->GroupPredicates().AddPredicate("acID", "C", foEqual, {}, boOr);
        GetAppDatabase().MultiBase = true;
        GetAppDatabase().CurrentBaseID = 2;
        QCOMPARE(conditionOf(list), "(NOT(T0.ACID = 'A') OR  NOT(T0.ACID = 'B' OR T0.ACID = 'C')) AND "
                                    "(T0.ACNAVIGATO = 9) AND (T0.acBaseID=2)");

        QVERIFY(!group->moveTo(group->GroupPredicates().addGroup()->GroupPredicates()));
        QVERIFY(group->GroupPredicates().GetItem(1)->moveTo(predicates, 0));
        QVERIFY(conditionOf(list).startsWith("(T0.ACID = 'C' OR NOT(T0.ACID = 'A') OR  NOT(T0.ACID = 'B'))"));
    }

    void pathsThatLeadNowhereAreRefused()
    {
        const auto refusal = [](const QString &table, const QString &column, const QString &filtered = {}) {
            TListTemplate list(table);
            list.Columns().Add(column);
            if (!filtered.isEmpty())
                list.Filter().Predicates().AddPredicate(filtered, "1");
            return errorOf([&] { list.GetSQL(); });
        };
        QCOMPARE(refusal("Barn", "x"), FormatText(TextId{47}, "Barn"));
        QCOMPARE(refusal("Grower", "\\Grower.Nom\\Town.Nom"), FormatText(TextId{623}, "GROWER"));
        QCOMPARE(refusal("Grower", "grID FROM Utilisat--"),
                 FormatText(TextId{48}, "GROWER.GRID FROM UTILISAT--"));
        QCOMPARE(refusal("Grower", "grID", "grGone"), FormatText(TextId{48}, "GROWER.GRGONE"));
        QCOMPARE(refusal("Grower", "grID", "grPin"), FormatText(TextId{48}, "GROWER.GRPIN"));
        QCOMPARE(errorOf([] { TListTemplate().AddTableColumns(true, true, false); }), LoadText(TextId{625}));
    }

    void tableColumnsAndKeys()
    {
        TListTemplate list("GROWER");
        list.AddTableColumns(true, true, false);
        QVERIFY(list.FindColumn("grPhoto") && list.FindColumn("grCreaDate") && list.FindColumn("grHeir"));
        QVERIFY(!list.FindColumn("grPin"));
        list.AddTableColumns(false, false, true);
        QVERIFY(!list.FindColumn("grPhoto") && !list.FindColumn("grCreaDate") && !list.FindColumn("grHeir"));

        list.Columns().Add("\\Grower.grHeir\\Grower.grID")->SetIndex(0);
        QCOMPARE(list.GetKeyFields(), "grID_1");
        TListTemplate trees("Tree");
        trees.AddTableColumns(false, false, false);
        QCOMPARE(trees.GetKeyFields(), "trgrID;trKind");
    }

    void aTemplateComesBackFromItsFile()
    {
        TListTemplate list("Grower");
        list.SetListType(7);
        list.Columns().Add("grID")->SetPreview(true);
        TListColumn *town = list.Columns().Add(TownName);
        town->SetWidth(5000);
        town->SetGroupIndex(2);
        town->SetGroupIndex(7);
        town->SetPreview(true);
        town->SetOrder(soDescending);
        town->SetColor(QColor(Qt::red));
        list.GetSQL();
        QCOMPARE(textOf(list).split("\r\n", Qt::SkipEmptyParts),
                 QStringList({"object ListTemplate: TListTemplate", "  System = False", "  ListType = 7",
                              "  Columns = <", "    item", "      Name = '\\Grower.grID'", "    end",
                              "    item", "      Name = '\\Grower.grtoID\\Town.Nom'", "      Width = 1000",
                              "      Color = clRed", "      Preview = True", "      GroupIndex = 2",
                              "      Order = soDescending", "    end>", "  PreviewLines = 2", "end"}));

        list.SaveToFile("columns");
        TListTemplate loaded("Grower");
        loaded.LoadFromFile("columns");
        loaded.SyncOrderFromColumns();
        loaded.Filter().Predicates().AddPredicate("grHands", "3");
        TListTemplate copy;
        copy.Assign(loaded);
        QCOMPARE(textOf(copy), textOf(list));
        QCOMPARE(copy.GetSQL(),
                 list.GetSQL() + " WHERE (T0.GRHANDS = 3) ORDER BY T1.Nom COLLATE SPANISH DESC");
    }

    void aStoredStatementMayOnlyRead()
    {
        TListTemplate own("Grower");
        own.SetUserQuery(true);
        TListTemplate copy("Grower");
        copy.SetUserQuery(true);
        own.SetSQL("SELECT 'a;b' FROM Grower");
        copy.Assign(own);
        QCOMPARE(copy.GetSQL(), "SELECT 'a;b' FROM Grower");

        for (const char *sql : {"DELETE FROM Grower", "SELECT 1; DROP TABLE Grower"}) {
            own.SetSQL(sql);
            own.SaveToFile("own");
            QVERIFY(!errorOf([&] { copy.LoadFromFile("own"); }).isEmpty());
            QVERIFY(!errorOf([&] { copy.GetSQL(); }).isEmpty());
        }
    }

    void storedTemplatesLoseWhatLeftTheDictionary()
    {
        TFilterTemplate filter("Grower");
        TFilterPredicates &members = filter.Predicates().addGroup()->GroupPredicates();
        members.AddPredicate("grGone", "1");
        members.AddPredicate("grHands", "1", foBetween, "5", boOr, true);
        filter.SaveToFile("filter");
        TOrderTemplate order("Grower");
        order.Columns().AddColumn("\\Grower.grHands", soDescending);
        order.Columns().AddColumn("\\Barn.baID");
        order.SaveToFile("order");

        TListTemplate list("Grower");
        addColumns(list, {"grID", "grLost", TownName});
        list.Filter().Predicates().AddPredicate("grID", "replaced");
        list.Filter().Predicates().AddPredicate("grOwner", {}, foIsFalse, {}, boAnd, false, true);
        list.Filter().LoadFromFile("filter", true);
        list.Order().LoadFromFile("order");
        GetAppDatabase().GetDictionary().FindTable("Town")->SetEnabled(false);

        list.RemoveInvalidColumns(true);
        list.Filter().RemoveInvalidPredicates(true);
        list.Order().RemoveInvalidColumns(true);
        QCOMPARE(scriptedPrompts().shown,
                 QStringList({FormatText(TextId{626}, TownName), FormatText(TextId{626}, "\\Grower.grLost"),
                              FormatText(TextId{628}, "\\GROWER.GRGONE"),
                              FormatText(TextId{629}, "\\Barn.baID")}));
        QCOMPARE(list.GetSQL(), "SELECT T0.grID FROM Grower AS T0 WHERE ((NOT(T0.GRHANDS BETWEEN 1 AND 5))) "
                                "AND (T0.GROWNER =0) ORDER BY T0.grHands DESC");

        writeFile("filter", readFile("filter").replace("foBetween", "foSomething"));
        QVERIFY(!errorOf([&] { list.Filter().LoadFromFile("filter", true); }).isEmpty());
        QCOMPARE(conditionOf(list), "(T0.GROWNER =0) ORDER BY T0.grHands DESC");
    }

    void predicatesReadAsSentences()
    {
        TFilterTemplate filter("Grower");
        const TFilterPredicate *first = filter.Predicates().AddPredicate("Nom", "x", foIsNull);
        const TFilterPredicate *second =
            filter.Predicates().AddPredicate("Nom", "<b>", foBetween, "M", boOr, true);
        TFilterPredicate *group = filter.Predicates().addGroup();
        group->SetNegation(true);
        const QString name = LoadText(TextId{646});
        QCOMPARE(first->GetDisplayText(), name + " está vacío");
        QCOMPARE(second->GetDisplayText(), "o " + name + " está entre <b> y M, no se cumple");
        QCOMPARE(second->GetDisplayText(true),
                 "<FONT Color=\"clBlue\">o</FONT> " + name +
                     " <FONT Color=\"clBlue\">está entre</FONT> &lt;b&gt;"
                     "<FONT Color=\"clBlue\"> y </FONT>M<FONT Color=\"clRed\">, no se cumple</FONT>");
        QCOMPARE(group->GetDisplayText(), "y Grupo de condiciones que no se cumple");
    }
};

TARVOS_TEST(ListTemplateTest)
#include "ListTemplateTest.moc"
