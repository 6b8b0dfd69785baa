#include "main_window/statistics/StatisticsScreen.h"

#include "business/rows/RowList.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/Bevel.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "main_window/statistics/ResultPages.h"
#include "platform/values/Collation.h"

#include <QKeyEvent>

namespace {

constexpr TextId NoData{23600};

enum Tab { SelectionTab, DataTab, ChartTab };

/// How a category looks, and where its codes and families are picked.
struct CategoryLook {
    int picture;
    TextId rangesHeading = {};
    int records = Screen::None;
    int tab = -1;
    int families = Screen::None;
    const char *listAction = nullptr;
};

/// In the order of `StatCategory`.
constexpr CategoryLook Looks[] = {
    {Picture::Client, TextId{3116}, RecordType::Customer, 1, RecordType::CustomerFamily, "actNavTiersClient"},
    {Picture::Fournisseur, TextId{3117}, RecordType::Supplier, 3, RecordType::SupplierFamily,
     "actNavTiersFrn"},
    {Picture::Article, TextId{3065}, RecordType::Article, 5, RecordType::ArticleFamily, "actNavArticle"},
    {Picture::PceVte},
    {Picture::Reglement},
};

/// Its top-level rows are the categories, in their order; a child holds its position among the statistics.
class StatisticsTree : public RowList {
public:
    using RowList::RowList;

protected:
    void DoCustomDrawCell(const RowNode &node, const TreeColumn &, bool, CellLook &look) const override
    {
        look.bold = !node.Parent();
    }
};

} // namespace

TfrmNStats::TfrmNStats() = default;

TfrmNStats::~TfrmNStats() = default;

// The window

void TfrmNStats::BuildActions()
{
    EnquiryWindow::BuildActions();
    AddAction({"actNavDocVte", LoadText(TextId{3192}), Picture::PceVte,
               [this] { openScreen(Screen::SalesDocuments); }});
    for (int index = 0; index < std::ssize(Looks); ++index) {
        const CategoryLook &look = Looks[index];
        const auto category = StatCategory(index);
        if (look.listAction) {
            AddAction({look.listAction, captionOf(category), look.picture,
                       [this, &look] { openScreen(Screen::listOf(look.records)); },
                       [this, category](TEAction &action) { action.setVisible(category_ == category); }});
        }
    }
}

Form::Item TfrmNStats::selectionPage()
{
    using namespace Form;
    const auto end = [](const QString &caption, const QString &name, TEButtonEdit *&edit) {
        constexpr int CodeWidth = 13;
        return lookup({}, RecordType::Customer).caption(caption).named(name).width(CodeWidth).into(edit);
    };
    return Page{
        tr("Sélection"),
        Row{Group{tr("Statistiques"), make({}, ttlStats).named("ttlStats").wide().grow(),
                  note({}).named("lblStatDesc").into(lblStatDesc)}
                .grow(),
            Stack{
                Group{tr("Filtres"), periodControls(),
                      make(tr("Les"), spnTopRecords).named("spnTopRecords").unit(tr("premiers uniquement"))},
                Group{tr("Sélection"),
                      Row{end(tr("Code du"), "edtCodeDu", edtCodeDu), end(tr("au"), "edtCodeAu", edtCodeAu)},
                      Row{end(tr("Famille de"), "edtFamDu", edtFamDu), end(tr("à"), "edtFamAu", edtFamAu)}}
                    .named("grpSelect")
                    .into(grpSelect),
                spacer()}
                .stretch(0)}};
}

