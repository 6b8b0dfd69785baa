// Somebody types into a record and his computer sleeps. A colleague removes his locks and goes on with the
// same record; then the sleeper wakes and saves.

#include "documents/Registration.h"
#include "foundation/options/ProductOptions.h"
#include "platform/values/Clock.h"
#include "settlements/payments/ProductPayments.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

#include <QProcess>

using namespace DocType;

namespace {

/// What the colleague does with a document of 10 nails.
struct Work {
    const char *name;
    int type;
    Doc (*run)(Doc document);
};
constexpr Work Works[] = {
    {"6 of an order are delivered", SalesOrder, [](Doc order) { return deliverPart(order, {6}); }},
    {"6 of a purchase order come in", PurchaseOrder, [](Doc order) { return deliverPart(order, {6}); }},
    {"an order is invoiced", SalesOrder, [](Doc order) { return turn(order, SalesInvoice); }},
    {"a note is invoiced", SalesDeliveryNote, [](Doc note) { return turn(note, SalesInvoice); }},
    {"a note is returned", SalesDeliveryNote, [](Doc note) { return turn(note, SalesReturnNote); }},
    {"an invoice is credited", SalesInvoice, [](Doc invoice) { return turn(invoice, SalesCreditNote); }},
};

template <class Party>
void addToOpeningBalance(const QString &code)
{
    const auto party = Shop::open<Party>(code);
    TAppObjField &balance = party->column("SoldeInit");
    Shop::save(*party, {{balance.GetFieldName(), toValue(balance.GetAsCurrency() + 30)}});
}

} // namespace

class LateSavesTest : public QObject {
    Q_OBJECT

public:
    /// The colleague: company, number of his work, key of the document. Or "balance" and two codes.
    static int child(const QStringList &arguments)
    {
        const ShopOpening opening;
        setClock(now().addSecs(600));
        registerDocuments();
        TestCompany::open(GetAppDatabase(), arguments[0], "BEA");
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        scriptedPrompts().answerTo = [](const QString &) { return Answer::Yes; };
        bool done = true;
        if (arguments[1] == u"balance") {
            addToOpeningBalance<TVyClient>("ANA");
            addToOpeningBalance<TVyFournisseur>("ACME");
            const auto payment = Shop::open<TVyReglementClient>(arguments[2].toInt());
            Shop::save(*payment, {{"rgMontant", toValue(Currency(80))}});
        } else {
            const Work &work = Works[arguments[1].toInt()];
            done = work.run({work.type, arguments[2].toInt()}).key > 0;
        }
        FreeAppDatabase();
        return done ? 0 : 1;
    }

private:
    std::optional<TradeShop> shop;

    void colleagueWorks(const QString &work, int key)
    {
        QVERIFY(shop->db().removeLockRows("ADM") && shop->db().GetRowsAffected() > 0);
        const auto colleague = startChild({shop->fileName(), work, QString::number(key)});
        QVERIFY(colleague->waitForFinished(120'000));
        QVERIFY2(colleague->exitCode() == 0 && colleague->exitStatus() == QProcess::NormalExit,
                 colleague->readAllStandardError().constData());
    }
    /// Twice, since a save that failed has raised the edit counter in the object.
    static bool isRefused(TAppObjData &record)
    {
        record.setOption(ooSilent);
        const auto refused = [&] {
            return !record.Post() && record.GetErrors().text().contains("Otro usuario ha modificado");
        };
        return refused() && refused();
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->addUser("BEA");
        shop->customer("ANA");
        shop->supplier("ACME");
        shop->article("NAIL");
    }
    void cleanup() { shop.reset(); }

    void aDocumentKeepsWhatAColleagueDid_data()
    {
        QTest::addColumn<int>("work");
        for (int work = 0; work < int(std::size(Works)); ++work)
            QTest::newRow(Works[work].name) << work;
    }
    void aDocumentKeepsWhatAColleagueDid()
    {
        QFETCH(int, work);
        const bool isPurchase = Works[work].type == PurchaseOrder;
        const Doc document = shop->enter(Works[work].type, isPurchase ? "ACME" : "ANA", {{"NAIL", 10, 10}});
        const auto sleeper = shop->reopen(document);
        TVyNodePce *line = sleeper->Lines().Item(0);
        QVERIFY(sleeper->EnsureEditing(false));
        line->SetValue(sleeper->pl().Qte, 12);
        colleagueWorks(QString::number(work), document.key);
        const auto stored = [&] {
            return shop->headerOf(document, "veTrans,veIDNext,veNetPayer") +
                   shop->linesOf(document, "vlQte,vlQteLivre");
        };
        const QString before = stored();

        QVERIFY2(isRefused(*sleeper), qPrintable(sleeper->GetErrors().text()));
        QCOMPARE(stored(), before);
        QCOMPARE(line->GetAsFloat(sleeper->pl().Qte), 12);
        QVERIFY(sleeper->Cancel());
        QCOMPARE(sleeper->Lines().Item(0)->GetAsFloat(sleeper->pl().Qte), 10);
    }

    void nothingIsOwedTwice()
    {
        const int key = shop->payment(shop->customer("EVA"), 50);
        const auto ana = shop->open<TVyClient>("ANA");
        const auto acme = shop->open<TVyFournisseur>("ACME");
        const auto payment = shop->open<TVyReglementClient>(key);
        shop->fill(*ana, {{"clSoldeInit", toValue(Currency(171))}});
        shop->fill(*acme, {{"foSoldeInit", toValue(Currency(171))}});
        shop->fill(*payment, {{"rgMontant", toValue(Currency(60))}});
        colleagueWorks("balance", key);

        for (TAppObjDB *late : std::initializer_list<TAppObjDB *>{ana.get(), acme.get(), payment.get()}) {
            QVERIFY2(isRefused(*late), qPrintable(late->TableName + late->GetErrors().text()));
            QVERIFY(late->Cancel());
        }
        QCOMPARE(shop->owedBy("ANA"), Currency(30));
        QCOMPARE(shop->owedTo("ACME"), Currency(30));
        QCOMPARE(shop->owedBy("EVA"), Currency(-80));
    }
};

TARVOS_TEST(LateSavesTest)
#include "LateSavesTest.moc"
