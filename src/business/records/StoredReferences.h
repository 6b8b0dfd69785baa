#pragma once

// What screens need to know of the small tables without loading a record. All throw `DatabaseError`.

#include <QStringList>

class TAppDatabase;

QStringList storedTitles();
bool countryExists(TAppDatabase &database, const QString &code);
/// The codes of the groups that have members.
QStringList userGroupsInUse();
