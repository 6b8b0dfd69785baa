#include "tests/platform/DatabaseFixture.h"
#include "tests/support/Test.h"

#include <QDeadlineTimer>
#include <QProcess>

#include <csignal>
#include <iostream>
#include <sys/resource.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr int LinesPerInvoice = 5;

/// Takes the next number and stores a header with its lines; the caller commits.
int writeInvoice(Connection &db, int lineLength = 100)
{
    const int number = db.value("SELECT next FROM Counter").toInt();
    db.execute("UPDATE Counter SET next = ?", {number + 1});
    db.execute("INSERT INTO Invoice VALUES (?)", {number});
    for (int line = 0; line < LinesPerInvoice; ++line)
        db.execute("INSERT INTO Line VALUES (?, ?)", {number, QString(lineLength, 'x')});
    return number;
}

int saveInvoice(Connection &db, int lineLength = 100)
{
    Transaction transaction(db);
    const int number = writeInvoice(db, lineLength);
    transaction.commit();
    return number;
}

/// The number of invoices; -1 unless they are numbered without a gap, and each is whole.
int wholeInvoices(Connection &db)
{
    const int count = db.value("SELECT next - 1 FROM Counter").toInt();
    const bool whole = rowsAsText(db, "SELECT COUNT(*), COALESCE(MAX(number), 0) FROM Invoice") ==
                           QString("%1,%1").arg(count) &&
                       db.value("SELECT COUNT(*) FROM Line").toInt() == count * LinesPerInvoice;
    return whole ? count : -1;
}

/// The process works as somebody who is bound by rights, which root isn't.
class OrdinaryUser {
public:
    OrdinaryUser() { CHECK_INVARIANT(seteuid(self_ == 0 ? 65534 : self_) == 0); }
    ~OrdinaryUser() { std::ignore = seteuid(self_); }
    Q_DISABLE_COPY_MOVE(OrdinaryUser)

private:
    const uid_t self_ = geteuid();
};

bool waitForLine(QProcess &child)
{
    while (!child.canReadLine() && child.waitForReadyRead(60'000)) {
    }
    return child.canReadLine();
}

} // namespace

