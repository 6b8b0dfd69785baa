// The article as a record. Its prices are in ArticlePrices.cpp, its tariffs in SupplierTariffs.cpp, and its
// way into documents in ArticleTransfer.cpp.

#include "documents/articles/Article.h"

#include "business/SharedTexts.h"
#include "business/company/ProductParameters.h"
#include "business/objects/CounterCodes.h"
#include "business/records/WebShopLog.h"
#include "business/schema/DeliveryStates.h"
#include "documents/stock/ProductStock.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"

#include <QFileInfo>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr TextId SalesDocuments{10859};
constexpr TextId UsedInDocuments{11281};
constexpr TextId DocumentNumber{11282};
constexpr TextId DepotRowsLocked{11287};
constexpr TextId LoadingTariffs{11291};
constexpr TextId SupplierHasGone{11292};
constexpr TextId NeededForWebShop{11293};
constexpr TextId UnknownReference{11294};
constexpr TextId ThisFamily{11295};
constexpr TextId FirstCode{11496};
constexpr TextId StockDocuments{11809};
constexpr TextId ExpectedPurchases{11810};
constexpr TextId ThisUnit{12640};
constexpr TextId BarCodeTaken{12641};
constexpr TextId ShortLabel{12643};

constexpr int MainDepot = 0;
/// They are stored only for an article whose stock is tracked.
constexpr std::array depotSettings{"sdStkMini", "sdloID"};
constexpr int LongestAccount = 15;
/// How many documents a refused delete names, of each side.
constexpr int DocumentsNamed = 5;

constexpr std::pair<const char *, LineChange> priceFields[] = {
    {"arPR", LineChange::Cost},          {"arPV", LineChange::Price},
    {"arMarge", LineChange::MarginRate}, {"arMargeHT", LineChange::Margin},
    {"arMarque", LineChange::MarkRate},  {"arPVTTC", LineChange::AmountWithTax},
};

/// Each with its counter-value.
constexpr std::pair<const char *, const char *> exchangedPrices[] = {
    {"arPR", "arPRF"}, {"arPV", "arPVF"}, {"arPVTTC", "arPVTTCF"}};

/// The long and the short label of each language.
constexpr std::pair<const char *, const char *> labels[] = {
    {"arLibCom", "arLib"}, {"arLibCom2", "arLib2"}, {"arLibCom3", "arLib3"}};

QList<std::pair<TextId, QString>> documentsOfArticle()
{
    const QString openOrders = QString("aeType=%1 AND aeLivree IN ('%2','%3') AND alQteRest<>0")
                                   .arg(DocType::PurchaseOrder)
                                   .arg(DeliveryState::Nothing, DeliveryState::Partly);
    return {
        {StockDocuments,
         "seNumero FROM PceStkLig LEFT JOIN PceStkEnt ON slseID=seID WHERE slarID=? AND slNavigator=?"},
        {SalesDocuments,
         "veNumero FROM PceVenLig LEFT JOIN PceVenEnt ON vlveID=veID WHERE vlarID=? AND vlNavigator=?"},
        // Other purchases are history.
        {ExpectedPurchases,
         "aeNumero FROM PceAchLig LEFT JOIN PceAchEnt ON alaeID=aeID WHERE alarID=? AND alNavigator=? AND " +
             openOrders},
    };
}

QStringList stockFigures()
{
    return {"arStkReel", "arQteComCli", "arQteComFou", "arStkVirtuel", "arPump", "arValStock"};
}

bool exists(const QString &table, const QString &condition, const QVariantList &values)
{
    return !GetAppDatabase()
                .rows("SELECT " + SQLTop(1) + "1 FROM " + table + " WHERE " + condition, values)
                .isEmpty();
}

QString firstLine(const QString &text)
{
    return text.section('\r', 0, 0).section('\n', 0, 0);
}

