#include "main_window/statistics/HistoryScreen.h"

#include "controls/commands/SpeedButtons.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/PeriodPicker.h"
#include "document_screens/ThirdPartyFilter.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/options/Options.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/catalogue/PrintScreenIds.h"
#include "screens/windows/ScreenRegistry.h"
#include "settlements/TradeSide.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QScopedValueRollback>

struct TfrmNHistoT::Side {
    struct Kind {
        int type;
        const char *box;
        const char *printParameter;
        const char *caption; ///< null: the numbered text
        TextId text = {};
    };

    const TradeSide &(*trade)();
    int printId;
    const char *caption;
    const char *partyParameter;
    const char *familyParameter;
    int partyForm;
    int partyTab;
    int familyForm;
    int documentPicture;
    int partyPicture;
    int familyPicture;
    QList<Kind> kinds; ///< in the order in which the print screen takes them
};

namespace {

const TfrmNHistoT::Side Customers{
    .trade = salesSide,
    .printId = print_screens::CustomerHistory,
    .caption = QT_TR_NOOP("Client"),
    .partyParameter = "ClientDu",
    .familyParameter = "FamilleClientDu",
    .partyForm = RecordType::Customer,
    .partyTab = 1,
    .familyForm = RecordType::CustomerFamily,
    .documentPicture = Picture::PceVte,
    .partyPicture = Picture::Client,
    .familyPicture = Picture::FamilleClients,
    .kinds = {{DocType::SalesQuote, "chkDevis", "DocTypeDevis", QT_TR_NOOP("Devis")},
              {DocType::SalesOrder, "chkCommandes", "DocTypeCommandes", nullptr, TextId{11231}},
              {DocType::SalesDeliveryNote, "chkBonsLivraisons", "DocTypeBL", nullptr, TextId{11674}},
              {DocType::SalesReturnNote, "chkBonsRetour", "DocTypeBR", nullptr, TextId{11675}},
              {DocType::DepositCreditNote, "chkAvoirsAc", "DocTypeAvoirsAc", nullptr, TextId{11679}},
              {DocType::DepositInvoice, "chkFacturesAc", "DocTypeFacturesAc", nullptr, TextId{11678}},
              {DocType::SalesInvoice, "chkFactures", "DocTypeFactures", QT_TR_NOOP("Factures")},
              {DocType::SalesCreditNote, "chkAvoirs", "DocTypeAvoirs", QT_TR_NOOP("Avoirs")},
              {DocType::SalesCorrective, "chkFactRectif", "DocTypeFactRectif",
               QT_TR_NOOP("Factures rectificatives")}}};

const TfrmNHistoT::Side Suppliers{
    .trade = purchaseSide,
    .printId = print_screens::SupplierHistory,
    .caption = QT_TR_NOOP("Fournisseur"),
    .partyParameter = "FournDu",
    .familyParameter = "FamilleFournDu",
    .partyForm = RecordType::Supplier,
    .partyTab = 3,
    .familyForm = RecordType::SupplierFamily,
    .documentPicture = Picture::PceAch,
    .partyPicture = Picture::Fournisseur,
    .familyPicture = Picture::FamilleFournisseur,
    .kinds = {{DocType::PurchaseQuote, "chkDevis", "DocTypeDevis", nullptr, TextId{11677}},
              {DocType::PurchaseOrder, "chkCommandes", "DocTypeCommandes", nullptr, TextId{11231}},
              {DocType::PurchaseDeliveryNote, "chkBonsLivraisons", "DocTypeBL", nullptr, TextId{11676}},
              {DocType::PurchaseReturnNote, "chkBonsRetour", "DocTypeBR", nullptr, TextId{11675}},
              {DocType::PurchaseInvoice, "chkFactures", "DocTypeFactures", QT_TR_NOOP("Factures")},
              {DocType::PurchaseCreditNote, "chkAvoirs", "DocTypeAvoirs", QT_TR_NOOP("Avoirs")},
              {DocType::PurchaseCorrective, "chkFactRectif", "DocTypeFactRectif",
               QT_TR_NOOP("Factures rectificatives")}}};

constexpr const char *BoxRows[][5] = {
    {"chkDevis", "chkBonsLivraisons", "chkFactures", "chkFacturesAc", "chkFactRectif"},
    {"chkCommandes", "chkBonsRetour", "chkAvoirs", "chkAvoirsAc", ""}};

constexpr int ArticleTab = 5;

/// Those of them that the data set has.
constexpr struct {
    const char *field;
    TextId caption;
    int characters;
} ShownColumns[] = {
    {"NumDoc", TextId{11221}, 12},      {"DateDoc", TextId{11220}, 10},  {"TiersNom", TextId{11217}, 26},
    {"LibFamTiers", TextId{11222}, 14}, {"LibArt", TextId{11226}, 26},   {"LibFamArt", TextId{11223}, 14},
    {"Qte", TextId{11216}, 0},          {"MontantHT", TextId{11224}, 0}, {"MargeHT", TextId{11218}, 0}};

} // namespace

