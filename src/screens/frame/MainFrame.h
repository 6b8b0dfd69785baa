#pragma once

#include "controls/commands/Actions.h"
#include "foundation/ProcessWide.h"
#include "platform/messages/Broadcast.h"
#include "screens/MainCommands.h"
#include "screens/frame/OptionalData.h"

#include <QMainWindow>

class BarItem;
class BarLinks;
class BarManager;
class BarSubMenu;
class Desktop;
class QBoxLayout;
class TBarListMRU;
class TEdxNavBar;
class TEStatusBar;
class TMDITabControl;
class TNavigatorFormActions;
struct SideBarGroup;
struct SideBarItem;

/// The program's one main window: it hosts the navigators and carries menus, side bar, tabs and status bar.
/// It knows nothing of databases. A file closes only once all child windows have, and another opens only
/// after that.
///
/// Actions are found by their names ("actFileOpen"), bar items by theirs ("FileOpen"). An override of a
/// building step calls its base's first.
class TfrmMDI : public QMainWindow, public Creatable {
public:
    TfrmMDI();
    ~TfrmMDI() override;

    // The file

    /// An empty name stands for the current one. The user is asked when there is no such file. Nothing
    /// happens while Shift is held.
    void OpenFile(const QString &name = {}, bool askFile = false);
    /// The file stays open when a window refuses to close. `silent` offers no backup.
    void CloseFile(bool silent);
    virtual bool IsFileOpen() const { return false; }
    virtual bool IsExclusive() const { return false; }
    virtual QString GetFileName() const { return fileName_; }
    virtual void SetFileName(const QString &name) { fileName_ = name; }

    virtual void NewFile();
    virtual void ConvertFile() {}
    virtual void DeleteFile() { DoDeleteFile(); }
    virtual bool Backup() { return true; }
    virtual bool BackupOnClose(const QString & /*fileName*/) { return true; }
    virtual bool Restore() { return true; }
    virtual void ShowFileProperties();
    virtual void ShowOptions();
    const TDatabaseAdds &DatabaseAdds() const { return databaseAdds_; }

    /// Takes the recent files from the options.
    void LoadMRUList();
    QStringList recentFiles() const;

    // Windows and texts

    /// True when no child is left but `except`.
    bool CloseAllWindows(WindowId except = WindowId::None);
    void SetStatusText(const QString &text, bool processMessages = false);
    /// -1 stands for "not known".
    void SetPositionText(int position, int count);
    void SetUserText(const QString &text);
    void SetBaseText(const QString &text);
    void UpdateCaption();
    /// Brings title and status bar in line when the file has opened or closed.
    void UpdateState(bool force);

    /// Unless forced, both obey their option and Shift. True when a choice was run.
    bool ShowWelcome(bool force);
    void ShowTips(bool force);
    virtual void ExecuteWelcomeChoice(int choice);
    int ActiveHelpContext() const;

    // Its parts

    TEAction &action(const QString &name) const;
    BarManager &bars() const { return *bars_; }
    TEdxNavBar &sideBar() const { return *sideBar_; }
    virtual QString GetMenuLayoutFile() const;
    virtual QString GetToolBarLayoutFile() const;

    // The rest of the interface, which nothing in the program calls.

    void SetFileOpen(bool open);

protected:
    void opening() override;
    void closing() override;
    void closeEvent(QCloseEvent *event) override;
    QMenu *createPopupMenu() override { return nullptr; }

    // Building, in this order
    virtual void InitFrame();
    virtual void RestorePlacement();
    virtual void CreateActions();
    virtual void BuildBars();
    virtual void BuildBarCategories();
    virtual void BuildBarButtons();
    virtual void CreateMenus();
    virtual void CreateMenuBar();
    /// Shows the parts that the options ask for; it runs again when they change.
    virtual void RebuildFrame();
    virtual void BuildNavBar();
    virtual void RegisterDatabaseAdds(TDatabaseAdds &) {}
    virtual void SavePlacement();
    virtual void DestroyFrame();

    virtual bool DoNewFile() { return false; }
    virtual bool DoOpenFile(const QString & /*name*/) { return false; }
    virtual void DoCloseFile() {}
    virtual void DoDeleteFile() {}
    virtual void UpdateTitle() {}
    virtual void UpdateStatusBar();
    /// What follows the application's title while a file is open.
    virtual QString fileTitle() const;

    TEAction &newAction(ActionSpec spec, const QKeySequence &shortcut = {});
    TEAction::UpdateHandler whileFileIsOpen() const;
    /// An action that runs a place of `mainCommands()`.
    TEAction &newCommand(const QString &name, const QString &caption, const MainCommands::Run &place,
                         bool needsFile = true);
    virtual void runCommand(const MainCommands::Run &command) { command(); }

    /// A button for "act" + `name`, or for the action named.
    BarItem &NewBarButton(const QString &name, int category, const QString &actionName = {});
    /// `links` are names of items; "|" before one begins a group.
    BarSubMenu &NewSubMenu(const QString &name, const QString &caption, const QStringList &links,
                           int imageIndex = -1);
    void AddItemLinks(BarLinks &to, const QStringList &links) const;
    void InsertItemLink(BarLinks &to, const QString &link, const QString &after) const;
    BarItem &barItem(const QString &name) const;
    BarSubMenu &subMenu(const QString &name) const;
    SideBarItem &NewSideBarItem(const QString &name, SideBarGroup &group, QAction &action,
                                const QString &caption = {});

    struct {
        int file, edit, view, windows, tools, help, web, debug, menus;
    } category{};
    /// As the first of the recent files.
    void rememberFile(const QString &name);
    /// Tells the user of a recent file that has gone, and forgets it.
    bool isStillThere(const QString &recentFile);

    bool ShowContextualGroup = false;
    /// Offered for backup after `DoCloseFile`.
    QString closedFileName;

private:
    void createParts();
    void listen();
    void CreateStatusBar();
    void tellOfExport(const QString &path);
    void openRecentFile();
    void saveRecentFiles();
    void saveDesktop();

    void createFileActions();
    void createEditActions();
    void createViewActions();
    void createWindowActions();
    void createToolActions();
    void createHelpActions();
    void createWebActions();
    void createDebugActions();

    void tuneWebButtons();
    void BuildTunedMenus();

    void BuildSideBar();
    void ClearSideBar();
    void SaveSideBarLayout();
    void ShowFormActions(const TNavigatorFormActions &actions);

    Mailbox mailbox_;
    TEActionList *actions_ = nullptr;
    BarManager *bars_ = nullptr;
    TBarListMRU *recent_ = nullptr;
    Desktop *desktop_ = nullptr;
    TEdxNavBar *sideBar_ = nullptr;
    TMDITabControl *tabs_ = nullptr;
    TEStatusBar *statusBar_ = nullptr;
    QBoxLayout *columns_ = nullptr;
    QPointer<QWidget> focusedControl_; ///< stays while a menu has the focus
    TDatabaseAdds databaseAdds_;
    QString fileName_;
    bool wasOpen_ = false;
    bool ending_ = false;
};

/// Made on the first call, which throws when no class is registered.
TfrmMDI &MainWindow();
/// Null before that, and after `FreeMainWindow`.
TfrmMDI *existingMainWindow();
void FreeMainWindow();

std::function<std::unique_ptr<TfrmMDI>()> &mainWindowClass();
template <class T>
void RegisterMainWindowClass()
{
    mainWindowClass() = [] { return create<T>(); };
}

/// A reseller's title, else the product's.
QString applicationTitle();
bool shiftIsHeld();
/// Opens one of the link templates of the application variables in the browser.
void openWebLink(const QString &linkTemplate);
