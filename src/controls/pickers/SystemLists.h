#pragma once

// What the machine has: fonts, printers, and the icons of its files. Each list is made on first use.

#include <QHash>
#include <QIcon>
#include <QString>

/// Positions for `documentPicture`.
namespace DocumentPicture {
enum { DocSys, DocStd, Printer, PrinterD, PrinterNet, PrinterNetD, FontPs, FontTtf, FontMetric, FontRaster };
}

/// Null for any other position.
QIcon documentPicture(int position);

enum class FontType { Other = 0, Raster = 1, Device = 2, TrueType = 4 };

struct InstalledFont {
    QString name;
    FontType type = FontType::Other;
};

/// Sorted by name. Every font that scales counts as TrueType.
const QList<InstalledFont> &installedFonts();

/// The desktop's icons of files and folders, by position. An icon has all sizes.
class TESysImageList {
public:
    static TESysImageList &shared();

    QIcon icon(int position) const { return icons_.value(position); }

private:
    friend int GetSysImageIndex(TESysImageList &list, const QString &path, bool open);

    QList<QIcon> icons_{QIcon()};
    QHash<QString, int> positions_;
};

/// `path` is a file, of which only the type counts, a folder, or a place such as "Desktop" or "My Computer".
/// 0 when there is no icon.
int GetSysImageIndex(TESysImageList &list, const QString &path, bool open = false);

// The rest of the interface, which nothing in the program calls.

struct TEPrinterDevice {
    QString Driver;
    QString Device; ///< the printer's name
    QString Port;
    QString Server; ///< empty unless the name tells it
};

using TEPrinterList = QList<TEPrinterDevice>;

const TEPrinterList &installedPrinters();
