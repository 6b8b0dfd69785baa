#include "bench/GrownCompany.h"

#include "tests/support/Test.h"

#include <QProcess>

namespace {

QString companyIn(const QString &folder)
{
    return QDir(folder).entryInfoList({"*.egd"}).constFirst().filePath();
}

QString copyOfCompany(const QString &folder)
{
    QTemporaryDir copy(QDir::current().filePath("company-XXXXXX"));
    copy.setAutoRemove(false); // it goes with the benchmark's home
    CHECK_INVARIANT(QProcess::execute("cp", {"-RT", folder, copy.path()}) == 0);
    return companyIn(copy.path());
}

} // namespace

int documentsWanted()
{
    const int given = qEnvironmentVariableIntValue("TARVOS_DOCUMENTS");
    return given > 0 ? given : 100'000;
}

QString demoCompany()
{
    return copyOfCompany(QDir(QCoreApplication::applicationDirPath()).filePath("Demo"));
}

QString grownCompany(int salesDocuments)
{
    return copyOfCompany(QFileInfo(keptCompany(salesDocuments)).path());
}

QString keptCompany(int salesDocuments)
{
    const QDir program(QCoreApplication::applicationDirPath());
    const QString size = QString::number(salesDocuments);
    const QString kept = QDir::cleanPath(program.filePath("../grown/" + size));
    CHECK_INVARIANT(
        QProcess::execute(sourcePath("bench/grow-company"), {program.filePath("Demo"), kept, size}) == 0);
    return companyIn(kept);
}
