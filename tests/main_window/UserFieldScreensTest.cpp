#include "business/objects/TableObject.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/grids/InspectorRows.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "documents/kinds/StockDocuments.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "foundation/company/UserFieldChanges.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/lists/ListTemplate.h"
#include "main_window/Program.h"
#include "platform/values/Clock.h"
#include "reports/data/ViewQuery.h"
#include "screens/MainCommands.h"
#include "screens/windows/RecordForm.h"
#include "tests/documents/TradeShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

namespace {

QString told()
{
    return scriptedPrompts().takeShown().join('|');
}

QString text(int number)
{
    return LoadText(TextId{number});
}

/// The whole program at a desk, with customer ANA.
struct Office {
    Office()
    {
        registerProgram();
        shop.db().OnLogin = [](TAppDatabase &opened) {
            return opened.Login({"ADM"}, loTryGiven | loNoDialog);
        };
        shop.customer("ANA");
    }

    void edit(std::function<void()> steps)
    {
        desk.inDialog(std::move(steps));
        mainCommands().userFields();
    }

    RowList &rows(const QString &name) const { return desk.control<TEdxTreeList>(name).rows(); }

    /// To the row of a table, or of one of its fields.
    void goTo(const QString &table, int field = -1)
    {
        for (RowNode *node : rows("tree").nodes()) {
            if (node->Data == table)
                rows("tree").SetFocusedNode(field < 0 ? node : node->Item(field));
        }
    }

    void addField(const QString &name, const QString &description, TroDicoDataType type)
    {
        desk.click("actAdd");
        desk.type(name + '\t' + description + '\t');
        desk.control<TEImageEdit>("imeType").SetValueInt(type);
    }

    TradeShop shop;
    Desk desk;
};

} // namespace

class UserFieldScreensTest : public QObject {
    Q_OBJECT

private slots:
    void fieldsAreAddedMendedAndDeleted()
    {
        Office office;
        Desk &desk = office.desk;
        int startsAnew = 0;
        const QScopedValueRollback hooks(mainCommands().afterUserFieldsChanged, {[&] { ++startsAnew; }});

        office.edit([&] {
            QVERIFY(!desk.offers("actOk"));
            office.goTo("Client");
            office.addField("año 1", "Nivel", dtVarChar);
            desk.focus("values");
            desk.type("a\tAlta\tb\t");
            desk.press(Qt::Key_Down);
            QCOMPARE(told(), text(934));
            desk.type("Baja");
            desk.picture("user-fields-text");

            office.addField("ano1", "Saldo", dtCurrency);
            office.goTo("Article");
            QCOMPARE(told(), text(936));
            QCOMPARE(desk.focused(), "edtNom");
            desk.fill({{"edtNom", "saldo"}, {"minimum", "-10"}});
            desk.picture("user-fields-amount");
            for (const auto type : {dtLongVarChar, dtInteger, dtTimeStamp, dtBoolean}) {
                office.addField("T" + QString::number(type), {}, type);
                desk.picture("user-fields-" + QString::number(type));
            }

            // A failed save leaves all as it is.
            StatementProbe probe(office.shop.db().GetConnection());
            probe.failOn("XXSALDO");
            desk.click("btnOk");
            QVERIFY(!told().isEmpty());
            desk.click("btnOk");
        });
        QCOMPARE(startsAnew, 1);

        desk.open(RecordType::Customer, {.key = "ANA"});
        desk.fill({{"XXSALDO", "25,5"}});
        desk.control<TEImageEdit>("XXAnO1").SetValue("A");
        desk.picture("user-fields-customer");
        desk.click("actPost");
        QCOMPARE(office.shop.select("SELECT XXAnO1, XXSALDO, XXT3 FROM Client"), "A,25.5,False");

        office.edit([&] {
            QVERIFY(desk.captions().isEmpty());
            office.goTo("Client", 0);
            QVERIFY(!desk.control("edtNom").isEnabled() && !desk.control("length").isEnabled());
            desk.focus("values");
            desk.type("x");
            desk.press(Qt::Key_Down);
            desk.type("c\t");
            desk.picture("user-fields-locked");
            office.goTo("Client", 1);
            scriptedPrompts().answers = {Answer::Yes};
            desk.click("actDelete");
            QCOMPARE(told(), FormatText(TextId{939}, "Saldo"));
            desk.click("btnOk");
        });
        QCOMPARE(office.shop.db().GetDictionary().FindColumn("Client", "XXAnO1")->Values(), ";A;C;");
        QVERIFY(!office.shop.db().GetDatabaseDictionary().FindColumn("Client", "XXSALDO"));
        QCOMPARE(told(), "");
    }

    void theEditorWorksAlone()
    {
        Office office;
        const auto colleagueGetsIn = [&] { return errorOf([&] { office.shop.colleague(); }).isEmpty(); };
        {
            const auto colleague = office.shop.colleague();
            mainCommands().userFields();
            QVERIFY(told().startsWith(text(915)));
        }
        office.edit([&] { QVERIFY(!colleagueGetsIn()); });
        QVERIFY(colleagueGetsIn());

        office.desk.open(RecordType::Customer, {.key = "ANA"});
        office.desk.fill({{"clNom", "Otra"}});
        scriptedPrompts().answers = {Answer::Cancel};
        mainCommands().userFields();
        QCOMPARE(office.desk.captions().size(), 1);
        QVERIFY(colleagueGetsIn());
    }

