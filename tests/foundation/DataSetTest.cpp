#include "foundation/data_sets/DataSet.h"

#include "foundation/lists/ListTemplate.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"
#include "tests/foundation/OrchardDictionary.h"
#include "tests/foundation/TestCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QSignalSpy>

class DataSetTest : public QObject {
    Q_OBJECT

    std::optional<TestCompany> company_;
    std::unique_ptr<TListTemplate> list_;
    std::unique_ptr<TEADODataSet> rows_;

    TAppDatabase &db() { return company_->db(); }

    void addColumns(const QStringList &names)
    {
        for (const QString &name : names)
            list_->Columns().Add(name);
    }

    void addManyGrowers(int count)
    {
        Transaction transaction(db().GetConnection());
        for (int i = 0; i < count; ++i)
            db().execute("INSERT INTO Grower (grID, grHands) VALUES (?, ?)",
                         {"G" + QString::number(i), 100 + i});
        transaction.commit();
    }

    bool open() { return db().OpenListDataSet(*rows_, *list_); }

    /// A field of all rows, as "a,b,c".
    QString walk(const QString &field)
    {
        QStringList texts;
        for (rows_->first(); !rows_->atEnd(); rows_->next())
            texts << comparableText(rows_->value(field));
        return texts.join(u',');
    }

    /// Every test with these rows runs on fetched pages and on a copy, which must agree.
    static void bothWays()
    {
        QTest::addColumn<int>("topLine");
        QTest::newRow("by key") << 0;
        QTest::newRow("copied") << 100;
    }

private slots:
    void init()
    {
        SetAppDictionaryClass<OrchardDictionary>();
        company_.emplace();
        db().execute("INSERT INTO Region (reID, Nom) VALUES ('S', 'Sur'), ('N', 'Norte')");
        db().execute("INSERT INTO Town (toID, Nom, toreID) VALUES ('UBE', 'Úbeda', 'S'), ('VIG', 'Vigo', "
                     "'N'), ('ZAF', 'Zafra', 'S')");
        db().execute("INSERT INTO Grower (grID, Nom, grtoID, grOwes, grHands, grSince, grPin) VALUES"
                     " ('A', 'Zapata',  'UBE', 0.1,  1,    #2007-02-28#, 'pin'),"
                     " ('B', 'Ñandú',   'VIG', 5,    2,    NULL,         'pin'),"
                     " ('C', 'álvarez', 'UBE', 0.2,  NULL, #2001-01-01#, 'pin'),"
                     " ('D', 'Nuñez',   'ZAF', -0.3, 4,    NULL,         'pin'),"
                     " ('E', 'Azcona',  NULL,  NULL, 2,    NULL,         'pin')");
        db().execute("INSERT INTO Tree (trgrID, trKind) VALUES ('A', 'fig'), ('A', 'olive'), ('B', 'fig')");
        list_ = std::make_unique<TListTemplate>("Grower");
        rows_ = db().CreateDataSet();
    }

    void cleanup()
    {
        rows_.reset();
        company_.reset();
    }

    void rowsComeInPeoplesOrder_data() { bothWays(); }
    void rowsComeInPeoplesOrder()
    {
        QFETCH(int, topLine);
        list_->Columns().SetTopLine(topLine);
        addColumns({"Nom", "grID", TownName, "grOwes", "grPin"});
        list_->Order().Columns().AddColumn("Nom");
        QVERIFY(open());
        QCOMPARE(walk("nom"), "álvarez,Azcona,Nuñez,Ñandú,Zapata");
        QCOMPARE(walk("Nom_1"), "Úbeda,,Zafra,Vigo,Úbeda");
        QCOMPARE(walk("grPin"), ",,,,");
        QVERIFY(!rows_->field("grPin").visible);
        QCOMPARE(rows_->field("grOwes").type, ColumnType::Money);
        QCOMPARE(rows_->field("Nom").displayLabel, list_->GetDictionaryColumn("Nom")->GetCaption());
        QVERIFY(errorOf([&] { rows_->value("grGone"); }).contains("grGone"));

        QSignalSpy moves(rows_.get(), &TEADODataSet::currentRowChanged);
        QVERIFY(rows_->locate(list_->GetKeyFields(), "d"));
        QVERIFY(!rows_->locate("grID", "nobody"));
        QVERIFY(rows_->locate("Nom_1;grOwes", QVariantList{"ÚBEDA", toValue("0.1"_eur)}));
        QCOMPARE(moves, QList<QVariantList>({{2}, {4}}));

        list_->Filter().Predicates().AddPredicate("Nom", "ÁLVAREZ");
        list_->Filter().Predicates().AddPredicate("Nom", "%", foLike, {}, boOr);
        list_->Filter().Predicates().AddPredicate("grSince", "28/02/2007", foEqual, {}, boOr);
        QVERIFY(open());
        QCOMPARE(walk("grID"), "C,A");
        QCOMPARE(rows_->rowOfKey("A"), 1);
    }

