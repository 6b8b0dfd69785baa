// The menus, tool bars and side bar of the main frame.

#include "controls/commands/BarLists.h"
#include "controls/panels/NavigationBar.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/ResellerTuning.h"
#include "foundation/options/ScreenSettings.h"
#include "platform/messages/Prompts.h"
#include "screens/frame/Desktop.h"
#include "screens/frame/MainFrame.h"
#include "screens/frame/OutsidePrograms.h"

#include <QDir>

namespace {

constexpr TextId OfficeGroup{55};
constexpr TextId ToolsGroup{56};
constexpr TextId FavouritesGroup{57};
constexpr TextId BackupItem{386};
constexpr TextId CalculatorItem{414};
constexpr TextId FileCategory{424};
constexpr TextId EditCategory{425};
constexpr TextId ViewCategory{426};
constexpr TextId WindowsCategory{427};
constexpr TextId ToolsCategory{428};
constexpr TextId MenusCategory{429};
constexpr TextId WebCategory{430};
constexpr TextId EditMenu{431};
constexpr TextId FileMenu{432};
constexpr TextId WebMenu{433};
constexpr TextId ToolsMenu{436};
constexpr TextId ToolBarsMenu{437};
constexpr TextId ViewMenu{438};
constexpr TextId WindowsMenu{439};
constexpr TextId ContextualGroup{440};
constexpr TextId MenuBarCaption{441};
constexpr TextId RecentFilesList{442};
constexpr TextId ToolBarsList{443};
constexpr TextId WindowsList{444};

constexpr char ContextualGroupName[] = "nbgContextual";
constexpr int HideMenuItem = 3;

QString sideBarLayoutFile()
{
    return JoinPath(TAppVars::GetAppDataFolder(), withExtension(fileNameOf(programFile()), ".nav"));
}

} // namespace

// Items and links

BarItem &TfrmMDI::NewBarButton(const QString &name, int inCategory, const QString &actionName)
{
    return bars_->addButton(name, action(actionName.isEmpty() ? "act" + name : actionName), inCategory);
}

BarSubMenu &TfrmMDI::NewSubMenu(const QString &name, const QString &caption, const QStringList &links,
                                int imageIndex)
{
    BarSubMenu &menu = bars_->addSubMenu(name, caption, category.menus);
    menu.action()->setIcon(pictureIcon(imageIndex));
    AddItemLinks(menu, links);
    return menu;
}

void TfrmMDI::AddItemLinks(BarLinks &to, const QStringList &links) const
{
    for (const QString &link : links)
        to.add(barItem(link.section('|', -1)), {.beginsGroup = link.startsWith('|')});
}

void TfrmMDI::InsertItemLink(BarLinks &to, const QString &link, const QString &after) const
{
    to.insertAfter(barItem(after), barItem(link.section('|', -1)), {.beginsGroup = link.startsWith('|')});
}

BarItem &TfrmMDI::barItem(const QString &name) const
{
    BarItem *item = bars_->findItem(name);
    CHECK_INVARIANT(item);
    return *item;
}

BarSubMenu &TfrmMDI::subMenu(const QString &name) const
{
    return dynamic_cast<BarSubMenu &>(barItem(name));
}

// Menus

void TfrmMDI::BuildBars()
{
    bars_ = new BarManager(this);
    bars_->setObjectName("BarManager");
    BuildBarCategories();
    BuildBarButtons();
    CreateMenus();
    CreateMenuBar();

    try {
        if (!FileExistsQuiet(GetToolBarLayoutFile()) && ForceFolders(TAppVars::GetAppDataFolder()))
            bars_->saveLayout(GetToolBarLayoutFile());
        bars_->loadLayout(GetMenuLayoutFile());
    } catch (const Error &error) {
        // The bars work as they were built.
        qWarning("%s", error.what());
    }
}

void TfrmMDI::BuildBarCategories()
{
    category = {
        .file = bars_->addCategory({LoadText(FileCategory)}),
        .edit = bars_->addCategory({LoadText(EditCategory)}),
        .view = bars_->addCategory({LoadText(ViewCategory)}),
        .windows = bars_->addCategory({LoadText(WindowsCategory)}),
        .tools = bars_->addCategory({LoadText(ToolsCategory)}),
        .help = bars_->addCategory({"?"}),
        .web = bars_->addCategory({LoadText(WebCategory)}),
        .debug = bars_->addCategory({"Debug", GetAppOptions().IsDebug(), false}),
        .menus = bars_->addCategory({LoadText(MenusCategory)}),
    };
}

