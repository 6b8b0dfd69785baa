#include "record_screens/articles/ArticleForm.h"

#include "business/company/ProductParameters.h"
#include "business/objects/ControlLinks.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/CornerLabel.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/pickers/PictureView.h"
#include "controls/rich_text/RichEdit.h"
#include "controls/rich_text/Speller.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/forms/DocumentControls.h"
#include "documents/articles/Article.h"
#include "foundation/options/ProductOptions.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "record_screens/FormParts.h"
#include "record_screens/SharedTexts.h"
#include "screens/picture/PictureEditor.h"
#include "screens/windows/RelatedScreens.h"
#include "widgets/Look.h"

using namespace Form;

namespace {

constexpr TextId VatCodeAccount{11137};
constexpr TextId CounterValues{11138};
constexpr TextId ChangePicture{11139};
constexpr TextId RemovePicture{11140};

enum Help { DetailHelp = 1101, PictureHelp, NotesHelp, AccountsHelp };
enum AccountClass { PurchaseAccounts = 6, SalesAccounts = 7 };
enum SupplierButton { OpenSupplier, PickSupplier };

const TTva CompanyVat{};

constexpr int BarCodeWidth = 24;
/// In digits, from the label to the notes.
constexpr int TariffColumnWidths[] = {8, 8, 14, 30, 12, 9, 10, 9, 8, 9, 8, 11, 9, 9, 9, 9, 20};

Item reference(const QString &name, int screenId, const QString &table, const QString &key,
               const QString &label)
{
    return dropDown(name, {.listId = screenId, .table = table, .keyColumn = key, .displayColumn = label});
}

Item pricesGroup(const TVyArticle &article)
{
    return Group{
        tr("Tarif"), Row{field("arPR").unit(GetAppParamsVy().GetCurrencyName()), field("arMargeHT")},
        Row{field("arMarge"), field("arMarque")},
        Row{field("arPV"), field("artvID").as<TEImageEdit>().caption(article.field("arTVA").Caption)},
        field("arPVTTC").bold()};
}

Item counterValuesGroup(const TVyArticle &article)
{
    Items prices;
    for (const QString name : {"arPR", "arPV", "arPVTTC"})
        prices.push_back(field(name + 'F').caption(article.field(name).Caption));
    return Group{FormatText(CounterValues, GetAppParamsVy().GetExchangeCurrencyName()), prices};
}

Item stockPage()
{
    return Page{tr("&Stock"), field("arSuiviStk").wide(),
                Row{Group{tr("Quantités"), shown("arStkReel"), shown("arQteComCli"), shown("arQteComFou"),
                          shown("arStkVirtuel").bold()},
                    Group{tr("Valorisation"), shown("arPump"), shown("arValStock")}},
                Group{tr("Dépôt"), field("sdStkMini"),
                      reference("sdloID", RecordType::Location, "Localisation", "loID", "loLib")}};
}

Item picturePage(const TVyArticle &article)
{
    auto *view = TEPictureView::CreateInFolder(nullptr, GetAppParams().GetImagesFolder());
    return Page{tr("Image"), pictureWithCommands(*view, LoadText(ChangePicture), LoadText(RemovePicture),
                                                 [&article] { return article.IsReadOnly(); })};
}

Item accountsPage()
{
    const auto sales = [](const QString &end) {
        return accountingLookup("arCpteVte" + end, Screen::Account, SalesAccounts);
    };
    const auto purchases = [](const QString &end) {
        return accountingLookup("arCpteAch" + end, Screen::Account, PurchaseAccounts);
    };
    Items byVatCode;
    for (const QString &label : CompanyVat.labels())
        byVatCode.push_back(
            sales(QString::number(byVatCode.size())).caption(LoadText(VatCodeAccount) + ' ' + label));

    return Page{tr("Comptes"), Row{Group{tr("Ventes nationales"), byVatCode},
                                   Stack{Group{tr("Autres ventes"), sales("Exp"), sales("CEE"), sales("Exo")},
                                         Group{tr("Achats"), purchases({}), purchases("Exp"),
                                               purchases("CEE"), purchases("Exo")}}}};
}

} // namespace

TVyArticle &TfrmNDFArticle::article() const
{
    return objectAs<TVyArticle>();
}

QString TfrmNDFArticle::titleOfRecord() const
{
    return HasDataObject() ? article().field("arID").GetAsString() : QString();
}

void TfrmNDFArticle::BuildActions()
{
    TfrmNDForm::BuildActions();
    AddAction({"actStockMvt", LoadText(Text::StockMoves), Picture::MouvementStock,
               [this] { showStockMoves(*this, article().code()); }});
    AddAction({"actNavStats", LoadText(Text::Statistics), Picture::Stat, [this] {
                   showStatistics(*this, {.category = articleStatisticsCategory(), .code = article().code()});
               }});
}

// The pages

void TfrmNDFArticle::CreateControls()
{
    TfrmNDForm::CreateControls();
    addAbovePages(header());
    addPage(detailPage().help(DetailHelp));
    addPage(stockPage());
    addPage(tariffsPage());
    auto *picture = addPage(picturePage(article()).help(PictureHelp))->findChild<TEPictureView *>();
    picture->setObjectName("arImage");
    auto *notice = new CornerLabel(*pacForm);
    notice->setObjectName("pictureNotice");
    connect(picture, &TEPictureView::pictureChanged, notice, [picture, notice] {
        notice->warn(picture->loadFailed() ? Format(tr("Il manque l'image « %s »."), picture->GetFileName())
                                           : QString());
    });
    article().GetCtrlLinks().AddLink(picture, "arImage");
    tabCompte = addPage(accountsPage().help(AccountsHelp));
    AddNotesPage("arNotes", NotesHelp);

    offerLanguages();
    followOptions();
}

