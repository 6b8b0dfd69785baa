// The actions of the main frame.

#include "controls/commands/BarLists.h"
#include "controls/panels/NavigationBar.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "foundation/rights/ProductRights.h"
#include "platform/messages/Prompts.h"
#include "screens/frame/AboutDialog.h"
#include "screens/frame/Desktop.h"
#include "screens/frame/HelpPages.h"
#include "screens/frame/MainFrame.h"
#include "screens/frame/OutsidePrograms.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/editing/Refusals.h"

#include <QFile>
#include <QMdiSubWindow>

namespace {

constexpr TextId SideBarCaption{410};
constexpr TextId SideBarHint{411};
constexpr TextId ProductPageCaption{434};
constexpr TextId DeleteOptionsQuestion{448};

/// The edit that `control` is, or is the inner part of, if it has the slot.
QWidget *editWith(QWidget *control, const char *slot)
{
    if (!control || !control->isEnabled())
        return nullptr;
    const bool hasText = control->property("readOnly").isValid();
    return hasText && control->metaObject()->indexOfSlot(QByteArray(slot) + "()") >= 0 ? control : nullptr;
}

TEAction::UpdateHandler checkedWhen(std::function<bool()> condition)
{
    return [condition](TEAction &action) {
        action.setCheckable(true);
        action.setChecked(condition());
    };
}

QString besideProgram(const QString &extension)
{
    return withExtension(programFile(), extension);
}

} // namespace

TEAction &TfrmMDI::newAction(ActionSpec spec, const QKeySequence &shortcut)
{
    TEAction &action = *InitAction(*actions_, std::move(spec));
    action.setShortcut(shortcut);
    return action;
}

TEAction &TfrmMDI::action(const QString &name) const
{
    TEAction *action = actions_->Find(name);
    CHECK_INVARIANT(action);
    return *action;
}

TEAction::UpdateHandler TfrmMDI::whileFileIsOpen() const
{
    return enabledWhen([this] { return IsFileOpen(); });
}

TEAction &TfrmMDI::newCommand(const QString &name, const QString &caption, const MainCommands::Run &place,
                              bool needsFile)
{
    return newAction({name, caption, -1, [this, &place] { runCommand(place); },
                      enabledWhen([this, needsFile] { return !needsFile || IsFileOpen(); })});
}

void TfrmMDI::CreateActions()
{
    createFileActions();
    createEditActions();
    createViewActions();
    createWindowActions();
    createToolActions();
    createHelpActions();
    createWebActions();
    createDebugActions();
}

void TfrmMDI::createFileActions()
{
    newAction({"actFileNew", tr("&Nouveau"), Picture::FileNew, [this] { NewFile(); },
               enabledWhen([] { return CheckUserRight(Right::NewCompany, RightBit::Access, true); })},
              QKeySequence("Ctrl+N"));
    newAction({"actFileOpen", tr("&Ouvrir"), Picture::FileOpen, [this] { OpenFile({}, true); }},
              QKeySequence("Ctrl+O"));
    newAction({"actFileClose", tr("&Fermer"), -1, [this] { CloseFile(false); }, whileFileIsOpen()});
    newCommand("actFileDelete", tr("Supprimer..."), mainCommands().deleteFile, false).OnExecute = [this] {
        DeleteFile();
    };
    newCommand("actFileProperties", tr("Propriétés"), mainCommands().fileProperties).OnExecute = [this] {
        ShowFileProperties();
    };
    newAction({"actFilePrint", tr("&Imprimer..."), Picture::FilePrint,
               // Not to all: the print screen that it brings to the front would print at once.
               [] { sendMessage(activeNavigator()->Handle(), WM_PRINTACTIVE{}); },
               enabledWhen([] { return activeNavigator() != nullptr; })},
              QKeySequence("Ctrl+P"));
    newAction({"actFileQuit", tr("&Quitter"), Picture::Close, [this] { close(); }}, QKeySequence("Alt+F4"));
}

