#include "migration/wizard/MigrationWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Error.h"
#include "platform/files/IniFile.h"
#include "platform/values/Collation.h"
#include "widgets/panels/Wizard.h"

#include <QHeaderView>
#include <QStyledItemDelegate>
#include <QTextDocument>

namespace {

using enum WizardButton;

constexpr char Captions[] = "appli";
constexpr int MillisecondsBetweenEvents = 20;

template <class Control>
Control *addTo(WizardPage &page, const char *name)
{
    auto *control = new Control;
    control->setObjectName(name);
    page.layout()->addWidget(control);
    return control;
}

TELabel *addCentredText(WizardPage &page, const char *name)
{
    auto *label = addTo<TELabel>(page, name);
    label->setAlignment(Qt::AlignCenter);
    label->setWordWrap(true);
    return label;
}

/// Gives each line of a list the height that its whole text needs.
class WrappedLines : public QStyledItemDelegate {
public:
    explicit WrappedLines(QTreeView &list) : QStyledItemDelegate(&list), list_(list)
    {
        list.setWordWrap(true);
        list.setUniformRowHeights(false);
        connect(list.header(), &QHeaderView::sectionResized, this, [this] { emit sizeHintChanged({}); });
    }

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        constexpr QSize Air(0, 6);
        QStyleOptionViewItem line = option;
        line.rect = QRect(0, 0, list_.columnWidth(0), list_.height());
        return QStyledItemDelegate::sizeHint(line, index) + Air;
    }

private:
    const QTreeView &list_;
};

} // namespace

TfrmMain::TfrmMain(const QString &settingsFile, const QStringList &arguments)
    : InstallMode(sameText(arguments.value(0), u"/install")), EKWizardMain(new Wizard)
{
    (new QVBoxLayout(this))->addWidget(EKWizardMain);
    layout()->setContentsMargins({});
    addPages();
    setCaptions(IniFile::load(settingsFile));
    EKWizardMain->SetActivePage(PageBienvenue);
    EKWizardMain->OnFinish = [this] { EKWizardMainFinishButtonClick(); };

    engine_.OnEvent = [this](const QString &text, MigrationEvent kind) { showEngineEvent(text, kind); };
    engine_.KeepGoing = [this] { return keepGoing(); };
    engine_.LoadSettings(settingsFile);
    showOptionFiles();
}

void TfrmMain::addPages()
{
    const auto add = [this](const char *name, WizardButtons buttons) {
        WizardPage &page = EKWizardMain->addPage(name);
        page.visibleButtons = buttons;
        page.picture = loadResIcon(PictureName::WCopy256);
        page.setLayout(new QVBoxLayout);
        return &page;
    };
    PageProgress = add("PageProgress", Finish | Cancel);
    PageError = add("PageError", Cancel);
    PageBienvenue = add("PageBienvenue", Next | Cancel);
    PageAccueil = add("PageAccueil", Finish | Cancel);

    fillProgressPage();
    ELabelError = addCentredText(*PageError, "ELabelError");
    ELabelBienvenue = addCentredText(*PageBienvenue, "ELabelBienvenue");
    fillChoicePage();
}

void TfrmMain::fillProgressPage()
{
    lvwWorking = addTo<TEListView>(*PageProgress, "lvwWorking");
    lvwWorking->setItemDelegate(new WrappedLines(*lvwWorking));
}

void TfrmMain::fillChoicePage()
{
    auto *column = static_cast<QVBoxLayout *>(PageAccueil->layout());
    ELabelSource = addTo<TELabel>(*PageAccueil, "ELabelSource");
    EFileOpenEditFrom = addTo<TEFileOpenEdit>(*PageAccueil, "EFileOpenEditFrom");
    column->addSpacing(fontMetrics().height());
    ELabelDest = addTo<TELabel>(*PageAccueil, "ELabelDest");
    EFileOpenEditTo = addTo<TEFileOpenEdit>(*PageAccueil, "EFileOpenEditTo");
    column->addStretch();
    ELabelErrorAccueil = addCentredText(*PageAccueil, "ELabelErrorAccueil");

    ELabelSource->SetFocusControl(EFileOpenEditFrom);
    ELabelDest->SetFocusControl(EFileOpenEditTo);
    EFileOpenEditFrom->Dialog.Filter = tr("Fichier Ini (*.ini)|*.ini|Tous (*.*)|*.*");
    EFileOpenEditFrom->OnChange = [this](QObject *) { EFileOpenEditFromChange(); };
    EFileOpenEditTo->setEnabled(false);
}

