// A backup of a company with ten years of trade costs little more than packing its files.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/company/Database.h"
#include "foundation/installation/Paths.h"
#include "maintenance/backup/Backup.h"
#include "maintenance/backup/RunLog.h"
#include "tests/business/ProductCompany.h"

#include <QProcess>

namespace {

void backUp(const QString &companyFile, const QString &archiveFile)
{
    RunLog log;
    CHECK_INVARIANT(runBackup({.companyFile = companyFile, .archiveFile = archiveFile}, log));
}

void measure()
{
    const ProductClasses classes;
    SetAppDatabaseCreatedHandler([](TAppDatabase &database) {
        database.OnLogin = [](TAppDatabase &opened) { return opened.Login({}); };
    });
    if (TestHome::isChild()) {
        const QString companyFile = QCoreApplication::arguments().last();
        backUp(companyFile, companyFile + ".zip");
        printf("%f", peakMegabytes());
        return;
    }

    const QString companyFile = grownCompany(), databaseFile = withExtension(companyFile, ".mdb");
    const auto zip = [&] {
        QFile::remove("bare.zip");
        CHECK_INVARIANT(QProcess::execute("zip", {"-q", "bare.zip", companyFile, databaseFile}) == 0);
    };
    report({.name = QString("Back up %1 documents (%2 MB)")
                        .arg(documentsWanted())
                        .arg(QFileInfo(databaseFile).size() >> 20),
            .ours = millisecondsOf([&] { backUp(companyFile, QDir::current().filePath("ours.zip")); }, 2),
            .yardstick = millisecondsOf(zip, 2),
            .goalRatio = 1.5});

    const auto child = startChild({companyFile});
    CHECK_INVARIANT(child->waitForFinished(-1) && QFile::exists(companyFile + ".zip"));
    report({.name = "Memory of a process that backs them up",
            .ours = child->readAllStandardOutput().toDouble(),
            .goal = 100,
            .unit = "MB"});
}

} // namespace

TARVOS_BENCH(measure)
