#pragma once

// The bases of a company that has several, of which a user chooses one as he logs in.

#include <QList>
#include <QString>

class TAppDatabase;

struct CompanyBase {
    int id = 0;
    QString name;
};

/// In the order of their names. Throws `DatabaseError`.
QList<CompanyBase> basesOf(TAppDatabase &database);
/// Empty when it can't be read.
QString currentBaseName(TAppDatabase &database);
