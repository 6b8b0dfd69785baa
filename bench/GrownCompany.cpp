#include "bench/GrownCompany.h"

#include "tests/support/Test.h"

#include <QProcess>

QString grownCompany(int salesDocuments)
{
    const QDir program(QCoreApplication::applicationDirPath());
    const QString size = QString::number(salesDocuments);
    const QString kept = QDir::cleanPath(program.filePath("../grown/" + size));
    CHECK_INVARIANT(
        QProcess::execute(sourcePath("bench/grow-company"), {program.filePath("Demo"), kept, size}) == 0);

    QTemporaryDir copy(QDir::current().filePath("grown-XXXXXX"));
    copy.setAutoRemove(false); // it goes with the benchmark's home
    CHECK_INVARIANT(QProcess::execute("cp", {"-RT", kept, copy.path()}) == 0);
    return QDir(copy.path()).entryInfoList({"*.egd"}).constFirst().filePath();
}
