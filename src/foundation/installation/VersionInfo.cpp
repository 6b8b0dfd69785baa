#include "foundation/installation/VersionInfo.h"

#include "foundation/Version.h"
#include "platform/values/Format.h"

FileVersion TVersionInfo::GetFileVersion() const
{
    return {TARVOS_VERSION};
}

QString TVersionInfo::GetTranslationText() const
{
    return "0C0A04E4";
}

QString TVersionInfo::GetStringValue(const QString &key) const
{
    const QHash<QString, QString> values{
        {"ProductName", "Tarvos"},
        {"FileDescription", "Tarvos, gestión comercial"},
        {"FileVersion", VersionToStr(GetFileVersion())},
        {"ProductVersion", VersionToStr(GetFileVersion())},
        {"LegalCopyright", "© Los autores de Tarvos"},
    };
    return values.value(key);
}

QString VersionToStr(const FileVersion &version)
{
    return Format("%d.%d.%d.%d", version.major, version.minor, version.release, version.build);
}

QString GetVersionCode(const FileVersion &version)
{
    return Format("%.2d%.2d", version.major, version.minor);
}