    void groupsAndSummaries_data() { bothWays(); }
    void groupsAndSummaries()
    {
        QFETCH(int, topLine);
        list_->Columns().SetTopLine(topLine);
        addColumns({"grID", "grOwes", "grHands", "grSince", "Nom", TownName, RegionName});
        const QList kinds{lstCount, lstSum, lstAvg, lstMin, lstMin, lstSum};
        for (int i = 0; i < kinds.size(); ++i)
            list_->Columns().GetItem(i)->SetSummaryType(kinds[i]);
        list_->Order().Columns().AddColumn(RegionName, soDescending);
        list_->Order().Columns().AddColumn("Nom");
        QVERIFY(open());
        QVariantList totals;
        for (int i = 0; i < kinds.size(); ++i)
            totals << rows_->summary(i);
        QCOMPARE(totals, QVariantList({5, toValue(Currency(5)), 2.25, toValue(QDate(2001, 1, 1)), "álvarez",
                                       nullValue()}));

        rows_->locate("grID", "A");
        rows_->setGrouping({"Nom_2", "unknown", "Nom_1"});
        QCOMPARE(rows_->value("grID"), "A");
        QCOMPARE(walk("grID"), "C,A,D,B,E");
        QStringList groups;
        for (const RowGroup &group : rows_->groups()) {
            groups << QString("%1 %2 %3+%4 %5")
                          .arg(group.level)
                          .arg(comparableText(group.value))
                          .arg(group.firstRow)
                          .arg(group.rowCount)
                          .arg(comparableText(rows_->summary(1, group)));
        }
        QCOMPARE(groups, QStringList({"0 Sur 0+3 0", "1 Úbeda 0+2 0.3", "1 Zafra 2+1 -0.3", "0 Norte 3+1 5",
                                      "1 Vigo 3+1 5", "0  4+1 0", "1  4+1 0"}));

        list_->Filter().Predicates().AddPredicate("grID", "nobody");
        QVERIFY(open());
        QVERIFY(rows_->groups().isEmpty() && rows_->atEnd() && rows_->atBeginning());
        QCOMPARE(rows_->summary(1), toValue(Currency()));
        QVERIFY(isNull(rows_->summary(2)));
    }

    void onlyThePagesInUseAreRead()
    {
        addManyGrowers(3000);
        addColumns({"grID", "grHands", TownName});
        list_->Order().Columns().AddColumn("grHands", soDescending);
        QVERIFY(open());
        QCOMPARE(rows_->rowCount(), 3005);

        StatementProbe probe(db().GetConnection());
        QCOMPARE(rows_->rowOfKey("G0"), 2999);
        QCOMPARE(rows_->key(3004), "C");
        QVERIFY(!rows_->knowsKeys(1000, 1999));
        for (int row = 0; row < 3000; ++row)
            QCOMPARE(rows_->value(row, 1), 3099 - row);
        QVERIFY(probe.count() < 80);
        QVERIFY(rows_->rowsHeld() < 1500);
    }

