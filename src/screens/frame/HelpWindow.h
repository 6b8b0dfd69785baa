#pragma once

#include <QString>

/// Shows a page of the help in a window of the program's own, for desktops without a browser. It stays usable
/// beside a modal dialog, and ends with it.
void showInHelpWindow(const QString &pageFile);
