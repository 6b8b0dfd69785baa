#pragma once

#include <QVariant>

/// The records that the user has selected for a report, which prints these alone. Windows hand it to the
/// print screen as the value of `PrintParameter`.
struct SelectedRecords {
    static constexpr char PrintParameter[] = "SelectedRecords";

    QString table;
    QString keyColumn;
    QVariantList keys; ///< none: nothing is selected, and all are printed
    QString inWords;   ///< for the user, who may decide for all after all
};
Q_DECLARE_METATYPE(SelectedRecords)
