#pragma once

// What models and pages have in common. Every distance is in thousandths of a millimetre.

#include <QColor>
#include <QFont>
#include <QObject>

namespace Printed {
Q_NAMESPACE

enum class BandKind { PageStyle, Title, Header, GroupHeader, Detail, GroupFooter, Footer, Summary };
Q_ENUM_NS(BandKind)

enum class Alignment { Left, Centre, Right, Justified };
Q_ENUM_NS(Alignment)

enum class Stroke { None, Solid, Dash, Dot, DashDot };
Q_ENUM_NS(Stroke)

enum class Edge { Top, Bottom, Left, Right };
Q_ENUM_NS(Edge)

enum class Outline { Rectangle, RoundRectangle, Ellipse };
Q_ENUM_NS(Outline)

enum class Calculation { Sum, Count, Minimum, Maximum, Average };
Q_ENUM_NS(Calculation)

/// Text is measured and drawn at this one resolution, so that every device breaks the same lines.
constexpr int DotsPerInch = 720;
constexpr double DotsPerUnit = DotsPerInch / 25'400.0;

/// No position or size may be larger.
constexpr int LargestDistance = 5'000'000;

inline int unitsOfDots(double dots)
{
    return qRound(qBound(-1E9, dots / DotsPerUnit, 1E9));
}

} // namespace Printed

/// A rectangle on paper.
struct PaperArea {
    int left = 0;
    int top = 0;
    int width = 0;
    int height = 0;

    int right() const { return left + width; }
    int bottom() const { return top + height; }
    QRectF inDots() const;

    bool operator==(const PaperArea &) const = default;
};

struct ReportFont {
    Q_GADGET
    Q_PROPERTY(QString Name MEMBER Name)
    Q_PROPERTY(double Size MEMBER Size)
    Q_PROPERTY(bool Bold MEMBER Bold)
    Q_PROPERTY(bool Italic MEMBER Italic)
    Q_PROPERTY(bool Underline MEMBER Underline)
    Q_PROPERTY(bool StrikeOut MEMBER StrikeOut)
    Q_PROPERTY(QColor Color MEMBER Color)
    Q_CLASSINFO("default:Name", "'Arial'")
    Q_CLASSINFO("default:Bold", "False")
    Q_CLASSINFO("default:Italic", "False")
    Q_CLASSINFO("default:Underline", "False")
    Q_CLASSINFO("default:StrikeOut", "False")
    Q_CLASSINFO("default:Color", "0")

public:
    QString Name = QStringLiteral("Arial");
    double Size = 10; ///< in points
    bool Bold = false;
    bool Italic = false;
    bool Underline = false;
    bool StrikeOut = false;
    QColor Color = Qt::black;

    /// Sized in dots. A screen font that can't be scaled gives way to its nearest relative.
    QFont toFont() const;

    bool operator==(const ReportFont &) const = default;
};

struct ReportPen {
    Q_GADGET
    Q_PROPERTY(Printed::Stroke Style MEMBER Style)
    Q_PROPERTY(double Weight MEMBER Weight)
    Q_PROPERTY(QColor Color MEMBER Color)
    Q_CLASSINFO("default:Style", "Solid")
    Q_CLASSINFO("default:Color", "0")

public:
    Printed::Stroke Style = Printed::Stroke::Solid;
    double Weight = 0.5; ///< in points
    QColor Color = Qt::black;

    static ReportPen none() { return {.Style = Printed::Stroke::None}; }
    /// In dots.
    double width() const;
    QPen toPen() const;

    bool operator==(const ReportPen &) const = default;
};

struct ReportBrush {
    Q_GADGET
    Q_PROPERTY(QColor Color MEMBER Color)

public:
    QColor Color = Qt::white;

    bool operator==(const ReportBrush &) const = default;
};