void TfrmNStats::CreateControls()
{
    constexpr int MostRanks = 15;
    constexpr int DescriptionLines = 3;
    addContent(Form::Tabs{selectionPage()}.named("pacForm").into(pacForm));
    pacForm->addTab(figures_ = new FiguresPage, tr("Données"));
    pacForm->addTab(chart_ = new ChartPage, tr("Graphique"));
    EnquiryWindow::CreateControls();
    setMinimumSize(740, 500);

    lblStatDesc->setMinimumHeight(DescriptionLines * fontMetrics().lineSpacing());
    lblStatDesc->setAlignment(Qt::AlignTop);
    // So that the tree keeps its width from one category to the next.
    QSizePolicy keepingRoom = grpSelect->sizePolicy();
    keepingRoom.setRetainSizeWhenHidden(true);
    grpSelect->setSizePolicy(keepingRoom);

    spnTopRecords->setRange(0, MostRanks);
    connect(spnTopRecords, &QSpinBox::valueChanged, this, [this] { modified_ = true; });
    linkRange(*edtCodeDu, *edtCodeAu);
    linkRange(*edtFamDu, *edtFamAu);
    FillTree();
    pacForm->OnChange = [this](QObject *) {
        // A date that is still being typed counts once it is asked for.
        chosenPeriod();
        if (modified_ && !isOnSelectionPage())
            RunStatistic();
    };
}

void TfrmNStats::focusFirst()
{
    ttlStats->setFocus();
}

void TfrmNStats::linkRange(TEButtonEdit &from, TEButtonEdit &to)
{
    connect(&to, &QLineEdit::textChanged, this, [this] { modified_ = true; });
    connect(&from, &QLineEdit::editingFinished, this, [this] { followingEdit_ = nullptr; });
    connect(&from, &QLineEdit::textChanged, this, [this, &from, &to](const QString &text) {
        modified_ = true;
        if (to.text().isEmpty() || followingEdit_ == &to) {
            to.SetText(text);
            followingEdit_ = from.hasFocus() ? &to : nullptr;
        }
    });
}

// The choice

void TfrmNStats::FillTree()
{
    tree_ = ::create<StatisticsTree>();
    tree_->SetOptions({.rowSelect = true, .showHeader = false});
    tree_->Images = pictureIcon;
    const TreeColumn *column = tree_->AddColumn<TreeColumn>("clmStatDesc", tr("Description"));
    const auto add = [&](RowNode *parent, const QString &caption, int picture) {
        RowNode *node = tree_->Add(parent);
        node->SetValue(column, caption);
        node->ImageIndex = node->SelectedIndex = picture;
        return node;
    };
    for (int index = 0; index < std::ssize(Looks); ++index)
        add(nullptr, captionOf(StatCategory(index)), Looks[index].picture);
    for (int index = 0; const TStatItem &item : statistics())
        add(tree_->Item(int(item.Category)), item.name(), item.isPie() ? Picture::Graph : Picture::Stat)
            ->Data = index++;

    ttlStats->setRows(tree_.get());
    ttlStats->OnDblClick = [this](RowNode &node, TreeColumn *) {
        if (node.Parent())
            RunStatistic();
    };
    tree_->OnChangeNode = [this](RowList &, RowNode *former, RowNode *node) { nodeChanged(former, node); };
    SelectCategory(captionOf(StatCategory::Customers));
}

void TfrmNStats::SelectCategory(const QString &caption)
{
    for (RowNode *category : tree_->nodes()) {
        if (sameText(captionOf(StatCategory(category->Index())), caption)) {
            pacForm->setCurrentIndex(SelectionTab);
            tree_->MakeVisible(*category->Item(0));
            tree_->SetFocusedNode(category->Item(0));
        }
    }
}

void TfrmNStats::nodeChanged(RowNode *former, RowNode *node)
{
    if (!node)
        return;
    // A category passes the focus on, except on the way up out of it.
    if (!node->Parent() && (!former || former->Parent() != node)) {
        tree_->MakeVisible(*node->Item(0));
        return tree_->SetFocusedNode(node->Item(0));
    }
    chosen_ = node->Parent() ? &statistics()[node->Data.toUInt()] : nullptr;
    enterCategory(chosen_ ? chosen_->Category : StatCategory(node->Index()));
    showControlsOfChoice();
    modified_ = true;
}

