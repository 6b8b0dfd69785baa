#pragma once

// The picture library beside the program and the shared image lists. Pictures are named by the constants of
// resources/pictures/table.txt: `pictureIcon(Picture::FileOpen)`, `LoadResBitmap(PictureName::Login256)`.

#include "pictures/Pictures.h"

#include <QIcon>
#include <QImage>

class QCursor;

/// Square pictures of one size, addressed by position.
class ImageList {
public:
    explicit ImageList(int size) : size_(size) {}

    int size() const { return size_; }
    int count() const { return static_cast<int>(entries_.size()); }
    /// Both are null outside the list, so -1 is "no picture". The icon stays sharp on dense screens.
    QImage image(int position) const;
    QIcon icon(int position) const;
    bool isPlaceholder(int position) const;

    /// Each gives the new position. `dense` is the same picture at twice the size, if there is one.
    int add(const QImage &image, const QImage &dense = {});
    int addPlaceholder();

private:
    struct Entry {
        QImage image;
        QImage dense;
        bool placeholder = false;
    };

    int size_;
    QList<Entry> entries_;
    mutable QHash<int, QIcon> icons_;
};

/// Each is filled from its names on first use and never changes afterwards.
const ImageList &GetImageList16();
const ImageList &GetImageList24();
const ImageList &GetImageList32();

/// The picture at that position of the 16- and 24-pixel lists, for actions, buttons and windows; null for -1.
QIcon pictureIcon(int position);

/// The names behind the lists; they start with those of the framework. A name is that of a picture in the
/// library, or "$" and a file whose icon is wanted, or "%" and a caption button.
QStringList &GetImageNames16();
QStringList &GetImageNames24();
QStringList &GetImageNames32();
void AddImageNames(const QStringList &names, QStringList &list, const QString &suffix, const QString &prefix);

/// Every name takes exactly one position: what can't be loaded becomes a crossed-out placeholder.
void FillImageList(const QStringList &names, ImageList &list);
/// Adds the desktop's icon of a file (`iconIndex` -1) or one of those in the file. Gives the position, or -1.
int AddFileIcon(ImageList &list, const QString &fileName, int iconIndex);
/// Draws "%TOOLCLOSE", "%TOOLMIN", "%TOOLMAX" or "%TOOLSRESTORE". Gives the position, or -1.
int AddCaptionButtonImage(ImageList &list, const QString &name);

/// Loads the picture library unless it is loaded; false when there is none.
bool GetBitmapLibrary();
void FreeBitmapLibrary();
/// A picture of the library, "IDB_LOGIN256"; null when there is none.
QImage LoadResBitmap(const QString &name);
/// The same with its sharper twin for dense screens.
QIcon loadResIcon(const QString &name);
/// The one of the two that suits the screens, in the size of the first.
QPixmap loadResPixmap(const QString &name);
/// A data file of the library, "FILE_ARCHIVAGECSS"; throws when there is none.
QByteArray LoadResData(const QString &name);

enum class DragCursor { Drag = 1, DragAdd, DragIn, DragAddIn };
/// The system's own drag cursor when the library is missing.
QCursor dragCursor(DragCursor kind);
