#pragma once

#include "screens/windows/WizardDialog.h"

#include <QDeadlineTimer>

class QLabel;
class TEFileOpenEdit;
class TEFolderEdit;
struct ArchiveProgress;

/// The wizard that chooses a company and a folder, and runs the archiver. Afterwards the company that was
/// open is open again; when there was none, the archived one stays open.
class TfrmWdArchivage : public TfrmWizard {
public:
    static constexpr int HelpContext = 491;

    /// An empty name stands for the open company, or else the last one.
    explicit TfrmWdArchivage(QString fileName = {}) : proposedFile_(std::move(fileName)) {}
    QString GetCaption() const override;

protected:
    void CreateControls() override;

private:
    QString ChosenFile() const;
    QString destination() const;
    WizardPage *nextPage(WizardPage *proposed) const;

    void Run();
    bool OpenChosenFile();
    bool archive();
    void ShowProgress(const ArchiveProgress &progress);
    bool isTimeToPaint();
    void ShowErrors();

    QString proposedFile_;
    QString CurrentFile;
    int LastTableIndex = -1;
    QDeadlineTimer nextPaint_;

    WizardPage *PageDossierAArchiver = nullptr;
    WizardPage *PageChoixDossierDestination = nullptr;
    TEFileOpenEdit *ecbDBFileName = nullptr;
    TEFolderEdit *EcbDossier = nullptr;
    QLabel *LblTerminer = nullptr;
    WorkList *LvwWorking = nullptr;
};

/// Always true.
bool ShowArchivingWizard(const QString &fileName);
