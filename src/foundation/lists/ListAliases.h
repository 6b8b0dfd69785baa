#pragma once

#include <QString>

#include <map>

class TFilterPredicates;

/// One occurrence of a table in a list's statement.
struct TListAlias {
    /// The level in two digits, then the path up to the table, in capitals: `01\UTILISAT.UTUGID\UTILGROU`.
    QString Name;
    /// "T0" for the master table, then numbered as they are met.
    QString Alias;

    int Level() const;
    QString TableName() const;
    /// The foreign key through which the table is reached.
    QString ParentTable() const;
    QString ParentField() const;
    /// The name of the occurrence that holds that key.
    QString parentName() const;
};

/// The tables of a statement in the order of their names, hence by level: each comes after the one that it is
/// joined to.
class TListAliases {
public:
    /// Registers every table on the way to a field, the deepest first.
    void AddPath(const QString &path);
    /// Those of groups too.
    void AddFilterPaths(const TFilterPredicates &predicates);

    const TListAlias *Find(const QString &name) const;
    /// How a path is written in SQL: `T1.UGNOM`. Throws when its table wasn't registered, or its field is
    /// anything but a plain name.
    QString FieldReference(const QString &path) const;

    const std::map<QString, TListAlias> &byName() const { return aliases_; }

    static QString LevelPrefix(int level);

private:
    std::map<QString, TListAlias> aliases_;
};
