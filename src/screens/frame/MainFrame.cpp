#include "screens/frame/MainFrame.h"

#include "controls/commands/BarLists.h"
#include "controls/panels/NavigationBar.h"
#include "controls/panels/WindowTabs.h"
#include "controls/rich_text/RichEdit.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/options/PendingCommands.h"
#include "foundation/options/ResellerTuning.h"
#include "foundation/rights/ProductRights.h"
#include "platform/messages/ExportNotice.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "screens/frame/Desktop.h"
#include "screens/frame/HelpPages.h"
#include "screens/startup/TipsDialog.h"
#include "screens/startup/WelcomeDialog.h"
#include "screens/windows/NarrowWindow.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/HelpContext.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QDir>
#include <QMenuBar>
#include <QScreen>

namespace {

constexpr TextId StatusHint{403};
constexpr TextId ProgressHint{404};
constexpr TextId PositionHint{406};
constexpr TextId AccessHint{407};
constexpr TextId UserHint{408};
constexpr TextId IdleStatus{409};
constexpr TextId CompanyFiles{445};
constexpr TextId AllFiles{446};
constexpr TextId RecentFileMissing{447};

enum Panel { StatusTextPanel, ProgressPanel, PositionPanel, AccessPanel, UserPanel, BasePanel };
enum SavedState { Normal, Minimized, Maximized };

TfrmMDI *mainWindow = nullptr;

QString askForCompanyFile()
{
    const TAppVars &vars = GetAppVars();
    const QString filter =
        QString("%1 %2 (*.%3)|*.%3|%4 (*.*)|*.*")
            .arg(LoadText(CompanyFiles), vars.ProductName, vars.DataFileExt, LoadText(AllFiles));
    const FileDialog dialog{
        .DefaultExt = vars.DataFileExt, .Filter = filter, .InitialDir = GetAppOptions().PathData()};
    return ExecuteFileDialog(dialog).value_or(QString());
}

bool todayIsBackupDay()
{
    const int fromSunday = today().dayOfWeek() % 7;
    return GetAppOptions().BackupDays().testFlag(ToptBackupDay(1 << fromSunday));
}

QString layoutFile(const QString &suffix)
{
    return JoinPath(TAppVars::GetAppDataFolder(), withExtension(fileNameOf(programFile()), {}) + suffix);
}

/// A place that was saved when there were other screens, or larger ones.
QRect broughtBack(QRect place)
{
    QRegion hidden(place);
    for (const QScreen *screen : QGuiApplication::screens())
        hidden -= screen->availableGeometry();
    if (hidden.isEmpty())
        return place;

    const QScreen *screen = QGuiApplication::screenAt(place.center());
    const QRect room = roomOn(screen ? *screen : *QGuiApplication::primaryScreen());
    place.setSize(place.size().boundedTo(room.size()));
    const QPoint farthest = room.bottomRight() - QPoint(place.width() - 1, place.height() - 1);
    place.moveTo(std::clamp(place.left(), room.left(), farthest.x()),
                 std::clamp(place.top(), room.top(), farthest.y()));
    return place;
}

} // namespace

// Birth and death

TfrmMDI::TfrmMDI() = default;
TfrmMDI::~TfrmMDI() = default;

void TfrmMDI::opening()
{
    Creatable::opening();
    mailbox_.becomeMain();
    InitFrame();
    listen();
    UpdateState(true);
}

void TfrmMDI::InitFrame()
{
    setHelpViewer(showHelpPage);
    createParts();
    RestorePlacement();
    CreateActions();
    BuildBars();
    RebuildFrame();
    RegisterDatabaseAdds(databaseAdds_);
}

void TfrmMDI::createParts()
{
    actions_ = new TEActionList(this);
    desktop_ = new Desktop;
    tabs_ = new TMDITabControl;
    tabs_->setObjectName("MDIBar");
    sideBar_ = new TEdxNavBar;
    sideBar_->setObjectName("SideBar");
    sideBar_->setFixedWidth(fontMetrics().horizontalAdvance('0') * 28);

    auto *windows = new QVBoxLayout;
    windows->addWidget(desktop_, 1);
    windows->addWidget(tabs_);
    setCentralWidget(new QWidget);
    columns_ = new QHBoxLayout(centralWidget());
    columns_->setContentsMargins({});
    columns_->setSpacing(0);
    columns_->addLayout(windows, 1);
    columns_->addWidget(sideBar_);

    CreateStatusBar();
    tabs_->SetMDIForm(this);
    setNavigatorArea(desktop_);
}

