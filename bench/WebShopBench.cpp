// The catalogue is streamed and marked at about the speed of the bare statements, and known orders cost a
// look-up each.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/ProcessWide.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/webshop/ShopPlatform.h"
#include "webshop/Registration.h"
#include "webshop/link/ShopLink.h"

#include <QXmlStreamWriter>

#include <sqlite3.h>

namespace {

constexpr int Articles = 100'000, KnownOrders = 1000, Runs = 3;

/// The company's file through SQLite alone.
struct Bare {
    Bare() { sqlite3_open(GetAppDatabase().GetConnection().fileName().toUtf8(), &database); }
    ~Bare()
    {
        std::ranges::for_each(statements, sqlite3_finalize);
        sqlite3_close(database);
    }
    sqlite3_stmt *prepare(const char *sql)
    {
        CHECK_INVARIANT(sqlite3_prepare_v2(database, sql, -1, &statements.emplaceBack(), nullptr) ==
                        SQLITE_OK);
        return statements.last();
    }
    void run(const char *sql) const
    {
        if (sqlite3_exec(database, sql, {}, {}, {}) != SQLITE_OK)
            throw Error(sqlite3_errmsg(database));
    }

    sqlite3 *database = nullptr;
    QList<sqlite3_stmt *> statements;
};

/// Namesakes of the company's articles, all on offer and sent before.
void growCatalogue()
{
    Bare bare;
    bare.run(
        "BEGIN; CREATE TEMP TABLE more AS WITH RECURSIVE round(n) AS (SELECT 1 UNION ALL SELECT n+1 FROM "
        "round WHERE n<100) SELECT Article.* FROM round, Article LIMIT 100000-(SELECT COUNT(*) FROM Article);"
        "UPDATE more SET arID='W'||rowid; INSERT INTO Article SELECT * FROM more;"
        "UPDATE Article SET arDispoWeb=-1; DELETE FROM WebLog;"
        "INSERT INTO WebLog (wlType, wlSite, wlID, wlAction, wlTsf) SELECT 1, 0, arID, 'UPDATE', -1 FROM "
        "Article;"
        "UPDATE PceVenEnt SET veWebNumero=veID WHERE veID IN (SELECT veID FROM PceVenEnt LIMIT 1000); "
        "COMMIT");
}

void changeAllArticles()
{
    Bare().run("INSERT OR REPLACE INTO WebLog (wlType, wlSite, wlID, wlAction, wlTsf, wlModiDate) "
               "SELECT 1, 0, arID, 'UPDATE', 0, datetime() FROM Article");
}

void writeBare()
{
    const QStringList names{"category1",       "shortdescription", "longdescription", "quantityinstock",
                            "quantityreorder", "taxrate",          "price1",          "price1taxmode"};
    Bare bare;
    sqlite3_stmt *rows = bare.prepare(
        "SELECT arID, arLib, faLib, arLib, arLibComC, arStkReel, sdStkMini, arTVA, arPV, 1, wlAction FROM "
        "Article "
        "LEFT JOIN FamArt ON faID=arfaID LEFT JOIN StockDepots ON sdarID=arID AND sddeID=0 "
        "LEFT JOIN WebLog ON wlID=arID AND wlType=1 AND wlSite=0 AND wlTsf=0 WHERE arDispoWeb<>0");
    const auto text = [rows](int column) {
        return QString::fromUtf8(reinterpret_cast<const char *>(sqlite3_column_text(rows, column)));
    };
    QFile file("bare.xml");
    CHECK_INVARIANT(file.open(QIODevice::WriteOnly));
    QXmlStreamWriter xml(&file);
    xml.writeStartElement("products");
    while (sqlite3_step(rows) == SQLITE_ROW) {
        xml.writeStartElement(u"product"_qs);
        xml.writeAttribute(u"sku"_qs, text(0));
        xml.writeAttribute(u"name"_qs, text(1));
        for (int column = 2; const QString &name : names)
            xml.writeTextElement(name, text(column++));
        xml.writeEndElement();
    }
    xml.writeEndDocument();
}

void markBare()
{
    Bare bare;
    sqlite3_stmt *codes = bare.prepare("SELECT arID FROM Article");
    const auto steps = {
        bare.prepare("DELETE FROM WebLog WHERE wlID=? AND wlType=1 AND wlSite=0 AND wlTsf=-1"),
        bare.prepare("UPDATE WebLog SET wlTsf=-1, wlDateTsf='2024-03-05 14:30:15', wlTailleImage=0, "
                     "wlDateImage='2024-03-05 14:30:15' WHERE wlID=? AND wlType=1 AND wlSite=0 AND wlTsf=0")};
    bare.run("BEGIN");
    while (sqlite3_step(codes) == SQLITE_ROW) {
        for (sqlite3_stmt *step : steps) {
            sqlite3_bind_value(step, 1, sqlite3_column_value(codes, 0));
            CHECK_INVARIANT(sqlite3_step(step) == SQLITE_DONE && sqlite3_reset(step) == SQLITE_OK);
        }
    }
    bare.run("COMMIT");
}

void measureUpload(TAppObjSiteWeb &link)
{
    QElapsedTimer pause;
    qint64 longestPause = 0;
    link.OnStep = [&] { pause.start(); };
    link.OnProgress = [&] { longestPause = std::max(longestPause, pause.restart()); };
    const double memoryBefore = megabytesInUse();
    double memory = 0;

    Figure writing{.name = "Write 100,000 articles for the shop",
                   .ours = INFINITY,
                   .yardstick = INFINITY,
                   .goalRatio = 3};
    Figure marking{.name = "Mark them as sent", .ours = INFINITY, .yardstick = INFINITY, .goalRatio = 3};
    const auto best = [](double &figure, const std::function<void()> &work) {
        figure = std::min(figure, millisecondsOf(work));
    };
    for (int run = 0; run < Runs; ++run) {
        link.Choices = {.ArticleMode = SendMode::Modified};
        changeAllArticles();
        best(writing.ours,
             [&] { CHECK_INVARIANT(link.countChosen()[wlArticle] == Articles && link.ExportData(".")); });
        memory = std::max(memory, megabytesInUse() - memoryBefore);
        best(marking.ours, [&] { CHECK_INVARIANT(link.UpdateWebLogs()); });
        CHECK_INVARIANT(link.countChosen()[wlArticle] == 0);
        changeAllArticles();
        best(writing.yardstick, writeBare);
        best(marking.yardstick, markBare);
    }
    report(writing);
    report({.name = "Memory that takes",
            .ours = std::max(memory, peakMegabytes() - memoryBefore),
            .goal = 100,
            .unit = "MB"});
    report(marking);
    report({.name = "Longest wait of the window meanwhile", .ours = double(longestPause), .goal = 1000});
    link.OnStep = link.OnProgress = {};
}

void measureCheck(TAppObjSiteWeb &link, const ShopPlatform &platform)
{
    QByteArray answer = "<response><task><orders>";
    for (const QVariantList &known :
         GetAppDatabase().rows("SELECT veWebNumero FROM PceVenEnt WHERE veWebNumero<>''"))
        answer += PlacedOrder{valueAs<QString>(known[0])}.xml().toUtf8();
    CHECK_INVARIANT(answer.count("<order ") == KnownOrders);
    platform.http.misbehave("200", answer + "</orders></task></response>");
    link.Fetcher->CheckOnly = true;
    const auto check = [&] {
        link.Fetcher->request(link.Connect, today());
        link.takeOrders();
        CHECK_INVARIANT(!link.Fetcher->NewOrdersFound);
    };
    report({.name = "Fetch and check 1,000 known orders", .ours = millisecondsOf(check, 10), .goal = 100});
}

void measure()
{
    MaintenanceShop::registerClasses();
    registerWebShop();
    TestCompany::open(GetAppDatabase(), grownCompany());
    growCatalogue();
    {
        const ShopPlatform platform;
        const auto link = FindWebShopLinkClass(ProductSite)();
        measureUpload(*link);
        measureCheck(*link, platform);
    }
    endProcessWideObjects();
}

} // namespace

TARVOS_BENCH(measure)
