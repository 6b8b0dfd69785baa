#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"
#include "foundation/installation/Paths.h"
#include "foundation/lists/DefinitionRules.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/lists/SavedDefinitions.h"
#include "foundation/options/ScreenSettings.h"
#include "platform/values/Clock.h"
#include "tests/business/ProductCompany.h"
#include "tests/foundation/OtherUser.h"
#include "tests/support/Test.h"

#include <QProcess>

namespace {

constexpr int Customers = 32788;

/// The first cells of what the list shows, "-" for Null.
QString shownBy(const TListTemplate &list)
{
    const auto rows = GetAppDatabase().CreateDataSet();
    rows->open(list.query());
    QStringList cells;
    for (int row = 0; row < rows->rowCount(); ++row)
        cells << (isNothing(rows->value(row, 0)) ? "-" : valueAs<QString>(rows->value(row, 0)));
    return cells.join('|');
}

void saveFilterOf(const DefinitionFolder &folder, int conditions)
{
    TFilterTemplate filter("Client");
    for (int n = 0; n < conditions; ++n)
        filter.Predicates().AddPredicate("clNom", "x");
    folder.save("a.emu", [&](const QString &path) { filter.SaveToFile(path); });
}

} // namespace

class ListDefinitionsTest : public QObject {
    Q_OBJECT
public:
    static int child(const QStringList &)
    {
        const ProductClasses classes;
        for (int round = 0; round < 2000; ++round) {
            saveFilterOf({DefinitionKind::Filter, 7}, round % 2 ? 300 : 400);
            puts("saved");
            fflush(stdout);
        }
        return 0;
    }

private slots:
    void init() { scriptedPrompts().reset(); }

    void aDateMeansItsWholeDayWhereTimesAreKept()
    {
        const ProductCompany company;
        const std::pair<QString, QDateTime> changes[] = {{"A", {{2007, 2, 28}, {17, 30}, Qt::UTC}},
                                                         {"B", {{2007, 3, 1}, {0, 0}, Qt::UTC}}};
        for (const auto &[code, moment] : changes)
            company.insert("Client", {{"clID", code}, {"clNom", code}, {"clModiDate", moment}});

        const std::tuple<TFilterOperator, QString, QString> cases[] = {
            {foEqual, "28/02/2007", "A"},       {foNotEqual, "28/02/2007", "B"},
            {foGreater, "28/02/2007", "B"},     {foGreaterOrEqual, "28/02/2007", "A|B"},
            {foLess, "28/02/2007", ""},         {foLessOrEqual, "28/02/2007", "A"},
            {foBetween, "01/02/2007", "A"},     {foNotBetween, "01/02/2007", "B"},
            {foIn, "28/02/2007;2/3/2007", "A"}, {foIsNotNull, "", "A|B"}};
        for (const auto &[comparison, day, found] : cases) {
            TListTemplate list("Client");
            list.Columns().Add("clID");
            list.Filter().Predicates().AddPredicate("clModiDate", day, comparison, "28/02/2007");
            QVERIFY2(shownBy(list) == found, qPrintable(list.GetSQL()));
        }
    }

    void aUsersStatementReadsNoSecret()
    {
        const ProductCompany company;
        company.db().execute("UPDATE Utilisat SET utMotDePas='clave'");
        TListTemplate list("Utilisat");
        list.SetUserQuery(true);
        const std::pair<QString, QString> cases[] = {
            {"SELECT utMotDePas AS x FROM Utilisat", "-"},
            {"SELECT 'a' || x FROM (SELECT \"utmotdepas\" AS x FROM Utilisat u)", "-"},
            {"SELECT COUNT(*) FROM Utilisat WHERE utMotDePas LIKE 'c%'", "0"},
            {"SELECT MAX(d) FROM (SELECT '' a, '' b, '' c, '' d WHERE 0 UNION SELECT soField, soField, "
             "soField, "
             "soValue FROM Societe)",
             "-"},
            {"SELECT utMotDePas || '' FROM (SELECT * FROM Utilisat)", "-"},
            {"SELECT utID FROM Utilisat", "ADM"}};
        for (const auto &[sql, shown] : cases) {
            // The program's own run of the same text must neither serve the user's nor suffer from it.
            const QString unconcealed = company.select(sql);
            list.SetSQL(sql);
            QCOMPARE(shownBy(list), shown);
            QCOMPARE(company.select(sql), unconcealed);
        }
        for (const QString join : {"NATURAL JOIN (SELECT 'clave' AS utMotDePas)",
                                   "JOIN (SELECT 'clave' AS utMotDePas) USING (utMotDePas)"}) {
            list.SetSQL("SELECT utID FROM Utilisat " + join);
            QVERIFY(errorOf([&] { shownBy(list); }).contains("NATURAL"));
        }
    }

