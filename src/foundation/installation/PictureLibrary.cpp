#include "foundation/installation/PictureLibrary.h"

#include "foundation/ProcessWide.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"

#include <QAbstractFileIconProvider>
#include <QCoreApplication>
#include <QCursor>
#include <QFile>
#include <QImageReader>
#include <QPainter>
#include <QResource>

namespace {

constexpr const char *LibraryRoot = ":/pictures/";
const QStringList CaptionButtons = {"%TOOLCLOSE", "%TOOLMIN", "%TOOLMAX", "%TOOLSRESTORE"};

/// The file of the library while it is loaded.
QString &loadedLibrary()
{
    static QString fileName;
    return fileName;
}

QImage denseTwinOf(const QString &name)
{
    return LoadResBitmap(name + "@2x");
}

QIcon iconOf(const QList<QImage> &images)
{
    QIcon icon;
    for (const QImage &image : images) {
        if (!image.isNull())
            icon.addPixmap(QPixmap::fromImage(image));
    }
    return icon;
}

/// `picture` in the middle of a square, shrunk if it is larger.
QImage fitted(const QImage &picture, int size)
{
    if (picture.isNull() || picture.size() == QSize(size, size))
        return picture;
    const QImage small = picture.width() > size || picture.height() > size
                             ? picture.scaled(size, size, Qt::KeepAspectRatio, Qt::SmoothTransformation)
                             : picture;
    return small.convertToFormat(QImage::Format_ARGB32_Premultiplied)
        .copy((small.width() - size) / 2, (small.height() - size) / 2, size, size);
}

/// An image of `size` pixels on which `draw` paints as on one of 16.
QImage drawn(int size, const std::function<void(QPainter &)> &draw)
{
    QImage image(size, size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(size / 16.0, size / 16.0);
    draw(painter);
    painter.end();
    return image;
}

void drawCross(QPainter &painter, const QRectF &area)
{
    painter.drawLine(area.topLeft(), area.bottomRight());
    painter.drawLine(area.topRight(), area.bottomLeft());
}

void drawPlaceholder(QPainter &painter)
{
    const QRectF frame(1.5, 1.5, 13, 13);
    painter.setPen(Qt::magenta);
    painter.drawRect(frame);
    drawCross(painter, frame);
}

void drawCaptionButton(QPainter &painter, qsizetype kind)
{
    enum { Close, Minimise, Maximise };
    const QRectF frame(3.5, 3.5, 9, 9);
    painter.setPen(QColor(0x23, 0x26, 0x29));
    if (kind == Close) {
        drawCross(painter, frame);
    } else if (kind == Minimise) {
        painter.drawLine(frame.bottomLeft(), frame.bottomRight());
    } else if (kind == Maximise) {
        painter.drawRect(frame);
    } else {
        painter.drawRect(QRectF(3.5, 5.5, 7, 7));
        painter.drawPolyline(QPolygonF({{5.5, 5.5}, {5.5, 3.5}, {12.5, 3.5}, {12.5, 10.5}, {10.5, 10.5}}));
    }
}

QImage desktopIconOf(const QFileInfo &file, int size)
{
    QIcon icon = QIcon::fromTheme(file.completeBaseName());
    if (icon.isNull())
        icon = QAbstractFileIconProvider().icon(file);
    const QImage image = icon.pixmap(QSize(size, size), 1).toImage();
    return image.isNull() ? LoadResBitmap(PictureName::Program) : image;
}

QImage imageInFile(const QString &fileName, int index)
{
    QImageReader reader(fileName);
    return index == 0 || reader.jumpToImage(index) ? reader.read() : QImage();
}

int addPicture(ImageList &list, const QString &name)
{
    const QImage image = LoadResBitmap(name);
    return image.isNull() ? -1 : list.add(image, denseTwinOf(name));
}

QStringList programIconNames()
{
    const QString windows = GetWindowsFolder();
    QStringList files = {windows.isEmpty() ? QString() : windows + "explorer.exe"};
    for (const char *program : {"msaccess.exe", "excel.exe", "frontpg.exe", "outlook.exe", "powerpnt.exe",
                                "winword.exe", "iexplore.exe"})
        files << GetAppPathsEntry(program);
    for (const char *application : {"Accounting", "Payroll", "FixedAssets", "FinancialStatements"})
        files << GetInstalledAppPath(application);
    QStringList names;
    AddImageNames(files, names, {}, "$");
    return names;
}

template <size_t Count>
QStringList libraryNames(const char *const (&table)[Count], const QString &suffix)
{
    QStringList names;
    AddImageNames({std::begin(table), std::end(table)}, names, suffix, "IDB_");
    return names;
}

struct SharedLists {
    std::optional<ImageList> small;
    std::optional<ImageList> medium;
    std::optional<ImageList> large;
    QHash<int, QIcon> icons;
};

const ImageList &filledOnce(std::optional<ImageList> &list, int size, const QStringList &names)
{
    if (!list)
        FillImageList(names, list.emplace(size));
    return *list;
}

/// What the list of `names` shows at `position`. Filling the whole list would decode hundreds of pictures.
QIcon iconAt(const QStringList &names, int position, int size)
{
    ImageList single(size);
    FillImageList(names.mid(position, 1), single);
    return single.icon(0);
}

} // namespace

QImage ImageList::image(int position) const
{
    return entries_.value(position).image;
}

QIcon ImageList::icon(int position) const
{
    if (position < 0 || position >= count())
        return {};
    QIcon &icon = icons_[position];
    if (icon.isNull())
        icon = iconOf({entries_[position].image, entries_[position].dense});
    return icon;
}

bool ImageList::isPlaceholder(int position) const
{
    return entries_.value(position).placeholder;
}

int ImageList::add(const QImage &image, const QImage &dense)
{
    entries_.append({fitted(image, size_), fitted(dense, 2 * size_)});
    return count() - 1;
}

int ImageList::addPlaceholder()
{
    entries_.append({drawn(size_, drawPlaceholder), {}, true});
    return count() - 1;
}

const ImageList &GetImageList16()
{
    return filledOnce(ProcessWide<SharedLists>::get().small, 16, GetImageNames16());
}

const ImageList &GetImageList24()
{
    return filledOnce(ProcessWide<SharedLists>::get().medium, 24, GetImageNames24());
}

const ImageList &GetImageList32()
{
    return filledOnce(ProcessWide<SharedLists>::get().large, 32, GetImageNames32());
}

QIcon pictureIcon(int position)
{
    QIcon &icon = ProcessWide<SharedLists>::get().icons[position];
    if (icon.isNull() && position >= 0) {
        for (const QIcon &sized :
             {iconAt(GetImageNames16(), position, 16), iconAt(GetImageNames24(), position, 24)}) {
            for (const QSize &size : sized.availableSizes())
                icon.addPixmap(sized.pixmap(size, 1));
        }
    }
    return icon;
}

QStringList &GetImageNames16()
{
    static QStringList names =
        libraryNames(PictureTable::Framework, {}) + programIconNames() + CaptionButtons;
    return names;
}

QStringList &GetImageNames24()
{
    static QStringList names =
        libraryNames(PictureTable::Framework, "24") + programIconNames() + CaptionButtons;
    return names;
}

QStringList &GetImageNames32()
{
    static QStringList names = libraryNames(PictureTable::Large, {}) + programIconNames();
    return names;
}

void AddImageNames(const QStringList &names, QStringList &list, const QString &suffix, const QString &prefix)
{
    for (const QString &name : names)
        list << prefix + name + suffix;
}

void FillImageList(const QStringList &names, ImageList &list)
{
    for (const QString &name : names) {
        const int position = name.startsWith('$')   ? AddFileIcon(list, name.mid(1), -1)
                             : name.startsWith('%') ? AddCaptionButtonImage(list, name)
                                                    : addPicture(list, name);
        if (position < 0)
            list.addPlaceholder();
    }
}

int AddFileIcon(ImageList &list, const QString &fileName, int iconIndex)
{
    const QFileInfo file(withForwardSlashes(fileName));
    if (!file.exists())
        return -1;
    const QImage image =
        iconIndex < 0 ? desktopIconOf(file, list.size()) : imageInFile(file.filePath(), iconIndex);
    return image.isNull() ? -1 : list.add(image);
}

int AddCaptionButtonImage(ImageList &list, const QString &name)
{
    const QString wanted = name.startsWith('%') ? name : '%' + name;
    const auto found = std::ranges::find_if(CaptionButtons,
                                            [&](const QString &button) { return button.startsWith(wanted); });
    if (wanted.size() < 2 || found == CaptionButtons.end())
        return -1;
    const auto draw = [&](QPainter &painter) { drawCaptionButton(painter, found - CaptionButtons.begin()); };
    return list.add(drawn(list.size(), draw), drawn(2 * list.size(), draw));
}

bool GetBitmapLibrary()
{
    if (loadedLibrary().isEmpty()) {
        const QString fileName = QCoreApplication::applicationDirPath() + "/Tarvos.DLB";
        if (QResource::registerResource(fileName))
            loadedLibrary() = fileName;
    }
    return !loadedLibrary().isEmpty();
}

void FreeBitmapLibrary()
{
    if (!loadedLibrary().isEmpty())
        QResource::unregisterResource(std::exchange(loadedLibrary(), {}));
}

QImage LoadResBitmap(const QString &name)
{
    QImage image;
    if (GetBitmapLibrary() && image.load(LibraryRoot + name + ".png", "PNG"))
        image.setDevicePixelRatio(1); // Qt would read "@2x" as a wish to halve it.
    return image;
}

QIcon loadResIcon(const QString &name)
{
    return iconOf({LoadResBitmap(name), denseTwinOf(name)});
}

QPixmap loadResPixmap(const QString &name)
{
    return loadResIcon(name).pixmap(LoadResBitmap(name).size());
}

QByteArray LoadResData(const QString &name)
{
    QFile file(LibraryRoot + name);
    if (!GetBitmapLibrary() || !file.open(QIODevice::ReadOnly))
        throw Error(Format(tr("La ressource %s est introuvable."), name));
    return file.readAll();
}

QCursor dragCursor(DragCursor kind)
{
    static const char *const names[] = {"CUR_DRAG", "CUR_DRAG_ADD", "CUR_DRAG_IN", "CUR_DRAG_ADDIN"};
    const QPixmap picture = loadResPixmap(names[static_cast<int>(kind) - 1]);
    if (!picture.isNull())
        return QCursor(picture, 1, 1);
    return kind == DragCursor::DragAdd || kind == DragCursor::DragAddIn ? Qt::DragCopyCursor
                                                                        : Qt::DragMoveCursor;
}
