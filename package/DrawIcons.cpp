// Build tool: draws vector pictures as icons in the usual sizes of a desktop.
//
// Usage: DrawIcons <folder of the icon theme> <picture.svg> <place in the theme, as apps/tarvos>…

#include <QDir>
#include <QGuiApplication>
#include <QPainter>
#include <QSvgRenderer>

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = QGuiApplication::arguments();
    for (qsizetype n = 2; n + 1 < arguments.size(); n += 2) {
        QSvgRenderer drawing(arguments[n]);
        for (const int size : {16, 22, 24, 32, 48, 64, 128, 256}) {
            QImage icon(size, size, QImage::Format_ARGB32_Premultiplied);
            icon.fill(Qt::transparent);
            QPainter painter(&icon);
            drawing.render(&painter);
            const QString file = QString("%1/%2x%2/%3.png").arg(arguments[1]).arg(size).arg(arguments[n + 1]);
            if (!drawing.isValid() || !QDir().mkpath(QFileInfo(file).path()) || !icon.save(file))
                qFatal("cannot draw %s", qUtf8Printable(file));
        }
    }
}