    void everyTableKeepsWhatIsTypedInItsForm()
    {
        Office office;
        const TradeShop &shop = office.shop;
        UserFieldChanges changes(shop.db());
        for (const TroDicoTable *table : changes.tables())
            changes.add(table->Name());
        QVERIFY(changes.save());

        shop.insert("CodePost", {{"cpID", 1}, {"cpCode", "28001"}, {"cpVille", "Madrid"}});
        shop.insert("FamArt", {{"faID", "F"}, {"faLib", "F"}});
        shop.insert("FamCli", {{"fcID", "F"}, {"fcLib", "F"}});
        shop.insert("FamFour", {{"ffID", "F"}, {"ffLib", "F"}});
        shop.insert("Localisation", {{"loID", "L"}});
        shop.insert("Unite", {{"unID", "KG"}, {"unLib", "Kilo"}});
        shop.remittingBank("3");
        shop.directDebits(shop.debtor("DEB"), {"9.00"_eur});
        const Items nails = {{shop.article("NAIL"), 1, "5.00"_eur}};
        const Doc invoice = shop.invoice("ANA", nails);
        shop.add<TVyFactPerio>(
            {{"fpveID", invoice.key}, {"fpFrequence", 0}, {"fpDateDebut", toValue(today())}});
        const auto entry = create<TVyPceStockEnt>();
        QVERIFY(entry->Append());
        shop.addLine(*entry, nails.first());
        shop.save(*entry);

        const std::pair<int, QVariant> records[] = {
            {RecordType::Article, "NAIL"},
            {RecordType::Bank, "3"},
            {RecordType::Title, shop.db().value("SELECT MIN(ciID) FROM Civilite")},
            {RecordType::Customer, "ANA"},
            {RecordType::CustomerContact, shop.contact("Eva", "ANA")},
            {RecordType::Representative, shop.representative("REP")},
            {RecordType::PostCode, 1},
            {RecordType::Province, "28"},
            {RecordType::ArticleFamily, "F"},
            {RecordType::CustomerFamily, "F"},
            {RecordType::SupplierFamily, "F"},
            {RecordType::Supplier, shop.supplier("ACME")},
            {RecordType::Location, "L"},
            {RecordType::PaymentTerms, shop.terms("T", {30})},
            {RecordType::Country, "FR"},
            {RecordType::Unit, "KG"},
            {DocType::SalesInvoice, invoice.key},
            {DocType::PurchaseInvoice, shop.purchase("ACME", nails).key},
            {DocType::StockEntry, entry->GetKeyValue()},
            {RecordType::CustomerPayment, shop.payment("ANA", "1.00"_eur)},
            {RecordType::PeriodicInvoice, 1},
            {RecordType::Remittance, nullValue()},
        };
        QStringList faults;
        for (const auto &[formId, key] : records) {
            const QString error = errorOf([&] {
                const auto &object = office.desk.open<TfrmNDForm>(formId, {.key = key, .append = isNull(key)})
                                         .objectAs<TAppObjDB>();
                // A remittance can't be changed once it is saved.
                if (formId == RecordType::Remittance) {
                    office.desk.control<TEImageEdit>("csbqID").SetValue("3");
                    office.desk.click("actSelectAll");
                    scriptedPrompts().answers = {Answer::No};
                }
                office.desk.fill({{"XXFIELD1", "Hola"}});
                office.desk.click("actPost");
                const QString table = object.TableName;
                const QVariant savedKey = object.GetKeyValue();
                CHECK_INVARIANT(closeNavigators());
                office.desk.open(formId, {.key = savedKey});
                CHECK_INVARIANT(office.desk.text("XXFIELD1") == "Hola" && closeNavigators());

                TListTemplate list(table);
                list.Columns().Add("XXFIELD1");
                CHECK_INVARIANT(shop.db().rows(list.GetSQL()).contains(QVariantList{"Hola"}));
                ReportDataView view;
                view.Tables = {{.TableName = table}};
                view.Fields = {{.FieldName = "XXFIELD1"}};
                const ViewQuery query = buildViewQuery(view, shop.db().GetDictionary());
                CHECK_INVARIANT(shop.db().rows(query.sql, query.values).contains(QVariantList{"Hola"}));
            });
            if (!error.isEmpty())
                faults << QString::number(formId) + ": " + error + told();
        }
        QVERIFY2(faults.isEmpty(), qPrintable(faults.join('\n')));
    }

    void thePropertiesCountOnlyWhenAsked()
    {
        Office office;
        Desk &desk = office.desk;
        const auto row = [&](const QString &page, const QString &name) {
            return desk.control<TEdxInspector>(page).RowByName(name)->Text();
        };
        StatementProbe probe(office.shop.db().GetConnection());
        desk.inDialog([&] {
            desk.picture("file-properties");
            QCOMPARE(row("general", "File"), office.shop.fileName());
            QCOMPARE(row("general", "Server") + row("general", "Password"), "");
            QCOMPARE(probe.count(), 0);

            auto &pages = desk.control<TEPageControl>("pages");
            probe.failOn("Article");
            pages.setCurrentIndex(1);
            desk.picture("file-counts");
            QCOMPARE(row("counts", "Article"), text(23803));
            QCOMPARE(row("counts", "Client"), "1");

            office.shop.customer("EVA");
            desk.focus("counts");
            pages.setCurrentIndex(0);
            pages.setCurrentIndex(1);
            QCOMPARE(row("counts", "Article") + row("counts", "Client"), "02");
            desk.press(Qt::Key_Escape);
        });
        mainCommands().fileProperties();

        office.shop.db().SetPassword("abc");
        desk.inDialog([&] { QCOMPARE(row("general", "Password"), "••••••••"); });
        mainCommands().fileProperties();
        QVERIFY(office.shop.db().Open());
    }
};

TARVOS_TEST(UserFieldScreensTest)
#include "UserFieldScreensTest.moc"
