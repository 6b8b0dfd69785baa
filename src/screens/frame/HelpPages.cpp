#include "screens/frame/HelpPages.h"

#include "foundation/installation/DesktopApplications.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/files/IniFile.h"
#include "screens/frame/HelpWindow.h"
#include "screens/windows/ScreenRegistry.h"

#include <QApplication>

namespace {

QString helpFile(const QString &name)
{
    return JoinPath(GetAppOptions().PathHelp(), name);
}

int currentScreen()
{
    // A dialog that has no page of its own is explained with the window that it came from.
    const auto *modal = dynamic_cast<TfrmNavigator *>(QApplication::activeModalWidget());
    const TfrmNavigator *navigator = modal ? modal : activeNavigator();
    return navigator ? navigator->GetFormId() : Screen::None;
}

void openPage(const QString &file)
{
    if (helpIsInstalled() && !(desktopHasApplicationFor("x-scheme-handler/http") && ShellOpenFile(file)))
        showInHelpWindow(file);
}

} // namespace

bool helpIsInstalled()
{
    return FileExistsQuiet(helpFile("index.html"));
}

QString helpPageOf(int context, int screenId)
{
    const IniFile contents = IniFile::load(helpFile("contents.ini"));
    QString page = "index.html";
    if (screenId != Screen::None) {
        page = contents.value("screens", Screen::isList(screenId) ? "lists" : "records", page);
        page = contents.value("screens", QString::number(screenId), page);
    }
    return helpFile(contents.value("contexts", QString::number(context), page));
}

void showHelpPage(int context)
{
    openPage(helpPageOf(context, currentScreen()));
}

void showHelpContents()
{
    openPage(helpFile("index.html"));
}
