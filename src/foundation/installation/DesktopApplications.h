#pragma once

#include <QString>

/// Whether an application is installed for that media type. `ShellOpenFile` can't tell: the desktop takes
/// seconds to find out that it has none. Always true on other systems than Linux.
bool desktopHasApplicationFor(const QString &mediaType);
