#include "foundation/lists/FieldPath.h"

namespace {

QString lastSegment(const QString &path)
{
    return path.mid(path.lastIndexOf(u'\\') + 1);
}

} // namespace

QString QualifyFieldPath(const QString &name, const QString &masterTable)
{
    return name.isEmpty() || name.startsWith(u'\\') ? name : u'\\' + masterTable + u'.' + name;
}

int PathLevel(const QString &path)
{
    return int(path.count(u'\\')) - 1;
}

QString PathTableName(const QString &path)
{
    return lastSegment(pathWithoutField(path));
}

QString PathFieldName(const QString &path)
{
    const qsizetype dot = path.lastIndexOf(u'.');
    return dot > path.lastIndexOf(u'\\') ? path.mid(dot + 1) : QString();
}

QString PathParentTable(const QString &path)
{
    return PathTableName(parentPath(path));
}

QString PathParentField(const QString &path)
{
    return PathFieldName(parentPath(path));
}

QString parentPath(const QString &path)
{
    return path.left(qMax(path.lastIndexOf(u'\\'), 0));
}

QString pathWithoutField(const QString &path)
{
    const qsizetype dot = path.lastIndexOf(u'.');
    return dot > path.lastIndexOf(u'\\') ? path.left(dot) : path;
}