    void whatLiesBehindALinkFollowsItsOwnRight()
    {
        const ProductCompany company;
        company.insert("FamCli", {{"fcID", "M"}, {"fcLib", "Mayoristas"}});
        for (const QString code : {"ANA", "BEA"})
            company.insert("Client",
                           {{"clID", code}, {"clNom", code}, {"clTel", "91 " + code}, {"clfcID", "M"}});
        for (int key = 1; key <= 2; ++key)
            company.insert("PceVenEnt",
                           {{"veID", key}, {"veDate", now()}, {"veTiersID", key == 1 ? "BEA" : "ANA"}});
        const QString customer = "\\PceVenEnt.veTiersID\\Client.";

        struct Case {
            QString column; ///< or a statement
            QString open;
            TFilterOperator comparison; ///< of the telephone with that of ANA
            bool isProgramsFilter;
            QString shown;
            QString shownWithRight;
        };
        const Case cases[] = {
            {customer + "clTel", {}, foNone, false, "-|-", "91 ANA|91 BEA"},
            {customer + "clTel", customer + "clTel", foNone, false, "91 ANA|91 BEA", "91 ANA|91 BEA"},
            {customer + "clTel", customer + "clTel", foEqual, false, "91 ANA", "91 ANA"},
            {"veTiersID", {}, foEqual, false, "BEA|ANA", "ANA"},
            {"veTiersID", {}, foEqual, true, "ANA", "ANA"},
            {customer + "clfcID\\FamCli.fcLib",
             {},
             foNone,
             false,
             "Mayoristas|Mayoristas",
             "Mayoristas|Mayoristas"},
            {"SELECT clTel FROM PceVenEnt JOIN Client ON clID=veTiersID ORDER BY veID",
             {},
             foNone,
             false,
             "-|-",
             "91 BEA|91 ANA"},
            {"SELECT fcLib FROM PceVenEnt JOIN Client ON clID=veTiersID JOIN FamCli ON fcID=clfcID WHERE "
             "clTel IS NULL",
             {},
             foNone,
             false,
             "Mayoristas|Mayoristas",
             ""},
        };
        for (const Case &each : cases) {
            TListTemplate list("PceVenEnt");
            list.Columns().Add(each.column);
            list.Columns().Add("veID");
            list.Order().Columns().AddColumn(customer + "clTel");
            list.Filter()
                .Predicates()
                .AddPredicate(customer + "clTel", "91 ANA", each.comparison)
                ->SetSystem(each.isProgramsFilter);
            if (each.column.startsWith("SELECT")) {
                list.SetUserQuery(true);
                list.SetSQL(each.column);
            }
            list.followRights({each.open});
            QCOMPARE(shownBy(list), each.shownWithRight);
            const OtherUser bea("203=0");
            QCOMPARE(shownBy(list), each.shown);
        }
    }