void padAccount(TAppObjField &account)
{
    const TAppParams &parameters = GetAppParams();
    if (parameters.isOn("cpFillVteAchWithZeros") && !account.IsNull())
        account.SetAsString(
            PadRight(account.GetAsString(), parameters.integer("cpLenCpTiers", LongestAccount), '0'));
}

} // namespace

// Declaration

void TVyArticle::BindTable()
{
    TableName = "Article";
    KeyFields = "arID";
    EditCounterField = "arEditCntr";
    addMaintainedColumns(stockFigures());
    prices_ = std::make_unique<TVyPrixArticle>(*this);
}

void TVyArticle::DeclareFields()
{
    TAppObjDBMD::DeclareFields();
    const int decimals = GetAppParamsVy().GetExchangeDecimals();
    for (const char *name : {"arPAF", "arPRF", "arPVF", "arPVTTCF"}) {
        TAppObjField &price = GetFields().AddField(name, varCurrency);
        price.DisplayFormat = GroupedNumberFormat({}, decimals);
        price.EditFormat = PlainNumberFormat(decimals);
    }
    for (const char *name : depotSettings) {
        const TroDicoColumn &column = *GetDictionary().FindColumn("StockDepots", name);
        TAppObjField &setting = GetFields().AddField(name, varUnknown);
        setting.Caption = column.Description();
        CopyColumnAttributes(setting, column);
    }
}

void TVyArticle::DeclareDetails()
{
    Details().AddDetail({.treeListClass = &classOf<TVyTreeListFrn>(),
                         .table = "ArticleTarifFr",
                         .keyColumn = "atID",
                         .linkColumn = "atarID"});
}

void TVyArticle::DeclareLineColumns(TTreeListCom &)
{
    Tariffs().declareColumns();
}

TVyTreeListFrn &TVyArticle::Tariffs() const
{
    return static_cast<TVyTreeListFrn &>(*Details().GetItem(0).TreeList);
}

// Loading, starting and copying a record

bool TVyArticle::DoLoad()
{
    if (!TAppObjDBMD::DoLoad())
        return false;
    const QVariantList settings =
        GetDatabase()
            .rows("SELECT sdStkMini, sdloID FROM StockDepots WHERE sdarID=? AND sddeID=?",
                  {code(), MainDepot})
            .value(0, {0, nullValue()});
    field("sdStkMini").SetValue(settings[0]);
    field("sdloID").SetValue(settings[1]);
    return true;
}

bool TVyArticle::AfterLoadDetails()
{
    TAppDatabase::ShowDatabaseStatus(LoadText(LoadingTariffs));
    const auto idle = qScopeGuard([] { TAppDatabase::ShowDatabaseStatus({}); });
    try {
        Tariffs().LoadTariffs(code());
    } catch (const DatabaseError &error) {
        GetErrors().AddError(error.message());
        return false;
    }
    protectFields();
    return true;
}

bool TVyArticle::SetDefaultValues()
{
    const bool set = TAppObjDBMD::SetDefaultValues();
    if (Tariffs().Count() == 0)
        Tariffs().ResetRows();
    protectFields();
    return set;
}

bool TVyArticle::InitNewRecord()
{
    const TAppParamsVy &parameters = GetAppParamsVy();
    field("arMarge").SetAsFloat(parameters.GetDefaultMargin());
    field("artvID").SetAsInteger(parameters.GetDefaultVatCode());
    field("arTVA").SetAsFloat(parameters.vatRate(parameters.GetDefaultVatCode()));
    field("arSommeil").SetAsBoolean(false);
    return TAppObjDBMD::InitNewRecord() && (!parameters.isOn("acUseArticle") || takeNewCode());
}

bool TVyArticle::takeNewCode()
{
    try {
        const auto hasMoves = [](const QString &code) { return exists("StockMvmts", "smarID=?", {code}); };
        SetKeyValue(takeFreeCode(*this, "acnArticle", LoadText(FirstCode), hasMoves));
        return true;
    } catch (const Error &error) {
        GetErrors() = {{error.message()}};
        reportErrors();
        return false;
    }
}

