#include "tests/platform/Office.h"

#include <QProcess>
#include <QStandardPaths>

bool hasOffice()
{
    return !QStandardPaths::findExecutable("soffice").isEmpty();
}

bool convertWithOffice(const QString &path, const QString &filter)
{
    QProcess office;
    office.start("soffice", {"--headless", "--convert-to", filter, path});
    return office.waitForFinished(200'000) && office.exitCode() == 0;
}
