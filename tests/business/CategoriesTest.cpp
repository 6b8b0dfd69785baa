#include "business/categories/Categories.h"
#include "business/RecordTypes.h"
#include "business/objects/ObjectRegistry.h"
#include "business/objects/TableObject.h"
#include "tests/business/ProductCompany.h"
#include "tests/support/Test.h"

#include <QProcess>

namespace {

constexpr int List = 0x8000 | RecordType::Unit;
constexpr int AddedByEach = 20;

/// Categories 01 and 0100; the units A and B are in 0100, C in none.
struct Shelves : ProductCompany {
    Shelves()
    {
        category("01");
        category("0100");
        db().execute("DELETE FROM Unite");
        for (const QString code : {"A", "B", "C"})
            insert("Unite", {{"unID", code}, {"unLib", code}});
        db().execute("UPDATE Unite SET unacID='0100' WHERE unID<'C'");
    }
    void category(const QString &id) const
    {
        insert("AppCategor", {{"acNavigato", List},
                              {"acID", id},
                              {"acParentID", id.size() > 2 ? id.chopped(2) : nullValue()},
                              {"acBaseID", 0}});
    }
    QList<HeldRecord> file(const QVariantList &keys, const QString &id) const
    {
        return fileRecords(dynamic_cast<TAppObjDB &>(*units.create(nullptr)), keys, List, id);
    }
    QString filed() const { return select("SELECT unacID FROM Unite ORDER BY unID"); }
    QString locks() const { return select("SELECT lkID FROM AppLock"); }

    const ObjDataClass &units = *FindObjDataClass(RecordType::Unit);
};

} // namespace

class CategoriesTest : public QObject {
    Q_OBJECT
public:
    static int child(const QStringList &arguments)
    {
        const ProductClasses classes;
        TestCompany::open(GetAppDatabase(), arguments.first(), "BEA");
        puts("ready");
        fflush(stdout);
        for (int n = 0; n < AddedByEach; ++n)
            AppendCategory(List, {.parentId = "0100", .name = "Bea"});
        GetAppDatabase().Close();
        return 0;
    }

private slots:
    void init() { scriptedPrompts().reset(); }

    void idsCountInBase36()
    {
        const Shelves shelves;
        const std::tuple<QString, QString, QString> steps[] = {// added first, parent, next id
                                                               {"09", "", "0A"},
                                                               {"0A", "0A", "0A00"},
                                                               {"0Z", "", "10"},
                                                               {"0AZZ", "0A", ""}};
        for (const auto &[added, parent, next] : steps) {
            shelves.category(added);
            QCOMPARE(NewCategoryId(List, parent), next);
        }
        QVERIFY(errorOf([] { AppendCategory(List, {.parentId = "0A"}); }).contains("no admite más"));
        QCOMPARE(NewCategoryId(List + 1, {}), "00");
        QVERIFY(takesSubCategories("00000000") && !takesSubCategories("0000000000"));
    }

    void twoUsersWhoAddAtOnceGetTwoIds()
    {
        const Shelves shelves;
        shelves.addUser("BEA");
        const auto colleague = startChild({shelves.fileName()});
        QVERIFY(colleague->waitForReadyRead(-1));
        for (int n = 0; n < AddedByEach; ++n)
            AppendCategory(List, {.parentId = "0100", .name = "O'Neil <b> 50%"});
        QVERIFY(colleague->state() == QProcess::NotRunning || colleague->waitForFinished(-1));
        QCOMPARE(shelves.select("SELECT acNom, COUNT(DISTINCT acID) FROM AppCategor WHERE acParentID='0100' "
                                "GROUP BY acNom ORDER BY acNom"),
                 "Bea,20|O'Neil <b> 50%,20");
    }

    void aDeletionMovesTheRecordsUpOrNothing()
    {
        const Shelves shelves;
        QVERIFY(errorOf([&] { DeleteCategory(List, "01", shelves.units); }).contains("subcategorías"));

        const auto colleague = shelves.colleague();
        QVERIFY(colleague->LockRecord("Unite", {"B"}));
        QVERIFY_THROWS_EXCEPTION(EAbort, DeleteCategory(List, "0100", shelves.units));
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("BEA"));
        QCOMPARE(shelves.filed(), "0100|0100|-");
        QCOMPARE(shelves.locks(), "Unite¤B¤");
        colleague->UnlockRecord("Unite", {"B"});

        DeleteCategory(List, "0100", shelves.units);
        QCOMPARE(shelves.filed(), "01|01|-");
        DeleteCategory(List, "01", shelves.units);
        QCOMPARE(shelves.filed(), "-|-|-");
        QVERIFY(categoriesOf(List).isEmpty());
        QVERIFY(errorOf([&] { shelves.file({"A"}, "01"); }).contains("ha eliminado"));
    }

    void filingLeavesHeldRecordsAlone()
    {
        const Shelves shelves;
        const auto colleague = shelves.colleague();
        QVERIFY(colleague->LockRecord("Unite", {"B"}));
        const QList<HeldRecord> held = shelves.file({"A", "B", "C"}, "01");
        QCOMPARE(held.size(), 1);
        QCOMPARE(held.first().key.toString() + held.first().user, "BBEA");
        QCOMPARE(shelves.filed(), "01|0100|01");
        shelves.file({"A"}, {});
        QCOMPARE(shelves.filed(), "-|0100|01");
    }

    void cancelKeepsWhatIsDone()
    {
        const Shelves shelves;
        QVariantList keys;
        shelves.db().transaction([&] {
            for (int n = 0; n < 200; ++n) {
                keys << QString::number(n);
                shelves.insert("Unite", {{"unID", keys.last()}, {"unLib", "x"}});
            }
        });
        scriptedPrompts().cancelProgress = true;
        shelves.file(keys, "01");
        const int done = shelves.select("SELECT COUNT(*) FROM Unite WHERE unacID='01'").toInt();
        QVERIFY(done > 0 && done < keys.size());
        QCOMPARE(shelves.locks(), "");
    }

    void aFailureChangesNothingAndLeavesNoLock()
    {
        const Shelves shelves;
        const std::function<void()> operations[] = {[&] {
                                                        shelves.file({"A", "C"}, "0100");
                                                    },
                                                    [&] { DeleteCategory(List, "0100", shelves.units); }};
        for (const auto &operation : operations)
            QCOMPARE(failEachStatement(shelves.db(), [&] { return operation(), true; }, {}), "");
        QCOMPARE(shelves.filed(), "01|01|01");
        QCOMPARE(shelves.locks(), "");
    }
};

TARVOS_TEST(CategoriesTest)
#include "CategoriesTest.moc"
