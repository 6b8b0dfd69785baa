// The wizard's pages, and the way through them.

#include "business/RecordTypes.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/pickers/PeriodPicker.h"
#include "foundation/SharedTexts.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "webshop/wizard/ShopWizard.h"

#include <QLabel>

using namespace Form;

namespace {

constexpr TextId NothingToSend{3777};
constexpr TextId NoArticleOffered{24910};
constexpr TextId FromDay{3778};
constexpr TextId ToDay{3779};
constexpr TextId ReceiveTitle{3780};
constexpr TextId ReceiveSubtitle{3781};
constexpr TextId AllReplacesAll{3804};
constexpr TextId WelcomeTitle{3806};
constexpr TextId ArticlesTitle{3807};
constexpr TextId WhichRecords{3808};
constexpr TextId WhichCodes{3809};
constexpr TextId FamiliesTitle{3810};
constexpr TextId SuppliersTitle{3811};
constexpr TextId CustomersTitle{3812};
constexpr TextId PreparationTitle{3813};
constexpr TextId PreparationSubtitle{3814};

constexpr std::pair<WebLogKind, TextId> RecapTexts[] = {
    {wlArticle, TextId{3773}}, {wlCustomer, TextId{3774}}, {wlRepresentative, TextId{3775}}};

QString valueOf(SendMode mode)
{
    return QString::number(int(mode));
}

} // namespace

struct TfrmWdSiteWeb::KindSpec {
    struct Range {
        CodeRange UploadChoices::*range;
        QString page, box, edits;
        QString caption;
        TextId title;
        int recordType;
    };
    QString name;
    TextId title;
    QString warning, all, modified;
    QList<Range> ranges;
};

SendMode TfrmWdSiteWeb::Kind::mode() const
{
    return box->Checked() && !modes->Value().isEmpty() ? SendMode(modes->Value().toInt()) : SendMode::Nothing;
}

bool TfrmWdSiteWeb::Kind::narrowsBy(const Criterion &criterion) const
{
    return mode() == SendMode::ModifiedWithin && criterion.box->Checked();
}

bool TfrmWdSiteWeb::Kind::isComplete() const
{
    return mode() == SendMode::All || mode() == SendMode::Modified ||
           std::ranges::any_of(criteria, [this](const Criterion &one) { return narrowsBy(one); });
}

void TfrmWdSiteWeb::CreateControls()
{
    addKindsPage();
    addKindPages(
        articles_,
        {"Article",
         ArticlesTitle,
         ::tr("Attention : choisir tous les articles supprime ceux du site et les remplace par ceux du "
              "dossier. Cette option sert à une première synchronisation."),
         ::tr("&Tous les articles"),
         ::tr("les articles &modifiés"),
         {{&UploadChoices::Articles, "CodeArticle", "cbCodeArticle", "edtCodeArticle", ::tr("d'articles"),
           ArticlesTitle, RecordType::Article},
          {&UploadChoices::Families, "CodeFamille", "cbFamilleArticle", "edtFamilleArticle",
           ::tr("de familles"), FamiliesTitle, RecordType::ArticleFamily},
          {&UploadChoices::Suppliers, "CodeFournisseur", "cbFournisseurArticle", "edtFournisseurArticle",
           ::tr("de fournisseurs"), SuppliersTitle, RecordType::Supplier}}},
        Stack{tick("cbImage", ::tr("Inclure les &images"), cbImage),
              tick("cbTexteVide", ::tr("&Ne pas envoyer les textes vides des descriptions articles"),
                   cbTexteVide)});
    addKindPages(customers_,
                 {"Client",
                  CustomersTitle,
                  ::tr("Attention : choisir tous les clients supprime ceux du site et les remplace par ceux "
                       "du dossier. Cette option sert à une première synchronisation."),
                  ::tr("&Tous les clients"),
                  ::tr("les clients &modifiés"),
                  {{&UploadChoices::Customers, "CodeClient", "cbCodeClient", "edtCodeClient", ::tr("clients"),
                    CustomersTitle, RecordType::Customer},
                   {&UploadChoices::CustomerFamilies, "CodeFamille", "cbFamilleClients", "edtFamilleClient",
                    ::tr("familles de client"), FamiliesTitle, RecordType::CustomerFamily}}},
                 {});
    addLastPages();

    for (const auto &[kind, box] :
         {std::pair(wlArticle, articles_.box), std::pair(wlCustomer, customers_.box),
          std::pair(wlRepresentative, cbRepresentant), std::pair(wlPicture, cbImage)}) {
        box->setVisible(link_->accepts(kind));
        connect(box, &QCheckBox::stateChanged, this, &TfrmWdSiteWeb::followChoices);
    }
    followChoices();
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnSelectPriorPage = [this](WizardPage *proposed) { return shownPageFrom(proposed, -1); };
    wizard().OnFinish = [this] { run(); };
    wizard().OnCancel = [this] {
        link_->SetCancel(true);
        return !wizard().isRunning();
    };
}

