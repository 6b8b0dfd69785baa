#include "controls/panels/WizardControl.h"

#include <QPushButton>

namespace {

constexpr std::pair<WizardButton, TextId> Captions[] = {
    {WizardButton::Start, TextId{5062}},  {WizardButton::Last, TextId{5063}},
    {WizardButton::Back, TextId{5057}},   {WizardButton::Next, TextId{5058}},
    {WizardButton::Finish, TextId{5059}}, {WizardButton::Cancel, TextId{5056}},
    {WizardButton::Help, TextId{5060}}};
constexpr TextId CloseCaption{5061};

} // namespace

TEWizard::TEWizard(QWidget *parent) : Wizard(parent)
{
    setObjectName("Wizard");
    for (const auto &[kind, caption] : Captions)
        button(kind).setText(LoadText(caption));
}

void TEWizard::SetPageHeader(WizardPage &page, TextId title, TextId subtitle)
{
    page.title = title == NoText ? QString() : LoadText(title);
    page.subtitle = subtitle == NoText ? QString() : LoadText(subtitle);
    UpdateButtons();
}

void TEWizard::SetHeaderImage(const QIcon &picture, const QList<WizardPage *> &pages)
{
    for (WizardPage *page : pages.isEmpty() ? this->pages() : pages)
        page->picture = picture;
    UpdateButtons();
}

void TEWizard::ShowFinishOnly()
{
    button(WizardButton::Finish).setText(LoadText(CloseCaption));
    Wizard::ShowFinishOnly();
}
