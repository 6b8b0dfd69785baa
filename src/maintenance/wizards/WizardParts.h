#pragma once

// What the wizards that back up, restore and repair a company share.

#include "foundation/installation/Paths.h"
#include "maintenance/backup/BackupArchive.h"
#include "maintenance/backup/RunLog.h"
#include "maintenance/company/SqlServerTools.h"
#include "screens/builder/FormBuilder.h"

class QLabel;
class QPlainTextEdit;
class QProgressBar;
class TECheckBox;
class TEEdit;
class TEPickEdit;
class Wizard;

/// Asks the main window to close its children; false when one of them stays.
bool closeChildWindows();
/// Opens the company that a wizard had to close, if there was one; `failure` tells the user when it won't.
void reopenCompany(const QString &fileName, TextId failure);

/// What a wizard's edit shows at first: `given`, else the open company, else the last one, else their folder.
QString proposedCompanyFile(const QString &given);
/// The filter of file dialogs for company files.
QString companyFileFilter();
FileDialog zipFileDialog(TextId zipFiles, TextId allFiles, bool open);

/// A check box at the edge of a page, kept in `member`.
Form::Item tick(const QString &name, const QString &caption, TECheckBox *&member);

/// The four check boxes that say which parts a backup or a restore takes.
struct BackupPartBoxes {
    /// `company` is the row that names the company, below the box of its data.
    Form::Item controls(const Form::Item &company);
    BackupParts ticked() const;

    TECheckBox *chkDossier = nullptr;
    TECheckBox *chkLinkedFile = nullptr;
    TECheckBox *chkReports = nullptr;
    TECheckBox *chkInfosConfig = nullptr;
};

/// The last page of a backup or restore: an invitation to press Finish, then two bars and the log.
class RunPanel : public QWidget {
public:
    RunPanel(const QString &invitation, const QString &running);

    /// Turns to the bars, which from now on follow the log that it gives.
    RunLog &start(Wizard &wizard);
    void showEnd(bool succeeded, const QString &text);
    /// Also tells it in a message.
    void finish(bool succeeded, const QString &text);

private:
    QLabel *lblTerminer;
    QWidget *running_;
    QLabel *lblEnCours;
    QLabel *lblFilePercent;
    QProgressBar *pbwTotalPercent;
    QProgressBar *pbwFilePercent;
    QPlainTextEdit *memLog;
    RunLog log_;
};

/// The page on which the user names the folder that the server and this computer share.
struct ServerFolderPage {
    Form::Item controls();
    SQLBackupPaths paths() const;

    /// Offers the shares of that server, and proposes the first.
    void listShares(const QString &server);
    /// Those of the two that aren't empty.
    void propose(const SQLBackupPaths &remembered);
    /// Whether the share can be written and the folder is given; otherwise the user is told and led there.
    bool check(TextId shareRefused, TextId folderEmpty) const;

    TEPickEdit *pkeSQLRep = nullptr;
    TEEdit *edtSQLRepReel = nullptr;
};