    void aLongListIsCountedLate_data()
    {
        QTest::addColumn<QString>("meanwhile");
        QTest::newRow("undisturbed") << "UPDATE Grower SET Nom='Uno'";
        QTest::newRow("added above") << "INSERT INTO Grower (grID, grHands) VALUES ('NEW', 50)";
        QTest::newRow("added below") << "INSERT INTO Grower (grID, grHands) VALUES ('NEW', 9000)";
        QTest::newRow("deleted above") << "DELETE FROM Grower WHERE grHands BETWEEN 100 AND 200";
        QTest::newRow("deleted below") << "DELETE FROM Grower WHERE grHands BETWEEN 2000 AND 4000";
        QTest::newRow("a short list is left") << "DELETE FROM Grower WHERE grHands NOT BETWEEN 300 AND 900";
        QTest::newRow("the current one is left") << "DELETE FROM Grower WHERE grID<>'G500'";
        QTest::newRow("none is left") << "DELETE FROM Grower";
    }
    void aLongListIsCountedLate()
    {
        QFETCH(QString, meanwhile);
        addManyGrowers(3000);
        addColumns({"grID", "grHands"});
        list_->Order().Columns().AddColumn("grHands");
        const auto shown = [this] {
            QVariantList keys;
            for (int row = 0; row < rows_->rowCount(); ++row)
                keys << rows_->key(row);
            return keys;
        };
        QVERIFY(open());
        QVERIFY(rows_->locate("grID", "G500"));
        QVERIFY(!rows_->isEmpty() && !rows_->isCounted() && rows_->rowsFound() < 3005);

        company_->colleague()->execute(meanwhile);
        QVariantList stored;
        for (const QVariantList &row : db().rows("SELECT grID FROM Grower ORDER BY grHands, grID"))
            stored << row.first();
        QSignalSpy counts(rows_.get(), &TEADODataSet::counted);
        QTRY_COMPARE(shown(), stored);
        QCOMPARE(counts.size(), 1);
        QCOMPARE(rows_->key(rows_->currentRow()), stored.isEmpty() ? nullValue() : QVariant("G500"));

        QVERIFY(open());
        rows_->last();
        QVERIFY(rows_->atEnd());
        QCOMPARE(rows_->currentRow(), stored.size() - 1);
        QCOMPARE(rows_->key(rows_->currentRow()), stored.isEmpty() ? nullValue() : stored.last());
    }

    void aLongListIsTheSameHoweverItIsReached_data()
    {
        QTest::addColumn<QStringList>("order");
        for (const QString order : {"", "-grID", "Nom", "-Nom", "grOwes -grSince", "-grSince Nom -grOwes"})
            QTest::newRow(qPrintable('"' + order + '"')) << order.split(' ', Qt::SkipEmptyParts);
        QTest::newRow("joined") << QStringList{'-' + QString(RegionName), "grOwes"};
    }
    void aLongListIsTheSameHoweverItIsReached()
    {
        QFETCH(QStringList, order);
        addManyGrowers(4500);
        // Ties and Nulls that span blocks, and amounts that reading rounds.
        db().execute(
            "UPDATE Grower SET Nom=CASE grHands%5 WHEN 0 THEN 'Ñu' WHEN 1 THEN 'ñu' WHEN 2 THEN 'Oca' END,"
            " grOwes=CASE WHEN grHands%3>0 THEN (grHands%7)/3.0 END,"
            " grSince=CASE grHands%4 WHEN 0 THEN #2001-01-01# WHEN 1 THEN #2002-02-02# END,"
            " grtoID=CASE grHands%11 WHEN 0 THEN 'UBE' WHEN 1 THEN 'VIG' END");
        addColumns({"grID"});
        for (QString name : order) {
            const bool down = name.startsWith('-');
            list_->Order().Columns().AddColumn(name.remove('-'), down ? soDescending : soAscending);
        }
        QVERIFY(open());
        const QStringList all = walk("grID").split(',');
        QCOMPARE(all.size(), 4505);

        QSignalSpy moves(rows_.get(), &TEADODataSet::rowsMoved);
        for (const int start : {0, 1000, 2345, 3999, 4504}) {
            for (const bool byKey : {false, true}) {
                QVERIFY(open());
                if (byKey)
                    QCOMPARE(rows_->rowOfKey(all[start]), start);
                for (int row = start; row >= 0; --row)
                    QCOMPARE(rows_->key(row), all[row]);
                for (int row = start; row < all.size(); ++row)
                    QCOMPARE(rows_->key(row), all[row]);
                QVERIFY(rows_->locate("grID", all.last()));
                rows_->next();
            }
        }
        QCOMPARE(moves.size(), 0);
    }

