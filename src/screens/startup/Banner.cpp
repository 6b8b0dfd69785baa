#include "screens/startup/Banner.h"

#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/VersionInfo.h"

#include <QPainter>

namespace {

constexpr QSize LargestPicture{700, 260};
constexpr QMargins AroundTitle{100, 0, 12, 8};

} // namespace

Banner::Banner(const QString &libraryPicture, const QString &pictureFile)
{
    const QPixmap own(pictureFile);
    picture_ = own.isNull() ? loadResIcon(libraryPicture) : QIcon(own);
    size_ = own.isNull() ? LoadResBitmap(libraryPicture).size() : picture_.actualSize(LargestPicture);
    setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Fixed);
}

void Banner::setTitle(const QString &title)
{
    title_ = title;
    setAccessibleName(title);
    update();
}

void Banner::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(rect(), picture_.pixmap(size_, devicePixelRatioF()));
    const QRect place = rect() - AroundTitle;
    painter.setFont(productTitleFont(title_.size() > 30 ? 26 : 36));
    painter.setPen(ProductTitleColor);
    painter.drawText(place, Qt::AlignVCenter,
                     painter.fontMetrics().elidedText(title_, Qt::ElideRight, place.width()));
}

QFont productTitleFont(int height)
{
    QFont font("Arial");
    // The height is that of a line; its letters take about this much of it.
    font.setPixelSize(height * 7 / 8);
    return font;
}

QString versionWithBuild()
{
    const FileVersion version = TVersionInfo().GetFileVersion();
    return QString("%1.%2.%3 (build %4)")
        .arg(version.major)
        .arg(version.minor)
        .arg(version.release)
        .arg(version.build);
}
