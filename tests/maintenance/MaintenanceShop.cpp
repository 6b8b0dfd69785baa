#include "tests/maintenance/MaintenanceShop.h"

#include "business/Registration.h"
#include "documents/Registration.h"
#include "foundation/Registration.h"
#include "maintenance/Registration.h"
#include "maintenance/backup/RunLog.h"
#include "platform/files/Files.h"
#include "settlements/Registration.h"
#include "tests/support/Test.h"

#include <QCryptographicHash>
#include <QDirIterator>
#include <QRandomGenerator>

#include <csignal>

MaintenanceShop::MaintenanceShop()
{
    registerClasses();
    article("NAIL");
    article("BOLT");
    purchase(supplier("ACME"), {{"NAIL", 10, 4}, {"BOLT", 5, 1}});
    firstInvoice = invoice(customer("ANA"), {{"NAIL", 3, 20}});
    pay(firstInvoice, 50);
    scriptedPrompts().reset();
}

MaintenanceShop::~MaintenanceShop()
{
    reopen();
    SetAppDatabaseCreatedHandler({});
}

void MaintenanceShop::registerClasses()
{
    registerFoundation();
    registerBusiness();
    registerSettlements();
    registerDocuments();
    registerMaintenance();
    credentials = {.userCode = "ADM"};
    setLoginDialog([](TAppDatabase &, Credentials &given) {
        given = credentials;
        return true;
    });
    SetAppDatabaseCreatedHandler([](TAppDatabase &database) {
        database.setLockRetryPause({});
        database.OnLogin = [](TAppDatabase &opened) {
            return opened.Login({.userCode = "ADM"}, loTryGiven | loNoDialog);
        };
    });
}

int MaintenanceShop::visit(const QString &purpose, const QString &fileName)
{
    GetAppDatabase().OnLogin = {};
    purpose == "work" ? TestCompany::open(GetAppDatabase(), fileName, "BEA")
                      : void(GetAppDatabase().Open(fileName));
    QTextStream(stdout) << "in" << Qt::endl;
    QTextStream(stdin).readLine();
    FreeAppDatabase();
    return 0;
}

void MaintenanceShop::dieAtStatement(int n)
{
    GetAppDatabase().GetConnection().onStatement = [n](const QString &) mutable {
        if (--n == 0)
            raise(SIGKILL);
    };
}

QStringList MaintenanceShop::content() const
{
    return contentOf(db(), {"AppLock", "UtilLog"});
}

QByteArray MaintenanceShop::noise(qsizetype size)
{
    QByteArray bytes(size, Qt::Uninitialized);
    std::ranges::generate(bytes, QRandomGenerator(quint32(size)));
    return bytes;
}

BackupPlan MaintenanceShop::plan(BackupParts parts) const
{
    return {.parts = parts, .companyFile = fileName(), .archiveFile = archive()};
}

void MaintenanceShop::backUp(BackupParts parts) const
{
    if (RunLog log; !runBackup(plan(parts), log))
        throw Error(log.lines().join('\n'));
    reopen();
}

QStringList filesIn(const QString &folder)
{
    QStringList files;
    for (QDirIterator found(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         found.hasNext();) {
        const QByteArray digest = QCryptographicHash::hash(readFile(found.next()), QCryptographicHash::Md5);
        files << QDir(folder).relativeFilePath(found.filePath()) + ' ' + digest.toHex();
    }
    files.sort();
    return files;
}
