#include "tests/migration/OldInstallation.h"

#include "foundation/installation/Paths.h"
#include "tests/support/Test.h"

#include <QDirIterator>

OldInstallation::OldInstallation()
{
    qputenv("XDG_DATA_HOME", home_.filePath("data").toUtf8());
    qputenv("XDG_CONFIG_HOME", home_.filePath("config").toUtf8());
    write("Ostrel/Ostrel.ini", "object TAppOptions\r\n  PathUseDefault = True\r\nend\r\n");
    for (const QString folder : {"Report", "Template", "LinkedFile", "Data"})
        ForceFolders(path("Ostrel/" + folder));
    scriptedPrompts().reset();
}

OldInstallation::~OldInstallation()
{
    qunsetenv("XDG_DATA_HOME");
    qunsetenv("XDG_CONFIG_HOME");
    for (const auto &[name, content] : originals_.asKeyValueRange())
        QVERIFY2(FileExistsQuiet(path(name)) && read(name) == content, qPrintable(name + " has changed"));
}

QString OldInstallation::shippedSettings()
{
    return sourcePath("src/migration/migration.INI");
}

QString OldInstallation::settingsWith(const QByteArray &old, const QByteArray &replacement)
{
    QByteArray settings = readFile(shippedSettings());
    CHECK_INVARIANT(settings.contains(old));
    return write("migration.INI", settings.replace(old, replacement));
}

QByteArray OldInstallation::companyFile(const QByteArray &databaseName, const QByteArray &type)
{
    return "object TAppDatabaseADO\r\n  DatabaseType = " + type + "\r\n  DatabaseName = " + databaseName +
           "\r\nend\r\n";
}

QString OldInstallation::path(const QString &name) const
{
    return QDir::cleanPath(home_.filePath("data/Vel/" + name));
}

QString OldInstallation::write(const QString &name, const QByteArray &content)
{
    ForceFolders(folderOf(path(name)));
    writeFile(path(name), content);
    if (name.startsWith("Ostrel/"))
        originals_[name] = content;
    return path(name);
}

void OldInstallation::remove(const QString &name)
{
    originals_.remove(name);
    CHECK_INVARIANT(QFile::remove(path(name)) || QDir().rmdir(path(name)));
}

QByteArray OldInstallation::read(const QString &name) const
{
    return readFile(path(name));
}

QString OldInstallation::filesIn(const QString &folder) const
{
    QStringList names;
    for (QDirIterator file(path(folder), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         file.hasNext();)
        names << QDir(path(folder)).relativeFilePath(file.next());
    names.sort();
    return names.join(' ');
}
