#pragma once

// The rules by which spreadsheets write the values of a delimited text: one that holds a separator, a quote
// or a line break stands in quotes, and a quote within them is doubled.

#include <QStringList>

#include <functional>

/// Gives the next line; false when there is none that a value may run on to.
using LineSource = std::function<bool(QString &line)>;

struct DelimitedRow {
    QStringList values;
    QString separators; ///< the one behind each value but the last
    int lines = 1;      ///< that the row takes: more than one where a value holds line breaks
    int quoted = 0;     ///< values that stood in quotes
    bool regular = true;
    bool unclosed = false; ///< a value opens with a quote that nothing closes
};

/// Takes apart the row that begins with `line`. Each character of `separators` parts two values; `quote` is
/// one character or none.
///
/// A value that opens with a quote but breaks the rules ends at the next separator of its line, if another
/// quote stands before it: `"El Sol" S.L.` is that text, and `"Tubo 3""` is `Tubo 3"`.
DelimitedRow splitRow(const QString &line, const QString &separators, const QString &quote,
                      const LineSource &nextLine = {});
