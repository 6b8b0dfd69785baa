#include "tests/platform/Office.h"

#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUrl>

bool hasOffice()
{
    return !QStandardPaths::findExecutable("soffice").isEmpty();
}

bool convertWithOffice(const QString &path, const QString &filter)
{
    // Tests run side by side, and a second office on one profile hands its work to the first.
    static const QTemporaryDir profile;
    QProcess office;
    office.start("soffice",
                 {"-env:UserInstallation=" + QUrl::fromLocalFile(profile.path()).toString(QUrl::FullyEncoded),
                  "--headless", "--convert-to", filter, path});
    return office.waitForFinished(200'000) && office.exitCode() == 0;
}
