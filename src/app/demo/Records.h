#pragma once

// What the two halves of the demo's script share. Whatever is refused throws.

#include <QList>
#include <QString>

class TAppObjData;

/// The cells of one line that aren't empty, under the names of their columns, from left to right.
using Record = QList<std::pair<QString, QString>>;

void require(bool done, const QString &otherwise);
void post(TAppObjData &object);

/// Enters one line of the table "Diary".
void addToDiary(const Record &record);