class DatabaseStrainTest : public QObject {
    Q_OBJECT

public:
    static int child(const QStringList &arguments)
    {
        Connection db;
        db.open(arguments[1]);
        if (arguments[0] == u"halfSave") {
            // With so little memory the unfinished save spills into the file itself.
            db.execute("PRAGMA cache_size = 10");
            const Transaction transaction(db);
            writeInvoice(db, 200'000);
            std::cout << "half way" << std::endl;
            std::cin.get();
            return 0;
        }
        std::cout << "ready" << std::endl;
        std::cin.get();
        for (const QDeadlineTimer end(2s); !end.hasExpired();)
            std::cout << saveInvoice(db) << std::endl;
        return 0;
    }

private:
    std::optional<ScratchDatabase> scratch_;

    Connection &db() { return scratch_->db; }
    const QString &file() { return scratch_->file; }
    QStringList filesInFolder() { return QDir(scratch_->folder.path()).entryList(QDir::Files); }

    void crashInASave()
    {
        const qint64 size = QFileInfo(file()).size();
        const auto saver = startChild({"halfSave", scratch_->connectionString()});
        QVERIFY(waitForLine(*saver));
        QVERIFY(QFileInfo(file()).size() > size);
        QVERIFY(DatabaseFile::isInUse(file()));
    }

private slots:
    void init()
    {
        scratch_.emplace();
        Transaction transaction(db());
        db().execute("CREATE TABLE Counter (next INTEGER)");
        db().execute("CREATE TABLE Invoice (number INTEGER PRIMARY KEY)");
        db().execute("CREATE TABLE Line (invoice INTEGER, text LONGTEXT)");
        db().execute("INSERT INTO Counter VALUES (1)");
        writeInvoice(db());
        transaction.commit();
    }

    void cleanup() { scratch_.reset(); }

    void aKilledSaveLeavesNoTraceAndBlocksNobody()
    {
        db().close();
        crashInASave();

        QVERIFY(!DatabaseFile::isInUse(file()));
        db().open(connectionStringFor(FileSource{.fileName = file(), .exclusive = true}));
        QCOMPARE(wholeInvoices(db()), 1);
        QCOMPARE(saveInvoice(db()), 2);
        DatabaseFile::verify(file());
    }

    void twoProcessesWriteAtOnce()
    {
        const QStringList arguments = {"save", scratch_->connectionString()};
        const std::array writers = {startChild(arguments), startChild(arguments)};
        for (const auto &writer : writers)
            QVERIFY(waitForLine(*writer) && writer->readLine() == "ready\n");
        for (const auto &writer : writers)
            QVERIFY(writer->write("\n") == 1 && writer->waitForBytesWritten());

        QByteArrayList numbers;
        for (const auto &writer : writers) {
            QVERIFY(writer->waitForFinished(60'000));
            QVERIFY(writer->exitStatus() == QProcess::NormalExit && writer->exitCode() == 0);
            numbers += writer->readAll().trimmed().split('\n');
        }
        QCOMPARE(QSet(numbers.begin(), numbers.end()).size(), numbers.size());
        QCOMPARE(wholeInvoices(db()), 1 + numbers.size());
    }

    void aFullDiskEndsTheWholeTransaction()
    {
        db().execute("PRAGMA max_page_count = 30");
        Transaction outer(db());
        writeInvoice(db());
        {
            const Transaction inner(db());
            QCOMPARE(failureOf([&] { writeInvoice(db(), 200'000); }), DatabaseError::DiskFull);
        }
        QCOMPARE(failureOf([&] { db().execute("DELETE FROM Line"); }), DatabaseError::TransactionLost);
        QCOMPARE(failureOf([&] { db().value("SELECT 1"); }), DatabaseError::TransactionLost);
        QCOMPARE(failureOf([&] { db().begin(); }), DatabaseError::TransactionLost);
        QCOMPARE(db().lastError()->message().count("está lleno"), 1);
        QCOMPARE(failureOf([&] { outer.commit(); }), DatabaseError::TransactionLost);

        QCOMPARE(wholeInvoices(db()), 1);
        QCOMPARE(saveInvoice(db()), 2);
    }

    void aSavepointUndoesManyMegabytes()
    {
        db().execute("CREATE TABLE Wide (content TEXT)");
        Transaction outer(db());
        for (int row = 0; row < 100; ++row)
            db().execute("INSERT INTO Wide VALUES (?)", {QString(100'000, 'a')});
        {
            const Transaction inner(db());
            QCOMPARE(db().execute("UPDATE Wide SET content=upper(content)"), 100);
        }
        outer.commit();
        QCOMPARE(db().value("SELECT COUNT(*) FROM Wide WHERE unicode(content)=97"), 100);
    }

    void aCommitThatTheSystemCantWriteIsAFullDisk()
    {
        rlimit usual = {};
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit small = {100'000, usual.rlim_max};
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &small);
        const int failure = failureOf([&] { saveInvoice(db(), 200'000); });
        setrlimit(RLIMIT_FSIZE, &usual);

        QCOMPARE(failure, DatabaseError::DiskFull);
        QCOMPARE(wholeInvoices(db()), 1);
        QCOMPARE(saveInvoice(db()), 2);
    }

    void readOnly_data()
    {
        QTest::addColumn<int>("fileRights");
        QTest::addColumn<int>("folderRights");
        QTest::newRow("file") << 0x4444 << 0x7777;
        QTest::newRow("folder") << 0x6666 << 0x5555;
    }

    void readOnly()
    {
        QFETCH(int, fileRights);
        QFETCH(int, folderRights);
        db().close();
        QFile::setPermissions(file(), QFile::Permissions(fileRights));
        QFile::setPermissions(scratch_->folder.path(), QFile::Permissions(folderRights));
        const auto restore =
            qScopeGuard([&] { QFile::setPermissions(scratch_->folder.path(), QFile::Permissions(0x7700)); });
        const OrdinaryUser user;

        db().reopen();
        QCOMPARE(failureOf([&] { saveInvoice(db()); }), DatabaseError::ReadOnly);
        QCOMPARE(wholeInvoices(db()), 1);
        db().close();
        QCOMPARE(failureOf([&] { DatabaseFile::compact(file()); }), DatabaseError::ReadOnly);
    }

    void whoCrashedInASaveMustOpenFirst()
    {
        db().close();
        crashInASave();
        const QString journal = file() + "-journal";
        QFile::setPermissions(file(), QFile::Permissions(0x6666));
        QFile::setPermissions(scratch_->folder.path(), QFile::Permissions(0x7777));
        QFile::setPermissions(journal, QFile::Permissions(0x4444));
        // Only root can give it to somebody, here to one whom this computer doesn't know.
        const bool isGiven = ::chown(QFile::encodeName(journal), 54321, gid_t(-1)) == 0;
        const QString owner = isGiven ? "54321" : QFileInfo(journal).owner();
        {
            const OrdinaryUser colleague;
            const QString refusal = errorOf([&] { db().reopen(); });
            QVERIFY2(refusal.contains("A «" + owner + "» se le cerró"), qPrintable(refusal));
        }
        QFile::setPermissions(journal, QFile::Permissions(0x6666));
        db().reopen();
        QCOMPARE(wholeInvoices(db()), 1);
    }

    void aFileInUseIsCopiedButNeverReplaced()
    {
        const QString backup = scratch_->folder.filePath("Copia.mdb");
        {
            const Transaction unfinished(db());
            writeInvoice(db());
            DatabaseFile::copy(file(), backup);
        }
        QCOMPARE(failureOf([&] { DatabaseFile::replace(file(), backup); }), DatabaseError::InUse);
        QCOMPARE(failureOf([&] { DatabaseFile::compact(file()); }), DatabaseError::InUse);
        QCOMPARE(failureOf([&] { DatabaseFile::remove(file()); }), DatabaseError::InUse);
        QCOMPARE(failureOf([&] { DatabaseFile::create(file()); }), DatabaseError::Other);
        QCOMPARE(saveInvoice(db(), 50'000), 2);
        db().close();

        // The journal of the crash belongs to the file that goes.
        crashInASave();
        DatabaseFile::replace(file(), backup);
        db().reopen();
        QCOMPARE(wholeInvoices(db()), 1);
        db().close();
        DatabaseFile::remove(file());
        QCOMPARE(filesInFolder(), QStringList());
    }

    void compactionKeepsTheOldFileAndSparesADamagedOne()
    {
        saveInvoice(db(), 100'000);
        db().execute("UPDATE Line SET text = 'short'");
        db().close();
        QFile::setPermissions(file(), QFile::Permissions(0x6660));
        const qint64 size = QFileInfo(file()).size();

        DatabaseFile::compact(file());
        QCOMPARE(filesInFolder(), (QStringList{"Empresa.mdb", "Empresa.OLD"}));
        QCOMPARE(QFileInfo(scratch_->folder.filePath("Empresa.OLD")).size(), size);
        QVERIFY(QFileInfo(file()).size() < size / 10);
        QCOMPARE(QFile::permissions(file()), QFile::Permissions(0x6660));
        db().reopen();
        QCOMPARE(wholeInvoices(db()), 2);
        db().close();

        QFile damaged(file());
        QVERIFY(damaged.open(QIODevice::ReadWrite) && damaged.seek(4096) &&
                damaged.write(QByteArray(4096, '\7')) > 0);
        damaged.close();
        const QString old = scratch_->folder.filePath("Empresa.OLD");
        QCOMPARE(failureOf([&] { DatabaseFile::compact(file()); }), DatabaseError::Damaged);
        QCOMPARE(failureOf([&] { DatabaseFile::replace(old, file()); }), DatabaseError::Damaged);
        QCOMPARE(filesInFolder(), (QStringList{"Empresa.mdb", "Empresa.OLD"}));
        QCOMPARE(QFileInfo(old).size(), size);
    }
};

TARVOS_TEST(DatabaseStrainTest)
#include "DatabaseStrainTest.moc"
