#include "printing/output/FormatDevices.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/values/Collation.h"
#include "reports/export/FileDevices.h"

#include <QFileInfo>

namespace {

constexpr TextId AllFiles{512};

template <class Device, auto... Settings>
std::unique_ptr<ReportDevice> make(const QString &path)
{
    return std::make_unique<Device>(path, Settings...);
}

std::unique_ptr<ReportDevice> makePdf(const QString &path)
{
    return std::make_unique<PdfDevice>(path, QFileInfo(path).completeBaseName());
}

const TFormatDevice *findBy(const TFormatDevices &formats, QString TFormatDevice::*member,
                            const QString &text)
{
    const auto found =
        std::ranges::find_if(formats, [&](const auto &format) { return sameText(format.*member, text); });
    return found == formats.end() ? nullptr : &*found;
}

} // namespace

TFormatDevices TFormatDevices::standard()
{
    using Sheet = SpreadsheetDevice;
    const TAppVars &vars = GetAppVars();
    // clang-format off
    return {{
        {"PDF",     "pdf", LoadText(TextId{515}), true,  makePdf},
        {"BMP",     "bmp", LoadText(TextId{516}), true,  make<PictureDevice>},
        {"JPG",     "jpg", LoadText(TextId{517}), true,  make<PictureDevice>},
        {"TIF",     "tif", LoadText(TextId{518}), true,  make<PictureDevice>},
        {"HTML",    "htm", LoadText(TextId{519}), false, make<HtmlDevice>},
        {"EXCEL",   "xls", LoadText(TextId{520}), true,  make<Sheet, Sheet::Xls>},
        {"RTF",     "rtf", LoadText(TextId{521}), true,  make<RtfDevice>},
        {"Lotus",   "wk1", LoadText(TextId{522}), false, make<Sheet, Sheet::Wk1>},
        {"Quattro", "wq1", LoadText(TextId{523}), false, make<Sheet, Sheet::Wq1>},
        {Archive, vars.ArchiveExt, FormatText(TextId{524}, vars.ProductName), false, make<ArchiveDevice>},
    }};
    // clang-format on
}

const TFormatDevice *TFormatDevices::FindByKey(const QString &key) const
{
    return findBy(*this, &TFormatDevice::Key, key);
}

const TFormatDevice *TFormatDevices::FindByExtension(const QString &extension) const
{
    return findBy(*this, &TFormatDevice::Extension, extension);
}

QString TFormatDevices::GetFilter() const
{
    QString filter;
    for (const TFormatDevice &format : *this)
        filter += QString("%1 (*.%2)|*.%2|").arg(format.Description, format.Extension);
    return filter + LoadText(AllFiles) + " (*.*)|*.*";
}