void TVyArticle::DoAssignTo(TAppObjData &destination)
{
    TAppObjDBMD::DoAssignTo(destination);
    auto *copy = dynamic_cast<TVyArticle *>(&destination);
    if (!copy)
        return;
    for (const QString &name : stockFigures()) {
        TAppObjField &figure = copy->field(name);
        figure.SetValue(copy->State() == osInsert ? figure.DefaultValue : figure.LoadedValue());
    }
    copy->protectFields();
}

void TVyArticle::protectFields()
{
    for (const char *name : depotSettings)
        field(name).SetReadOnly(!tracksStock());
    field("arfoID").SetReadOnly(GetSupplierRow(SupplierChoice::Default) != nullptr);
}

// Changes

void TVyArticle::DoStateChange()
{
    typedLabels_.clear();
    TAppObjDBMD::DoStateChange();
}

void TVyArticle::DoFieldChange(TAppObjField *changed)
{
    TAppObjDBMD::DoFieldChange(changed);
    if (!changed || !cascades_ || followPrices(*changed) || followLabels(*changed))
        return;

    const QString &name = changed->GetFieldName();
    if (name == "arUniteVe")
        CheckReference(*changed, "Unite", "unID", UnknownReference, ThisUnit);
    else if (name == "arfaID")
        followFamily(*changed);
    else if (name == "arSuiviStk")
        protectFields();
    else if (name.startsWith("arCpteVte") || name.startsWith("arCpteAch"))
        padAccount(*changed);
}

bool TVyArticle::followPrices(const TAppObjField &changed)
{
    const QString &name = changed.GetFieldName();
    if (name == "artvID") {
        prices_->followVatRate();
        return true;
    }
    for (const auto &[price, change] : priceFields) {
        if (name == price) {
            prices_->Recalculate(change);
            return true;
        }
    }
    for (const auto &[price, counterValue] : exchangedPrices) {
        if (name == counterValue) {
            field(price).SetAsCurrency(
                GetAppParamsVy().FromExchangeCurrency(prices_->PriceDecimals, changed.GetAsCurrency()));
            Recalc();
            return true;
        }
    }
    return false;
}

bool TVyArticle::followLabels(const TAppObjField &changed)
{
    for (const auto &[longName, shortName] : labels) {
        TAppObjField &longLabel = field(longName), &shortLabel = field(shortName);
        if (&changed != &longLabel && &changed != &shortLabel)
            continue;
        const QScopedValueRollback following(cascades_, false);
        const auto plain = [](const QVariant &text) {
            return RtfToPlainText(valueAs<QString>(text)).trimmed();
        };
        const QString longText = plain(longLabel.Value()), former = plain(changed.PreviousValue());
        if (&changed == &longLabel) {
            if (longText != former)
                typedLabels_ << &longLabel;
            if (shortLabel.IsNull())
                shortLabel.SetAsString(firstLine(longText));
        } else if (longText.isEmpty() || (longText == former && !typedLabels_.contains(&longLabel))) {
            longLabel.SetAsString(shortLabel.GetAsString());
        }
        return true;
    }
    return false;
}

void TVyArticle::followFamily(TAppObjField &family)
{
    {
        // A family that is taken back changes nothing else.
        const QScopedValueRollback takingBack(cascades_, false);
        if (!CheckReference(family, "FamArt", "faID", UnknownReference, ThisFamily) || family.IsNull())
            return;
    }
    const QVariant tracked =
        GetDatabase().value("SELECT faSuiviStk FROM FamArt WHERE faID=?", {family.Value()});
    field("arSuiviStk").SetAsBoolean(valueAs<bool>(tracked, tracksStock()));
}