TfrmNHistoC::TfrmNHistoC() : TfrmNHistoT(Customers) {}

TfrmNHistoF::TfrmNHistoF() : TfrmNHistoT(Suppliers) {}

TfrmNHistoT::TfrmNHistoT(const Side &side) : side_(side) {}

TfrmNHistoT::~TfrmNHistoT() = default;

void ShowThirdPartyHistory(int formId, const HistoryFilter &filter)
{
    const auto restrict = [&](TfrmNavigator &window) {
        dynamic_cast<IHistoryScreen &>(window).setHistoryFilter(filter);
    };
    OpenNavigator(formId, {.prepare = restrict});
}

// The window

Form::Item TfrmNHistoT::filterRow(const QString &caption, const QString &name, QString HistoryFilter::*member,
                                  const LookupSpec &records)
{
    using namespace Form;
    constexpr int CodeWidth = 13;
    auto *label = new TELabel;
    label->setTextFormat(Qt::PlainText);
    const auto describe = [=, this](TEButtonEdit &edit) {
        filters_.emplaceBack(member, &edit);
        connect(&edit, &QLineEdit::textChanged, label, guardedSlot([=, this](const QString &code) {
            label->setText(nameInHistory(side_.trade(), member, code.trimmed()));
        }));
        // A long name is cut off rather than move the other filters.
        label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    };
    return Row{lookup({}, records).caption(caption).named(name).width(CodeWidth).with<TEButtonEdit>(describe),
               control(label).named(name + "Name").stretch()};
}

Form::Item TfrmNHistoT::kindBoxes()
{
    auto *boxes = new QWidget;
    auto *grid = new QGridLayout(boxes);
    grid->setContentsMargins({});
    grid->setHorizontalSpacing(2 * Form::spacing(*this));
    for (int column = 0; column < std::ssize(BoxRows[0]); ++column) {
        for (int row = 0; row < std::ssize(BoxRows); ++row) {
            const QString name = BoxRows[row][column];
            const auto kind =
                std::ranges::find_if(side_.kinds, [&](const Side::Kind &k) { return name == k.box; });
            if (kind == side_.kinds.end())
                continue;
            auto *box = new TECheckBox(kind->caption ? tr(kind->caption) : LoadText(kind->text));
            box->setObjectName(name);
            box->setChecked(true);
            grid->addWidget(box, row, column);
            kinds_.insert(kind->type, box);
        }
    }
    return Form::control(boxes).wide();
}

