#include "tests/foundation/Installation.h"

#include "foundation/installation/Paths.h"
#include "foundation/options/ProductOptions.h"
#include "tests/support/Test.h"

Installation::Installation() : formerFolder_(QDir::currentPath())
{
    endProcessWideObjects();
    qputenv("XDG_DATA_HOME", path("user").toUtf8());
    qputenv("XDG_DATA_DIRS", (path("system") + ":/usr/share").toUtf8());
    setProgramFile(write("program/Tarvos"));
    QDir::setCurrent(folder_.path());
    registerProductObjects();
    scriptedPrompts().reset();
}

Installation::~Installation()
{
    endProcessWideObjects();
    QDir::setCurrent(formerFolder_);
    setProgramFile({});
    qunsetenv("XDG_DATA_HOME");
    qunsetenv("XDG_DATA_DIRS");
}

QString Installation::write(const QString &name, const QByteArray &content) const
{
    ForceFolders(folderOf(path(name)));
    writeFile(path(name), content);
    return path(name);
}

QByteArray Installation::read(const QString &name) const
{
    return readFile(path(name));
}

bool Installation::has(const QString &name) const
{
    return QFile::exists(path(name));
}
