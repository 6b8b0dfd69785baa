#pragma once

#include <QString>

class TFactPerioHelper {
public:
    /// What is shown for a stored value of one of the coded columns of a periodic invoice: "fpFrequence",
    /// "fpJourSem", "fpTypeJour" or "fpMois". Empty for a value that the column doesn't allow.
    static QString GetColumnValueText(const QString &column, int value);
};
