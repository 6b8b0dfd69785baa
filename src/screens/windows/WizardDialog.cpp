#include "screens/windows/WizardDialog.h"

#include "foundation/installation/PictureLibrary.h"
#include "screens/windows/NarrowWindow.h"
#include "screens/windows/RefusedEntries.h"
#include "widgets/HelpContext.h"

#include <QBoxLayout>

namespace {
constexpr TextId StepsCaption{1239};
constexpr int ImageRole = Qt::UserRole;
} // namespace

WorkList::WorkList(QWidget *parent) : TEListView(parent)
{
    setObjectName("lvwWorking");
    AddColumn(LoadText(StepsCaption));
}

void WorkList::AddWorking(int imageIndex, const QString &text)
{
    AddItem(text, imageIndex)->setData(0, ImageRole, imageIndex);
    viewport()->repaint();
}

void WorkList::begin(const QString &text)
{
    end(true);
    AddWorking(Picture::ItemCur, text);
}

void WorkList::end(bool succeeded)
{
    QTreeWidgetItem *line = LastItem();
    if (!line || line->data(0, ImageRole) != Picture::ItemCur)
        return;
    const int imageIndex = succeeded ? Picture::ItemOk : Picture::ItemBad;
    line->setData(0, ImageRole, imageIndex);
    line->setIcon(0, pictureIcon(imageIndex));
    viewport()->repaint();
}

void WorkList::setLastText(const QString &text)
{
    if (QTreeWidgetItem *line = LastItem()) {
        line->setText(0, text);
        viewport()->repaint(visualItemRect(line));
    }
}

TfrmWizard::TfrmWizard() : wizard_(new TEWizard)
{
    bodyLayout().addWidget(wizard_, 1);
    wizard_->MayGoOn = [this] {
        return confirmRefusals(*this, tr("Continuer ainsi ?"), wizard_->ActivePage());
    };
}

WizardPage &TfrmWizard::addPage(const WizardPageSpec &spec, const Form::Item &content)
{
    WizardPage &page = wizard_->addPage(spec.name, spec.after);
    (new QVBoxLayout(&page))->addWidget(new ContentBox(build(content)));
    if (spec.helpContext > 0)
        setHelpContext(page, spec.helpContext);
    wizard_->SetPageHeader(page, spec.title, spec.subtitle);
    return page;
}
