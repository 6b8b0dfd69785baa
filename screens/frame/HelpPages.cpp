#include "screens/frame/HelpPages.h"

#include "foundation/AppFiles.h"
#include "foundation/AppOptions.h"
#include "platform/IniFile.h"
#include "screens/AppForms.h"
#include "screens/frame/Programs.h"

#include <QApplication>

namespace {

QString helpFile(const QString &name)
{
    return JoinPath(GetAppOptions().PathHelp(), name);
}

int currentScreen()
{
    QWidget *modal = QApplication::activeModalWidget();
    const TfrmNavigator *navigator = modal ? dynamic_cast<TfrmNavigator *>(modal) : activeNavigator();
    return navigator ? navigator->GetFormId() : Screen::None;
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
    if (helpIsInstalled())
        startProgram(helpPageOf(context, currentScreen()));
}

void showHelpContents()
{
    if (helpIsInstalled())
        startProgram(helpFile("index.html"));
}