void TfrmMDI::listen()
{
    mailbox_.on<WM_OPTIONSCHANGED>([this](auto &message) {
        if (message.rebuildFrame)
            RebuildFrame();
        UpdateCaption();
    });
    mailbox_.on<WM_SHOWSTATUS>([this](auto &message) { SetStatusText(message.text); });
    mailbox_.on<FileExported>([this](auto &message) { tellOfExport(message.path); });
    mailbox_.on<WM_SHOWPOSITION>([this](auto &message) { SetPositionText(message.position, message.count); });
    mailbox_.on<WM_SHOWUSER>([this](auto &message) { SetUserText(message.text); });
    mailbox_.on<WM_CLOSEWINDOWS>(
        [this](auto &message) { message.noneLeft = CloseAllWindows(message.except); });
    mailbox_.on<CompanyRestored>([this](auto &message) {
        if (!message.other.isEmpty()) {
            rememberFile(message.other);
            putAside(message.other, true);
        }
        rememberFile(message.chosen);
        putAside(message.chosen, false);
    });
    mailbox_.on<WM_SHOWFORMACTIONS>([this](auto &message) { ShowFormActions(message.actions); });
    mailbox_.on<WM_CLEARFORMACTIONS>([this](auto &) { ShowFormActions({}); });
    mailbox_.on<WM_RUNCMDS>([](auto &) { GetCommandWindow().ExecuteCommands(); });

    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *control) {
        if (!control || qobject_cast<QMenuBar *>(control) || qobject_cast<QMenu *>(control))
            return;
        focusedControl_ = control;
        SetStatusText(control->statusTip());
    });
}

void TfrmMDI::RebuildFrame()
{
    const TAppOptions &options = GetAppOptions();
    statusBar_->setVisible(options.ShowStatusBar());
    tabs_->setVisible(options.ShowMDIBar());

    SaveSideBarLayout();
    ClearSideBar();
    columns_->setDirection(options.ShowSideBar() == ssbLeft ? QBoxLayout::RightToLeft
                                                            : QBoxLayout::LeftToRight);
    sideBar_->setVisible(options.SideBarIsVisible());
    if (options.SideBarIsVisible()) {
        BuildSideBar();
        if (const TfrmNavigator *active = activeNavigator())
            sendMessage(active->Handle(), WM_UPDATEFORMACTIONS{});
    }

    desktop_->LoadWallpaper();
    bars_->setStyle(options.Flat() ? BarManagerStyleForOS() : BarStyle::Standard);
    bars_->setShowHints(options.ShowHint());
    bars_->setShowCaptions(options.ShowToolBarText());
    UpdateCaption();
    SetRichEditDefaultFont(options.RTFFontName(), options.RTFFontSize());
}

void TfrmMDI::closeEvent(QCloseEvent *event)
{
    const bool closed = !Uninterrupted::isActive() && guarded([this] { CloseFile(false); }) && !IsFileOpen();
    event->setAccepted(closed);
    if (closed)
        guarded([this] { saveDesktop(); });
}

void TfrmMDI::saveDesktop()
{
    SavePlacement();
    if (!GetAppOptions().AutoSaveDesktop())
        return;
    bars_->saveLayout(GetMenuLayoutFile());
}

void TfrmMDI::closing()
{
    ending_ = true;
    // The focus moves once more when only the bare widget is left of this window.
    disconnect(qApp, &QApplication::focusChanged, this, nullptr);
    guarded([this] { CloseFile(true); });
    DestroyFrame();
    Creatable::closing();
}

void TfrmMDI::DestroyFrame()
{
    mailbox_.close();
    setHelpViewer({});
    if (!sideBar_)
        return;
    SaveSideBarLayout();
    tabs_->SetMDIForm(nullptr);
    // Windows that refused to close end here, while their database still exists.
    qDeleteAll(childNavigators());
    setNavigatorArea(nullptr);
    delete std::exchange(bars_, nullptr);
}

// Placement

void TfrmMDI::RestorePlacement()
{
    const TAppOptions &options = GetAppOptions();
    const QRect saved(options.FormLeft(), options.FormTop(), options.FormWidth(), options.FormHeight());
    setGeometry(saved.isValid() ? broughtBack(saved) : roomOn(*screen()));

    if (options.FormState() < 0 || options.FormState() == Maximized)
        setWindowState(Qt::WindowMaximized);
    else if (options.FormState() == Minimized)
        setWindowState(Qt::WindowMinimized);
}

void TfrmMDI::SavePlacement()
{
    TAppOptions &options = GetAppOptions();
    const QRect place = normalGeometry().isValid() ? normalGeometry() : geometry();
    options.SetFormLeft(place.left());
    options.SetFormTop(place.top());
    options.SetFormWidth(place.width());
    options.SetFormHeight(place.height());
    options.SetFormState(isMaximized() ? Maximized : Normal);
}

QString TfrmMDI::GetMenuLayoutFile() const
{
    return layoutFile('.' + GetAppVars().ToolBarExt);
}

