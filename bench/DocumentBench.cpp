// Invoices of three stock lines and a due date, for 1,000 customers and articles in turn, a hundred a day;
// and one document of 2,000 lines.

#include "bench/Bench.h"
#include "documents/Registration.h"
#include "platform/database/SqliteFile.h"
#include "platform/values/Clock.h"
#include "tests/documents/TradeShop.h"

#include <QFile>

#include <sqlite3.h>

namespace {

constexpr int Parties = 1'000;
constexpr int LinesEach = 3;
constexpr int InOneTransaction = 10'000;
constexpr int LargeCompany = 100'000;
constexpr int DurableSaves = 100;
constexpr int LongDocument = 2'000;

QString customerOf(int invoice)
{
    return 'C' + QString::number(invoice % Parties);
}

QString articleOf(int line)
{
    return 'A' + QString::number(line % Parties);
}

double median(QList<double> times)
{
    std::ranges::sort(times);
    return times[times.size() / 2];
}

/// Types invoices into one object, and saves them.
class Clerk {
public:
    explicit Clerk(int invoicesSoFar) : count_(invoicesSoFar) { invoice_->setOption(ooSilent); }

    int count() const { return count_; }
    /// The milliseconds of the save alone.
    double enterInvoice()
    {
        setClock(wallTime(QDate(2010, 3, 15).addDays(count_ / 100)));
        CHECK_INVARIANT(invoice_->Append());
        invoice_->pe().TiersID.set(customerOf(count_));
        for (int line = 0; line < LinesEach; ++line)
            TradeShop::addLine(*invoice_, {articleOf(count_ * LinesEach + line), 2});
        ++count_;
        return millisecondsOf([this] { TradeShop::post(*invoice_); });
    }

private:
    std::unique_ptr<TVyPceVteFact> invoice_ = create<TVyPceVteFact>();
    int count_;
};

/// Writes the rows of an invoice into a copy of the company, with nothing but the library: header, lines,
/// moves and due date like the first that are stored, and the figures of depots, articles and customer.
class BareWriter {
public:
    BareWriter(TAppDatabase &database, const QString &copy) : file_(copy, SqliteFile::Existing)
    {
        const auto like = [&](const QString &table, const QStringList &own) {
            QStringList columns = database.query("SELECT * FROM " + table).names();
            columns.removeIf([&](const QString &name) { return own.contains(name); });
            auto insert = file_.prepare(QString("INSERT INTO %1 (%2) VALUES (?%3)")
                                            .arg(table, (own + columns).join(','),
                                                 QString(",?").repeated(own.size() + columns.size() - 1)));
            const auto model = file_.prepare("SELECT " + columns.join(',') + " FROM " + table);
            CHECK_INVARIANT(sqlite3_step(model.get()) == SQLITE_ROW);
            for (int n = 0; n < columns.size(); ++n)
                sqlite3_bind_value(insert.get(), int(own.size()) + n + 1,
                                   sqlite3_column_value(model.get(), n));
            return insert;
        };
        header_ = like("PceVenEnt", {"veID", "veNumero", "veTiersID"});
        line_ = like("PceVenLig", {"vlID", "vlveID", "vlarID"});
        move_ = like("StockMvmts", {"smID", "smpeID", "smarID"});
        dueDate_ = like("Echeance", {"ehID", "ehIDDoc"});
        depot_ = file_.prepare("UPDATE StockDepots SET sdStkReel=sdStkReel-2 WHERE sdarID=?");
        article_ = file_.prepare("UPDATE Article SET arStkReel=arStkReel-2 WHERE arID=?");
        customer_ = file_.prepare("UPDATE Client SET clSolde=clSolde+72.6 WHERE clID=?");
    }

    void begin() { file_.run("BEGIN IMMEDIATE"); }
    void write() { writeInvoice(key_++); }
    void commit() { file_.run("COMMIT"); }

private:
    template <class... Values>
    static void run(const SqliteStatement &statement, const Values &...values)
    {
        int position = 0;
        (bind(statement.get(), ++position, values), ...);
        CHECK_INVARIANT(sqlite3_step(statement.get()) == SQLITE_DONE);
        sqlite3_reset(statement.get());
    }
    static void bind(sqlite3_stmt *statement, int position, int value)
    {
        sqlite3_bind_int(statement, position, value);
    }
    static void bind(sqlite3_stmt *statement, int position, const QString &text)
    {
        sqlite3_bind_text(statement, position, text.toUtf8().constData(), -1, SQLITE_TRANSIENT);
    }

    void writeInvoice(int key)
    {
        run(header_, key, "FB" + QString::number(key), customerOf(key));
        for (int line = key * LinesEach; line < (key + 1) * LinesEach; ++line) {
            const QString article = articleOf(line);
            run(line_, line, key, article);
            run(move_, line, key, article);
            run(depot_, article);
            run(article_, article);
        }
        run(dueDate_, key, key);
        run(customer_, customerOf(key));
    }

