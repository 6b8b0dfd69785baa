#include "foundation/installation/DesktopApplications.h"

#include "platform/files/IniFile.h"

#include <QStandardPaths>

bool desktopHasApplicationFor([[maybe_unused]] const QString &mediaType)
{
#ifdef Q_OS_LINUX
    const QStringList lists =
        QStandardPaths::locateAll(QStandardPaths::ApplicationsLocation, "mimeinfo.cache");
    return std::ranges::any_of(lists, [&](const QString &list) {
        return !IniFile::load(list).value("MIME Cache", mediaType).isEmpty();
    });
#else
    return true;
#endif
}
