#pragma once

#include <QMdiArea>
#include <QPixmap>

/// The ground on which the child windows lie. It shows the user's wallpaper, or else the product's mark.
class Desktop : public QMdiArea {
public:
    Desktop();

    /// As the options ask. A picture that can't be read is reported and left out.
    void LoadWallpaper();
    /// Side by side, or one above the other.
    void tile(Qt::Orientation orientation);
    /// No window reaches beyond the area, as it would with Qt's own cascade.
    void cascade();
    /// Lines the minimized windows up along the foot.
    void arrangeIcons();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    enum Mode { Tiled, Centred, Stretched };

    void paintWallpaper(QPainter &painter, const QRect &area) const;
    void paintMark(QPainter &painter, const QRect &area) const;

    QPixmap wallpaper_;
    int mode_ = Centred;
    bool shrinksToFit_ = true;
};

/// Null, of which the user is told, when the file is no picture.
QPixmap loadPictureOrTell(const QString &fileName);
