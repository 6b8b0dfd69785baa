#include "printing/designer/BandSheet.h"

#include "reports/components/Containers.h"
#include "reports/designer/LayoutEdits.h"

#include <QPainter>
#include <QPalette>

namespace {

constexpr int GridStep = 5000;
const QColor MarginColour{0xEC, 0xEE, 0xF1};
const QColor GridColour{0xEA, 0xEE, 0xF4};
const QColor OutlineColour{0x60, 0x78, 0x9C, 70};

int sound(int distance)
{
    return std::clamp(distance, 0, Printed::LargestDistance);
}

} // namespace

BandSheet::BandSheet(const ModelEditor &editor, double scale, int barHeight)
    : report_(editor.report()), sketcher_(report_), scale_(scale), barHeight_(barHeight),
      left_(Border + sound(report_.MarginLeft) * scale), bands_(bandsInOrder(editor.scope()))
{
    const int width = roomAcross(editor.scope());
    double top = Border;
    for (const ReportBand *band : std::as_const(bands_)) {
        const int height = sound(std::max(band->Height, contentHeight(*band)));
        bodies_[band] = {left_, top + barHeight, width * scale, height * scale};
        top = std::ceil(bodies_[band].bottom()) + GripHeight;
    }
    // There is room to drag the last band down.
    size_ = {paperWidth(report_) * scale + 2 * Border, top + 6 * barHeight};
}

