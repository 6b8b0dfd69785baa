#pragma once

#include "migration/engine/Migration.h"

#include <QDialog>
#include <QElapsedTimer>

class IniFile;
class QTreeWidgetItem;
class TEFileOpenEdit;
class TELabel;
class TEListView;
class Wizard;
class WizardPage;

/// The migration program's only window: a greeting, the choice of the older product's option file, and the
/// list of what is copied; or a page that says why nothing can be. It closes only once the engine has
/// stopped.
class TfrmMain : public QDialog {
public:
    /// `arguments` are without the program's name.
    TfrmMain(const QString &settingsFile, const QStringList &arguments);

    /// After "/install", a warning about the source ends the program, perhaps before the window has shown.
    bool hasEnded() const { return ended_; }

private:
    void addPages();
    void fillProgressPage();
    void fillChoicePage();
    void setCaptions(const IniFile &settings);
    void showOptionFiles();

    void EFileOpenEditFromChange();
    void EKWizardMainFinishButtonClick();
    bool keepGoing();

    void showEngineEvent(const QString &text, MigrationEvent kind);
    void listEvent(const QString &text, MigrationEvent kind);
    void showErrorPage(const QString &text);
    void allowFinish(bool allowed);

    const bool InstallMode;
    TAppMigration engine_;
    QString finishedCaption_;
    bool ended_ = false;
    QElapsedTimer sinceEvents_;

    Wizard *EKWizardMain;
    WizardPage *PageProgress = nullptr;
    WizardPage *PageError = nullptr;
    WizardPage *PageBienvenue = nullptr;
    WizardPage *PageAccueil = nullptr;
    TEListView *lvwWorking = nullptr;
    QTreeWidgetItem *folderLine_ = nullptr; ///< of the folder that is being copied
    TELabel *ELabelError = nullptr;
    TELabel *ELabelBienvenue = nullptr;
    TELabel *ELabelSource = nullptr;
    TELabel *ELabelDest = nullptr;
    TELabel *ELabelErrorAccueil = nullptr;
    TEFileOpenEdit *EFileOpenEditFrom = nullptr;
    TEFileOpenEdit *EFileOpenEditTo = nullptr;
};