void TfrmMDI::createEditActions()
{
    const struct {
        const char *name, *caption, *slot, *key;
        int image;
        bool writes;
    } edits[] = {
        {"actEditUndo", QT_TR_NOOP("&Défaire"), "undo", "Ctrl+Z", Picture::EditUndo, true},
        {"actEditRedo", QT_TR_NOOP("&Refaire"), "redo", "", Picture::EditRedo, true},
        {"actEditCut", QT_TR_NOOP("Cou&per"), "cut", "Ctrl+X", Picture::EditCut, true},
        {"actEditCopy", QT_TR_NOOP("&Copier"), "copy", "Ctrl+C", Picture::EditCopy, false},
        {"actEditPaste", QT_TR_NOOP("C&oller"), "paste", "Ctrl+V", Picture::EditPaste, true},
        {"actEditSelectAll", QT_TR_NOOP("&Tout sélectionner"), "selectAll", "", -1, false},
    };
    for (const auto &edit : edits) {
        TEAction &command =
            newAction({edit.name, tr(edit.caption), edit.image,
                       [this, edit] { QMetaObject::invokeMethod(focusedControl_, edit.slot); },
                       enabledWhen([this, edit] {
                           const QWidget *control = editWith(focusedControl_, edit.slot);
                           return control && !(edit.writes && control->property("readOnly").toBool());
                       })},
                      QKeySequence(edit.key));
        letPassEntries(command);
    }

    newAction({"actEditFind", tr("Rechercher..."), Picture::EditFind, FindInActiveNavigator,
               enabledWhen(ActiveNavigatorCanFind)},
              QKeySequence("Ctrl+F"));
    newAction({"actEditFindNext", tr("Rechercher suivant"), Picture::EditFindNext, FindNextInActiveNavigator,
               enabledWhen(ActiveNavigatorCanFindNext)},
              Qt::Key_F3);
    newAction({"actEditProperty", tr("Propriétés"), Picture::Property, ShowActiveNavigatorProperties,
               enabledWhen(ActiveNavigatorCanShowProperties)});
}

void TfrmMDI::createViewActions()
{
    const auto toggle = [this](const QString &name, const QString &caption, bool (TAppOptions::*get)() const,
                               void (TAppOptions::*set)(const bool &)) {
        newAction({name, caption, -1,
                   [=, this] {
                       (GetAppOptions().*set)(!(GetAppOptions().*get)());
                       RebuildFrame();
                   },
                   checkedWhen([get] { return (GetAppOptions().*get)(); })});
    };
    toggle("actViewStatusBar", tr("Barre d'&état"), &TAppOptions::ShowStatusBar,
           &TAppOptions::SetShowStatusBar);
    toggle("actViewMDIBar", tr("Barre des &fenêtres"), &TAppOptions::ShowMDIBar, &TAppOptions::SetShowMDIBar);
    toggle("actViewToolBarText", tr("&Texte des boutons"), &TAppOptions::ShowToolBarText,
           &TAppOptions::SetShowToolBarText);

    newAction({"actViewSideBar", LoadText(SideBarCaption), -1,
               [this] {
                   GetAppOptions().SetShowSideBar(GetAppOptions().SideBarIsVisible() ? ssbNone : ssbRight);
                   RebuildFrame();
                   SendMessageToAllForms(WM_NAVBARCHANGED{});
               },
               checkedWhen([] { return GetAppOptions().SideBarIsVisible(); })})
        .setStatusTip(LoadText(SideBarHint));
    newAction({"actGotoSideBar", {}, -1, [this] { sideBar_->toggleFocus(); }, enabledWhen([this] {
                   return sideBar_->isVisible();
               })},
              Qt::Key_F6);
    newAction({"actViewToolBarCustom", tr("&Personnaliser..."), -1, [this] { bars_->customize(this); }});
    newAction({"actViewToolBarReinit", tr("Réinitialisation"), -1,
               [this] { bars_->loadLayout(GetToolBarLayoutFile()); }});

    newAction({"actViewRefreshData", tr("Rafraîchir"), Picture::Refresh, RefreshActiveNavigator,
               enabledWhen(ActiveNavigatorCanRefresh)},
              Qt::Key_F5);
    newAction({"actViewGroupPanel", tr("Boîte de regroupement"), Picture::GroupPanel,
               [] { SetActiveListGroupPanel(!ActiveListShowsGroupPanel()); },
               [](TEAction &action) {
                   action.setEnabled(ActiveNavigatorIsList());
                   action.setChecked(ActiveListShowsGroupPanel());
               }})
        .setCheckable(true);
}

void TfrmMDI::createWindowActions()
{
    const auto add = [this](const QString &name, const QString &caption, TEAction::ExecuteHandler execute) {
        newAction({name, caption, -1, execute, enabledWhen([] { return !childNavigators().isEmpty(); })});
    };
    add("actWinCascade", tr("&Cascade"), [this] { desktop_->cascade(); });
    add("actWinTileVert", tr("Mosaïque &verticale"), [this] { desktop_->tile(Qt::Horizontal); });
    add("actWinTileHori", tr("Mosaïque &horizontale"), [this] { desktop_->tile(Qt::Vertical); });
    add("actWinArrange", tr("&Réorganiser les icônes"), [this] { desktop_->arrangeIcons(); });
    add("actWinMinimizeAll", tr("Tout réduire"), [this] {
        for (QMdiSubWindow *window : desktop_->subWindowList())
            window->showMinimized();
    });
    add("actWinClose", tr("&Fermer"), [] {
        if (TfrmNavigator *active = activeNavigator())
            active->close();
    });
    add("actWinCloseAll", tr("Tout fermer"), [this] { CloseAllWindows(); });
}

