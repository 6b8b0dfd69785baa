#include "reports/components/Graphics.h"

#include "platform/files/Files.h"
#include "reports/ReportEnvironment.h"
#include "reports/page/Pictures.h"

#include <QBuffer>
#include <QImageReader>

using Printed::Edge;

namespace {

/// The picture with no more dots than print in its area, since each page and each file holds it whole: a
/// photograph as a logo has a hundred times as many.
QByteArray fitToPaper(const QByteArray &file, QSize room)
{
    constexpr double DotsPerUnit = 600 / 25'400.0;
    const QSize most = (QSizeF(room) * DotsPerUnit).toSize().expandedTo({1, 1});
    QBuffer buffer;
    buffer.setData(file);
    const QSize size = QImageReader(&buffer).size();
    if (size.width() <= most.width() && size.height() <= most.height())
        return file;
    QBuffer fitted;
    fitted.open(QIODevice::WriteOnly);
    return readPicture(file, most).save(&fitted, "PNG") ? fitted.data() : file;
}

} // namespace

int TEpLine::layOut(LayoutContext &context, const PaperArea &area)
{
    // Without an extent of its own, a line never hinders the cutting of its band.
    PaperArea line = area;
    if (Position == Edge::Top || Position == Edge::Bottom)
        line = {area.left, Position == Edge::Top ? area.top : area.bottom(), area.width, 0};
    context.draw(line, DrawLine{Pen, Position});
    return area.height;
}

int TEpShape::layOut(LayoutContext &context, const PaperArea &area)
{
    context.draw(area, DrawShape{Pen, fill(), Shape});
    return area.height;
}

int TSimpleGrid::layOut(LayoutContext &context, const PaperArea &area)
{
    const int pen = Printed::unitsOfDots(Pen.width());
    const int columnStep = std::max(area.width - pen, 0) / columns_;
    const int rowStep = std::max(area.height - pen, 0) / rows_;
    const PaperArea grid{area.left + pen / 2, area.top + pen / 2, columnStep * columns_, rowStep * rows_};
    if (!Transparent)
        context.draw(grid, DrawShape{ReportPen::none(), fill()});
    for (int i = 0; i <= (columnStep > 0 ? columns_ : 0); ++i)
        context.draw({grid.left + i * columnStep, grid.top, 0, grid.height}, DrawLine{Pen, Edge::Left});
    for (int i = 0; i <= (rowStep > 0 ? rows_ : 0); ++i)
        context.draw({grid.left, grid.top + i * rowStep, grid.width, 0}, DrawLine{Pen, Edge::Top});
    return area.height;
}

QByteArray loadReportPicture(const QString &name, const QString &imagesFolder)
{
    const bool absolute = QDir::isAbsolutePath(name);
    if (name.isEmpty() || (!absolute && imagesFolder.isEmpty()))
        return {};
    const QString path = findIgnoringCase(absolute ? name : pathInside(imagesFolder, name));
    return QFileInfo(path).isFile() && !QImageReader::imageFormat(path).isEmpty() ? readFile(path)
                                                                                  : QByteArray();
}

QVariant TEpImage::source(LayoutContext &) const
{
    return Picture.isEmpty() ? QVariant(FileName) : QVariant(Picture);
}

int TEpImage::layOut(LayoutContext &context, const PaperArea &area)
{
    const QVariant picture = source(context);
    const QSize room(area.width, area.height);
    if (picture != source_ || room != room_) {
        fitted_ =
            fitToPaper(varType(picture) == varBytes
                           ? valueAs<QByteArray>(picture)
                           : loadReportPicture(valueAs<QString>(picture), context.environment().imagesFolder),
                       room);
        source_ = picture;
        room_ = room;
    }
    if (!fitted_.isEmpty())
        context.draw(area, DrawPicture{fitted_, KeepProportions, Center});
    return area.height;
}

int TEpCheckBox::layOut(LayoutContext &context, const PaperArea &area)
{
    const int side = std::min(area.width, area.height);
    const PaperArea box{area.left + (area.width - side) / 2, area.top + (area.height - side) / 2, side, side};
    context.draw(box, DrawShape{Pen});
    if (Checked) {
        const QList<QPointF> tick{{0.15, 0.55}, {0.25, 0.45}, {0.41, 0.61},
                                  {0.76, 0.19}, {0.87, 0.28}, {0.42, 0.82}};
        context.draw(box, DrawFigure{{tick}, Pen.Color});
    }
    return area.height;
}

int TEpDBCheckBox::layOut(LayoutContext &context, const PaperArea &area)
{
    Checked = convertValue<bool>(context.field(*this).value()).value_or(false);
    return TEpCheckBox::layOut(context, area);
}
