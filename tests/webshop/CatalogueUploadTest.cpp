#include "business/company/Parameters.h"
#include "documents/articles/CodeChange.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/support/Test.h"
#include "tests/webshop/OnlineShop.h"
#include "webshop/upload/UploadArchive.h"

using namespace std::chrono_literals;

namespace {

const UploadChoices Changes{.ArticleMode = SendMode::Modified,
                            .CustomerMode = SendMode::Modified,
                            .SendReps = true,
                            .SendPictures = true};

/// The records of the last archive without their elements.
QString headsOf(const OnlineShop &shop)
{
    QStringList heads;
    for (const QString &line :
         shop.platform.received().filter(QRegularExpression("^(product|user|salesrep) ")))
        heads << line.section('|', 0, 0).section(" name=", 0, 0).section(' ', 1).remove("command=");
    return heads.join(", ");
}

template <class Object>
void remove(const QString &code)
{
    CHECK_INVARIANT(Shop::open<Object>(code)->Delete());
}

QStringList temporaryFolders()
{
    return QDir::temp().entryList(QDir::Dirs | QDir::NoDotAndDotDot);
}

} // namespace

class CatalogueUploadTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(QDir().mkdir("temporary"));
        qputenv("TMPDIR", QDir("temporary").absolutePath().toUtf8());
    }

    void everythingGoesUp()
    {
        const OnlineShop shop;
        shop.insert("FamArt", {{"faID", "F"}, {"faLib", "Ferretería"}, {"faSuiviStk", true}});
        shop.article("BOLT", {{"arDispoWeb", true}, {"arfaID", "F"}, {"sdStkMini", 2.9}});
        shop.article("ROPE");
        shop.purchase(shop.supplier("ACME"), {{"BOLT", 7.5, 1}});
        shop.db().execute("UPDATE Article SET arLibComC=?, arTVA=21 WHERE arID='BOLT'", {"a<b\x01 c"});
        shop.db().execute("UPDATE Article SET arLibComC=NULL WHERE arID='NAIL'");
        shop.representative("LUIS", {{"rpMail", "luis@sol.example"}});
        shop.customer("ANA", {{"clMail", "ana@sol.example"},
                              {"clWebPassWord", "clave"},
                              {"clAdr1", "Sol, 1"},
                              {"clCP", "28001"},
                              {"clLivrAdr2", "Nave 2"},
                              {"clRemise", 2.5},
                              {"clrpID", "LUIS"}});
        shop.customer("MUTE");
        shop.prospect("PEPE", {{"clMail", "pepe@sol.example"}});
        shop.setParameter("soSiteMail", QString("jefa@sol.example"));
        const QStringList folders = temporaryFolders();

        QCOMPARE(shop.send({.ArticleMode = SendMode::All, .CustomerMode = SendMode::All, .SendReps = true}),
                 "");
        const QStringList expected{
            "files data.xml",
            "products version=1 command=11 commandcat=0",
            ("product command=0 sku=BOLT "
             "name=BOLT|category1:Ferretería|shortdescription:BOLT|longdescription:a<b c"
             "|quantityinstock:7|quantityreorder:2|taxrate:21|price1:0|price1taxmode:1"),
            ("product command=0 sku=NAIL name=Caf&#xE9; &amp; t&#xE9;|category1|shortdescription:Café & té"
             "|quantityinstock:0|quantityreorder:0|taxrate:21|price1:12.5|price1taxmode:1"),
            "users version=1 command=11 commandcat=0",
            "user command=0 email=ana@sol.example|lastname:ANA|password:clave|company:ANA|address:Nave 2|city"
            "|state:Madrid|zipcode|country|phone|fax|billaddress:Sol, "
            "1|billcity|billzipcode:28001|billcountry:ES"
            "|comment|category1 "
            "langid=-1|vatnumber|priceidx:0|discount:2.5|customeraccount:0|salesrepcode:LUIS"
            "|discountgridcode",
            "salesreps version=1 command=0",
            "salesrep command=0 code=LUIS|lastname:LUIS|email:luis@sol.example|password"};
        QCOMPARE(shop.platform.received(), expected);
        QVERIFY(shop.platform.http.notes().last().contains(
            QRegularExpression(R"(^100 2 demo202403061200000\d{3}\.zip \d+ jefa@sol.example$)")));
        QVERIFY(shop.platform.ftp.notes().filter(QRegularExpression("PASV|EPSV")).isEmpty());
        QCOMPARE(shop.pending(), "MUTE,UPDATE");
        QCOMPARE(temporaryFolders(), folders);

        const QDateTime moment = wallTime({2024, 3, 5}, {14, 30, 15, 7});
        QCOMPARE(uploadArchiveName("demo", moment), "demo202403051430150007.zip");
        QCOMPARE(uploadArchiveName("../a", moment), ".._a202403051430150007.zip");
    }

    void changesAndDeletionsFollow()
    {
        const OnlineShop shop;
        shop.article("BOLT", {{"arDispoWeb", true}});
        shop.customer("ANA", {{"clMail", "ana@sol.example"}});
        shop.prospect("PEPE", {{"clMail", "pepe@sol.example"}});
        shop.representative("LUIS");
        shop.db().execute("DELETE FROM WebLog");
        QCOMPARE(shop.send({.ArticleMode = SendMode::All, .CustomerMode = SendMode::All, .SendReps = true}),
                 "");

        remove<TVyArticle>("NAIL");
        remove<TVyClient>("ANA");
        remove<TVyRepresentant>("LUIS");
        shop.save(*shop.open<TVyProspect>("PEPE"), {{"clType", "C"}});
        QCOMPARE(changeArticleCode("BOLT", [](const QString &) { return "PERNO"; }), "PERNO");
        QCOMPARE(shop.send(Changes), "");
        QCOMPARE(headsOf(shop), "3 sku=BOLT, 3 sku=NAIL, 0 sku=PERNO, 3 email=ana@sol.example, "
                                "0 email=pepe@sol.example, 3 code=LUIS");
        QVERIFY(shop.platform.received().contains("product command=3 sku=NAIL name=Café & té"));
        QCOMPARE(shop.send(Changes), "");
        QCOMPARE(headsOf(shop) + shop.pending(), "");
    }

    void rangesNarrowTheChangesAcrossPages()
    {
        const OnlineShop shop;
        shop.db().transaction([&] {
            for (int n = 1000; n < 3500; ++n) {
                const QString code = 'A' + QString::number(n);
                shop.insert("Article",
                            {{"arID", code}, {"arfaID", n % 2 ? "ODD" : "EVEN"}, {"arDispoWeb", true}});
                QVERIFY((TWebLog{wlArticle, code, WebLogUpdate}.Register()));
            }
        });
        const UploadChoices some{
            .ArticleMode = SendMode::ModifiedWithin, .Articles = {"a1100", "A3299"}, .Families = {"odd", ""}};
        QCOMPARE(shop.link(some)->countChosen()[wlArticle], 1100);
        QCOMPARE(shop.send(some), "");
        QCOMPARE(shop.platform.received().filter("product ").size(), 1100);
        QCOMPARE(shop.link(some)->countChosen()[wlArticle], 0);
        QCOMPARE(shop.send(Changes), "");
        QCOMPARE(shop.platform.received().filter("product ").size(), 1401);
        QCOMPARE(shop.select("SELECT COUNT(*), MIN(wlTsf<>0) FROM WebLog"), "2501,1");
    }

    void whatIsSavedDuringTheUploadStaysPending()
    {
        const OnlineShop shop;
        shop.article("BOLT", {{"arDispoWeb", true}});
        shop.article("ROPE", {{"arDispoWeb", true}});
        const auto link = shop.link(Changes);
        link->OnStep = [&, steps = 0]() mutable {
            if (++steps != 3)
                return;
            shop.save(*shop.open<TVyArticle>("NAIL"), {{"arPV", 13}});
            remove<TVyArticle>("ROPE");
        };
        QVERIFY(link->Send());
        QCOMPARE(shop.pending(), "NAIL,UPDATE|ROPE,DELETE");
        remove<TVyArticle>("NAIL");
        QCOMPARE(shop.pending(), "NAIL,DELETE|ROPE,DELETE");
    }

    void picturesGoWhenTheirFilesChange()
    {
        const OnlineShop shop;
        const QDir folder(GetAppParams().GetImagesFolder());
        QVERIFY(folder.mkpath("."));
        writeFile(folder.filePath("Piña Ñ.JPG"), "first");
        writeFile(folder.filePath("empty.png"), "");
        writeFile(folder.filePath("../private.png"), "secret");
        shop.save(*shop.open<TVyArticle>("NAIL"), {{"arImage", "PIÑA Ñ.jpg"}});
        for (const QString name : {"../private.png", "missing.png", "empty.png"})
            QVERIFY((TWebLog{wlPicture, name, WebLogUpdate}.Register()));

        QCOMPARE(shop.send(Changes), "");
        QCOMPARE(shop.platform.received().first(), "files data.xml empty.png pinan.jpg");
        QVERIFY(shop.platform.received()[2].endsWith("|imagebig name=PInAn.jpg:PInAn.jpg"));
        QCOMPARE(shop.pending(), "");
        QCOMPARE(shop.send(Changes), "");
        QCOMPARE(shop.platform.received().first(), "files data.xml");
        writeFile(folder.filePath("Piña Ñ.JPG"), "second");
        QCOMPARE(shop.send(Changes), "");
        QCOMPARE(shop.platform.received().first(), "files data.xml pinan.jpg");
    }

    void aFailureLeavesAllPending_data()
    {
        QTest::addColumn<QString>("operation");
        QTest::addColumn<QByteArray>("fault");
        QTest::addColumn<QString>("reason");
        const auto row = [](const char *name, const char *operation, const char *fault, const char *reason) {
            QTest::newRow(name) << operation << QByteArray(fault) << reason;
        };
        row("down", "stop", "", "");
        row("stalls", "100", "silent", "No se ha podido enviar");
        row("500", "1", "500", "500");
        row("half sent", "100", "cut", "No se ha podido enviar");
        row("half a document", "1", "<response><task status='1'>", "incompleta");
        row("no status", "1", "<response/>", "error -1");
        row("no number", "1", "<task status='yes'/>", "«status»");
        row("refused", "100", "<task status='0'><error code='10'/></task>", "no ha recibido");
        row("echo", "100", "<task><error code='9' msg='tienda-s3cret ftp-s3cret'/></task>", "error 9");
        row("FTP breaks off", "STOR", "drop", "No se ha podido enviar");
    }

    void aFailureLeavesAllPending()
    {
        QFETCH(QString, operation);
        QFETCH(QByteArray, fault);
        QFETCH(QString, reason);
        OnlineShop shop;
        const QDir folder(GetAppParams().GetImagesFolder());
        QVERIFY(folder.mkpath("."));
        writeFile(folder.filePath("a.png"),
                  MaintenanceShop::noise(100'000).repeated(operation == "STOR" ? 80 : 1));
        shop.save(*shop.open<TVyArticle>("NAIL"), {{"arImage", "a.png"}});
        const QStringList folders = temporaryFolders();
        if (operation == "stop")
            shop.platform.http.stop();
        (operation == "STOR" ? shop.platform.ftp : shop.platform.http).misbehave(operation, fault);

        const auto link = shop.link(Changes);
        if (fault == "silent")
            link->Connect.watch.patience = 2s;
        QVERIFY(!link->Send());
        QVERIFY2(link->LastError.contains(reason) && !link->LastError.contains("s3cret"),
                 qPrintable(link->LastError));
        QCOMPARE(shop.pending(), "NAIL,UPDATE|a.png,UPDATE");
        QCOMPARE(shop.locks(), "");
        QCOMPARE(temporaryFolders(), folders);
    }

    void eachStepCanBeCancelledAndOnlyOneStationSends()
    {
        const OnlineShop shop;
        for (int last = 1; last <= 5; ++last) {
            const auto link = shop.link(Changes);
            link->OnStep = [&, steps = 0]() mutable { link->SetCancel(++steps == last); };
            QVERIFY(!link->Send());
            QCOMPARE(link->LastError + shop.pending() + shop.locks(),
                     LoadText(TextId{24908}) + "NAIL,UPDATE");
        }
        const auto colleague = shop.colleague();
        QVERIFY(colleague->Lock(TAppDatabase::BuildLockID("SendData", {"1"})));
        QCOMPARE(shop.send(Changes), LoadText(TextId{3872}));
    }

    void theMarkingIsAllOrNothing()
    {
        const OnlineShop shop;
        QCOMPARE(shop.send(Changes), "");
        shop.save(*shop.open<TVyArticle>("NAIL"), {{"arPV", 13}});
        QVERIFY((TWebLog{wlPicture, "a.png", WebLogUpdate}.Register()));
        shop.insert("Representant", {{"rpID", "LUIS"}, {"rpNom", "Luis"}});
        const auto link = shop.link(Changes);
        QVERIFY(link->ExportData("."));
        QCOMPARE(failEachStatement(shop.db(), [&] { return link->UpdateWebLogs(); }), "");
        QCOMPARE(shop.select("SELECT wlID, wlTsf<>0 FROM WebLog ORDER BY wlType"), "NAIL,1|LUIS,1|a.png,1");
    }

    void aProxyIsUsedWhenItIsOnAndHasAUser()
    {
        const OnlineShop shop;
        const ProxyServer proxy;
        TAppOptions &options = GetAppOptions();
        options.SetHTTPProxyAddress("127.0.0.1");
        options.SetHTTPProxyPort(proxy.port());
        options.SetHTTPProxyPassword(ProxyServer::Password);
        for (const auto &[isOn, user] :
             {std::pair(true, ""), {false, ProxyServer::User}, {true, ProxyServer::User}}) {
            QVERIFY(!proxy.hasReached(shop.platform.http));
            options.SetHTTPUseProxy(isOn);
            options.SetHTTPProxyUsername(user);
            QCOMPARE(shop.send(Changes), "");
        }
        QVERIFY(proxy.hasReached(shop.platform.http));
    }
};

TARVOS_TEST(CatalogueUploadTest)
#include "CatalogueUploadTest.moc"
