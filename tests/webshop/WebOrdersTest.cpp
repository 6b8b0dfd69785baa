#include "business/company/Parameters.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/files/Files.h"
#include "platform/office_formats/Rtf.h"
#include "tests/documents/Transformations.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/support/Test.h"
#include "tests/webshop/OnlineShop.h"
#include "webshop/Registration.h"
#include "webshop/link/OrderPolling.h"
#include "webshop/protocol/XmlTree.h"

#include <thread>

using namespace DocType;
using namespace std::chrono_literals;

namespace {

QString buyer(const QString &email)
{
    return QString("<customer><email>%1</email><company>Bar Sol</company></customer>").arg(email);
}

/// A company that looks for orders every hour, from 5 March on.
struct PollingShop : OnlineShop {
    PollingShop()
    {
        setParameter("soFreqRecupComm", QString("H"));
        setParameter("soLastRecupComm", QString("05/03/2024"));
    }
    void startCheck() { polling.tick(moment += 61min); }
    void awaitCheck()
    {
        CHECK_INVARIANT(QTest::qWaitFor([this] { return !polling.isChecking(); }, 30'000));
    }
    /// What the user is shown of one check.
    QString check(Answer answer)
    {
        scriptedPrompts().answers = {answer};
        startCheck();
        awaitCheck();
        polling.tick(moment);
        return scriptedPrompts().takeShown().join('|');
    }
    QString lastDay() const { return select("SELECT soValue FROM Societe WHERE soField='soLastRecupComm'"); }

    WebOrderPolling polling;
    WebOrderPolling::Tick moment = std::chrono::steady_clock::now();
};

} // namespace

class WebOrdersTest : public QObject {
    Q_OBJECT

public:
    /// Imports as that user, until it gets the lock. With "hang", it stops in the middle of the second order.
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        SetAppDatabaseCreatedHandler({});
        registerWebShop();
        setClock(wallTime({2024, 3, 6}));
        GetAppVars().WebShopHost = arguments[1];
        TestCompany::open(GetAppDatabase(), arguments[0], arguments[2]);
        const auto link = OnlineShop::link();
        GetAppDatabase().GetConnection().onStatement = [&](const QString &sql) {
            if (arguments.contains("hang") && !link->Fetcher->CreatedOrders.isEmpty() &&
                sql.contains(QRegularExpression("^INSERT INTO \\W?PceVenLig"))) {
                puts("hanging");
                fflush(stdout);
                std::this_thread::sleep_for(60s);
            }
        };
        for (int tries = 0; tries < 200 && !link->DownloadOrders(false); ++tries)
            std::this_thread::sleep_for(100ms);
        const int failed = !link->LastError.isEmpty();
        FreeAppDatabase();
        return failed;
    }

private slots:
    void anOrderComesInOnce()
    {
        const OnlineShop shop;
        shop.insert("ModeReg", {{"mrID", "TJ"}, {"mrLibelle", "Tarjeta"}});
        shop.platform.setOrders({{"w-1"}});
        QCOMPARE(shop.download(), "");
        QCOMPARE(shop.platform.http.notes(),
                 (QStringList{"200 2024-03-05T00:00:00 2024-03-06T00:00:00", "200 2024-03-06T00:00:00"}));
        QCOMPARE(shop.select("SELECT veType, veWebNumero, veMontHTNet, veTVA, veMontTTC, veRemiseHT, vemrID, "
                             "veNotesC, date(veDate) FROM PceVenEnt"),
                 "39,W-1,23,4.83,27.83,0,TJ,Frágil,2024-03-05");
        QCOMPARE(shop.select("SELECT vlType, vlarID, vlQte, vlPV, vlRemise, vlPVNet, vltvID FROM PceVenLig "
                             "WHERE vlOrdre>(SELECT MIN(vlOrdre) FROM PceVenLig)"),
                 "A,NAIL,2,10,10,9,3");
        QCOMPARE(RtfToPlainText(shop.select("SELECT vlLibCom FROM PceVenLig WHERE vlType='T'")),
                 "Pedido n.º w-1 de la tienda web");
        QCOMPARE(
            shop.select("SELECT clNom, clAdr1, clCP, clVille, clLivrVille, clLivrpaID, clType FROM Client "
                        "WHERE clCreateOnWeb<>0"),
            "Eva Peña,Mayor, 1,28001,Getafe,Madrid,ES,C");
        QCOMPARE(shop.ordersOf("NAIL"), "2 for customers, 0 from suppliers, -2 virtual");

        shop.platform.setOrders({{.id = "w-1", .customer = buyer("other@sol.example")}});
        const QStringList before = contentOf(shop.db());
        QCOMPARE(shop.download(), "");
        QCOMPARE(contentOf(shop.db()), before);
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void oddOrdersAreTakenAsWellAsCanBe()
    {
        const OnlineShop shop;
        const QString longMail = QString(60, 'a') + "@sol.example";
        shop.customer("ANA", {{"clMail", "ana@sol.example"}, {"clRemise", 5}, {"clRE", true}});
        shop.customer("TWIN1", {{"clMail", "twins@sol.example"}});
        shop.customer("TWIN2", {{"clMail", "twins@sol.example"}});
        const QString items = "<item sku='A-CODE-THAT-IS-FAR-TOO-LONG' taxratevalue='21.5' grossprice='10' "
                              "quantity='1' price='10'/><stray/><item name='Sin código' taxratevalue='10' "
                              "grossprice='20' quantity='1' price='20'/>";
        const QString unpriced =
            "<item sku='nail' taxratevalue='21' grossprice='10' quantity='2' discount='10'/>";
        shop.platform.setOrders({{.id = "1", .customer = buyer("ANA@sol.example")},
                                 {.id = "2", .customer = buyer("twins@sol.example"), .total = "24.20"},
                                 {.id = "3", .customer = buyer(longMail), .items = items, .total = "40.15"},
                                 {.id = "4", .customer = buyer(longMail)},
                                 {.id = "5", .customer = buyer(longMail), .items = unpriced, .total = ""}});
        QCOMPARE(shop.download(), "");
        QCOMPARE(shop.select("SELECT veTiersID, veRemiseHT, veMontTTC FROM PceVenEnt ORDER BY veID"),
                 "ANA,0,27.83|CL00004,3,24.2|CL00005,0,40.15|CL00005,0,27.83|"
                 "CL00005,0,27.83");
        QCOMPARE(shop.select("SELECT vlarID, vltvID FROM PceVenLig JOIN PceVenEnt ON veID=vlveID "
                             "WHERE veWebNumero='3' AND vlType='A' ORDER BY vlOrdre"),
                 "A-CODE-THAT-IS-FAR-,3|-,2");
    }

    void aVoucherMayPayMoreThanTheGoods_data()
    {
        QTest::addColumn<QString>("total");
        QTest::addColumn<QString>("vatOfGoods");
        for (const QString total : {"3.63", "0"}) {
            for (const QString vat : {"21", "10"})
                QTest::addRow("%s to pay, goods at %s %%", qPrintable(total), qPrintable(vat))
                    << total << vat;
        }
    }
    void aVoucherMayPayMoreThanTheGoods()
    {
        QFETCH(const QString, total);
        QFETCH(const QString, vatOfGoods);
        const OnlineShop shop;
        PlacedOrder paid{.id = "1", .total = total};
        paid.items.replace("taxratevalue=\"21\"", "taxratevalue=\"" + vatOfGoods + '"');
        shop.platform.setOrders({paid, {"2"}});
        QCOMPARE(shop.download(), "");
        QCOMPARE(shop.select("SELECT veMontTTC FROM PceVenEnt ORDER BY veID"), total + "|27.83");

        const Doc order{SalesOrder, shop.select("SELECT MIN(veID) FROM PceVenEnt").toInt()};
        // Without VAT, which each document rounds for itself.
        const auto sumOf = [&](const QList<Doc> &documents) {
            Currency sum;
            for (const Doc document : documents)
                sum += shop.reopen(document)->pe().MontHTNet.money();
            return sum;
        };
        const auto duplicate = [](Doc document) {
            const auto copy =
                TVyPceAchVte::CopyPce({.sourceKey = document.key, .sourceType = document.type, .post = true});
            return Doc{document.type, copy ? valueAs<int>(copy->key()) : -1};
        };
        const Currency due = sumOf({order});

        const Doc retyped = duplicate(order);
        shop.save(*shop.reopen(retyped), {{"veMontTTC", 12.1}});
        QCOMPARE(shop.headerOf(retyped, "veMontTTC"), "12.1");

        const Doc whole = turn(duplicate(order), SalesDeliveryNote), invoice = turn(whole, SalesInvoice);
        for (const Doc document : {whole, invoice, duplicate(invoice)})
            QCOMPARE(shop.headerOf(document, "veMontTTC"), total);

        // The last part has none of the carriage, and takes back what the first one had too much.
        const QList<Doc> parts{deliverPart(order, {0, 1}), deliverPart(order, {0, 1})};
        QVERIFY(sumOf({parts[1]}) < Currency());
        QCOMPARE(sumOf(parts), due);
        QCOMPARE(sumOf({turn(parts[0], SalesInvoice), turn(parts[1], SalesInvoice)}), due);

        shop.add<TVyFactPerio>({{"fpveID", invoice.key},
                                {"fpDateDebut", toValue(QDate(2024, 3, 5))},
                                {"fpTypeFreq", 2},
                                {"fpNumJour", 31}});
        QList<int> monthly;
        QVERIFY(TVyFactPerio::GenerateInvoices({.upTo = {2024, 3, 31}}, monthly));
        QCOMPARE(shop.headerOf({SalesInvoice, monthly.value(0)}, "veMontTTC"), total);
    }

    void aRefusedOrderHoldsUpNoOther()
    {
        const OnlineShop shop;
        const QList<std::pair<PlacedOrder, QString>> refused{
            {{.id = "2", .customer = ""}, "pedido 2 de la tienda web. No indica el correo"},
            {{.id = "12345678901"}, "pedido 12345678901 de la tienda web. Su número tiene más de 10"},
            {{.id = ""}, "No tiene número"},
            {{.id = "2", .customer = buyer("new@sol.example"), .items = "<item quantity='1,5'/>"}, "«1,5»"},
            {{.id = "2", .total = "nan"}, "«nan»"}};
        for (const auto &[order, reason] : refused) {
            shop.platform.setOrders({{"1"}, order, {"3"}, {"4", "2024-03-06"}});
            const QString error = shop.download();
            QVERIFY2(error.contains(reason), qPrintable(error));
            QCOMPARE(shop.orderNumbers() + shop.locks(), "1|3|4");
            QCOMPARE(shop.select("SELECT COUNT(*) FROM Client"), "1");
        }
        shop.platform.setOrders({{"2"}});
        QCOMPARE(shop.download(), "");
        QCOMPARE(shop.orderNumbers(), "1|3|4|2");
    }

    void aDeletedOrderComesBackOnlyWhenAsked()
    {
        PollingShop shop;
        const auto orderOf = [&](const QString &number) {
            return Doc{SalesOrder,
                       shop.select("SELECT veID FROM PceVenEnt WHERE veWebNumero='" + number + "'").toInt()};
        };
        const auto remove = [&](Doc document, ObjOptions options = {}) {
            const auto object = shop.reopen(document);
            object->SetOptions(object->Options() | options);
            return object->Delete();
        };
        shop.platform.setOrders({{.id = "1", .customer = ""}, {"w-2"}, {"3"}, {"4"}, {"5"}});
        QVERIFY(shop.check(Answer::Yes).contains("pedido 1 de la tienda web"));
        const auto cancelled = shop.reopen(orderOf("W-2"));
        QCOMPARE(failEachStatement(shop.db(), [&] { return cancelled->Delete(); }), "");
        QVERIFY(remove(orderOf("3"), ooSilent));
        shop.db().StartTransaction();
        QVERIFY(remove(orderOf("4")));
        shop.db().Rollback();

        const Doc billed = orderOf("5"), invoice = turn(billed, SalesInvoice);
        QVERIFY(remove(invoice, ooSilent | ooPurge));
        QVERIFY(remove(billed));
        scriptedPrompts().reset();

        // The day is fetched again with each download, because of the first order.
        QCOMPARE(shop.check(Answer::Yes), "");
        QVERIFY(shop.download().contains("pedido 1 de la tienda web"));
        QCOMPARE(shop.orderNumbers(), "4");

        const auto link = shop.link();
        link->Fetcher->BringsDeleted = true;
        QVERIFY(link->DownloadOrders(false));
        QCOMPARE(shop.orderNumbers(), "4|W-2|3|5");
    }

    void deletedOrdersAreForgottenWhenNobodyFetchesTheirDay()
    {
        const OnlineShop shop;
        const auto removeAll = [&] {
            for (const QString &key :
                 shop.select("SELECT veID FROM PceVenEnt").split('|', Qt::SkipEmptyParts))
                QVERIFY(shop.reopen({SalesOrder, key.toInt()})->Delete());
        };
        const auto afterTwoDownloads = [&] {
            shop.download();
            shop.download();
            return shop.orderNumbers();
        };
        setClock(wallTime({2024, 3, 6}));
        shop.platform.setOrders({{"1"}});
        shop.download();
        shop.setParameter("soSiteName", QString("former"));
        removeAll();
        shop.setParameter("soSiteName", QString(ShopPlatform::Site));
        QCOMPARE(afterTwoDownloads(), "1"); // another shop had one of the same number

        removeAll();
        shop.platform.setOrders({{"1", "2024-03-06"}});
        QCOMPARE(afterTwoDownloads(), "1"); // emptied that day, the shop counts from 1 again
        removeAll();
        setClock(wallTime({2024, 3, 6}, {9, 50}));
        shop.platform.setOrders({{"2", "2024-03-06"}}); // at 10:30 by its clock, 9:30 on the Canary Islands
        shop.download();
        removeAll();
        QCOMPARE(afterTwoDownloads(), "");
        shop.platform.setOrders({{"1"}});
        setClock(wallTime({2025, 3, 31}));
        QCOMPARE(afterTwoDownloads(), "");
        setClock(wallTime({2025, 4, 1}));
        shop.setParameter("soLastRecupComm", QString("06/03/2024"));
        QCOMPARE(afterTwoDownloads(), "");
        shop.setParameter("soLastRecupComm", QString("07/03/2024"));
        QCOMPARE(afterTwoDownloads(), "1");
    }

    void aFailureOrCancelIsNoDayWithoutOrders()
    {
        const OnlineShop shop;
        const QByteArray tooManyElements = "<a>" + QByteArray("<b/>").repeated(1'000'000) + "</a>";
        QByteArray tooManyAttributes = "<a";
        for (int number = 0; number < 300'000; ++number)
            tooManyAttributes += " a" + QByteArray::number(number) + "=''";
        for (const QByteArray &fault :
             {QByteArray("500"), QByteArray("cut"), QByteArray("<task status='0'><error code='22'/></task>"),
              tooManyElements, tooManyAttributes + "/>"}) {
            shop.platform.http.misbehave("200", fault);
            QVERIFY(!shop.download().isEmpty());
            QCOMPARE(shop.locks(), "");
        }
        shop.platform.http.misbehave("200", "");
        shop.platform.setOrders({{"1"}, {"2", "2024-03-06"}});
        const auto link = shop.link();
        link->OnProgress = [&] { link->SetCancel(!link->Fetcher->CreatedOrders.isEmpty()); };
        QVERIFY(!link->DownloadOrders(false));
        QCOMPARE(shop.orderNumbers() + shop.locks(), "1");
    }

    void aHugeOrderNeitherFillsNorHoldsTheProgram()
    {
        const OnlineShop shop;
        const QString line = "<item sku='nail' taxratevalue='21' grossprice='1' quantity='1' price='1'/>";
        const QString endless = QString(29'999, 'a') + "😀" + QString(100'000, 'b');
        const QString named =
            "<item sku='' taxratevalue='21' grossprice='1' quantity='1' price='1' name='" + endless + "'/>";
        shop.platform.setOrders({{.id = "1", .items = named, .total = "", .notes = endless}});
        QCOMPARE(shop.download(), "");
        const QString kept = QString(29'999, 'a') + "\n" + LoadText(TextId{24911});
        QCOMPARE(shop.select("SELECT veNotesC FROM PceVenEnt").remove('\r'), kept);
        QCOMPARE(RtfToPlainText(shop.select("SELECT vlLibCom FROM PceVenLig WHERE vlType='A'")).remove('\r'),
                 kept);

        shop.platform.setOrders({{.id = endless}});
        QVERIFY(shop.download().size() < 2000);

        shop.platform.setOrders({{"2"}, {.id = "3", .items = line.repeated(1000), .total = ""}});
        const auto link = shop.link();
        link->OnProgress = [&] { link->SetCancel(link->ProgressText.contains("de 1000)")); };
        QVERIFY(!link->DownloadOrders(false));
        QCOMPARE(shop.orderNumbers() + shop.locks(), "1|2");
        QCOMPARE(shop.download(), "");
        QCOMPARE(shop.orderNumbers(), "1|2|3");
    }

    void anElementWithEndlessAttributesIsRefusedUnread_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QString>("refusal");
        QString endless = "<a";
        for (int i = 0; i <= 1000; ++i)
            endless += QString(" a%1='\u3c00'").arg(i); // whose first byte is that of a "<"
        endless += "/>";
        const auto row = [](const char *name, const QString &answer, const QString &refusal) {
            QTest::newRow(name) << answer.toUtf8() << refusal;
        };
        const QString tooLong = "La respuesta del servidor es demasiado larga.";
        row("plain", "<r>" + endless + "</r>", tooLong);
        row("behind a text", "<r>2\"" + endless + "</r>", tooLong);
        row("behind an instruction", "<r><?a \"?>" + endless + "</r>", tooLong);
        row("behind a comment", "<r><!-- <a \" -->" + endless + "</r>", tooLong);
        row("behind CDATA", "<r><![CDATA[1 < 2\"]]>" + endless + "</r>", tooLong);
        const QString wide = "<r>" + endless + "</r>";
        QTest::newRow("in UTF-16") << QByteArray(reinterpret_cast<const char *>(wide.utf16()),
                                                 wide.size() * 2)
                                   << tooLong;
        row("declared", "<!DOCTYPE r [<!ATTLIST r a CDATA 'x'>]><r/>", tooLong);
        row("declared by an entity", "<!DOCTYPE r [<!ENTITY % p '&#60;!ATTLIST r a CDATA \"x\">'> %p;]><r/>",
            tooLong);
        row("only quotes",
            "<!DOCTYPE r [<!ENTITY e 'x'>]><r b='>'>" + QString("'\"").repeated(2000) + "<![CDATA[" +
                QString("'\"").repeated(2000) + "]]></r>",
            "");
    }

    void anElementWithEndlessAttributesIsRefusedUnread()
    {
        QFETCH(const QByteArray, answer);
        QFETCH(const QString, refusal);
        QString refused;
        try {
            parseXml(answer);
        } catch (const Error &error) {
            refused = error.message();
        }
        QCOMPARE(refused, refusal);
    }

    void debugCopiesHoldNoPassword()
    {
        const OnlineShop shop;
        shop.platform.setOrders({{.id = "1",
                                  .customer = "<customer email='a@b' pw='s3cret'><Password>s3cret"
                                              "</Password></customer>"}});
        const auto link = shop.link();
        link->Connect.debugFolder = QDir::currentPath();
        link->DateTo = link->DateFrom;
        QVERIFY(link->DownloadOrders(true) && link->Fetcher->NewOrdersFound);
        const QString copies = readFile("Request.xml") + readFile("response.xml");
        QVERIFY2(copies.contains("datebegin") && copies.contains("Clavo") && !copies.contains("s3cret"),
                 qPrintable(copies));
    }

    void anImportIsAllOrNothing()
    {
        const OnlineShop shop;
        shop.platform.setOrders({{.id = "1", .customer = buyer("bar@sol.example")}});
        const auto link = shop.link();
        const auto import = [&] {
            link->Fetcher->request(link->Connect, link->DateFrom);
            return link->attempt([&] { link->takeOrders(); });
        };
        QCOMPARE(failEachStatement(shop.db(), import), "");
        QCOMPARE(shop.orderNumbers() + shop.locks(), "1");
        QCOMPARE(link->Fetcher->CreatedOrders.size() + link->Fetcher->CreatedCustomers.size(), 2);
    }

    void killedAndRivalImportsBringEachOrderOnce()
    {
        const OnlineShop shop;
        QList<PlacedOrder> orders;
        QStringList numbers;
        for (int n = 1; n <= 12; ++n) {
            orders << PlacedOrder{.id = QString::number(n),
                                  .customer = buyer(QString("%1@sol.example").arg(n % 5))};
            numbers << orders.last().id;
        }
        shop.platform.setOrders(orders);
        const auto import = [&](const QString &user, const QString &how = {}) {
            shop.addUser(user);
            return startChild({shop.fileName(), shop.platform.http.host(), user, how});
        };
        const auto killed = import("KIL", "hang");
        QVERIFY(killed->waitForReadyRead(60'000));
        killed->kill();
        QVERIFY(killed->waitForFinished(-1));
        QCOMPARE(shop.orderNumbers(), "1");
        {
            const auto atWork = shop.colleague();
            QVERIFY(atWork->LockRecord("GetComm", {"1"}));
            QCOMPARE(shop.download(), LoadText(TextId{3871}));
        }

        for (const auto &rival : {import("BEA"), import("LUZ")})
            QVERIFY(rival->waitForFinished(120'000) && rival->exitCode() == 0);
        QCOMPARE(shop.orderNumbers(), numbers.join('|'));
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Client"), "5");
    }

    void theCheckAsksAndRemembersTheLastDayFetched()
    {
        PollingShop shop;
        const QString question = LoadText(TextId{12401});
        shop.polling.tick(shop.moment + 59min);
        QVERIFY(!shop.polling.isChecking());
        QCOMPARE(shop.check(Answer::Yes), "");

        shop.platform.setOrders({{"1"}});
        QCOMPARE(shop.check(Answer::No), question);
        QCOMPARE(shop.platform.http.notes().last(), "200 2024-03-05T00:00:00 2024-03-06T00:00:00");
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Client") + shop.lastDay(), "005/03/2024");

        // The question waits for the options, and is answered days later, with a colleague connected.
        shop.startCheck();
        shop.awaitCheck();
        GetAppParams().field("soNom").SetAsString("Otra");
        shop.polling.tick(shop.moment);
        QCOMPARE(scriptedPrompts().shown, QStringList());
        GetAppParams().Cancel();
        const auto colleague = shop.colleague();
        setClock(wallTime({2024, 3, 8}));
        scriptedPrompts().answers = {Answer::Yes};
        shop.polling.tick(shop.moment);
        QCOMPARE(scriptedPrompts().takeShown(), QStringList(question));
        QCOMPARE(shop.orderNumbers() + shop.locks() + ' ' + shop.lastDay(), "1 06/03/2024");

        shop.platform.setOrders({{.id = "2", .day = "2024-03-07", .customer = ""}});
        QVERIFY(shop.check(Answer::Yes).contains("No indica el correo"));
        QCOMPARE(shop.platform.http.notes().filter("200 2024-03-05").size(), 4);
        shop.platform.http.misbehave("1", "500");
        QVERIFY(shop.check(Answer::Yes).startsWith("No se han podido descargar"));
        QCOMPARE(shop.lastDay(), "06/03/2024");
    }

    void aRefusedOrderIsTriedAgainButAsksNoMore()
    {
        PollingShop shop;
        const QString question = LoadText(TextId{12401});
        const PlacedOrder refused{.id = "1", .customer = ""};
        shop.platform.setOrders({refused, {"2"}});
        QVERIFY(shop.check(Answer::Yes).contains("pedido 1 de la tienda web. No indica el correo"));
        QCOMPARE(shop.orderNumbers() + ' ' + shop.lastDay(), "2 05/03/2024");
        QCOMPARE(shop.check(Answer::Yes), "");

        shop.platform.setOrders({refused, {"3", "2024-03-06"}});
        QVERIFY(shop.check(Answer::Yes).contains("pedido 1 de la tienda web"));
        shop.platform.setOrders({{"1"}, {"4", "2024-03-06"}});
        QCOMPARE(shop.check(Answer::Yes), question);
        QCOMPARE(shop.orderNumbers() + ' ' + shop.lastDay(), "2|3|1|4 06/03/2024");
    }

    void aNewShopsFirstOrdersAreNotForgotten()
    {
        PollingShop shop;
        shop.setParameter("soFreqRecupComm", QString("J"));
        shop.setParameter("soLastRecupComm", QString());
        const QDate firstDay = today();
        shop.polling.tick(shop.moment);
        QVERIFY(!shop.polling.isChecking());
        shop.polling.cancel();

        // The program was closed before it had looked for any, and is opened again the next morning.
        setClock(wallTime(firstDay.addDays(1)));
        shop.platform.setOrders({{.id = "1", .day = firstDay.toString(Qt::ISODate)}});
        QCOMPARE(shop.check(Answer::Yes), LoadText(TextId{12401}));
        QCOMPARE(shop.orderNumbers(), "1");
    }
};

TARVOS_TEST(WebOrdersTest)
#include "WebOrdersTest.moc"