Item TfrmNDFArticle::header()
{
    return Stack{Row{field("arID").into(edtCode), field("arLib").into(edtLibCour)},
                 Row{reference("arfaID", RecordType::ArticleFamily, "FamArt", "faID", "faLib"),
                     reference("arUniteVe", RecordType::Unit, "Unite", "unID", "unLib")}};
}

Item TfrmNDFArticle::detailPage()
{
    return Page{
        tr("Détail"),
        Row{field("arLibCom").caption(tr("Description")).into(redLibelle).grow(),
            Stack{make(tr("Langue"), imeLangue).named("imeLangue").hint(tr("Langue des descriptions"))}
                .stretch(0)},
        Row{pricesGroup(article()),
            counterValuesGroup(article()).named("grpContreValeur").into(grpContreValeur)},
        Group{tr("Divers"),
              Row{reference("arfoID", RecordType::Supplier, "Fournisseur", "foID", "foNom"),
                  field("arCodeBarre").width(BarCodeWidth)},
              Row{field("arSommeil"),
                  field("arDispoWeb").when(GetAppVars().Features.testFlag(Feature::WebShop))}}};
}

Item TfrmNDFArticle::tariffsPage()
{
    TVyTreeListFrn &rows = article().Tariffs();
    RowListOptions options = rows.Options();
    options.HeaderMinRowCount = 2;
    rows.SetOptions(options);
    for (int index = 0; const int width : TariffColumnWidths)
        rows.columns().at(index++)->SetWidth(editSize(*this, width).width());
    static_cast<TEdxTreeListButtonColumn *>(rows.Columns.atfoID)->OnButtonClick = [this](int button) {
        supplierButtonClicked(button);
    };
    tariffs_ = new TEdxTreeList;
    tariffs_->setRows(&rows);
    return Page{tr("Fourn."), control(tariffs_).named("tariffs").grow()};
}

void TfrmNDFArticle::ApplyOptions()
{
    TfrmNDForm::ApplyOptions();
    if (!isCreated())
        return;
    if (article().Prix().PriceDecimals != GetAppParamsVy().GetUnitPriceDecimals())
        article().Prix().Refresh();
    followOptions();
}

void TfrmNDFArticle::followOptions()
{
    pacForm->setTabVisible(pacForm->indexOf(tabCompte), GetAppParams().isOn("soModifCpte"));
    grpContreValeur->setVisible(GetAppOptionsVy().ShowContreValeurs());
    fillVatCodes(*findChild<TEImageEdit *>("artvID"), CompanyVat);
}

void TfrmNDFArticle::InitNewRecord()
{
    TfrmNDForm::InitNewRecord();
    edtCode->setEnabled(state() == osInsert && article().code().isEmpty());
}

void TfrmNDFArticle::focusFirst()
{
    focusControl(edtCode->isEnabled() ? static_cast<QWidget &>(*edtCode) : *redLibelle);
}

// Languages

void TfrmNDFArticle::offerLanguages()
{
    if (!GetAppVars().HasSpellLanguages())
        return imeLangue->hide();
    imeLangue->SetItems(GetAppParams().GetLanguageIndexes(), GetAppParams().GetLanguageCodes(), {}, {});
    imeLangue->setEnabled(imeLangue->count() > 1);
    imeLangue->OnChange = [this](QObject *) { showLanguage(imeLangue->ValueInt()); };
    imeLangue->SetItemIndex(0);
}

void TfrmNDFArticle::showLanguage(int language)
{
    const QString suffix = language > 1 ? QString::number(language) : QString();
    TCtrlLinks &links = article().GetCtrlLinks();
    const auto rebind = [&](QWidget *control, const QString &name) {
        if (article().inEditOrInsert())
            links.ControlExit(control);
        links.RemoveLinks(control);
        links.AddLink(control, name + suffix);
        article().field(name + suffix).RefreshControls();
    };
    rebind(redLibelle, "arLibCom");
    rebind(edtLibCour, "arLib");
    redLibelle->setSpeller(GetSpellers().at(size_t(std::max(language, 0))));
}

// Supplier tariffs

bool TfrmNDFArticle::IsEditingInPlace() const
{
    return tariffs_ && tariffs_->isEditing();
}

void TfrmNDFArticle::supplierButtonClicked(int button)
{
    const auto *row = static_cast<const TVyNodeFrn *>(article().Tariffs().FocusedNode());
    if (button == PickSupplier)
        return OpenForSelection(Screen::listOf(RecordType::Supplier), supplierPicker_,
                                {.typed = tariffs_->withdrawText().value_or(QString())});
    tariffs_->commitEditor();
    if (row && row->hasSupplier())
        openScreen(RecordType::Supplier, {.key = row->Supplier});
}

void TfrmNDFArticle::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    if (picker != supplierPicker_)
        return TfrmNDForm::ReceiveSelection(picker, selection);
    tariffs_->cancelEditor();
    // The row is asked for afterwards: starting the edit may load the article anew.
    TVyTreeListFrn &rows = article().Tariffs();
    if (!selection.Values.isEmpty() && article().EnsureEditing(true) && rows.FocusedNode())
        rows.SetNodeText(*rows.FocusedNode(), *rows.Columns.atfoID, selection.Values.first());
}

void TfrmNDFArticle::NavigatorClosed(WindowId window)
{
    TfrmNDForm::NavigatorClosed(window);
    if (window == supplierPicker_)
        supplierPicker_ = WindowId::None;
}