    void aWalkMeetsEachRecordOnceWhateverAColleagueDoes_data()
    {
        QTest::addColumn<QString>("change");
        QTest::newRow("adds behind") << "INSERT INTO Grower (grID, grHands) VALUES ('NEW', 50)";
        QTest::newRow("adds ahead") << "INSERT INTO Grower (grID, grHands) VALUES ('NEW', 1500)";
        QTest::newRow("deletes behind") << "DELETE FROM Grower WHERE grHands BETWEEN 110 AND 120";
        QTest::newRow("deletes ahead") << "DELETE FROM Grower WHERE grHands BETWEEN 1500 AND 2700";
        QTest::newRow("deletes a block's end") << "DELETE FROM Grower WHERE grHands BETWEEN 1090 AND 1099";
    }
    void aWalkMeetsEachRecordOnceWhateverAColleagueDoes()
    {
        QFETCH(QString, change);
        addManyGrowers(3000);
        addColumns({"grID", "grHands"});
        list_->Order().Columns().AddColumn("grHands");
        QVERIFY(open());
        QVERIFY(rows_->locate("grID", "G500"));
        company_->colleague()->execute(change);

        QVariantList met, stored;
        for (; !rows_->atEnd(); rows_->next()) {
            // One that was deleted keeps its old row until the list catches up.
            if (valueAs<int>(rows_->value("grHands")) >= 600)
                met << rows_->value("grID");
        }
        for (const QVariantList &row :
             db().rows("SELECT grID FROM Grower WHERE grHands>=600 ORDER BY grHands, grID"))
            stored << row.first();
        QCOMPARE(met, stored);
    }

    void codesThatBeginSoAreThoseThatLikeFinds()
    {
        for (const char *code :
             {"AB", "ab1", "ÁB", "AÑO", "AÑA", "ANO", "ÑU", "ñx", "A%", "A_1", "AZ", "A[", "1É"})
            db().execute("INSERT INTO Grower (grID) VALUES (?)", {code});
        addColumns({"grID"});
        for (const QString typed :
             {"a", "Á", "ab", "añ", "an", "ñ", "Ñu", "a%", "a_", "az", "A[", "1", "1e", "x'"}) {
            list_->Filter().Clear();
            list_->Filter().Predicates().AddPredicate("grID", typed, foBeginWith);
            QVERIFY(open());
            QStringList liked;
            for (const QVariantList &row :
                 db().rows("SELECT grID FROM Grower WHERE grID LIKE " +
                           SQLLikePattern(typed, LikeMatch::Beginning) + " ORDER BY grID"))
                liked << row.first().toString();
            QCOMPARE(typed + ": " + walk("grID"), typed + ": " + liked.join(','));
        }
    }

    void statisticsFollowACompanyThatHasGrown()
    {
        const auto surveyedOnOpening = [this] {
            db().Close();
            TestCompany::open(db(), company_->fileName());
            return db().rows("SELECT DISTINCT tbl || ' ' || (stat+0) FROM sqlite_stat1");
        };
        addManyGrowers(1000);
        QCOMPARE(surveyedOnOpening(), QList<QVariantList>{{"Grower 1005"}});
        db().execute("CREATE INDEX ix_grSince ON Grower (grSince)");
        db().execute("INSERT INTO Grower (grID) VALUES ('NEW')");
        QCOMPARE(surveyedOnOpening(), QList<QVariantList>{{"Grower 1005"}});
        db().execute("INSERT INTO Grower (grID) SELECT 'X' || grID FROM Grower");
        QCOMPARE(surveyedOnOpening(), QList<QVariantList>{{"Grower 2012"}});
        // Nearly all have none, and yet the index finds the one who has.
        const auto plan = db().rows("EXPLAIN QUERY PLAN SELECT * FROM Grower WHERE grSince=#2001-01-01#");
        QVERIFY(plan.first().last().toString().contains("ix_grSince"));
        db().execute("DELETE FROM Grower WHERE grID LIKE 'X%'");
        QVERIFY(db().CompactDatabase());
        QCOMPARE(surveyedOnOpening(), QList<QVariantList>{{"Grower 1006"}});
    }

