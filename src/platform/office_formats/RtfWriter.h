#pragma once

#include "platform/office_formats/RichText.h"

#include <QStringList>

/// Writes RTF piece by piece, for documents that hold more than paragraphs. All it gives is pure ASCII.
class RtfWriter {
public:
    /// Without the word that ends it.
    QString paragraph(const RichParagraph &paragraph, bool inTable = false);
    qsizetype colourNumber(quint32 rgb);
    /// The beginning of the document, which lists the fonts and colours used so far.
    QString head() const;

private:
    QString styleOf(const RichStyle &style);
    QString fontTable() const;
    QString colourTable() const;

    QStringList fonts_;
    QList<quint32> colours_;
};