QString TfrmMDI::GetToolBarLayoutFile() const
{
    return layoutFile("ToolBar." + GetAppVars().ToolBarExt);
}

// The file

void TfrmMDI::OpenFile(const QString &name, bool askFile)
{
    if (shiftIsHeld())
        return;
    QString file = name.isEmpty() ? GetFileName() : name;
    if (askFile || !FileExistsQuiet(file))
        file = askForCompanyFile();
    if (file.isEmpty())
        return;

    CloseFile(false);
    if (IsFileOpen())
        return;
    if (DoOpenFile(file))
        rememberFile(file);
    UpdateState(false);
}

void TfrmMDI::CloseFile(bool silent)
{
    const bool closes = IsFileOpen() && CloseAllWindows();
    // Asked while the user is still known.
    const bool offersBackup =
        closes && !silent && todayIsBackupDay() && CheckUserRight(Right::Backup, RightBit::Access, true);
    if (closes)
        DoCloseFile();
    UpdateState(false);
    if (offersBackup)
        BackupOnClose(closedFileName);
}

void TfrmMDI::SetFileOpen(bool open)
{
    if (open && !IsFileOpen())
        OpenFile();
    else if (!open)
        CloseFile(false);
}

void TfrmMDI::NewFile()
{
    if (DoNewFile())
        rememberFile(GetFileName());
    UpdateState(true);
}

void TfrmMDI::ShowFileProperties()
{
    const QString former = GetAppOptions().GetLastFile();
    mainCommands().fileProperties();
    // He may have said there that this copy opens at the start, not another. The icon on the desktop follows.
    // If he has put this one aside, its own icon must not lead into his company.
    const QString chosen = GetAppOptions().GetLastFile();
    if (chosen != former && chosen == GetFileName() && sameText(fileNameOf(chosen), fileNameOf(former)))
        guarded([&] { redirectDesktopShortcuts(former, chosen); });
}

void TfrmMDI::ShowOptions()
{
    mainCommands().options();
    bars_->setShowHints(GetAppOptions().ShowHint());
}

void TfrmMDI::LoadMRUList()
{
    recent_->SetMaxMRUItems(GetAppOptions().MRUMax());
    recent_->Items.Assign(GetAppOptions().MRUList());
}

QStringList TfrmMDI::recentFiles() const
{
    return recent_->Items.Strings();
}

void TfrmMDI::rememberFile(const QString &name)
{
    recent_->Items.AddItem(QFileInfo(name).absoluteFilePath());
    saveRecentFiles();
}

void TfrmMDI::saveRecentFiles()
{
    // At once: after a power cut the welcome screen would know of no company, and offer to create one.
    TAppOptions &options = GetAppOptions();
    if (options.MRUList() == recentFiles())
        return;
    options.SetMRUList(recentFiles());
    if (options.SaveOnDestroy)
        options.SaveToFile();
    UpdateCaption();
}

bool TfrmMDI::isStillThere(const QString &recentFile)
{
    if (FileExistsQuiet(recentFile))
        return true;
    showWarning(FormatText(RecentFileMissing, QDir::toNativeSeparators(recentFile)));
    recent_->Items.Remove(recentFile);
    saveRecentFiles();
    return false;
}

void TfrmMDI::openRecentFile()
{
    if (const QString file = recent_->GetSelected(); isStillThere(file))
        OpenFile(file);
}

bool TfrmMDI::CloseAllWindows(WindowId except)
{
    bool noneLeft = false;
    guarded([&] { noneLeft = closeNavigators(except); });
    if (childNavigators().isEmpty()) {
        ShowFormActions({});
        SetPositionText(-1, -1);
    }
    return noneLeft;
}

// Title and status bar

void TfrmMDI::UpdateState(bool force)
{
    const bool changed = std::exchange(wasOpen_, IsFileOpen()) != IsFileOpen();
    if (ending_ || !(force || changed))
        return;
    UpdateTitle();
    UpdateStatusBar();
    UpdateCaption();
    actions_->Update();
}

void TfrmMDI::UpdateCaption()
{
    setWindowTitle(IsFileOpen() ? applicationTitle() + " - " + fileTitle() : applicationTitle());
}

QString TfrmMDI::fileTitle() const
{
    return QDir::toNativeSeparators(GetFileName());
}

void TfrmMDI::CreateStatusBar()
{
    statusBar_ = new TEStatusBar;
    statusBar_->AddPanel({.width = 450, .text = LoadText(IdleStatus), .hint = LoadText(StatusHint)});
    statusBar_->AddPanel({.width = 130, .hint = LoadText(ProgressHint)});
    statusBar_->AddPanel({.width = 120, .alignment = Qt::AlignHCenter, .hint = LoadText(PositionHint)});
    statusBar_->AddPanel({.width = 28, .alignment = Qt::AlignHCenter, .hint = LoadText(AccessHint)});
    statusBar_->AddPanel({.width = 80, .alignment = Qt::AlignHCenter, .hint = LoadText(UserHint)});
    statusBar_->AddPanel({.width = 130, .alignment = Qt::AlignHCenter});
    setStatusBar(statusBar_);
}