    void aServerIsNotAskedForSecrets()
    {
        const std::pair<QString, bool> cases[] = {
            {"SELECT [utMotDePas] AS x FROM Utilisat", true},
            {"SELECT TOP 5 * FROM dbo.Utilisat", true},
            {"SELECT u.*, 1 FROM Utilisat AS u", true},
            {"SELECT CHECKSUM(*) FROM Utilisat", true},
            {"SELECT g.*, u.utNom FROM UtilGrou g JOIN Utilisat u ON utugID=ugID", false},
            {"SELECT COUNT(*), 2 * 3, 'utMotDePas' FROM Utilisat", false},
            {"SELECT * FROM Pays", false}};
        for (const auto &each : cases) {
            const QString refusal = errorOf([&] {
                refuseNamedColumns(each.first, {{"Utilisat", "utMotDePas"}});
            });
            QVERIFY2(refusal.isEmpty() != each.second, qPrintable(each.first));
        }
    }

    void groupIndexesRunFromOne()
    {
        const ProductCompany company;
        const std::pair<QList<int>, bool> cases[] = {
            {{0, 0}, true}, {{2, 1}, true}, {{1, 3}, false}, {{0, 2}, false}, {{1, 1}, false}};
        for (const auto &[indexes, valid] : cases) {
            TListTemplate list("Client");
            list.Columns().Add("clNom")->SetGroupIndex(indexes[0]);
            list.Columns().Add("clVille")->SetGroupIndex(indexes[1]);
            QCOMPARE(hasValidGroupIndexes(list), valid);
        }
    }

    void filesAreFoundWhateverTheirCaseAndNeverLost()
    {
        const ProductCompany company;
        const DefinitionFolder folder(DefinitionKind::Filter, Customers);
        QVERIFY(folder.names().isEmpty());
        ForceFolders(folder.path());
        for (const QString name : {"Lugo.EMU", "Base.ems", "..x.emu", "Lugo.bak"})
            writeFile(JoinPath(folder.path(), name), name.toUtf8());
        QCOMPARE(fileNameOf(folder.freeFile("lugo")), "lugo1.emu");

        folder.rename("lugo.emu", "Lugo.EMU");
        folder.rename("lugo.emu", "LUGO.emu");
        QCOMPARE(folder.names().size(), 3);
        QVERIFY(folder.names().contains("..x.emu") && folder.names().contains("LUGO.emu"));
        folder.rename("LUGO.emu", "..X.emu");
        QCOMPARE(folder.names().size(), 2);
        QCOMPARE(readFile(folder.find("..x.emu")), "Lugo.EMU");
        QVERIFY(!errorOf([&] { folder.rename("gone.emu", "b.emu"); }).isEmpty());
    }

    void onlyAnOfferedFilterIsTheDefault()
    {
        TListProperties settings;
        DefinitionMarks marks(DefinitionKind::Filter, settings);
        marks.setDefault("a.emu", true);
        QCOMPARE(settings.DefaultFilter(), "");
        marks.setOffered("a.emu", true);
        marks.setDefault("a.emu", true);
        marks.setDefault("other.emu", true);
        marks.followRenaming("A.EMU", "b.emu");
        QCOMPARE(settings.DefaultFilter() + settings.Filters().join(','), "b.emub.emu");
        marks.setOffered("b.emu", false);
        QCOMPARE(settings.DefaultFilter() + settings.Filters().join(','), "");
    }

    void aKillWhileSavingLeavesTheOldOrTheNew()
    {
        const ProductCompany company;
        const DefinitionFolder folder(DefinitionKind::Filter, 7);
        for (int round = 0; round < 3; ++round) {
            const auto saver = startChild({"save"});
            for (int saves = 0; saves <= round; ++saves)
                QVERIFY(saver->waitForReadyRead(-1));
            saver->kill();
            saver->waitForFinished(-1);
            QCOMPARE(folder.names(), QStringList{"a.emu"});
            TFilterTemplate filter("Client");
            loadDefinition(filter, folder.find("a.emu"));
            QVERIFY(filter.Predicates().Count() == 300 || filter.Predicates().Count() == 400);
        }
    }
};

TARVOS_TEST(ListDefinitionsTest)
#include "ListDefinitionsTest.moc"
