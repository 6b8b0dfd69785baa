#pragma once

#include <QList>
#include <QString>

#include <optional>

class TAppDatabase;

struct TableCount {
    QString table;
    QString caption;
    std::optional<qint64> rows; ///< none when the table can't be read
};

/// Of every table of the dictionary, in its order. A table that fails doesn't stop the others.
QList<TableCount> countTableRows(TAppDatabase &database);
