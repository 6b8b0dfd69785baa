#pragma once

// How the designer presents the components of `reportPalette()`.

#include <QList>
#include <QSize>
#include <QString>

struct PaletteEntry {
    QString className;
    QString caption;
    QString picture; ///< its name in the picture library
    QSize size;      ///< of a new one; invalid: the one that it is born with
};

struct PalettePage {
    QString caption;
    QList<PaletteEntry> entries;
};

QList<PalettePage> palettePages();
PaletteEntry paletteEntry(const QString &className);
