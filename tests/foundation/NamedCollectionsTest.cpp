#include "foundation/ProcessWide.h"
#include "foundation/installation/Countries.h"
#include "foundation/options/TextStyles.h"
#include "tests/support/Test.h"

namespace {

QStringList ended;

struct Ledger {
    virtual ~Ledger() { ended << "ledger"; }
};

struct Till {
    Till() { ProcessWide<Ledger>::get(); }
    virtual ~Till() = default;
};

struct ShopTill : Till {
    ~ShopTill() override { ended << "shop till"; }
};

struct ByLength : AppObj::TSortedCollection<QString> {
    int Compare(const QString &first, const QString &second) const override
    {
        return int(second.size() - first.size());
    }
};

} // namespace

class NamedCollectionsTest : public QObject {
    Q_OBJECT

private slots:
    void namesAreUniqueWhateverTheirCase()
    {
        TAppStyles styles;
        TAppStyle *first = styles.Add();
        QCOMPARE(first->Name(), "AppStyle1");
        styles.Add("Total");
        QVERIFY(errorOf([&] { styles.Add("TOTAL"); }).contains("TOTAL"));
        QVERIFY(errorOf([&] { first->SetName("total"); }).contains("TAppStyles"));
        QVERIFY(!errorOf([&] { first->SetName(""); }).isEmpty());
        first->SetName("APPSTYLE1");
        QCOMPARE(styles.GetNames(), QStringList({"APPSTYLE1", "Total"}));
        QCOMPARE(styles.Find("appstyle1"), first);
        QCOMPARE(styles.Find("none"), nullptr);
    }

    void sortedNamesPutCapitalsFirstAndCopiesAreDeep()
    {
        TAppStyles styles;
        styles.SetSorted(true);
        for (const char *name : {"b", "C", "a", "D"})
            styles.Add(name);
        styles.Find("C")->SetName("z");
        styles.Find("z")->SetFontSize(12);

        TAppStyles copy;
        copy.Assign(styles);
        styles.Clear();
        QCOMPARE(copy.GetNames(), QStringList({"D", "a", "b", "z"}));
        QCOMPARE(copy.GetItem(3)->FontSize(), 12);
    }

    void sortingKeepsTheOrderOfEquals()
    {
        ByLength words;
        words << "ccc"
              << "b"
              << "dd"
              << "a";
        words.Sort();
        QCOMPARE(QStringList(words), QStringList({"b", "a", "dd", "ccc"}));
    }

    void processWideObjectsEndBeforeThoseTheyNeed()
    {
        ProcessWide<Till>::setClass<ShopTill>();
        QCOMPARE(&ProcessWide<Till>::get(), &ProcessWide<Till>::get());
        endProcessWideObjects();
        QCOMPARE(ended, QStringList({"shop till", "ledger"}));
        QVERIFY(!ProcessWide<Till>::existing());
    }

    void countriesHaveTheirNamesAndLengths()
    {
        const TPaysList &countries = PaysList();
        QCOMPARE(countries.Count(), 214);
        QVERIFY(std::ranges::none_of(countries,
                                     [](const TPays &country) { return country.Name == country.Code; }));
        QCOMPARE(countries.GetItem(1).Name, "Albania");
        QCOMPARE(countries.FindByCode("ZW")->Name, "Zimbabue");
        QCOMPARE(countries.FindByCode("es"), nullptr);
        const TPays &spain = *countries.FindByCode("ES");
        QCOMPARE(spain.Name, "España");
        QCOMPARE(QList({spain.IbanLength, spain.VatMinLength, spain.VatMaxLength}), QList({24, 10, 11}));
    }
};

TARVOS_TEST(NamedCollectionsTest)
#include "NamedCollectionsTest.moc"