void TfrmWdSiteWeb::addKindsPage()
{
    PageDefault =
        &addPage({"PageDefault", WelcomeTitle, TEWizard::NoText, HelpContext},
                 Stack{Group{::tr("Envoyer les"), tick("cbArticle", ::tr("Articles"), articles_.box),
                             tick("cbClient", ::tr("Clients"), customers_.box),
                             tick("cbRepresentant", ::tr("Représentants"), cbRepresentant)},
                       spacer()});
}

void TfrmWdSiteWeb::addKindPages(Kind &kind, const KindSpec &spec, const Item &options)
{
    kind.criteria.resize(spec.ranges.size());
    Items boxes;
    for (auto criterion = kind.criteria.begin(); const KindSpec::Range &range : spec.ranges)
        boxes.push_back(tick(range.box, range.caption, criterion++->box));
    const Item modes = choices({}, {{valueOf(SendMode::All), spec.all},
                                    {valueOf(SendMode::Modified), spec.modified},
                                    {valueOf(SendMode::ModifiedWithin), ::tr("ou une &Sélection :")}});
    kind.page = &addPage({"Page" + spec.name, spec.title, WhichRecords, HelpContext},
                         Stack{note(spec.warning),
                               Group{::tr("Envoyer"), modes.named("rb" + spec.name).wide().into(kind.modes),
                                     Row{boxes, spacer()}},
                               options, spacer()});
    connect(kind.modes, &TERadioManager::valueChanged, this, guardedSlot([this, &kind] {
                followChoices();
                if (kind.mode() == SendMode::All)
                    showWarning(LoadText(AllReplacesAll), LoadText(Text::WarningTitle));
            }));

    for (auto criterion = kind.criteria.begin(); const KindSpec::Range &range : spec.ranges) {
        const auto edit = [&](const QString &caption, const QString &end, TEButtonEdit *&member) {
            constexpr int CodeWidth = 22;
            return lookup({}, LookupSpec{.listId = range.recordType, .listOnly = true})
                .caption(caption)
                .named(range.edits + end)
                .width(CodeWidth)
                .into(member);
        };
        criterion->range = range.range;
        criterion->page = &addPage(
            {"Page" + spec.name + range.page, range.title, WhichCodes, HelpContext},
            Stack{edit(::tr("Du"), "Du", criterion->from), edit(::tr("Au"), "Au", criterion->to), spacer()});
        connect(criterion++->box, &QCheckBox::stateChanged, this, &TfrmWdSiteWeb::followChoices);
    }
}

