#include "bench/Bench.h"
#include "platform/database/SqliteFile.h"
#include "tests/business/SampleObjects.h"

#include <sqlite3.h>

namespace {

constexpr int RowCount = 10'000;
constexpr int Runs = 3;

QString codeOf(int row)
{
    return 'C' + QString::number(row);
}

void addCustomers(TAppDatabase &database)
{
    Transaction transaction(database.GetConnection());
    const auto customer = create<sample::Customer>();
    for (int row = 0; row < RowCount; ++row) {
        CHECK_INVARIANT(customer->Append());
        customer->SetKeyValue(codeOf(row));
        customer->field("clNom").SetAsString("Cliente número " + QString::number(row));
        customer->field("clAdr1").SetAsString("Calle Mayor, 12");
        customer->field("clCP").SetAsString("29001");
        customer->field("clVille").SetAsString("Málaga");
        customer->field("clTel").SetAsString("952000000");
        customer->field("clEncoursM").SetAsCurrency("1500.50"_eur);
        CHECK_INVARIANT(customer->Post());
    }
    transaction.commit();
}

void changeThroughObject(TAppDatabase &database, const QString &address)
{
    Transaction transaction(database.GetConnection());
    const auto customer = create<sample::Customer>();
    for (int row = 0; row < RowCount; ++row) {
        customer->SetKeyValue(codeOf(row));
        CHECK_INVARIANT(customer->Refresh());
        customer->field("clAdr2").SetAsString(address);
        CHECK_INVARIANT(customer->Post());
    }
    transaction.commit();
}

void bind(const SqliteStatement &statement, int position, const QByteArray &text)
{
    sqlite3_bind_text(statement.get(), position, text.constData(), int(text.size()), SQLITE_STATIC);
}

void run(const SqliteStatement &statement, int expected = SQLITE_DONE)
{
    CHECK_INVARIANT(sqlite3_step(statement.get()) == expected);
    sqlite3_reset(statement.get());
}

/// The same five statements for each row: read it, lock it, read its counter, write it, unlock it. The values
/// go from the first to the fourth as the library has them, without any conversion.
void changeOnLibrary(SqliteFile &file, const QStringList &columns, const QByteArray &address)
{
    QStringList written = columns;
    written.removeOne("clSolde");
    const auto select = file.prepare("SELECT " + written.join(',') + ",clSolde FROM Client WHERE clID=?");
    const auto lock =
        file.prepare("INSERT INTO AppLock (lkID, lkAppli, lkCreation, lkMachine, lkUtilisat, lkCompteur, "
                     "lkComptMax) VALUES (?, 'Tarvos', '2024-03-05 10:00:00', 'PC', 'ADM', 1, 1)");
    const auto counter = file.prepare("SELECT clEditCntr FROM Client WHERE clID=?");
    const auto update = file.prepare("UPDATE Client SET " + written.join("=?,") + "=? WHERE clID=?");
    const auto unlock = file.prepare("DELETE FROM AppLock WHERE lkID=?");
    const int count = int(written.size()), addressAt = int(written.indexOf("clAdr2")),
              counterAt = int(written.indexOf("clEditCntr"));

    file.run("BEGIN IMMEDIATE");
    for (int row = 0; row < RowCount; ++row) {
        const QByteArray code = codeOf(row).toUtf8(), lockID = "Client¤" + code + "¤";
        bind(select, 1, code);
        CHECK_INVARIANT(sqlite3_step(select.get()) == SQLITE_ROW);
        for (int column = 0; column < count; ++column)
            sqlite3_bind_value(update.get(), column + 1, sqlite3_column_value(select.get(), column));
        sqlite3_bind_int(update.get(), counterAt + 1, sqlite3_column_int(select.get(), counterAt) + 1);
        sqlite3_reset(select.get());

        bind(lock, 1, lockID);
        run(lock);
        bind(counter, 1, code);
        run(counter, SQLITE_ROW);
        bind(update, addressAt + 1, address);
        bind(update, count + 1, code);
        run(update);
        bind(unlock, 1, lockID);
        run(unlock);
    }
    file.run("COMMIT");
}

void measure()
{
    sample::registerRooms();
    const TestCompany company;
    addCustomers(company.db());
    const QStringList columns = company.db().query("SELECT * FROM Client").names();
    SqliteFile file(company.databaseFile(), SqliteFile::Existing);

    Figure figure{.name = "objects: load, change and save 10,000 customers",
                  .ours = qInf(),
                  .yardstick = qInf(),
                  .goalRatio = 5};
    for (int round = 0; round < Runs; ++round) {
        figure.yardstick =
            std::min(figure.yardstick, millisecondsOf([&] { changeOnLibrary(file, columns, "Bajo"); }));
        figure.ours =
            std::min(figure.ours, millisecondsOf([&] { changeThroughObject(company.db(), "Ático"); }));
    }
    CHECK_INVARIANT(sample::selected("SELECT DISTINCT clAdr2, clEditCntr FROM Client") ==
                    "Ático " + QString::number(1 + 2 * Runs));
    report(figure);
}

} // namespace

TARVOS_BENCH(measure)
