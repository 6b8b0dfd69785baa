#pragma once

// A page as plain data: what is drawn where. It refers to nothing of the report that made it.

#include "platform/office_formats/RichText.h"
#include "reports/page/Chart.h"
#include "reports/page/PageStyle.h"

#include <QRectF>
#include <QSize>

#include <variant>
#include <vector>

/// One line. A text that is too long ends in "…"; a number is narrowed instead, and never loses a digit. An
/// empty text draws nothing: it tells spreadsheets where a detail line has a field that is blank.
struct DrawText {
    QString text;
    ReportFont font;
    Printed::Alignment alignment = Printed::Alignment::Left;
    std::optional<double> number; ///< what the text shows, for spreadsheets

    // Until the page is handed on, these stand in the text for its number and for the pages of its document.
    static constexpr QChar PageNumberMark{0xFDD0};
    static constexpr QChar PageCountMark{0xFDD1};
};

/// Text whose area holds it turned anticlockwise by `angle` degrees.
struct DrawRotatedText {
    QString text;
    ReportFont font;
    int angle = 0;
};

/// Paragraphs broken at the width of their area. `font` gives what their styles leave open.
struct DrawRichText {
    RichText text;
    ReportFont font;
};

/// One edge of its area.
struct DrawLine {
    enum Role { Plain, Frame, FrameThatKeepsLines };

    ReportPen pen;
    Printed::Edge edge = Printed::Edge::Top;
    Role role = Plain;
};

struct DrawShape {
    ReportPen pen;
    QColor fill; ///< none: transparent
    Printed::Outline outline = Printed::Outline::Rectangle;
    bool ofFrame = false; ///< the background of a table frame's column
};

struct DrawPicture {
    QByteArray file; ///< the bytes of a picture file
    bool keepProportions = true;
    bool centred = true;
};

/// Filled polygons, such as the bars of a bar code. The area reaches from (0, 0) to (1, 1).
struct DrawFigure {
    QList<QList<QPointF>> polygons;
    QColor colour = Qt::black;
};

struct DrawChart {
    Chart chart;
    ReportFont font;
};

using Drawing = std::variant<DrawText, DrawRotatedText, DrawRichText, DrawLine, DrawShape, DrawPicture,
                             DrawFigure, DrawChart>;

struct DrawCommand {
    PaperArea area;
    Drawing drawing;
    QString component; ///< its name
    Printed::BandKind band = Printed::BandKind::Detail;
    /// The band of the main report that holds it; another than `band` only within a sub-report.
    Printed::BandKind mainBand = Printed::BandKind::Detail;

    template <class Kind>
    const Kind *as() const
    {
        return std::get_if<Kind>(&drawing);
    }
    bool isBlankField() const { return as<DrawText>() && as<DrawText>()->text.isEmpty(); }
};

struct ReportPage {
    QSize paper;
    int number = 1;                    ///< within its document, where a run holds several
    std::vector<DrawCommand> commands; ///< later ones cover earlier ones
};

/// Draws `page` so that its paper fills `target`. The paper itself is not painted.
void paintPage(QPainter &painter, const ReportPage &page, const QRectF &target);

/// The page on white paper.
QImage pageImage(const ReportPage &page, int dotsPerInch);

/// The size in dots of `text` turned by `angle` degrees.
QSizeF rotatedTextSize(const QString &text, const ReportFont &font, int angle);

QByteArray packPage(const ReportPage &page);
/// Throws when `bytes` are not what `packPage` gave.
ReportPage unpackPage(const QByteArray &bytes);