void TfrmMDI::createToolActions()
{
    const MainCommands &commands = mainCommands();
    newAction({"actToolsBackup", tr("Sauvegarde..."), Picture::Backup, [this] { Backup(); }});
    newAction({"actToolsRestore", tr("Restauration..."), Picture::Restore, [this] { Restore(); }});
    newAction({"actToolsOptions", tr("Options..."), Picture::Options, [this] { ShowOptions(); },
               whileFileIsOpen()});
    newCommand("actToolsUserFields", tr("Champs personnalisés"), commands.userFields);
    newCommand("actToolsArchiving", tr("Archivage..."), commands.archive, false);

    const QString calculator = calculatorProgram();
    newAction({"actToolsCalculatrice", tr("Calculatrice"), Picture::Calc, [=] { startProgram(calculator); }})
        .setEnabled(!calculator.isEmpty());
}

void TfrmMDI::createHelpActions()
{
    const QString product = withLiteralAmpersands(GetAppVars().ProductName);
    newAction(
        {"actHelpFinder", tr("&Aide sur %s...").replace("%s", product), Picture::HelpOn, showHelpContents})
        .setEnabled(helpIsInstalled());
    newAction({"actHelpOnHelp", tr("Aide sur l'aide"), -1, showHelpContents}).setEnabled(helpIsInstalled());
    TEAction &help =
        newAction({"actNavHelp", tr("Aide"), Picture::HelpOn, [this] { showHelpPage(ActiveHelpContext()); }},
                  Qt::Key_F1);
    help.setEnabled(helpIsInstalled());

    newAction({"actHelpTips", tr("Astuce du jour"), -1, [this] { ShowTips(true); }});
    newAction({"actHelpWelcome", tr("Ecran d'accueil"), -1, [this] { ShowWelcome(true); }});
    const QString readMe = FindReadMeFile();
    newAction({"actHelpReadMe", tr("Lisez-moi"), -1, [=] { startProgram(readMe); }})
        .setEnabled(!readMe.isEmpty());
    newAction({"actHelpAbout", tr("A &propos de %s...").replace("%s", product), -1, ShowAbout});

    newAction({"actHelpUpdate", tr("Rechercher les mises à jour"), -1, [] { runUpdater("/Update force"); },
               enabledWhen(updaterIsUsed)});
    newAction({"actHelpOptionsUpdate", tr("Options de mise à jour automatique ..."), -1,
               [] { runUpdater("/Update showOptions"); }, enabledWhen(updaterIsUsed)});
    scheduleUpdater(*this);
}

void TfrmMDI::createWebActions()
{
    const auto add = [this](const QString &name, const QString &caption, QString TAppVars::*link, int image) {
        newAction({name, caption, image, [link] { openWebLink(GetAppVars().*link); }});
    };
    add("actWebProductPage", FormatText(ProductPageCaption, withLiteralAmpersands(GetAppVars().ShortName)),
        &TAppVars::LinkProductPage, -1);
    add("actWebDownload", tr("Téléchargement"), &TAppVars::LinkDownload, Picture::Telechargement);
    add("actWebUpdate", tr("Mises à jour"), &TAppVars::LinkUpdate, Picture::Telechargement);
    add("actWebHome", tr("Page d'accueil Vel"), &TAppVars::LinkHome, Picture::GotoWeb);
    add("actWebSupport", tr("Support technique"), &TAppVars::LinkSupport, Picture::SupportTech);
    add("actWebAdminSave", tr("Administrer vos sauvegardes en ligne"), &TAppVars::LinkAdminSave, -1);
    add("actWebQuid", tr("Base de connaissances"), &TAppVars::LinkQuid, -1);
}

void TfrmMDI::createDebugActions()
{
    newAction({"actDebugActive", tr("Mode deboguage"), -1,
               [] { GetAppOptions().SetIsDebug(!GetAppOptions().IsDebug()); },
               checkedWhen([] { return GetAppOptions().IsDebug(); })});
    newAction({"actDebugEditTips", tr("Ouvrir les astuces du jour (*.TIP)"), -1,
               [] { OpenInNotepad(besideProgram(".tip"), true); }});
    newAction({"actDebugEditLog", tr("Ouvrir le journal des événements (*.LOG)"), -1,
               [] { OpenInNotepad(besideProgram(".log"), true); }});
    newAction({"actDebugEditINI", tr("Ouvrir (*.INI)"), -1,
               [] { OpenInNotepad(GetAppOptions().OptionsFile(), true); }});
    newAction({"actDebugDeleteIni", tr("Supprimer *.INI"), -1, [] {
                   QFile options(GetAppOptions().OptionsFile());
                   if (!options.exists() || !confirm(LoadText(DeleteOptionsQuestion), Answer::No))
                       return;
                   if (!options.remove())
                       throw Error(options.errorString());
                   // Otherwise the file, or its previous version, would be back at the next start.
                   QFile::remove(options.fileName() + ".bak");
                   GetAppOptions().SaveOnDestroy = false;
               }});
    newCommand("actDebugReportDesign", tr("Report Builder"), mainCommands().reportDesigner);
}