void TVyArticle::DoCalcFields()
{
    const TAppParamsVy &parameters = GetAppParamsVy();
    for (const auto &[price, counterValue] : exchangedPrices)
        field(counterValue).SetAsCurrency(parameters.ToExchangeCurrency(field(price).GetAsCurrency()));
    const TVyNodeFrn *tariff = GetSupplierRow(SupplierChoice::Default);
    field("arPAF").SetAsCurrency(
        tariff ? parameters.ToExchangeCurrency(tariff->GetAsCurrency(Tariffs().Columns.atPaNet))
               : Currency());
}

void TVyArticle::DoChangeNode(TTreeListCom &, TNodeCom *, TNodeCom *)
{
    Tariffs().updateSupplierButton();
}

// Validation

bool TVyArticle::DoValidate()
{
    TAppObjDBMD::DoValidate();
    checkPicture();
    if (field("arDispoWeb").GetAsBoolean() && field("arLib").IsNull())
        GetErrors().AddError(FormatText(NeededForWebShop, LoadText(ShortLabel)), ekError, "arLib");
    checkBarCode();
    return GetErrors().isEmpty();
}

void TVyArticle::checkPicture()
{
    const TAppObjField &picture = field("arImage");
    const QString name = picture.GetAsString();
    if (name.isEmpty() || !picture.differsFromLoaded())
        return;
    const QString folder = GetAppParams().GetImagesFolder();
    // A company that was renamed or moved lacks its pictures. A copy of such an article is still a copy.
    if (!QFileInfo(findIgnoringCase(pathInside(folder, name))).isFile() &&
        !exists(TableName, "arImage=?", {name}))
        GetErrors().AddError(FormatText(Text::PictureMissing, JoinPath(folder, name)), ekError, "arImage");
}

void TVyArticle::checkBarCode()
{
    const TAppObjField &barCode = field("arCodeBarre");
    if (inEditOrInsert() && !barCode.IsNull() &&
        exists(TableName, "arCodeBarre=? AND arID<>?", {barCode.Value(), code()}))
        GetErrors().AddError(LoadText(BarCodeTaken), ekWarning, barCode.GetFieldName());
}

// Saving

bool TVyArticle::DoWrite()
{
    const bool withStock = tracksStock() && !hasOption(ooSQLBatch);
    if (withStock && !GetDatabase().LockRecord("StockDepots", {})) {
        GetErrors() = {{LoadText(DepotRowsLocked)}};
        reportErrors();
        return false;
    }
    const auto unlock = qScopeGuard([&] {
        if (withStock)
            GetDatabase().UnlockRecord("StockDepots", {});
    });
    return transactAndReport(
        [&] { return TAppObjDBMD::DoWrite() && (!withStock || writeStock()) && logSaveForWebShop(); });
}

bool TVyArticle::CanWrite()
{
    TVyTreeListFrn &tariffs = Tariffs();
    for (TVyNodeFrn *row : tariffs.filledRows()) {
        if (row->GetId() != TNodeCom::NoId || exists("Fournisseur", "foID=?", {row->Supplier}))
            continue;
        GetErrors().AddError(
            FormatText(SupplierHasGone, row->Supplier, row->GetAsString(tariffs.Columns.foNom)), ekWarning);
        tariffs.EmptyTariffRow(*row);
    }
    return GetErrors().isEmpty();
}

void TVyArticle::CollectLineValues(TTreeListCom &, TNodeCom &node)
{
    const auto &row = static_cast<const TVyNodeFrn &>(node);
    if (!row.hasSupplier())
        return;
    AddLineValue("atID", row.GetId());
    AddLineValue("atarID", code());
    AddLineValue("atNumTarif", row.Index() + 1);
    AddLineValue("atDelaislivr", row.OwnLeadTime);
    AddLineValue("atFraisUnOr", row.UnitCostOrigin);
    AddLineValue("atFraisOr", row.CostsOrigin);
    for (const TreeColumn *column : Tariffs().storedColumns())
        AddLineColumnValue(row, column);
}