void TfrmMDI::UpdateStatusBar()
{
    const int access = IsExclusive() ? Picture::ExclusiveOn : Picture::ExclusiveOff;
    statusBar_->SetPanelIcon(AccessPanel, IsFileOpen() ? pictureIcon(access) : QIcon());
}

void TfrmMDI::SetStatusText(const QString &text, bool processMessages)
{
    QString shown = text.isEmpty() ? LoadText(IdleStatus) : text;
    if (GetAppOptions().IsDebug())
        shown += QString(" <ContextID=%1>").arg(ActiveHelpContext());
    if (shown != statusBar_->Panels()[StatusTextPanel].text) {
        statusBar_->SetPanelText(StatusTextPanel, shown);
        // Long work tells of itself without coming back to the event loop.
        if (!text.isEmpty())
            statusBar_->repaint();
    }
    if (processMessages)
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

void TfrmMDI::tellOfExport(const QString &path)
{
    constexpr int Shown = 15'000; // milliseconds
    const QFileInfo file(path);
    const QString folder = QDir::toNativeSeparators(file.absolutePath());
    statusBar_->showMessage(Format(tr("%s enregistré dans %s"), file.fileName(), folder), Shown);
}

void TfrmMDI::SetPositionText(int position, int count)
{
    QString text = count == -1 ? QString() : QString::number(count);
    if (position != -1)
        text = QString::number(position) + '/' + (count == -1 ? "?" : text);
    statusBar_->SetPanelText(PositionPanel, text);
}

void TfrmMDI::SetUserText(const QString &text)
{
    statusBar_->SetPanelText(UserPanel, text);
}

void TfrmMDI::SetBaseText(const QString &text)
{
    statusBar_->SetPanelText(BasePanel, text);
}

// Welcome, tips and help

bool TfrmMDI::ShowWelcome(bool force)
{
    TAppOptions &options = GetAppOptions();
    if (!force && (!options.ShowWelcome() || shiftIsHeld()))
        return false;
    bool showNextTime = options.ShowWelcome();
    const int choice = ShowWelcomeScreen(showNextTime, GetAppVars().ProductName, GetAppTuning().ImageWelcome);
    options.SetShowWelcome(showNextTime);
    guarded([&] { ExecuteWelcomeChoice(choice); });
    return choice >= WelcomeChoice::Discover;
}

void TfrmMDI::ExecuteWelcomeChoice(int choice)
{
    switch (choice) {
    case WelcomeChoice::Discover: return showHelpContents();
    case WelcomeChoice::New: return NewFile();
    case WelcomeChoice::Convert: return ConvertFile();
    case WelcomeChoice::Open: CloseFile(true); return OpenFile({}, true);
    }
}

void TfrmMDI::ShowTips(bool force)
{
    TAppOptions &options = GetAppOptions();
    if (!force && (!options.ShowTips() || shiftIsHeld()))
        return;
    const TipsState state =
        TipOfTheDay(FindTipsFile(), {.showNextTime = options.ShowTips(), .lastTip = options.LastTip()});
    options.SetShowTips(state.showNextTime);
    options.SetLastTip(state.lastTip);
}

int TfrmMDI::ActiveHelpContext() const
{
    return helpContextOf(focusedControl_);
}

// The one main window

std::function<std::unique_ptr<TfrmMDI>()> &mainWindowClass()
{
    static std::function<std::unique_ptr<TfrmMDI>()> make;
    return make;
}

TfrmMDI &MainWindow()
{
    if (mainWindow)
        return *mainWindow;
    if (!mainWindowClass())
        throw Error(QObject::tr("Aucune classe de fenêtre MDI enregistrée"));
    mainWindow = mainWindowClass()().release();
    atProcessEnd(FreeMainWindow);
    return *mainWindow;
}

TfrmMDI *existingMainWindow()
{
    return mainWindow;
}

void FreeMainWindow()
{
    delete mainWindow;
    mainWindow = nullptr;
}

QString applicationTitle()
{
    return GetAppVars().ProductTitle;
}

bool shiftIsHeld()
{
    return QGuiApplication::queryKeyboardModifiers().testFlag(Qt::ShiftModifier);
}

void openWebLink(const QString &linkTemplate)
{
    const QString link = GetAppOptions().ExpandURL(linkTemplate);
    // The link stays out of the message: it may hold the shop's password.
    if (!isWebLink(link) || !ShellOpenFile(link))
        showError(QObject::tr("La page n'a pas pu être ouverte dans le navigateur."));
}
