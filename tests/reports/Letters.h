#pragma once

// Letters for the mail merge, written by hand, and what an office suite makes of the results.

#include <QMap>
#include <QString>

using LetterParts = QMap<QString, QString>;

/// Packs the parts into `name` in the current folder, and gives its full path.
QString packLetter(const QString &name, const LetterParts &parts);
QByteArray partOf(const QString &archive, const QString &part);

/// `linked` holds further parts by their kind ("header", "numbering"), which is also the id of their link.
LetterParts docxParts(const QString &body, const LetterParts &linked = {});
LetterParts odtParts(const QString &text, const QString &automaticStyles = {},
                     const QString &masterPages = {});

/// The demo's letter, which has a logo, a table, a header and a footer, as LibreOffice saves it in that
/// format.
QString sampleLetter(const QString &extension);

/// The pages as LibreOffice prints them, each as its lines joined by "|".
QStringList printedPages(const QString &document);
