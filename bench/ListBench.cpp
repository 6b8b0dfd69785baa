#include "bench/Bench.h"
#include "business/Registration.h"
#include "foundation/Registration.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/PagedKeys.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/database/SqliteFile.h"
#include "tests/foundation/TestCompany.h"

#include <QRandomGenerator>

#include <sqlite3.h>

namespace {

constexpr int Customers = 100'000;
constexpr int ScreenRows = 50;

void addCustomers(TAppDatabase &db)
{
    const QStringList surnames{"García", "Álvarez", "Núñez",  "López", "Martín",  "Peña",
                               "Zapata", "Ibáñez",  "Ortega", "Díaz",  "Castaño", "Ruiz"};
    const QStringList towns{"Madrid", "Ávila", "A Coruña", "Sevilla", "Úbeda", "León", "Valencia", "Logroño"};
    QRandomGenerator random(1);
    const auto anyOf = [&](const QStringList &texts) { return texts[random.bounded(int(texts.size()))]; };

    Transaction transaction(db.GetConnection());
    for (int i = 0; i < 50; ++i)
        db.execute("INSERT INTO FamCli (fcID, fcLib) VALUES (?, ?)",
                   {QString::number(i), anyOf(surnames) + QString::number(i)});
    for (int i = 0; i < Customers; ++i) {
        db.execute("INSERT INTO Client (clID, clNom, clAdr1, clVille, clfcID, clSolde, clType) VALUES "
                   "(?,?,?,?,?,?,'C')",
                   {QString("C%1").arg(i, 6, 10, QChar(u'0')),
                    anyOf(surnames) + u' ' + anyOf(surnames) + u' ' + QString::number(random.bounded(1000)),
                    "Calle " + anyOf(surnames), anyOf(towns), QString::number(random.bounded(50)),
                    toValue(Currency::fromRaw(random.bounded(1'000'000) * qint64(100)))});
    }
    transaction.commit();
}

/// What SQLite alone needs to sort the keys and hand so many out.
double directly(const QString &file, const QByteArray &sql, int count = Customers)
{
    sqlite3 *handle = nullptr;
    sqlite3_stmt *statement = nullptr;
    CHECK_INVARIANT(sqlite3_open(file.toUtf8(), &handle) == SQLITE_OK);
    registerSpanishComparison(handle);
    CHECK_INVARIANT(sqlite3_prepare_v2(handle, sql, -1, &statement, nullptr) == SQLITE_OK);
    const double time = millisecondsOf(
        [&] {
            QStringList keys;
            while (sqlite3_step(statement) == SQLITE_ROW)
                keys << sqliteText(statement, 0);
            sqlite3_reset(statement);
            CHECK_INVARIANT(keys.size() == count);
        },
        5);
    sqlite3_finalize(statement);
    sqlite3_close(handle);
    return time;
}

void readScreen(const TEADODataSet &rows, int firstRow)
{
    for (int row = firstRow; row < firstRow + ScreenRows; ++row)
        CHECK_INVARIANT(!isNull(rows.value(row, 1)));
}

void lists()
{
    registerFoundation();
    registerBusiness();
    const TestCompany company;
    addCustomers(company.db());

    const QString family = "\\Client.clfcID\\FamCli.fcLib";
    TListTemplate list("Client");
    for (const char *field : {"clID", "clNom", "clAdr1", "clAdr2", "clCP", "clVille", "clPays", "clTel",
                              "clMob", "clFax", "clMail", "clCIF", "clType", "clSolde", "clRemise",
                              "clBloque", "\\Client.clrpID\\Representant.rpNom",
                              "\\Client.clrpID\\Representant.rpTel", "\\Client.clmrID\\ModeReg.mrLibelle"})
        list.Columns().Add(field);
    list.Columns().Add(family);
    list.FindColumn("clSolde")->SetSummaryType(lstSum);
    list.Filter().Predicates().AddPredicate("clType", "C");
    list.Order().Columns().AddColumn("clNom");
    report({.name = "list: statement of 20 columns over 4 tables",
            .ours = millisecondsOf([&] { list.GetSQL(); }, 100),
            .goal = 0.25});

    const auto rows = company.db().CreateDataSet();
    const auto open = [&] {
        CHECK_INVARIANT(company.db().OpenListDataSet(*rows, list) && rows->rowCount() == Customers);
        readScreen(*rows, 0);
    };
    const double before = megabytesInUse();
    open();
    for (int row = 0; row < Customers; row += ScreenRows)
        readScreen(*rows, row);
    report({.name = "list: memory after scrolling through 100,000 rows",
            .ours = megabytesInUse() - before,
            .goal = 25,
            .unit = "MB"});

    const struct {
        QString name, path;
        QByteArray join, order;
    } orders[] = {
        {"code", "clID", "", "clID COLLATE SPANISH"},
        {"town", "clVille", "", "clVille COLLATE SPANISH"},
        {"balance", "clSolde", "", "clSolde"},
        {"family", family, "LEFT JOIN FamCli ON fcID=clfcID", "fcLib COLLATE SPANISH"},
        {"name", "clNom", "", "clNom COLLATE SPANISH"},
    };
    for (const auto &order : orders) {
        list.Order().Clear();
        list.Order().Columns().AddColumn(order.path);
        report(
            {.name = "list: first 50 of 100,000 customers by " + order.name,
             .ours = millisecondsOf(open, 5),
             .yardstick = directly(company.databaseFile(), "SELECT clID FROM Client " + order.join +
                                                               " WHERE clType='C' ORDER BY " + order.order),
             .goalRatio = 1.5});
    }

    // No index serves the last of these orders, so a page far from the others costs a sort.
    const auto pageDirectly = [&](const QByteArray &order, const QByteArray &offset) {
        return directly(company.databaseFile(),
                        "SELECT clID FROM Client WHERE clType='C' ORDER BY clNom COLLATE SPANISH " + order +
                            ",clID " + order + " LIMIT " + QByteArray::number(PagedKeys::BlockSize) +
                            " OFFSET " + offset,
                        PagedKeys::BlockSize);
    };
    report({.name = "list: a screen in the middle",
            .ours = millisecondsOf([&] { readScreen(*rows, Customers / 2); }),
            .yardstick = pageDirectly("ASC", QByteArray::number(Customers / 2)),
            .goalRatio = 1.5});
    report({.name = "list: the last screen",
            .ours = millisecondsOf([&] { readScreen(*rows, Customers - ScreenRows); }),
            .yardstick = pageDirectly("DESC", "0"),
            .goalRatio = 1.5});
    const QByteArray rowsBefore =
        "SELECT COUNT(*) FROM Client WHERE clType='C' AND clNom COLLATE SPANISH<'M'";
    report({.name = "list: first position of a key",
            .ours = millisecondsOf([&] { CHECK_INVARIANT(rows->rowOfKey("C054321") >= 0); }),
            .yardstick = directly(company.databaseFile(), rowsBefore, 1) + pageDirectly("ASC", "0"),
            .goalRatio = 1.5});
    report({.name = "list: sum of 100,000 balances",
            .ours = millisecondsOf([&] { rows->summary(rows->requireField("clSolde")); }),
            .goal = 100});
}

} // namespace

TARVOS_BENCH(lists)