void TfrmMDI::BuildBarButtons()
{
    const auto add = [this](int inCategory, const QStringList &names) {
        for (const QString &name : names)
            NewBarButton(name, inCategory);
    };
    add(category.debug,
        {"DebugActive", "DebugDeleteIni", "DebugEditLog", "DebugEditTips", "DebugReportDesign"});
    NewBarButton("DebugEditIni", category.debug, "actDebugEditINI");
    add(category.edit, {"EditCopy", "EditCut", "EditFind", "EditFindNext", "EditPaste", "EditProperty",
                        "EditRedo", "EditSelectAll", "EditUndo"});
    add(category.file,
        {"FileNew", "FileOpen", "FileClose", "FileDelete", "FileProperties", "FilePrint", "FileQuit"});
    add(category.help, {"HelpFinder", "HelpOnHelp", "HelpTips", "HelpWelcome", "HelpReadMe", "HelpUpdate",
                        "HelpOptionsUpdate", "HelpAbout"});
    add(category.tools, {"ToolsArchiving", "ToolsBackup", "ToolsRestore", "ToolsOptions", "ToolsUserFields"});
    add(category.view, {"ViewMDIBar", "ViewSideBar", "ViewRefreshData", "ViewStatusBar", "ViewToolBarCustom",
                        "ViewToolBarReinit", "ViewToolBarText"});
    add(category.windows, {"WinCascade", "WinTileVert", "WinArrange", "WinClose", "WinCloseAll"});
    NewBarButton("WinHori", category.windows, "actWinTileHori");
    add(category.web,
        {"WebProductPage", "WebUpdate", "WebAdminSave", "WebDownload", "WebHome", "WebSupport"});

    barItem("HelpOnHelp").setVisible(false);
    barItem("HelpReadMe").setVisible(!FindReadMeFile().isEmpty());
    barItem("ToolsArchiving").setVisible(GetAppVars().HasArchiving());
    barItem("WebAdminSave").setVisible(offersOnlineBackup());

    recent_ = &bars_->addList<TBarListMRU>("FileMRU", LoadText(RecentFilesList), category.file);
    recent_->OnClick = [this] { openRecentFile(); };
    LoadMRUList();
    bars_->addList<TBarListBars>("ViewToolBarList", LoadText(ToolBarsList), category.view);
    bars_->addList<TBarListWindows>("WinList", LoadText(WindowsList), category.windows).SetWindows(desktop_);
    tuneWebButtons();
}

void TfrmMDI::CreateMenus()
{
    NewSubMenu("Debug", "Debug",
               {"DebugActive", "|DebugEditLog", "DebugEditIni", "DebugDeleteIni", "DebugEditTips",
                "DebugReportDesign"})
        .setVisible(GetAppOptions().IsDebug());
    NewSubMenu("Edit", LoadText(EditMenu),
               {"EditUndo", "EditRedo", "|EditCut", "EditCopy", "EditPaste", "|EditSelectAll", "|EditFind",
                "EditFindNext", "|EditProperty"});
    NewSubMenu("File", LoadText(FileMenu),
               {"FileNew", "FileOpen", "|FileClose", "|FileDelete", "|FileProperties", "FilePrint",
                "|FileMRU", "|FileQuit"});
    NewSubMenu("Help", "&?",
               {"HelpFinder", "HelpOnHelp", "|HelpTips", "HelpWelcome", "|HelpReadMe", "|HelpUpdate",
                "HelpOptionsUpdate", "|HelpAbout"});
    NewSubMenu("Tools", LoadText(ToolsMenu),
               {"ToolsBackup", "ToolsRestore", "|ToolsUserFields", "|ToolsOptions"});
    NewSubMenu("ViewToolBar", LoadText(ToolBarsMenu),
               {"ViewToolBarList", "|ViewToolBarText", "|ViewToolBarCustom", "|ViewToolBarReinit"});
    NewSubMenu("View", LoadText(ViewMenu),
               {"ViewToolBar", "ViewMDIBar", "ViewSideBar", "ViewStatusBar", "|ViewRefreshData"});
    NewSubMenu(
        "Windows", LoadText(WindowsMenu),
        {"WinCascade", "WinTileVert", "WinHori", "WinArrange", "|WinClose", "|WinCloseAll", "|WinList"});
    NewSubMenu("Web", LoadText(WebMenu), {"WebHome", "WebProductPage", "|WebDownload", "WebSupport"});
    if (offersOnlineBackup())
        AddItemLinks(subMenu("Web"), {"|WebAdminSave"});
    BuildTunedMenus();
}

void TfrmMDI::CreateMenuBar()
{
    AddItemLinks(bars_->addMenuBar("Menus", LoadText(MenuBarCaption), *this),
                 {"File", "Edit", "View", "Tools", "Web", "Windows", "Help", "Debug"});
}

// A reseller's entries

