#pragma once

// Builders, like those of SqlText.h, for statements that take a stretch of an index.

#include <QString>

/// To follow an ORDER BY: so many rows, after passing over `skipped`.
QString SQLPage(int skipped, int rows);

/// A column of codes that leads an index of its table.
struct IndexedCodes {
    QString table;
    QString column;
    QString reference; ///< how the statement names it: "T0.veNumero"
};

/// The condition of `LIKE 'text%'`, with the very same rows, written so that the index serves it.
QString SQLBeginsWith(const IndexedCodes &codes, const QString &text);
