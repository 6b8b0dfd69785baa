#include "screens/frame/Desktop.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "widgets/WindowTools.h"

#include <QApplication>
#include <QBitmap>
#include <QDir>
#include <QMdiSubWindow>
#include <QPainter>

namespace {

constexpr TextId PictureUnreadable{450};

constexpr QColor GroundTop{0xe6, 0xee, 0xf7};
constexpr QColor GroundFoot{0xbf, 0xd2, 0xe8};

} // namespace

QPixmap loadPictureOrTell(const QString &fileName)
{
    const QPixmap picture(fileName);
    if (picture.isNull())
        showError(FormatText(PictureUnreadable, QDir::toNativeSeparators(fileName)));
    return picture;
}

Desktop::Desktop()
{
    setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
}

void Desktop::LoadWallpaper()
{
    const TAppOptionsWallPaper &settings = *GetAppOptions().WallPaper();
    const QString file =
        FirstExistingFile({GetAppOptions().FondEcranFileName(), settings.FileName(),
                           withExtension(programFile(), ".bmp"), withExtension(programFile(), ".jpg")});
    wallpaper_ = settings.Active() && !file.isEmpty() ? loadPictureOrTell(file) : QPixmap();
    mode_ = settings.Mode();
    shrinksToFit_ = settings.Fit();
    if (!wallpaper_.isNull() && settings.Mapped())
        wallpaper_ = QPixmap::fromImage(wallpaper_.toImage().convertToFormat(QImage::Format_Grayscale8));
    if (!wallpaper_.isNull() && settings.Transparent()) {
        const QColor corner = wallpaper_.toImage().pixelColor(0, wallpaper_.height() - 1);
        wallpaper_.setMask(wallpaper_.createMaskFromColor(corner));
    }
    viewport()->update();
}

void Desktop::paintEvent(QPaintEvent *)
{
    QPainter painter(viewport());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const QRect area = viewport()->rect();
    QLinearGradient ground(area.topLeft(), area.bottomLeft());
    ground.setStops({{0, GroundTop}, {1, GroundFoot}});
    painter.fillRect(area, ground);
    if (wallpaper_.isNull())
        paintMark(painter, area);
    else
        paintWallpaper(painter, area);
}

void Desktop::paintWallpaper(QPainter &painter, const QRect &area) const
{
    if (mode_ == Tiled)
        return painter.drawTiledPixmap(area, wallpaper_);
    QRect place(QPoint(), mode_ == Stretched ? area.size() : wallpaper_.size());
    if (shrinksToFit_ && (place.width() > area.width() || place.height() > area.height()))
        place.setSize(place.size().scaled(area.size(), Qt::KeepAspectRatio));
    place.moveCenter(area.center());
    painter.drawPixmap(place, wallpaper_);
}

void Desktop::paintMark(QPainter &painter, const QRect &area) const
{
    constexpr int MarkSize = 64;
    QFont large = font();
    large.setPixelSize(MarkSize * 3 / 4);
    const QString &title = GetAppVars().ProductTitle;
    const int textLeft = MarkSize * 5 / 4;

    QRect mark(0, 0, textLeft + QFontMetrics(large).horizontalAdvance(title), MarkSize);
    mark.moveCenter(area.center());
    painter.setOpacity(0.3);
    QApplication::windowIcon().paint(&painter, QRect(mark.topLeft(), QSize(MarkSize, MarkSize)));
    painter.setFont(large);
    painter.setPen(GetAppVars().BandTextColor);
    painter.drawText(mark.adjusted(textLeft, 0, 0, 0), Qt::AlignVCenter | Qt::TextDontClip, title);
}

void Desktop::cascade()
{
    cascadeSubWindows();
    const QRect room(QPoint(), maximumViewportSize());
    for (QMdiSubWindow *window : openChildWindows(*this)) {
        if (!window->isMinimized() && room.contains(window->pos()))
            window->setGeometry(window->geometry() & room);
    }
}

void Desktop::tile(Qt::Orientation orientation)
{
    QList<QMdiSubWindow *> windows = openChildWindows(*this);
    windows.removeIf([](const QMdiSubWindow *window) { return window->isMinimized(); });
    const int count = int(windows.size());
    const QSize room = maximumViewportSize();
    for (int n = 0; n < count; ++n) {
        windows[n]->showNormal();
        if (orientation == Qt::Horizontal)
            windows[n]->setGeometry(room.width() * n / count, 0, room.width() / count, room.height());
        else
            windows[n]->setGeometry(0, room.height() * n / count, room.width(), room.height() / count);
    }
}

void Desktop::arrangeIcons()
{
    QPoint foot(0, viewport()->height());
    for (QMdiSubWindow *window : openChildWindows(*this)) {
        if (!window->isMinimized())
            continue;
        if (foot.x() > 0 && foot.x() + window->width() > viewport()->width())
            foot = {0, foot.y() - window->height()};
        window->move(foot.x(), foot.y() - window->height());
        foot.rx() += window->width();
    }
}