void TfrmMain::setCaptions(const IniFile &settings)
{
    const auto caption = [&](const char *key, const char *french) {
        return settings.value(Captions, key, french);
    };
    setWindowTitle(caption("Title", "Migration"));
    for (WizardPage *page : EKWizardMain->pages())
        page->title = caption("PgAccTitle", "Assistant de migration.");
    PageBienvenue->subtitle = caption("PgWelcomeSubTitle", "Bienvenue dans l'assistant de migration.");
    PageAccueil->subtitle =
        caption("PgAccSubTitle", "Choisissez l'emplacement de vos fichiers d'initialisation.");
    PageProgress->subtitle = caption("PgProgrSubTitle", "Copie des fichiers en cours.");
    PageError->subtitle = tr("Erreur : Un problème empêche la migration de vos anciennes données");
    ELabelBienvenue->setText(
        caption("LabelWelcome",
                "Cet assistant vous permet de récupérer vos anciens fichiers 'Ostrel'. Si vous "
                "n'avez pas besoin de cet assistant, cliquez sur le bouton 'annulé'.")
            .replace("\\n", "\n"));
    ELabelSource->setText(caption("LabelSource", "Fichier d'initalisation source :"));
    ELabelDest->setText(caption("LabelDest", "Fichier d'initalisation destination :"));
    EKWizardMain->button(Next).setText(caption("BtnNext", "&Suivant"));
    EKWizardMain->button(Finish).setText(caption("BtnFinish", "&Terminer"));
    EKWizardMain->button(Cancel).setText(caption("BtnCancel", "&Annuler"));
    finishedCaption_ = caption("BtnFinished", "&Terminé");
}

void TfrmMain::showOptionFiles()
{
    ELabelSource->setText(ELabelSource->text() + ' ' + engine_.SrcFileInf);
    ELabelDest->setText(ELabelDest->text() + ' ' + engine_.DstFileInf);
    if (engine_.SrcFileExt == TAppMigration::Missing)
        showErrorPage(engine_.Messages["ErrNoSrc"]);
    else
        EFileOpenEditFrom->setText(engine_.SrcFileIni);
    if (engine_.DstFileExt == TAppMigration::Missing)
        showErrorPage(engine_.Messages["ErrNoDst"]);
    else
        EFileOpenEditTo->setText(engine_.DstFileIni);
}

void TfrmMain::EFileOpenEditFromChange()
{
    allowFinish(false);
    const QString file = EFileOpenEditFrom->text();
    if (!sameText(extensionOf(file), u".INI") || engine_.SrcFileExt.isEmpty() || engine_.DstFileExt.isEmpty())
        return;
    ELabelErrorAccueil->clear();
    engine_.SrcFileIni = file;
    try {
        engine_.ReadSource();
        allowFinish(true);
    } catch (const Error &) {
        // The engine's warning is on the page.
    }
}

void TfrmMain::EKWizardMainFinishButtonClick()
{
    EKWizardMain->SetActivePage(PageProgress);
    if (engine_.Run())
        EKWizardMain->button(Finish).setText(finishedCaption_);
    EKWizardMain->ShowFinishOnly();
}

/// The engine asks for each of its files, far more often than the window needs.
bool TfrmMain::keepGoing()
{
    if (!sinceEvents_.isValid() || sinceEvents_.hasExpired(MillisecondsBetweenEvents)) {
        EKWizardMain->keepGoing();
        sinceEvents_.start();
    }
    return !EKWizardMain->cancelRequested();
}

void TfrmMain::showEngineEvent(const QString &text, MigrationEvent kind)
{
    const WizardPage *page = EKWizardMain->ActivePage();
    if (page == PageProgress) {
        listEvent(text, kind);
        EKWizardMain->keepGoing();
    } else if (kind == MigrationEvent::Error) {
        showErrorPage(text);
    } else if (InstallMode && page != PageError) {
        ended_ = true;
        reject();
    } else {
        ELabelErrorAccueil->setText(text);
        allowFinish(false);
    }
}

void TfrmMain::listEvent(const QString &text, MigrationEvent kind)
{
    const auto show = [&](QTreeWidgetItem *line, int picture) {
        line->setIcon(0, pictureIcon(picture));
        line->setText(0, text.trimmed());
        line->setToolTip(0, Qt::convertFromPlainText(text));
        lvwWorking->scrollToBottom();
    };
    switch (kind) {
    case MigrationEvent::Item: return show(folderLine_ = lvwWorking->AddItem({}), Picture::ItemCur);
    case MigrationEvent::Done: return show(folderLine_, Picture::ItemOk);
    case MigrationEvent::Warning: return show(folderLine_, Picture::MsgWarning);
    case MigrationEvent::LeftBehind: return show(lvwWorking->AddItem({}), Picture::MsgWarning);
    case MigrationEvent::Error: return show(lvwWorking->AddItem({}), Picture::MsgError);
    }
}

void TfrmMain::showErrorPage(const QString &text)
{
    ELabelError->setText(text);
    EKWizardMain->SetActivePage(PageError);
}

void TfrmMain::allowFinish(bool allowed)
{
    PageAccueil->enabledButtons.setFlag(Finish, allowed);
    EKWizardMain->UpdateButtons();
}