void TfrmMDI::tuneWebButtons()
{
    const QHash<QString, QString> buttons{
        {"velwebsite", "WebHome"}, {"softwebsite", "WebProductPage"}, {"download", "WebDownload"}};
    for (const TTuningMenu &entry : GetAppTuning().Menus) {
        BarItem *button = bars_->findItem(buttons.value(entry.MenuItem.toLower()));
        if (!button)
            continue;
        if (entry.Action == HideMenuItem)
            button->setVisible(false);
        if (!entry.Caption.isEmpty())
            button->action()->setText(entry.Caption);
    }
}

void TfrmMDI::BuildTunedMenus()
{
    QSet<int> begun;
    const TTuningMenus &entries = GetAppTuning().Menus;
    for (int position = 0; position < entries.size(); ++position) {
        const TTuningMenu &entry = entries[position];
        const bool onWeb = entry.Location == 1;
        if (entry.Caption.isEmpty() || !entry.MenuItem.isEmpty() || !(onWeb || entry.Location == 2))
            continue;

        const QString name = "TunedMenu" + QString::number(position);
        TEAction &tuned = newAction({"act" + name, entry.Caption, -1, [entry] {
                                         const bool runs = entry.Action == TTuningMenu::RunCommand;
                                         startProgram(entry.Command, runs ? entry.Param : QString());
                                     }});
        tuned.Tag = position;
        tuned.setEnabled(entry.Action == TTuningMenu::OpenCommand || entry.Action == TTuningMenu::RunCommand);
        if (FileExistsQuiet(entry.Icon))
            tuned.setIcon(loadPictureOrTell(entry.Icon));
        subMenu(onWeb ? "Web" : "Tools")
            .add(NewBarButton(name, onWeb ? category.web : category.tools),
                 {.beginsGroup = !begun.contains(entry.Location)});
        begun << entry.Location;
    }
}

// Side bar

void TfrmMDI::BuildSideBar()
{
    BuildNavBar();
    if (ShowContextualGroup) {
        SideBarGroup &group = sideBar_->addGroup({.name = ContextualGroupName,
                                                  .caption = LoadText(ContextualGroup),
                                                  .icon = pictureIcon(Picture::Boussole),
                                                  .locked = true,
                                                  .roomForLinks = 8});
        sideBar_->moveGroup(group, 0);
        sideBar_->setActiveGroup(&group);
    }
    sideBar_->LoadLayout(sideBarLayoutFile());
    if (SideBarGroup *office = sideBar_->findGroup("nbgMS"))
        office->visible = !office->links.isEmpty();
    ShowFormActions({});
    sideBar_->refresh();
    UpdateTitle();
}

void TfrmMDI::BuildNavBar()
{
    sideBar_->addGroup({.name = "nbgFavoris", .caption = LoadText(FavouritesGroup)});

    SideBarGroup &tools = sideBar_->addGroup({.name = "nbgTools", .caption = LoadText(ToolsGroup)});
    if (TEAction &calculator = action("actToolsCalculatrice"); calculator.isEnabled())
        NewSideBarItem("nbiCalculatrice", tools, calculator, LoadText(CalculatorItem));
    NewSideBarItem("nbiSauvegarde", tools, action("actToolsBackup"), LoadText(BackupItem));

    SideBarGroup &office = sideBar_->addGroup({.name = "nbgMS", .caption = LoadText(OfficeGroup)});
    for (const OutsideProgram &program : installedPrograms()) {
        TEAction &start = newAction({"act" + program.name, program.caption, program.imageIndex,
                                     [file = program.file] { startProgram(file); }});
        NewSideBarItem("nbi" + program.name, program.isMakers ? tools : office, start);
    }
}

SideBarItem &TfrmMDI::NewSideBarItem(const QString &name, SideBarGroup &group, QAction &itemAction,
                                     const QString &caption)
{
    return sideBar_->addItem(group, {.name = name, .action = &itemAction, .caption = caption});
}

void TfrmMDI::ShowFormActions(const TNavigatorFormActions &actions)
{
    SideBarGroup *group = sideBar_->findGroup(ContextualGroupName);
    if (!group)
        return;
    sideBar_->deleteItems(*group);
    for (const int buttonGroup : {TNavigatorFormAction::Secondary, TNavigatorFormAction::SideBarOnly}) {
        for (const TNavigatorFormAction &entry : actions) {
            if (entry.Group == buttonGroup && entry.Action)
                NewSideBarItem("nbi" + entry.Action->objectName(), *group, *entry.Action);
        }
    }
    NewSideBarItem("nbiactNavHelp", *group, action("actNavHelp"));
    group->expanded = group->expanded || !actions.isEmpty();
    sideBar_->refresh();
}

void TfrmMDI::ClearSideBar()
{
    sideBar_->clear();
}

void TfrmMDI::SaveSideBarLayout()
{
    if (!sideBar_->groups().isEmpty())
        sideBar_->SaveLayout(sideBarLayoutFile(), {sideBar_->findGroup(ContextualGroupName)});
}