bool TVyArticle::writeStock()
{
    TVyStock stock;
    stock.Errors = &GetErrors();
    stock.Depots.Add({.ArticleId = code(),
                      .DepotId = MainDepot,
                      .MinimumStock = field("sdStkMini").GetAsFloat(),
                      .LocationId = field("sdloID").GetAsString()});
    if (!stock.UpdateStock(spDepotSettings))
        return false;
    // A deleted article of this code may have left its moves, which now are this one's.
    if (State() != osInsert || !exists("StockMvmts", "smarID=?", {code()}))
        return true;
    stock.AddArticleToUpdate(code(), {});
    return stock.Revalue();
}

bool TVyArticle::logSaveForWebShop()
{
    if (!GetAppOptions().IsWebLogActive())
        return true;
    const TAppObjField &offered = field("arDispoWeb");
    const QString label = field("arLib").GetAsString(), picture = field("arImage").GetAsString();
    if (!offered.GetAsBoolean()) {
        const bool withdrawn = State() == osEdit && valueAs<bool>(offered.LoadedValue());
        return !withdrawn || logForWebShop(wlArticle, code(), WebLogDelete, label);
    }
    if (!logForWebShop(wlArticle, code(), WebLogUpdate, label))
        return false;
    return picture.isEmpty() ||
           exists("WebLog", "wlID=? AND wlType=? AND wlTSF=?", {picture, int(wlPicture), true}) ||
           logForWebShop(wlPicture, picture, WebLogUpdate);
}

bool TVyArticle::logForWebShop(int kind, const QString &id, const QString &action, const QString &label)
{
    if (TWebLog{.LogType = kind, .ID = id, .Action = action, .InfoCompl = label}.Register())
        return true;
    GetErrors().AddError(GetDatabase().LastErrorText());
    return false;
}

// Deleting

bool TVyArticle::DoDelete()
{
    GetErrors().clear();
    return transactAndReport([this] {
        const QList<QVariantList> offered =
            GetDatabase().rows("SELECT arLib FROM Article WHERE arID=? AND arDispoWeb=?", {code(), true});
        if (!TAppObjDBMD::DoDelete())
            return false;
        return offered.isEmpty() || !GetAppOptions().IsWebLogActive() ||
               logForWebShop(wlArticle, code(), WebLogDelete, valueAs<QString>(offered[0][0]));
    });
}

bool TVyArticle::CanDeleteDetails()
{
    TAppErrors uses;
    for (const auto &[heading, query] : documentsOfArticle()) {
        const QList<QVariantList> numbers = GetDatabase().rows(
            "SELECT DISTINCT " + SQLTop(DocumentsNamed + 1) + query + " ORDER BY 1", {code(), NavigatorType});
        if (!numbers.isEmpty())
            uses.AddError(LoadText(heading), ekWarning);
        for (const QVariantList &number : numbers.mid(0, DocumentsNamed))
            uses.AddError(FormatText(DocumentNumber, number.first()), ekInformation);
        if (numbers.size() > DocumentsNamed)
            uses.AddError("...", ekInformation);
    }
    if (uses.isEmpty())
        return true;
    GetErrors().AddError(LoadText(UsedInDocuments));
    GetErrors().append(uses);
    return false;
}

void TVyArticle::BeforeDeleteDetails()
{
    GetSQLBatch() << GetSQLDelete("StockDepots", "sdarID=" + SQLQuotedStr(code()));
    // The moves of purged documents would otherwise pass to the next article of this code. Where its
    // purchases do, they must too: without them, all that was ever bought would be in stock again.
    if (!exists("StockMvmts", "smarID=? AND smpeID<>-1", {code()}))
        GetSQLBatch() << GetSQLDelete("StockMvmts", "smpeID=-1 AND smarID=" + SQLQuotedStr(code()));
}
