#pragma once

#include <QList>
#include <QStringList>

/// What a column holds, in the same words for both engines.
enum class ColumnType { Unknown, Boolean, Integer, Real, Money, DateTime, Text, Binary };

/// The structure of a database as its engine reports it: what was declared, in the order of declaration.
struct Schema {
    struct Column {
        QString name;
        QString typeName; ///< in capitals and without size: VARCHAR
        int size = 0;     ///< characters or digits; 0 when the type has none
        int scale = 0;
        bool nullable = true;
        QString defaultValue; ///< without the quotes and brackets of its literal; empty when there is none
    };
    struct IndexColumn {
        QString name;
        bool descending = false;
    };
    struct Index {
        QString name;
        bool primary = false;
        bool unique = false;
        QString filter;
        QList<IndexColumn> columns;
    };
    struct Table {
        QString name;
        QList<Column> columns;
        QList<Index> indexes; ///< with the primary key and the unique constraints
    };

    QList<Table> tables;
    QStringList views;
};
