#include "controls/pickers/SystemLists.h"

#include "foundation/installation/PictureLibrary.h"

#include <QApplication>
#include <QFileIconProvider>
#include <QFontDatabase>
#include <QPrinterInfo>
#include <QStyle>

namespace {

QIcon standardIcon(QStyle::StandardPixmap which)
{
    return QApplication::style()->standardIcon(which);
}

std::optional<QIcon> iconOfPlace(const QString &name)
{
    constexpr std::pair<QStringView, QStyle::StandardPixmap> Places[] = {
        {u"Desktop", QStyle::SP_DesktopIcon},      {u"Control Panel", QStyle::SP_FileDialogDetailedView},
        {u"My Documents", QStyle::SP_DirHomeIcon}, {u"Recycle Bin", QStyle::SP_TrashIcon},
        {u"My Computer", QStyle::SP_ComputerIcon}, {u"Network Neighborhood", QStyle::SP_DriveNetIcon}};

    for (const auto &[place, picture] : Places) {
        if (place.compare(name, Qt::CaseInsensitive) == 0)
            return standardIcon(picture);
    }
    if (name.compare("Printers", Qt::CaseInsensitive) == 0)
        return documentPicture(DocumentPicture::Printer);
    return std::nullopt;
}

/// A shared printer is called "\\server\name" or "name@server".
QString serverOf(const QString &printer)
{
    return printer.startsWith("\\\\") ? printer.section('\\', 2, 2) : printer.section('@', 1);
}

} // namespace

QIcon documentPicture(int position)
{
    static const QList<QIcon> icons = [] {
        using namespace PictureName;
        QList<QIcon> loaded;
        for (const auto &name : QStringList{DocSys, DocStd, Printer, PrinterD, PrinterNet, PrinterNetD,
                                            FontPs, FontTtf, FontMetric, FontRaster})
            loaded << loadResIcon(name);
        return loaded;
    }();
    return icons.value(position);
}

const QList<InstalledFont> &installedFonts()
{
    static const QList<InstalledFont> fonts = [] {
        QStringList families = QFontDatabase::families();
        families.sort(Qt::CaseInsensitive);
        QList<InstalledFont> found;
        for (const QString &family : std::as_const(families)) {
            if (!QFontDatabase::isPrivateFamily(family))
                found.append({family, QFontDatabase::isSmoothlyScalable(family) ? FontType::TrueType
                                                                                : FontType::Raster});
        }
        return found;
    }();
    return fonts;
}

const TEPrinterList &installedPrinters()
{
    static const TEPrinterList printers = [] {
        TEPrinterList found;
        for (const QString &name : QPrinterInfo::availablePrinterNames())
            found.append({.Device = name, .Server = serverOf(name)});
        return found;
    }();
    return printers;
}

TESysImageList &TESysImageList::shared()
{
    static TESysImageList list;
    return list;
}

int GetSysImageIndex(TESysImageList &list, const QString &path, bool open)
{
    const QFileInfo file(path);
    const std::optional<QIcon> place = iconOfPlace(path);
    const bool folder = !place && file.isDir();
    const QString kind = place    ? path.toLower()
                         : folder ? QString(open ? "/open" : "/")
                                  : "*." + file.suffix().toLower();
    if (!list.positions_.contains(kind)) {
        const QIcon icon = place    ? *place
                           : folder ? standardIcon(open ? QStyle::SP_DirOpenIcon : QStyle::SP_DirIcon)
                                    : QFileIconProvider().icon(file);
        if (path.isEmpty() || icon.isNull())
            return 0;
        list.positions_.insert(kind, int(list.icons_.size()));
        list.icons_ << icon;
    }
    return list.positions_[kind];
}