void TfrmWdSiteWeb::addLastPages()
{
    PagePrepareData = &addPage(
        {"PagePrepareData", PreparationTitle, PreparationSubtitle, HelpContext},
        Stack{note(::tr("Cliquez sur 'suivant' pour la préparation des données à envoyer.")), spacer()});

    Items counts;
    for (const auto &[kind, text] : RecapTexts) {
        if (link_->accepts(kind))
            counts.push_back(
                note({}).with<QLabel>([this, kind](QLabel &label) { recapLabels_[kind] = &label; }));
    }
    TEPickDateList *periods = nullptr;
    PageRecapitulationData = &addPage(
        {"PageRecapitulationData", PreparationTitle, PreparationSubtitle, HelpContext},
        Stack{Group{::tr("Données à envoyer"), counts}.named("recap").into(recap_),
              Group{::tr("Période"), note(::tr("Définissez la période des commandes à télécharger.")),
                    make(::tr("Période"), periods).named("period").width(24).stretch(0),
                    make(LoadText(FromDay), from_).named("from"), make(LoadText(ToDay), to_).named("to"),
                    tick("deletedOnes", ::tr("Y compris les commandes &supprimées"), deletedOnes_)}
                  .into(period_),
              note(::tr("Pour poursuivre l'opération, cliquez sur le bouton 'Terminer'.")).into(lblTerminer),
              make({}, lvwWorking).grow()});
    PageRecapitulationData->OnFinish = [this] { return mayFinish(); };
    periods->linkDates(*from_, *to_);
    periods->SelectPeriod(Period::Today);

    // Hidden, the list still takes the room below the rest.
    QSizePolicy keepsRoom = lvwWorking->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);
    lvwWorking->setSizePolicy(keepsRoom);
    lvwWorking->hide();
}

void TfrmWdSiteWeb::SetReceiveMode(bool receive)
{
    ReceiveMode = receive;
    (receive ? recap_ : period_)->hide();
    if (!receive)
        return;
    PageRecapitulationData->visibleButtons &= ~(WizardButton::Back | WizardButton::Next);
    wizard().SetPageHeader(*PageRecapitulationData, ReceiveTitle, ReceiveSubtitle);
    wizard().SetActivePage(PageRecapitulationData);
}

// The way through the pages

void TfrmWdSiteWeb::followChoices()
{
    PageDefault->enabledButtons.setFlag(WizardButton::Next, articles_.box->Checked() ||
                                                                customers_.box->Checked() ||
                                                                cbRepresentant->Checked());
    for (const Kind *kind : {&articles_, &customers_}) {
        kind->page->enabledButtons.setFlag(WizardButton::Next, kind->isComplete());
        for (const Criterion &criterion : kind->criteria)
            criterion.box->setEnabled(kind->mode() == SendMode::ModifiedWithin);
    }
    wizard().UpdateButtons();
}

bool TfrmWdSiteWeb::isShown(const WizardPage *page) const
{
    for (const Kind *kind : {&articles_, &customers_}) {
        if (page == kind->page)
            return kind->box->Checked();
        for (const Criterion &criterion : kind->criteria) {
            if (page == criterion.page)
                return kind->narrowsBy(criterion);
        }
    }
    return true;
}

WizardPage *TfrmWdSiteWeb::shownPageFrom(WizardPage *proposed, int direction) const
{
    const QList<WizardPage *> pages = wizard().pages();
    while (!isShown(proposed))
        proposed = pages.value(pages.indexOf(proposed) + direction);
    return proposed;
}

WizardPage *TfrmWdSiteWeb::nextPage(WizardPage *proposed)
{
    if (wizard().ActivePage() == PagePrepareData)
        prepareData();
    return shownPageFrom(proposed, 1);
}

UploadChoices TfrmWdSiteWeb::chosen() const
{
    UploadChoices ticked{.ArticleMode = articles_.mode(),
                         .CustomerMode = customers_.mode(),
                         .SendReps = cbRepresentant->Checked(),
                         .SendEmptyTexts = !cbTexteVide->Checked(),
                         .SendPictures = cbImage->Checked()};
    for (const Kind *kind : {&articles_, &customers_}) {
        for (const Criterion &criterion : kind->criteria) {
            if (kind->narrowsBy(criterion))
                ticked.*criterion.range = {criterion.from->text(), criterion.to->text()};
        }
    }
    return ticked;
}

void TfrmWdSiteWeb::prepareData()
{
    link_->Choices = chosen();
    const QMap<WebLogKind, int> counts = link_->countChosen();
    for (const auto &[kind, text] : RecapTexts) {
        if (QLabel *label = recapLabels_.value(kind))
            label->setText(FormatText(text, counts[kind]));
    }
    nothingToSend_ = std::ranges::all_of(counts, [](int count) { return count == 0; });
    if (link_->Choices.ArticleMode == SendMode::All && counts[wlArticle] == 0)
        showWarning(LoadText(NoArticleOffered));
    else if (nothingToSend_)
        showError(LoadText(NothingToSend));
}
