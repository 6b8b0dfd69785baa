#include "reports/page/PageStyle.h"

#include "foundation/tools/TextTools.h"

#include <QPen>

namespace {

constexpr double DotsPerPoint = Printed::DotsPerInch / 72.0;

QString scalableFamily(const QString &name)
{
    if (TextInArray(name, {"Courier", "MS Serif"}))
        return "Courier New";
    if (TextInArray(name, {"", "Fixedsys", "Modern", "MS Sans Serif", "Small Fonts", "System", "Terminal"}))
        return "Arial";
    return name;
}

} // namespace

QRectF PaperArea::inDots() const
{
    using Printed::DotsPerUnit;
    return {left * DotsPerUnit, top * DotsPerUnit, width * DotsPerUnit, height * DotsPerUnit};
}

QFont ReportFont::toFont() const
{
    // A new QFont has to find its face again, which costs more than drawing a short text.
    static QHash<std::pair<QString, int>, QFont> fonts;
    const int dots = qRound(qBound(1.0, Size, 1000.0) * DotsPerPoint);
    const std::pair key(Name, dots << 4 | Bold << 3 | Italic << 2 | Underline << 1 | int(StrikeOut));
    if (const auto known = fonts.constFind(key); known != fonts.cend())
        return *known;

    QFont font(scalableFamily(Name));
    font.setPixelSize(dots);
    font.setBold(Bold);
    font.setItalic(Italic);
    font.setUnderline(Underline);
    font.setStrikeOut(StrikeOut);
    font.setHintingPreference(QFont::PreferNoHinting);
    if (fonts.isEmpty())
        qAddPostRoutine([] { fonts.clear(); });
    return fonts[key] = font;
}

double ReportPen::width() const
{
    return qBound(0.1, Weight, 100.0) * DotsPerPoint;
}

QPen ReportPen::toPen() const
{
    static_assert(int(Printed::Stroke::None) == Qt::NoPen &&
                  int(Printed::Stroke::DashDot) == Qt::DashDotLine);
    return {Color, width(), Qt::PenStyle(Style), Qt::SquareCap, Qt::MiterJoin};
}
