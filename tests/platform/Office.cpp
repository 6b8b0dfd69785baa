#include "tests/platform/Office.h"

#include "platform/files/Files.h"

#include <QDir>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUrl>

bool hasOffice()
{
    return !QStandardPaths::findExecutable("soffice").isEmpty();
}

namespace {

bool runOffice(const QTemporaryDir &profile, const QStringList &arguments)
{
    QProcess office;
    office.start("soffice", QStringList{"-env:UserInstallation=" +
                                            QUrl::fromLocalFile(profile.path()).toString(QUrl::FullyEncoded),
                                        "--headless"} +
                                arguments);
    return office.waitForFinished(200'000) && office.exitCode() == 0;
}

} // namespace

bool convertWithOffice(const QString &path, const QString &filter)
{
    // Tests run side by side, and a second office on one profile hands its work to the first.
    static const QTemporaryDir profile;
    return runOffice(profile, {"--convert-to", filter, path});
}

bool saveWithSpanishOffice(const QString &path, int codes)
{
    const QTemporaryDir profile, folder;
    QDir(profile.path()).mkdir("user");
    writeFile(profile.filePath("user/registrymodifications.xcu"),
              R"(<oor:items xmlns:oor="http://openoffice.org/2001/registry">
                 <item oor:path="/org.openoffice.Setup/L10N"><prop oor:name="ooSetupSystemLocale" oor:op="fuse">
                 <value>es-ES</value></prop></item></oor:items>)");
    QStringList asTexts;
    for (int column = 1; column <= codes; ++column)
        asTexts << QString::number(column) + "/2";
    const QString spanishCsv = "59,34,76,1,%1,3082,false,true",
                  saved = folder.filePath(QFileInfo(path).fileName());
    return runOffice(profile, {"--infilter=CSV:" + spanishCsv.arg(asTexts.join('/')), "--convert-to",
                               "csv:Text - txt - csv (StarCalc):" + spanishCsv.arg(""), "--outdir",
                               folder.path(), path}) &&
           (writeFile(path, readFile(saved)), true);
}
