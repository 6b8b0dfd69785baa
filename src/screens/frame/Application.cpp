#include "screens/frame/Application.h"

#include "foundation/company/Database.h"
#include "foundation/installation/Language.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/PendingCommands.h"
#include "foundation/options/ResellerTuning.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/messages/SingleInstance.h"
#include "screens/frame/MainFrame.h"
#include "screens/startup/BrandFolders.h"
#include "screens/startup/SplashScreen.h"
#include "widgets/HelpContext.h"

#include <QDir>
#include <QKeyEvent>
#include <QThread>

namespace {

constexpr TextId UnknownArgument{1};
constexpr TextId Usage{2};
constexpr TextId LastFileMissing{3};
constexpr TextId SettingsNotWritable{5};
constexpr TextId UnexpectedError{400};
constexpr TextId AdviceAfterError{401};
constexpr TextId GoOnQuestion{402};

struct PlainArguments {
    bool noTips = false;
    bool noWelcome = false;
    QString companyFile;
    std::optional<int> exitCode; ///< set once the usage has been shown
};

void showUsage(QString offendingArgument = {})
{
    const QString head = applicationTitle() + "\n\n";
    if (offendingArgument.isEmpty())
        return showInformation(head + LoadText(Usage));
    const QString quoted = '"' + offendingArgument.replace('"', "\"\"") + '"';
    showWarning(head + FormatText(UnknownArgument, quoted) + LoadText(Usage));
}

/// Empty when there is no such company file.
QString findCompanyFile(const QString &argument, const QString &withoutSign)
{
    if (extensionOf(argument).compare('.' + GetAppVars().DataFileExt, Qt::CaseInsensitive) != 0)
        return {};
    // The argument as it was given comes first: a full path begins like a switch.
    const QString file =
        FirstExistingFile({argument, withoutSign, JoinPath(GetAppOptions().PathData(), withoutSign),
                           JoinPath(programFolder(), withoutSign)});
    return file.isEmpty() ? file : QFileInfo(file).absoluteFilePath();
}

PlainArguments readPlainArguments(const QStringList &arguments)
{
    PlainArguments plain;
    for (const QString &argument : arguments) {
        const QString bare = argument.mid(argument.startsWith('-') || argument.startsWith('/'));
        const QString word = bare.toUpper();
        if (word == "?") {
            showUsage();
            return {.exitCode = ExitDone};
        }
        if (word == "NT") {
            plain.noTips = true;
        } else if (word == "NW") {
            plain.noWelcome = true;
        } else if (word != "NS" && !word.isEmpty()) {
            plain.companyFile = findCompanyFile(argument, bare);
            if (plain.companyFile.isEmpty()) {
                showUsage(bare.contains('/') ? argument : bare);
                return {.exitCode = ExitBadArguments};
            }
        }
    }
    return plain;
}

bool CanWriteDataFolder()
{
    const QString folder = GetAppOptions().SettingsPath();
    QFile probe(JoinPath(folder, "TestWrite.Vel"));
    const bool written = ForceFolders(folder) && probe.open(QIODevice::WriteOnly);
    probe.remove();
    return written;
}

/// What a later start asks of the running program: a whole command line, or the company that was
/// double-clicked.
QStringList requestOf(const QStringList &arguments)
{
    if (arguments.size() >= 2)
        return arguments;
    const QString file = findCompanyFile(arguments.value(0), arguments.value(0));
    return file.isEmpty() ? QStringList() : QStringList(file);
}

void receiveLaterStart(const QStringList &request)
{
    TfrmMDI *window = existingMainWindow();
    if (window) {
        window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
        window->raise();
        window->activateWindow();
    }
    if (request.size() >= 2)
        GetCommandWindow().ReceiveCommandLine(request);
    if (!window || request.size() != 1 || (window->IsFileOpen() && window->GetFileName() == request.first()))
        return;
    // It may belong to the open company, or be a wizard at work on its file.
    if (QApplication::activeModalWidget())
        showInformation(QObject::tr("Fermez d'abord le dialogue ouvert, puis ouvrez la société."));
    else
        window->OpenFile(request.first());
}

void dressApplication()
{
    GetAppTuning().Apply();
    const QIcon own = QPixmap(GetAppTuning().Icon);
    QApplication::setWindowIcon(own.isNull() ? loadResIcon(PictureName::Application) : own);
}

void openFirstCompany(TfrmMDI &window, const QString &namedFile)
{
    TAppOptions &options = GetAppOptions();
    const QString lastFile = options.OpenLastFile() ? options.GetLastFile() : QString();
    if (!namedFile.isEmpty()) {
        window.OpenFile(namedFile);
    } else if (FileExistsQuiet(lastFile)) {
        window.OpenFile(lastFile);
    } else if (!lastFile.isEmpty()) {
        showWarning(FormatText(LastFileMissing, QDir::toNativeSeparators(lastFile)));
        QStringList files = options.MRUList();
        files.removeOne(lastFile);
        options.SetMRUList(files);
        window.LoadMRUList();
    }
}

void showMainWindow(const PlainArguments &plain)
{
    TfrmDSplash splash(GetAppTuning().ImageSplash);
    if (!shiftIsHeld())
        splash.showAtOnce();

    TfrmMDI &window = MainWindow();
    window.show();
    if (GetCommandWindow().HasCommands())
        return;
    // Whoever names a company has already chosen how to begin.
    if (!plain.noWelcome && plain.companyFile.isEmpty() && window.ShowWelcome(false))
        return;
    if (!plain.noTips)
        guarded([&] { window.ShowTips(false); });
    openFirstCompany(window, plain.companyFile);
}

int runFirstInstance(const QStringList &arguments, Prompts &log)
{
    TAppTreatCommand &commands = GetCommandWindow();
    if (arguments.size() >= 2)
        commands.ParseCommandLine(arguments);
    const bool silent = commands.HasCommands(true);
    if (silent)
        installPrompts(&log);

    if (!CanWriteDataFolder())
        throw Error(
            FormatText(SettingsNotWritable, QDir::toNativeSeparators(GetAppOptions().SettingsPath())));
    dressApplication();
    if (silent)
        return commands.ExecuteCommands() ? ExitDone : ExitFailed;

    const PlainArguments plain = commands.HasCommands() ? PlainArguments() : readPlainArguments(arguments);
    if (plain.exitCode)
        return *plain.exitCode;
    showMainWindow(plain);
    commands.ExecuteCommands();
    return MainWindow().isVisible() ? QApplication::exec() : ExitDone;
}

/// The main window's F1 doesn't reach into dialogs.
bool asksForHelp(const QEvent &event)
{
    return event.type() == QEvent::KeyPress && static_cast<const QKeyEvent &>(event).key() == Qt::Key_F1;
}

/// For the exception being handled.
void showExceptionBox()
{
    const QString text = FormatText(UnexpectedError, applicationTitle()) + "\n\n" + currentErrorText() +
                         "\n\n" + LoadText(AdviceAfterError);
    if (Uninterrupted::isActive())
        showError(text);
    else if (ask({text + LoadText(GoOnQuestion), MessageKind::Error, Answer::Yes | Answer::No}) == Answer::No)
        QCoreApplication::exit(ExitFailed);
}

} // namespace

