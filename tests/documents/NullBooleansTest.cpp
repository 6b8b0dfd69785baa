#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/database/SqliteFile.h"
#include "tests/documents/TradeShop.h"
#include "tests/support/Test.h"

class NullBooleansTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    /// A file turns Null into 0 by itself. This one has that rule taken out, and so stores what a server
    /// would.
    void aServerIsGivenFalseForNull()
    {
        TradeShop shop;
        shop.db().Close();
        {
            SqliteFile file(shop.databaseFile(), SqliteFile::Existing);
            file.run("PRAGMA writable_schema = ON");
            file.run("UPDATE sqlite_master SET sql = replace(sql, ' NOT NULL ON CONFLICT REPLACE', '')");
        }
        QVERIFY(shop.db().Open());

        shop.article("NAIL");
        shop.terms("TWO", {30, 60});
        shop.purchase(shop.supplier("ACME"), {{"NAIL", 10, 4}});
        shop.order(shop.customer("ANA"), {{"NAIL", 1, 20}});
        shop.pay(shop.invoice("ANA", {{"NAIL", 3, 20}}), 50);

        QStringList withNull;
        for (const TroDicoTable *table : shop.db().GetDictionary().Tables()) {
            for (const TroDicoColumn *column : table->Columns()) {
                const QString nulls =
                    "SELECT 1 FROM " + table->Name() + " WHERE " + column->Name() + " IS NULL";
                if (column->DataType() == dtBoolean && !shop.db().rows(nulls).isEmpty())
                    withNull << column->Name();
            }
        }
        QCOMPARE(withNull.join(' '), "");
    }
};

TARVOS_TEST(NullBooleansTest)
#include "NullBooleansTest.moc"
