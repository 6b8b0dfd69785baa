#include "widgets/charts/ChartWidget.h"

#include <QBuffer>
#include <QKeyEvent>
#include <QPainter>
#include <QSvgGenerator>

ChartWidget::ChartWidget(QWidget *parent) : QWidget(parent)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void ChartWidget::setChart(Chart chart)
{
    chart_ = std::move(chart);
    setAccessibleName((chart_.title + ' ' + chart_.subtitle).trimmed());
    showPage(chart_.page);
}

void ChartWidget::showPage(int page)
{
    chart_.page = std::clamp(page, 0, chart_.pageCount() - 1);
    update();
    emit changed();
}

void ChartWidget::setEmptyText(const QString &text)
{
    emptyText_ = text;
    update();
}

void ChartWidget::drawOn(QPaintDevice &device) const
{
    // In pixels, so that every device gives the letters the size that they have here.
    QFont letters = font();
    letters.setPixelSize(fontInfo().pixelSize());
    const int margin = fontMetrics().height() / 2;

    QPainter painter(&device);
    painter.fillRect(rect(), Qt::white);
    painter.setFont(letters);
    painter.setPen(QColor(35, 38, 41));
    drawChart(painter, rect().adjusted(margin, margin, -margin, -margin), chart_);
    if (chart_.labels.isEmpty())
        painter.drawText(rect(), Qt::AlignCenter, emptyText_);
}

QImage ChartWidget::toImage() const
{
    QImage image(size() * devicePixelRatio(), QImage::Format_RGB32);
    image.setDevicePixelRatio(devicePixelRatio());
    drawOn(image);
    return image;
}

QByteArray ChartWidget::toSvg() const
{
    QBuffer file;
    QSvgGenerator generator;
    generator.setOutputDevice(&file);
    generator.setResolution(logicalDpiY());
    generator.setSize(size());
    generator.setViewBox(rect());
    // The generator writes these two as they come.
    generator.setTitle(chart_.title.toHtmlEscaped());
    generator.setDescription(chart_.subtitle.toHtmlEscaped());
    drawOn(generator);
    return file.data();
}

void ChartWidget::paintEvent(QPaintEvent *)
{
    drawOn(*this);
}

void ChartWidget::keyPressEvent(QKeyEvent *event)
{
    if (event->modifiers() & ~Qt::KeypadModifier)
        return QWidget::keyPressEvent(event);
    switch (event->key()) {
    case Qt::Key_Left:
    case Qt::Key_PageUp: return showPage(chart_.page - 1);
    case Qt::Key_Right:
    case Qt::Key_PageDown: return showPage(chart_.page + 1);
    case Qt::Key_Home: return showPage(0);
    case Qt::Key_End: return showPage(chart_.pageCount() - 1);
    default: QWidget::keyPressEvent(event);
    }
}

void ChartWidget::wheelEvent(QWheelEvent *event)
{
    if (chart_.pageCount() == 1)
        return event->ignore();
    wheelTurned_ += event->angleDelta().y();
    showPage(chart_.page - wheelTurned_ / QWheelEvent::DefaultDeltasPerStep);
    wheelTurned_ %= QWheelEvent::DefaultDeltasPerStep;
}