    void aColleagueCanSaveWhileTheListIsOpen()
    {
        addManyGrowers(200);
        addColumns({"grID", "grHands"});
        list_->Order().Columns().AddColumn("grHands", soDescending);
        QVERIFY(open());
        QCOMPARE(rows_->value("grID"), "G199");

        const auto colleague = company_->colleague();
        colleague->GetConnection().setBusyWait({});
        colleague->execute("DELETE FROM Grower WHERE grID='G1'");
        QCOMPARE(rows_->values(198), QVariantList({"G1", nullValue()}));
        QCOMPARE(rows_->values(199), QVariantList({"G0", 100}));
    }

    void aJoinToSeveralRowsKeepsThemAllUnlessDistinct()
    {
        addColumns({"grID", TreeKind, "grOwes"});
        list_->FindColumn("grOwes")->SetSummaryType(lstSum);
        list_->Filter().Predicates().AddPredicate(TreeKind, {}, foIsNotNull);
        list_->Order().Columns().AddColumn(TreeKind);
        list_->Order().Columns().AddColumn("grID");
        QVERIFY(open());
        QCOMPARE(walk("trKind"), "fig,fig,olive");
        QCOMPARE(rows_->summary(2), toValue("5.2"_eur));

        list_->Columns().SetDistinct(true);
        QVERIFY(open());
        QCOMPARE(walk("grID"), "A,B");
        QCOMPARE(rows_->summary(2), toValue("5.1"_eur));
    }

    void plainStatementsAreCopied()
    {
        rows_ =
            db().CreateDataSet("SELECT grtoID, COUNT(*) AS n FROM Grower GROUP BY grtoID ORDER BY grtoID");
        db().execute("DELETE FROM Grower WHERE grID<>'A'");
        QCOMPARE(walk("n"), "1,2,1,1");
        QCOMPARE(rows_->field("n").type, ColumnType::Integer);

        list_->SetUserQuery(true);
        list_->SetSQL("SELECT * FROM Grower");
        QVERIFY(open());
        QCOMPARE(walk("Nom") + walk("grPin"), "Zapata");
    }

    void failuresAreToldAndLeaveNoRows()
    {
        QVERIFY(!db().CreateDataSet("SELECT * FROM Barn"));
        QVERIFY(!open());
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);

        addColumns({"grID", "Nom"});
        QVERIFY(open());
        {
            StatementProbe probe(db().GetConnection());
            probe.failAt(1);
            QVERIFY(!errorOf([&] { rows_->value("Nom"); }).isEmpty());
            QCOMPARE(rows_->value("Nom"), "Zapata");
        }

        QSignalSpy resets(rows_.get(), &TEADODataSet::reset);
        QVERIFY(!db().ReopenDataSet(*rows_, "DELETE FROM Grower"));
        QVERIFY(scriptedPrompts().takeShown().value(0).contains("DELETE FROM Grower"));
        QVERIFY(!rows_->isOpen() && rows_->fields().isEmpty() && rows_->currentRow() == -1);
        QCOMPARE(resets.size(), 1);

        QVERIFY(open());
        QCOMPARE(rows_->rowCount(), 5);
        FreeAppDatabase();
        QVERIFY(!errorOf([&] { rows_->value("Nom"); }).isEmpty());
    }
};

TARVOS_TEST(DataSetTest)
#include "DataSetTest.moc"
