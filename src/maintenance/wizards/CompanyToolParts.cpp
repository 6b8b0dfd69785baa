#include "maintenance/wizards/CompanyToolParts.h"

#include "business/SharedTexts.h"
#include "controls/edits/ButtonEdits.h"
#include "foundation/installation/ProgramFacts.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

#include <QDir>

namespace {
constexpr TextId DatabaseLine{24807};
} // namespace

ListedSteps::ListedSteps(Wizard &wizard) : wizard_(wizard)
{
    wizard.OnCancel = [this] {
        cancelled_ = wizard_.isRunning();
        return !cancelled_;
    };
}

Form::Item ListedSteps::control()
{
    // Paths and the counts at the end of a line matter more than its middle.
    return Form::make({}, list_).grow().with<WorkList>(
        [](WorkList &list) { list.setTextElideMode(Qt::ElideMiddle); });
}

bool ListedSteps::confirmDestruction(const QString &question)
{
    if (ask({.text = question,
             .kind = MessageKind::Warning,
             .buttons = Answer::Yes | Answer::No,
             .defaultAnswer = Answer::No,
             .title = LoadText(Text::QuestionTitle)}) == Answer::Yes)
        return true;
    list_->clear();
    add(-1, LoadText(Text::NothingDeleted));
    return false;
}

bool ListedSteps::keepGoing()
{
    return wizard_.keepGoing() && !cancelled_;
}

QString namingDatabase(const QString &text, const CompanyDatabase &database)
{
    return text + "\n\n" + FormatText(DatabaseLine, shownDatabase(database));
}

Form::Item companyFileEdit(const QString &name, TEFileOpenEdit *&member, const QString &proposed, int picture)
{
    member = new TEFileOpenEdit(nullptr);
    member->setText(QDir::toNativeSeparators(proposed));
    member->Dialog = {.DefaultExt = GetAppVars().DataFileExt, .Filter = companyFileFilter()};
    SetButtonGlyphs(member, {picture});
    return Form::control(tr("D&ossier"), member).named(name).width(55).stretch();
}

QString fileIn(const TEFileOpenEdit &edit)
{
    return withForwardSlashes(edit.text().trimmed());
}

Form::Item wizardButton(const QString &caption, const std::function<void(const QString &)> &show,
                        const std::function<QString()> &file)
{
    return Form::button(caption, [show, file] { show(FileExistsQuiet(file()) ? file() : QString()); }).wide();
}