void TfrmNHistoT::CreateControls()
{
    using namespace Form;
    TEAction *refresh = InitAction(
        ActionList(), {"actRefreshHisto", tr("&Actualiser"), Picture::Refresh, [this] { Refresh(); }});
    chkDetail = new TECheckBox(tr("Historique détaillé"));
    addToHeader(Stack{Row{Stack{periodControls()}.stretch(0),
                          Stack{filterRow(tr(side_.caption), "bteTiersID", &HistoryFilter::thirdParty,
                                          {.listId = side_.partyForm, .filterId = side_.partyTab}),
                                filterRow(tr("Famille"), "bteFamTiersID", &HistoryFilter::thirdPartyFamily,
                                          {.listId = side_.familyForm})}
                              .stretch(),
                          Stack{filterRow(tr("Article"), "bteArticleID", &HistoryFilter::article,
                                          {.listId = RecordType::Article, .filterId = ArticleTab}),
                                filterRow(tr("Famille"), "bteFamArtID", &HistoryFilter::articleFamily,
                                          {.listId = RecordType::ArticleFamily})}
                              .stretch()},
                      Row{kindBoxes(), spacer(),
                          Stack{control(chkDetail).named("chkDetail").wide(),
                                control(makeButton(*refresh)).named("sbtRefresh").wide()}
                              .stretch(0)}});

    rows_ = GetAppDatabase().CreateDataSet();
    dbgHisto = new TEdxDBGrid;
    dbgHisto->setObjectName("dbgHisto");
    dbgHisto->SetOptions({.ShowSummaryFooter = true});
    dbgHisto->SetDataSet(rows_.get());
    dbgHisto->OnDblClick = [this] { openDocument(); };
    const int gap = Form::spacing(*this);
    bodyLayout().setContentsMargins(gap, gap, gap, 0);
    bodyLayout().addWidget(dbgHisto, 1);
    connect(rows_.get(), &TEADODataSet::currentRowChanged, this, guardedSlot([this] {
                if (!reading_)
                    keepCurrentRow();
            }));

    createButtons();
    EnquiryWindow::CreateControls();
    ApplyOptions();
}

void TfrmNHistoT::createButtons()
{
    for (const char *name : {"actDoc", "actTiers", "actArticle"}) {
        rowButtons_ << makeButton(*ActionList().Find(name));
        buttonsLayout().insertWidget(int(rowButtons_.size()) - 1, rowButtons_.last());
    }
    SetPrintMode(pmList);
    buttonsLayout().addWidget(makeButton(
        *InitAction(ActionList(), {"actPrint", tr("&Imprimer"), Picture::FilePrint, [this] { Print(true); },
                                   enabledWhen([this] { return CanPrint(); })})));
}

void TfrmNHistoT::ApplyOptions()
{
    EnquiryWindow::ApplyOptions();
    for (QWidget *button : std::as_const(rowButtons_))
        button->setHidden(GetAppOptions().SideBarIsVisible());
}

void TfrmNHistoT::focusFirst()
{
    F_PickDateFilters->setFocus();
    if (!wasRead_)
        Refresh();
}

// The rows

void TfrmNHistoT::setHistoryFilter(const HistoryFilter &filter)
{
    for (const auto &[member, edit] : std::as_const(filters_))
        edit->SetText(filter.*member);
    rows_->close();
    Refresh();
}

HistoryFilter TfrmNHistoT::typedFilter() const
{
    HistoryFilter filter;
    for (const auto &[member, edit] : filters_)
        filter.*member = edit->text().trimmed();
    return filter;
}

void TfrmNHistoT::Refresh()
{
    HistoryCriteria criteria{
        .filter = typedFilter(), .period = chosenPeriod(), .detailed = chkDetail->Checked()};
    for (const auto &[type, box] : kinds_.asKeyValueRange()) {
        if (box->Checked())
            criteria.types << type;
    }
    // The key of a line may also be that of a document.
    const bool sameRows = std::exchange(showsLines_, criteria.detailed) == criteria.detailed;
    const QVariant key = sameRows ? rows_->key(rows_->currentRow()) : nullValue();
    wasRead_ = true;

    const bool read = readCompany([&] {
        const QScopedValueRollback reading(reading_, true);
        currentRow_.clear();
        openHistory(*rows_, side_.trade(), criteria);
        // The grid would ask for the totals later, when nobody can cancel it.
        rows_->summary(rows_->requireField("MontantHT"));
        rows_->setCurrentRow(std::max(rows_->rowOfKey(key), 0));
        keepCurrentRow();
    });
    if (read)
        showColumns();
    else
        rows_->close();
}

