#pragma once

#include <QList>
#include <QString>

#include <optional>

class QTextDocument;

/// How a stretch of formatted text looks. What is not set is taken from wherever the text is shown.
struct RichStyle {
    QString font;
    double size = 0; ///< in points; 0 when not set
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeOut = false;
    std::optional<quint32> colour; ///< 0xRRGGBB

    bool operator==(const RichStyle &) const = default;
};

/// Text of one style. It may hold tabs, and `QChar::LineSeparator` for a break inside its paragraph.
struct RichRun {
    QString text;
    RichStyle style;

    bool operator==(const RichRun &) const = default;
};

/// How a paragraph is placed. Distances are in twips, twentieths of a point.
struct RichLayout {
    enum Alignment { Left, Centre, Right, Justified };

    Alignment alignment = Left;
    bool bullet = false;
    int leftIndent = 0; ///< a bullet brings its own indents, so these stay 0 with one
    int firstLineIndent = 0;
    QList<int> tabs;

    bool operator==(const RichLayout &) const = default;
};

struct RichParagraph {
    RichLayout layout;
    QList<RichRun> runs; ///< an empty paragraph keeps one empty run, whose font gives it its height

    bool operator==(const RichParagraph &) const = default;
};

/// Formatted text as plain data: all that descriptions and notes can express. It needs no window;
/// `platform/office_formats/Rtf.h` reads and writes its stored form.
struct RichText {
    QList<RichParagraph> paragraphs;

    /// One paragraph for each line of `text`, whether lines end in CR LF, LF or CR.
    static RichText fromPlainText(const QString &text, const RichStyle &style = {});

    /// The text alone, its lines joined by CR LF.
    QString toPlainText() const;

    /// What `document` holds. Its default font is written out, so the text looks the same anywhere;
    /// pictures are dropped and the cells of a table become paragraphs.
    static RichText fromDocument(const QTextDocument &document);

    /// Replaces the content of `document` and forgets its undo history. Indents and tabs are placed for a
    /// device of `dotsPerInch`.
    void toDocument(QTextDocument &document, double dotsPerInch = 96) const;

    bool operator==(const RichText &) const = default;
};