    SqliteFile file_;
    SqliteStatement header_, line_, move_, dueDate_, depot_, article_, customer_;
    int key_ = 1'000'000;
};

void addCustomersAndArticles()
{
    GetAppDatabase().transaction([] {
        for (int n = 0; n < Parties; ++n) {
            Shop::add<TVyClient>(
                {{"clID", customerOf(n)}, {"clNom", "Cliente " + customerOf(n)}, {"clpaID", "ES"}});
            Shop::add<TVyArticle>(
                {{"arID", articleOf(n)}, {"arLib", "Artículo " + articleOf(n)}, {"arPR", 6}, {"arPV", 10}});
        }
    });
}

/// The two take turns, so that whatever else the machine does slows both alike.
Figure durableSave(Clerk &clerk, BareWriter &bare)
{
    QList<double> ours, yardstick;
    for (int n = 0; n < DurableSaves; ++n) {
        ours << clerk.enterInvoice();
        yardstick << millisecondsOf([&] { bare.begin(), bare.write(), bare.commit(); });
    }
    return {.name = "documents: save an invoice durably",
            .ours = median(ours),
            .yardstick = median(yardstick),
            .goalRatio = 10};
}

Figure oneTransaction(Connection &connection, Clerk &clerk, BareWriter &bare)
{
    constexpr int Turn = 500;
    Figure figure{.name = "documents: save 10,000 invoices in one transaction", .goalRatio = 10};
    Transaction transaction(connection);
    bare.begin();
    for (int done = 0; done < InOneTransaction; done += Turn) {
        for (int n = 0; n < Turn; ++n)
            figure.ours += clerk.enterInvoice();
        figure.yardstick += millisecondsOf([&] {
            for (int n = 0; n < Turn; ++n)
                bare.write();
        });
    }
    figure.ours += millisecondsOf([&] { transaction.commit(); });
    figure.yardstick += millisecondsOf([&] { bare.commit(); });
    return figure;
}

/// Only one company is open at a time, so the large one and the empty one change places.
Figure largeAgainstEmpty(const ProductCompany &company, const QString &otherFile, int invoicesSoFar)
{
    constexpr int Turns = 10, WarmingUp = 3, Measured = 20;
    std::array<QList<double>, 2> times;
    for (int turn = 0; turn < Turns; ++turn) {
        {
            Clerk clerk(invoicesSoFar + turn * (WarmingUp + Measured));
            for (int n = -WarmingUp; n < Measured; ++n) {
                if (const double time = clerk.enterInvoice(); n >= 0)
                    times[turn % 2] << time;
            }
        }
        company.db().Close();
        const QString aside = company.path("Aparte.mdb");
        CHECK_INVARIANT(QFile::rename(company.databaseFile(), aside) &&
                        QFile::rename(otherFile, company.databaseFile()) && QFile::rename(aside, otherFile));
        TestCompany::open(company.db(), company.fileName());
    }
    return {.name = "documents: a durable save among 100,000, against none",
            .ours = median(times[0]),
            .yardstick = median(times[1]),
            .goalRatio = 1.3};
}

QString copyOf(const ProductCompany &company, const QString &name)
{
    company.db().Close();
    CHECK_INVARIANT(QFile::copy(company.databaseFile(), company.path(name)));
    TestCompany::open(company.db(), company.fileName());
    return company.path(name);
}

void measureInvoices(const ProductCompany &company)
{
    Clerk(0).enterInvoice();
    const QString emptyCompany = copyOf(company, "Vacia.mdb");
    BareWriter bare(company.db(), copyOf(company, "Copia.mdb"));
    auto clerk = std::make_optional<Clerk>(1);
    report(durableSave(*clerk, bare));
    report(oneTransaction(company.db().GetConnection(), *clerk, bare));

    company.db().transaction([&] {
        while (clerk->count() < LargeCompany)
            clerk->enterInvoice();
    });
    clerk.reset();
    report(largeAgainstEmpty(company, emptyCompany, LargeCompany));
}

void measureLongDocument()
{
    auto invoice = TradeShop::draft(DocType::SalesInvoice, customerOf(0));
    invoice->Prix().inOneCalculation([&] {
        for (int line = 0; line < LongDocument; ++line)
            TradeShop::addLine(*invoice, {articleOf(line), 2});
    });
    const Doc stored = TradeShop::post(*invoice);
    const auto measure = [](const QString &what, const std::function<void()> &work) {
        report({.name = "documents: 2,000 lines, " + what, .ours = millisecondsOf(work, 3), .goal = 100});
    };
    measure("load", [&] { invoice = TradeShop::reopen(stored); });

    CHECK_INVARIANT(invoice->Edit());
    invoice->setOption(ooSilent);
    TVyTreeListPce &lines = invoice->Lines();
    int step = 2;
    measure("change a quantity", [&] { lines.Item(0)->SetValue(invoice->pl().Qte, ++step); });
    measure("change the discount", [&] { invoice->pe().Remise.set(++step); });
    for (int line = 0; line < 100; ++line)
        lines.Item(line)->SetSelected(true);
    const auto copies = lines.CopySelectionTo(false);
    measure("paste 100 more", [&] { invoice->PasteLines(copies.get(), lines.Item(1'000), PasteMode::Copy); });
    CHECK_INVARIANT(invoice->GetLastLine()->Index() + 1 == LongDocument + 300);
}

void measure()
{
    const ShopOpening opening;
    registerDocuments();
    const ProductCompany company;
    addCustomersAndArticles();
    measureInvoices(company);
    measureLongDocument();
}

} // namespace

TARVOS_BENCH(measure)