void TfrmNHistoT::showColumns()
{
    QList<GridColumn> columns;
    for (const auto &[name, caption, characters] : ShownColumns) {
        if (rows_->indexOfField(name) < 0)
            continue;
        DataField field = rows_->fields()[rows_->indexOfField(name)];
        field.displayLabel = LoadText(caption);
        field.displayWidth = characters;
        GridColumn column = GridColumn::forField(field, dbgHisto->fontMetrics());
        if (const GridColumn *former = dbgHisto->ColumnByFieldName(name)) {
            column.Width = former->Width;
            column.UserWidth = former->UserWidth;
        }
        if (field.summary == lstSum) {
            column.OnFooterText = [](const GridColumn &summed, const QVariant &total) {
                return summed.summaryText(isNothing(total) ? QVariant(0.0) : total);
            };
        }
        columns << column;
    }
    dbgHisto->SetColumns(columns);
}

void TfrmNHistoT::keepCurrentRow()
{
    currentRow_.clear();
    for (int field = 0; field < rows_->fields().size(); ++field) {
        if (const QVariant value = rows_->value(rows_->currentRow(), field); !isNothing(value))
            currentRow_.insert(rows_->fields()[field].name, value);
    }
}

// The ways out

void TfrmNHistoT::BuildActions()
{
    EnquiryWindow::BuildActions();
    const auto add = [this](const char *name, const QString &caption, int picture, const QString &needed,
                            std::function<void()> open) {
        AddAction({name, caption, picture, std::move(open),
                   enabledWhen([this, needed] { return currentRow_.contains(needed); })});
    };
    add("actDoc", tr("&Document"), side_.documentPicture, "NumDoc", [this] { openDocument(); });
    add("actTiers", tr("&Tiers"), side_.partyPicture, "TiersNom", [this] {
        openRecord(ThirdPartyScreenId(side_.trade(), valueAs<QString>(currentRow_.value("TiersID"))),
                   "TiersID");
    });
    add("actArticle", tr("&Article"), Picture::Article, "CodeArt",
        [this] { openRecord(RecordType::Article, "CodeArt"); });
    add("actFamTiers", tr("Fa&mille tiers"), side_.familyPicture, "IDFamTiers",
        [this] { openRecord(side_.familyForm, "IDFamTiers"); });
    add("actFamArt", tr("&Famille article"), Picture::FamilleArticles, "IDFamArt",
        [this] { openRecord(RecordType::ArticleFamily, "IDFamArt"); });
}

void TfrmNHistoT::openRecord(int formId, const QString &keyField)
{
    openScreen(formId, {.key = currentRow_.value(keyField)});
}

void TfrmNHistoT::openDocument()
{
    if (currentRow_.contains("NumDoc"))
        openRecord(valueAs<int>(currentRow_.value("TypeDoc")), "IDDoc");
}

bool TfrmNHistoT::KeyDown(QKeyEvent &key)
{
    if ((key.key() != Qt::Key_Return && key.key() != Qt::Key_Enter) || !dbgHisto->hasFocus())
        return EnquiryWindow::KeyDown(key);
    openDocument();
    return true;
}

int TfrmNHistoT::GetPrintFormId() const
{
    return side_.printId;
}

QStringList TfrmNHistoT::GetPrintParamNames() const
{
    QStringList names{side_.partyParameter,  "DateDu",          "DateAu", "ArticleDu",
                      side_.familyParameter, "FamilleArticleDu"};
    for (const Side::Kind &kind : side_.kinds)
        names << kind.printParameter;
    return names;
}

QVariantList TfrmNHistoT::GetPrintParamValues() const
{
    const HistoryFilter filter = typedFilter();
    const DatePeriod period = chosenPeriod();
    QVariantList values{filter.thirdParty, toValue(period.first),   toValue(period.last),
                        filter.article,    filter.thirdPartyFamily, filter.articleFamily};
    for (const Side::Kind &kind : side_.kinds)
        values << kinds_.value(kind.type)->Checked();
    return values;
}
