#pragma once

#include <QString>

/// Field paths, by which list columns, sort orders and filters name a field.
///
/// A path is `\Table.Field`, followed by another such segment for each foreign key that is crossed:
/// `\Utilisat.utugID\UtilGrou.ugNom` is the name of a user's group. These functions only cut text.

/// A bare field name becomes a path of the master table; a path or an empty name stays as it is.
QString QualifyFieldPath(const QString &name, const QString &masterTable);

/// The number of foreign keys crossed.
int PathLevel(const QString &path);

/// Of the last segment.
QString PathTableName(const QString &path);
QString PathFieldName(const QString &path);

/// Of the segment before the last; empty at level 0.
QString PathParentTable(const QString &path);
QString PathParentField(const QString &path);

/// The path of the foreign key that leads to the last segment; empty at level 0.
QString parentPath(const QString &path);
/// The path up to its last table.
QString pathWithoutField(const QString &path);
