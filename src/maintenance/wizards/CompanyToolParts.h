#pragma once

// What the wizards that delete, duplicate and purge a company share.

#include "maintenance/company/CompanyFile.h"
#include "maintenance/company/Steps.h"
#include "screens/windows/WizardDialog.h"

class TEFileOpenEdit;

/// Shows the steps of a work in a wizard's list. Cancel stops that work but leaves the wizard open, so that
/// the user can read how far it got.
class ListedSteps : public Steps {
public:
    explicit ListedSteps(Wizard &wizard);

    /// The list, for the last page.
    Form::Item control();
    WorkList &list() const { return *list_; }

    /// The last question before data are destroyed, No by default. After a No the list says only that.
    bool confirmDestruction(const QString &question);

    void begin(const QString &text) override { list_->begin(text); }
    void end(bool succeeded) override { list_->end(succeeded); }
    void reword(const QString &text) override { list_->setLastText(text); }
    void add(int imageIndex, const QString &text) override { list_->AddWorking(imageIndex, text); }
    bool keepGoing() override;

private:
    Wizard &wizard_;
    WorkList *list_ = nullptr;
    bool cancelled_ = false;
};

/// `text` with a line that names the database. The company file alone doesn't tell which data are meant.
QString namingDatabase(const QString &text, const CompanyDatabase &database);

/// An edit that picks an existing company file, kept in `member`.
Form::Item companyFileEdit(const QString &name, TEFileOpenEdit *&member, const QString &proposed,
                           int picture);
QString fileIn(const TEFileOpenEdit &edit);

/// Starts another wizard on the company that `file` gives then; without one when there is no such file.
Form::Item wizardButton(const QString &caption, const std::function<void(const QString &)> &show,
                        const std::function<QString()> &file);
