#pragma once

#include "documents/statistics/Statistics.h"

enum class StatFormat {
    Spreadsheet, ///< bare records of cells, in Windows-1252
    Html,        ///< a table in ASCII
    Xml,         ///< ISO-8859-1
    Text,        ///< UTF-8, with tabs
};

/// The heading of the column of labels.
QString statLabelHeading();

/// The bytes of a file with a header and a row for each point. Numbers have the user's decimal separator.
/// Throws when a spreadsheet can't hold that many rows.
QByteArray exportStatistic(StatFormat format, const QString &seriesTitle, const QList<StatPoint> &points);