bool Application::notify(QObject *receiver, QEvent *event)
{
    static bool telling = false;
    try {
        const bool isHelpKey = asksForHelp(*event) && receiver->isWidgetType();
        const bool handled = QApplication::notify(receiver, event);
        if (isHelpKey && !event->isAccepted()) {
            event->accept();
            showHelp(helpContextOf(focusWidget()));
        }
        return handled;
    } catch (const EAbort &) {
        // The user cancelled, or has been told.
    } catch (...) {
        qCritical("%s", qUtf8Printable(currentErrorText()));
        // What fails at every repaint would otherwise pile up boxes without end.
        if (thread() == QThread::currentThread() && !std::exchange(telling, true)) {
            guarded(showExceptionBox);
            telling = false;
        }
    }
    return true;
}

int RunApplication(const QStringList &arguments)
{
    Prompts log;
    Prompts &given = prompts();
    std::optional<SingleInstance> instance;
    int exitCode = ExitFailed;
    guarded([&] {
        GetTranslationDictionary();
        if (!GetAppOptions().IsDebug())
            instance.emplace(withExtension(fileNameOf(programFile()), {}) + ".MUTEX");
        if (instance && !instance->isFirst()) {
            // The options are the first instance's to save.
            GetAppOptions().SaveOnDestroy = false;
            if (!instance->handOver(requestOf(arguments)))
                throw Error(QObject::tr("Le logiciel est déjà lancé, mais il ne répond pas."));
            exitCode = ExitDone;
            return;
        }
        if (instance)
            instance->onHandOver = receiveLaterStart;
        moveOldBrandFoldersOnce();
        exitCode = runFirstInstance(arguments, log);
    });

    if (instance)
        instance->onHandOver = {};
    FreeMainWindow();
    FreeAppDatabase();
    endProcessWideObjects();
    installPrompts(&given);
    return exitCode;
}