void TfrmNStats::enterCategory(StatCategory category)
{
    if (category_ == category)
        return;
    if (category_)
        rememberedRanges_[*category_] = typedRanges();
    category_ = category;
    const StatRanges ranges = rememberedRanges_.value(category);
    SetCodeFrom(ranges.codeFrom);
    SetCodeTo(ranges.codeTo);
    SetFamilyFrom(ranges.familyFrom);
    SetFamilyTo(ranges.familyTo);

    const CategoryLook &look = Looks[int(category)];
    if (look.records == Screen::None)
        return;
    grpSelect->findChild<TEBevel *>()->SetCaption(LoadText(look.rangesHeading));
    for (TEButtonEdit *edit : {edtCodeDu, edtCodeAu})
        BindLookup(edit, {}, {.listId = look.records, .filterId = look.tab});
    for (TEButtonEdit *edit : {edtFamDu, edtFamAu})
        BindLookup(edit, {}, {.listId = look.families});
}

void TfrmNStats::showControlsOfChoice()
{
    const bool hasRanges = chosen_ && chosen_->UsesSelection();
    lblStatDesc->setText(chosen_ ? chosen_->description() : descriptionOf(*category_));
    grpSelect->setVisible(hasRanges);
    spnTopRecords->setEnabled(hasRanges);
    pacForm->setTabVisible(DataTab, !chosen_ || !chosen_->isPie());
}

void TfrmNStats::SetCodeFrom(const QString &code)
{
    edtCodeDu->SetText(code);
}

void TfrmNStats::SetCodeTo(const QString &code)
{
    edtCodeAu->SetText(code);
}

void TfrmNStats::SetFamilyFrom(const QString &family)
{
    edtFamDu->SetText(family);
}

void TfrmNStats::SetFamilyTo(const QString &family)
{
    edtFamAu->SetText(family);
}

StatRanges TfrmNStats::typedRanges() const
{
    return {edtCodeDu->text().trimmed(), edtCodeAu->text().trimmed(), edtFamDu->text().trimmed(),
            edtFamAu->text().trimmed()};
}

// The run

bool TfrmNStats::KeyDown(QKeyEvent &key)
{
    if (const int step = tabStepOf(key)) {
        pacForm->SetActivePage(pacForm->PageBeside(step));
        return true;
    }
    if ((key.key() != Qt::Key_Return && key.key() != Qt::Key_Enter) || !ttlStats->hasFocus() || !chosen_)
        return EnquiryWindow::KeyDown(key);
    RunStatistic();
    return true;
}

bool TfrmNStats::isOnSelectionPage() const
{
    return pacForm->currentIndex() == SelectionTab;
}

bool TfrmNStats::IsWatchedType(int type) const
{
    using namespace DocType;
    constexpr int Watched[] = {SalesQuote,
                               SalesInvoice,
                               SalesCreditNote,
                               SalesCorrective,
                               PurchaseInvoice,
                               PurchaseCreditNote,
                               PurchaseCorrective,
                               RecordType::CustomerDueDate,
                               RecordType::CustomerPayment,
                               RecordType::Customer};
    return std::ranges::count(Watched, type) > 0;
}

void TfrmNStats::followData()
{
    modified_ = true;
    if (!isOnSelectionPage())
        RunStatistic();
}

bool TfrmNStats::Print(bool)
{
    if (!CanPrint())
        return false;
    if (isOnSelectionPage() || modified_)
        RunStatistic();
    return chart_->print();
}

void TfrmNStats::RunStatistic()
{
    figures_->clear();
    chart_->clear();
    if (!chosen_)
        return;
    const StatCriteria criteria{chosenPeriod(), spnTopRecords->value(), typedRanges()};
    QList<StatPoint> points;
    // After a failure, the next turn of a page tries again.
    modified_ = !readCompany([&] { points = chosen_->run(criteria); });
    if (modified_)
        return;

    lblStatDesc->setText(points.isEmpty() ? LoadText(NoData) : chosen_->description());
    if (points.isEmpty())
        return chart_->clear(LoadText(NoData));
    if (!chosen_->isPie())
        figures_->showFigures(*chosen_, points);
    chart_->showFigures(*chosen_, points);
    if (isOnSelectionPage()) {
        pacForm->setCurrentIndex(ChartTab);
        chart_->focusChart();
    }
}