int BandSheet::paperWidth(const TEpReport &report)
{
    return std::max(sound(report.PaperWidth), 20'000);
}

QRectF BandSheet::rectOf(const QObject &object) const
{
    const auto *component = qobject_cast<const ReportComponent *>(&object);
    return component ? rectIn(*object.parent(), component->area()) : bodies_.value(&object);
}

QRectF BandSheet::rectIn(const QObject &holder, const PaperArea &area) const
{
    return scaled(area).translated(rectOf(holder).topLeft());
}

QPoint BandSheet::positionIn(const QObject &holder, QPointF point) const
{
    return ((point - rectOf(holder).topLeft()) / scale_).toPoint();
}

ReportBand *BandSheet::bandAt(QPointF point) const
{
    for (ReportBand *band : bands_)
        if (point.y() < bodies_[band].bottom() + GripHeight)
            return band;
    return bands_.value(bands_.size() - 1);
}

ReportBand *BandSheet::gripAt(QPointF point) const
{
    ReportBand *band = bandAt(point);
    return band && acrossPaper(bodies_[band].bottom(), GripHeight).contains(point) ? band : nullptr;
}

ReportComponent *BandSheet::componentAt(QPointF point) const
{
    ReportComponent *found = nullptr;
    const auto surface = [](const ReportComponent &component) {
        return qint64(component.Width) * component.Height;
    };
    const auto search = [&](const auto &self, const ReportObject &holder) -> void {
        for (ReportComponent *component : holder.parts<ReportComponent>()) {
            if (touches(*component, point) &&
                (!found || found == &holder || surface(*component) <= surface(*found)))
                found = component;
            self(self, *component);
        }
    };
    if (const ReportBand *band = bandAt(point))
        search(search, *band);
    return found;
}

ReportObject *BandSheet::holderAt(QPointF point,
                                  const std::function<bool(const ReportObject &)> &suitable) const
{
    ReportObject *holder = bandAt(point);
    for (const ReportObject *searched = nullptr; holder != searched;) {
        searched = holder;
        for (TEpRegion *region : searched->parts<TEpRegion>())
            if (rectOf(*region).contains(point) && suitable(*region))
                holder = region;
    }
    return holder;
}

bool BandSheet::touches(const ReportComponent &component, QPointF point) const
{
    constexpr double LeastSide = 6;
    const QRectF rect = rectOf(component);
    const double x = std::max(LeastSide - rect.width(), 0.0) / 2,
                 y = std::max(LeastSide - rect.height(), 0.0) / 2;
    return rect.adjusted(-x, -y, x, y).contains(point);
}

void BandSheet::paint(QPainter &painter, const QRectF &visible, const QPalette &palette,
                      const Look &look) const
{
    for (const ReportBand *band : bands_)
        paintBand(painter, *band, palette, look);
    for (const ReportBand *band : bands_)
        for (ReportComponent *component : band->parts<ReportComponent>())
            if (const QRectF rect = rectOf(*component); rect.adjusted(-2, -2, 2, 2).intersects(visible))
                paintComponent(painter, *component, rect, look.leftOut);
}

void BandSheet::paintComponent(QPainter &painter, ReportComponent &component, const QRectF &rect,
                               const QList<ReportComponent *> &leftOut) const
{
    constexpr int AnyPaper = 100'000;
    if (leftOut.contains(&component))
        return;
    painter.save();
    if (!component.Visible)
        painter.setOpacity(painter.opacity() * 0.35);
    painter.setPen(
        QPen(OutlineColour, 1, qobject_cast<TEpRegion *>(&component) ? Qt::DashLine : Qt::SolidLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(rect);
    paintPage(painter,
              {.paper = {AnyPaper, AnyPaper},
               .commands = sketcher_.sketch(component, (rect.size() / scale_).toSize())},
              {rect.topLeft(), QSizeF(AnyPaper, AnyPaper) * scale_});
    for (ReportComponent *part : component.parts<ReportComponent>())
        paintComponent(painter, *part, scaled(part->area()).translated(rect.topLeft()), leftOut);
    painter.restore();
}

QRectF BandSheet::acrossPaper(double top, double height) const
{
    return {Border, top, size_.width() - 2 * Border, height};
}

QRectF BandSheet::scaled(const PaperArea &area) const
{
    return {area.left * scale_, area.top * scale_, area.width * scale_, area.height * scale_};
}

QString BandSheet::titleOf(const ReportBand &band) const
{
    const ReportGroup *group = band.group();
    return group && !group->BreakField.isEmpty()
               ? kindForUser(band) + ": " + sketcher_.aliasFor(*group, {}, group->BreakField)
               : kindForUser(band);
}

void BandSheet::paintBand(QPainter &painter, const ReportBand &band, const QPalette &palette,
                          const Look &look) const
{
    const QRectF body = bodies_[&band], bar = acrossPaper(body.top() - barHeight_, barHeight_);
    painter.fillRect(acrossPaper(body.top(), body.height()), MarginColour);
    painter.fillRect(body, Qt::white);
    if (band.Kind == Printed::BandKind::Detail && band.parent() == &report_ && report_.Columns > 1) {
        const double pitch =
            report_.ColumnPitch > 0 ? report_.ColumnPitch * scale_ : body.width() / report_.Columns;
        painter.fillRect(body.adjusted(std::min(pitch, body.width()), 0, 0, 0), MarginColour);
    }
    if (look.withGrid)
        paintGrid(painter, body);

    const bool isCurrent = &band == look.current;
    painter.fillRect(bar, isCurrent ? palette.highlight() : palette.button());
    painter.setPen(palette.color(isCurrent ? QPalette::HighlightedText : QPalette::ButtonText));
    const QRectF titles = bar.adjusted(6, 0, -6, 0);
    painter.drawText(titles, Qt::AlignVCenter, titleOf(band));
    painter.setOpacity(0.6);
    painter.drawText(titles, Qt::AlignVCenter | Qt::AlignRight, band.objectName());
    painter.setOpacity(1);
}

void BandSheet::paintGrid(QPainter &painter, const QRectF &body) const
{
    const double step = GridStep * scale_;
    painter.setPen(GridColour);
    for (int line = 1; line * step < body.width(); ++line) {
        const double x = body.left() + line * step;
        painter.drawLine(QLineF(x, body.top(), x, body.bottom() - 1));
    }
    for (int line = 1; line * step < body.height(); ++line) {
        const double y = body.top() + line * step;
        painter.drawLine(QLineF(body.left(), y, body.right() - 1, y));
    }
}
