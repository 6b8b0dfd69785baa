#include "foundation/lists/ListAliases.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/FieldPath.h"
#include "foundation/lists/FilterTemplate.h"
#include "foundation/lists/PathColumns.h"
#include "platform/Error.h"

#include <algorithm>

namespace {

constexpr TextId PathWithoutAlias{627};

QString aliasName(const QString &path)
{
    return TListAliases::LevelPrefix(PathLevel(path)) + pathWithoutField(path).toUpper();
}

bool isPlainName(const QString &name)
{
    return !name.isEmpty() &&
           std::ranges::all_of(name, [](QChar c) { return c.isLetterOrNumber() || c == u'_'; });
}

} // namespace

int TListAlias::Level() const
{
    return PathLevel(Name);
}

QString TListAlias::TableName() const
{
    return PathTableName(Name);
}

QString TListAlias::ParentTable() const
{
    return PathParentTable(Name);
}

QString TListAlias::ParentField() const
{
    return PathParentField(Name);
}

QString TListAlias::parentName() const
{
    return aliasName(parentPath(Name.mid(Name.indexOf(u'\\'))));
}

void TListAliases::AddPath(const QString &path)
{
    for (QString rest = path; PathLevel(rest) >= 0; rest = parentPath(rest)) {
        const QString name = aliasName(rest);
        if (!aliases_.contains(name))
            aliases_.emplace(name, TListAlias{name, u'T' + QString::number(aliases_.size())});
    }
}

void TListAliases::AddFilterPaths(const TFilterPredicates &predicates)
{
    for (const TFilterPredicate *predicate : predicates) {
        if (predicate->IsGroup())
            AddFilterPaths(predicate->GroupPredicates());
        else
            AddPath(predicate->Expression1());
    }
}

const TListAlias *TListAliases::Find(const QString &name) const
{
    const auto found = aliases_.find(name.toUpper());
    return found == aliases_.end() ? nullptr : &found->second;
}

QString TListAliases::FieldReference(const QString &path) const
{
    const TListAlias *alias = Find(aliasName(path));
    if (!alias)
        throw Error(FormatText(PathWithoutAlias, path));
    // Paths come from files that anybody can edit.
    const QString field = PathFieldName(path);
    if (!isPlainName(field))
        throwUnknownColumn(path);
    return alias->Alias + u'.' + field;
}

QString TListAliases::LevelPrefix(int level)
{
    return QString::number(level).rightJustified(2, u'0');
}
