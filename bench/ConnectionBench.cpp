#include "bench/Bench.h"
#include "platform/database/SqliteFile.h"
#include "platform/values/Clock.h"
#include "tests/platform/DatabaseFixture.h"

#include <sqlite3.h>

namespace {

constexpr int RowCount = 100'000;
constexpr int SelectCount = 10'000;
constexpr int Runs = 3;

const QString Insert = "INSERT INTO Item VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)";
const QString SelectAll = "SELECT * FROM Item";
const QString SelectOne = "SELECT * FROM Item WHERE id = ?";

/// Ten columns: four integers, four texts, two dates.
struct Item {
    std::array<qint64, 4> numbers;
    std::array<QString, 4> texts;
    std::array<QDateTime, 2> dates;

    bool operator==(const Item &) const = default;
};

std::vector<Item> makeItems()
{
    std::vector<Item> items;
    for (int i = 0; i < RowCount; ++i) {
        const QDateTime moment = wallTime({2020, 1, 1}).addSecs(i * 997LL);
        items.push_back(
            {{i, i % 97, i * 3, i % 2},
             {"ART" + QString::number(i), "Artículo número " + QString::number(i), "Málaga", "ES"},
             {moment, moment.addDays(30)}});
    }
    return items;
}

int keyAt(int i)
{
    return i * 7919 % RowCount;
}

// The yardsticks: the same loops on the library itself, with the same table and settings.

void bareInsert(SqliteFile &file, const std::vector<Item> &items)
{
    const SqliteStatement owner = file.prepare(Insert);
    sqlite3_stmt *statement = owner.get();
    file.run("BEGIN IMMEDIATE");
    for (const Item &item : items) {
        int at = 0;
        for (const qint64 number : item.numbers)
            sqlite3_bind_int64(statement, ++at, number);
        for (const QString &text : item.texts)
            sqlite3_bind_text(statement, ++at, text.toUtf8().constData(), -1, SQLITE_TRANSIENT);
        for (const QDateTime &moment : item.dates) {
            char text[80];
            int year = 0, month = 0, day = 0;
            moment.date().getDate(&year, &month, &day);
            const QTime time = moment.time();
            std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d", year, month, day, time.hour(),
                          time.minute(), time.second());
            sqlite3_bind_text(statement, ++at, text, -1, SQLITE_TRANSIENT);
        }
        CHECK_INVARIANT(sqlite3_step(statement) == SQLITE_DONE);
        sqlite3_reset(statement);
    }
    file.run("COMMIT");
}

Item bareItem(sqlite3_stmt *statement)
{
    Item item;
    int at = 0;
    for (qint64 &number : item.numbers)
        number = sqlite3_column_int64(statement, at++);
    for (QString &text : item.texts)
        text = sqliteText(statement, at++);
    for (QDateTime &moment : item.dates) {
        const unsigned char *text = sqlite3_column_text(statement, at++);
        const auto two = [text](int i) { return (text[i] - '0') * 10 + text[i + 1] - '0'; };
        moment = QDateTime({two(0) * 100 + two(2), two(5), two(8)}, {two(11), two(14), two(17)}, Qt::UTC);
    }
    return item;
}

void ourInsert(Connection &db, const std::vector<Item> &items)
{
    Transaction transaction(db);
    for (const auto &[n, t, d] : items)
        db.execute(Insert, {n[0], n[1], n[2], n[3], t[0], t[1], t[2], t[3], d[0], d[1]});
    transaction.commit();
}

Item ourItem(const Rows &rows)
{
    Item item;
    int at = 0;
    for (qint64 &number : item.numbers)
        number = rows.integer(at++);
    for (QString &text : item.texts)
        text = rows.text(at++);
    for (QDateTime &moment : item.dates)
        moment = rows.dateTime(at++);
    return item;
}

/// The two take turns, so that a busy moment of the machine hits both.
void compare(
    Figure figure, const std::function<void()> &ours, const std::function<void()> &bare,
    const std::function<void()> &before = [] {})
{
    figure.ours = figure.yardstick = qInf();
    for (int run = 0; run < Runs; ++run) {
        before();
        figure.yardstick = std::min(figure.yardstick, millisecondsOf(bare));
        before();
        figure.ours = std::min(figure.ours, millisecondsOf(ours));
    }
    report(figure);
}

void measure()
{
    ScratchDatabase scratch;
    Connection &db = scratch.db;
    db.execute("CREATE TABLE Item (id INTEGER PRIMARY KEY, family INTEGER, stock INTEGER, kind INTEGER, code "
               "VARCHAR(20), "
               "name VARCHAR(60), town VARCHAR(30), country VARCHAR(3), created DATETIME, due DATETIME)");
    SqliteFile file(scratch.file, SqliteFile::Existing);
    const std::vector<Item> items = makeItems();

    compare(
        {.name = "connection: 100,000 bound inserts", .goalRatio = 1.5}, [&] { ourInsert(db, items); },
        [&] { bareInsert(file, items); }, [&] { db.execute("DELETE FROM Item"); });

    const auto check = [&items](const Item &item) {
        CHECK_INVARIANT(item.texts[1] == items[item.numbers[0]].texts[1]);
    };
    compare(
        {.name = "connection: 100,000 rows of ten columns", .goalRatio = 1.5},
        [&] {
            for (Rows rows = db.query(SelectAll); rows.next();)
                check(ourItem(rows));
        },
        [&] {
            for (const SqliteStatement statement = file.prepare(SelectAll);
                 sqlite3_step(statement.get()) == SQLITE_ROW;)
                check(bareItem(statement.get()));
        });

    compare(
        {.name = "connection: 10,000 selects by key", .goalRatio = 3},
        [&] {
            for (int i = 0; i < SelectCount; ++i) {
                Rows rows = db.query(SelectOne, {keyAt(i)});
                CHECK_INVARIANT(rows.next() && ourItem(rows) == items[keyAt(i)]);
            }
        },
        [&] {
            const SqliteStatement statement = file.prepare(SelectOne);
            for (int i = 0; i < SelectCount; ++i) {
                sqlite3_bind_int(statement.get(), 1, keyAt(i));
                CHECK_INVARIANT(sqlite3_step(statement.get()) == SQLITE_ROW &&
                                bareItem(statement.get()) == items[keyAt(i)]);
                sqlite3_reset(statement.get());
            }
        });
}

} // namespace

TARVOS_BENCH(measure)
