// The columns of a document's lines, and which of their cells may be edited.

#include "business/company/ProductParameters.h"
#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/ValueTools.h"

namespace {

constexpr TextId VatCaption{11854};

using Column = TreeColumn *LineColumns::*;

constexpr ColumnClass Text = columnClass<TreeColumn>();
constexpr ColumnClass Buttons = columnClass<TEdxTreeListButtonColumn>();
constexpr ColumnClass RichText = columnClass<TEdxTreeListRTFColumn>();
constexpr ColumnClass Choice = columnClass<TETreeListImageColumn>();
constexpr ColumnClass Pick = columnClass<TETreeListPickColumn>();
constexpr ColumnClass Money = columnClass<TECurrencyColumn>();
constexpr ColumnClass Number = columnClass<TEDoubleColumn>();
constexpr ColumnClass Whole = columnClass<TEIntColumn>();
constexpr ColumnClass Date = columnClass<TreeDateColumn>();

enum class Shown { Always, InOrders, InInvoices, NotInReturns };

struct Layout {
    const char *name; ///< without the prefix of the table, unless `table` names another one
    ColumnClass type;
    Shown shown = Shown::Always; ///< returns have their columns hidden, the others lack them
    const char *table = nullptr;
};

// clang-format off
constexpr Layout SalesLayout[] = {
    {"arID", Buttons}, {"LibCom", RichText},
    {"PR", Money}, {"Marge", Number}, {"MargeHT", Money}, {"PV", Money},
    {"Remise", Number}, {"RemiseHT", Money}, {"RemiseC", Number}, {"PVNet", Money}, {"PVNetNet", Money},
    {"MargeNet", Number}, {"MargeHTNet", Money},
    {"Qte", Number},
    {"QteLivre", Number, Shown::InOrders}, {"QteRest", Number, Shown::InOrders},
    {"QteBL", Number, Shown::InInvoices},
    {"Unite", Choice}, {"MontHT", Money}, {"MontHTNet", Money},
    {"TVA", Pick}, {"MontTTC", Money}, {"MontTTCNet", Money},
};

constexpr Layout PurchaseLayout[] = {
    {"arID", Buttons}, {"RefFrn", Text}, {"LibCom", RichText},
    {"PA", Money}, {"Remise", Number}, {"PANet", Money},
    {"Qte", Number},
    {"QteLivre", Number, Shown::InOrders}, {"QteRest", Number, Shown::InOrders},
    {"QteBL", Number, Shown::InInvoices},
    {"atQteMini", Number, Shown::NotInReturns, "ArticleTarifFr"},
    {"atMultipReap", Number, Shown::NotInReturns, "ArticleTarifFr"},
    {"Delaislivr", Whole, Shown::NotInReturns}, {"DateLivr", Date, Shown::NotInReturns},
    {"Unite", Choice}, {"MontHT", Money}, {"TVA", Pick},
    {"FraisUnPo", Number, Shown::NotInReturns}, {"FraisUn", Money, Shown::NotInReturns},
    {"FraisPo", Number, Shown::NotInReturns}, {"Frais", Money, Shown::NotInReturns},
    {"PR", Money}, {"RemiseC", Number}, {"MontHTNet", Money}, {"PRTot", Money},
};

constexpr Layout StockLayout[] = {
    {"arID", Buttons}, {"LibCom", RichText}, {"Qte", Number}, {"Unite", Choice}, {"PA", Money}, {"MontHT", Money},
};

#define COLUMN(name) {&LineColumns::name, #name}
constexpr std::pair<Column, const char *> Prefixed[] = {
    COLUMN(arID), COLUMN(LibCom), COLUMN(Unite), COLUMN(Qte), COLUMN(MontHT), COLUMN(TVA), COLUMN(PR),
    COLUMN(Remise), COLUMN(RemiseC), COLUMN(MontHTNet), COLUMN(QteLivre), COLUMN(QteRest), COLUMN(QteBL),
    COLUMN(Marge), COLUMN(MargeHT), COLUMN(PV), COLUMN(RemiseHT), COLUMN(PVNet), COLUMN(PVNetNet),
    COLUMN(MargeNet), COLUMN(MargeHTNet), COLUMN(MontTTC), COLUMN(MontTTCNet),
    COLUMN(PA), COLUMN(PANet), COLUMN(RefFrn), COLUMN(Delaislivr), COLUMN(DateLivr),
    COLUMN(FraisUnPo), COLUMN(FraisUn), COLUMN(FraisPo), COLUMN(Frais), COLUMN(PRTot),
};
#undef COLUMN
// clang-format on

constexpr struct {
    Column column;
    const char *name;
    Column converted;
} CounterValues[] = {
    {&LineColumns::PVFrf, "plPVFrf", &LineColumns::PV},
    {&LineColumns::PVNetFrf, "plPVNetFrf", &LineColumns::PVNet},
    {&LineColumns::PAFrf, "plPAFrf", &LineColumns::PA},
    {&LineColumns::PANetFrf, "plPANetFrf", &LineColumns::PANet},
    {&LineColumns::MontHTFrf, "plMontHTFrf", &LineColumns::MontHT},
};

std::span<const Layout> layoutOf(DocFamily family)
{
    if (family == DocFamily::Stock)
        return StockLayout;
    return family == DocFamily::Sales ? std::span<const Layout>(SalesLayout) : PurchaseLayout;
}

bool exists(const Layout &column, const DocumentKind &kind)
{
    if (column.shown == Shown::InOrders)
        return kind.isOrder();
    return column.shown != Shown::InInvoices || kind.isTurnover();
}

bool isAmong(const TreeColumn &column, std::initializer_list<const TreeColumn *> columns)
{
    return std::ranges::find(columns, &column) != columns.end();
}

} // namespace

LineColumns LineColumns::of(const RowList &list, const QString &prefix)
{
    QHash<QString, TreeColumn *> byName;
    for (TreeColumn *column : list.columns())
        byName.insert(column->Name().toLower(), column);
    const auto find = [&](const QString &name) { return byName.value(name.toLower()); };

    LineColumns columns{};
    for (const auto &[column, name] : Prefixed)
        columns.*column = find(prefix + name);
    for (const auto &counter : CounterValues)
        columns.*counter.column = find(counter.name);
    columns.QteMini = find("atQteMini");
    columns.MultipReap = find("atMultipReap");
    columns.ecoTax = {.code = find(prefix + "d3eID"),
                      .unitWithTax = find(prefix + "d3eUnitTTC"),
                      .totalWithTax = find(prefix + "d3eMontTTC"),
                      .unit = find(prefix + "d3eUnitHT"),
                      .total = find(prefix + "d3eMontHT"),
                      .vat = find(prefix + "d3eTVA")};
    return columns;
}

TreeColumn *LineColumns::convertedBy(const TreeColumn &column) const
{
    for (const auto &counter : CounterValues) {
        if (this->*counter.column == &column)
            return this->*counter.converted;
    }
    return nullptr;
}

void TVyPce::CreateColumns()
{
    const QString prefix = lettersOf(GetFamily()).line;
    lines_->ClearColumns();
    for (const Layout &column : layoutOf(GetFamily())) {
        if (!exists(column, kind()))
            continue;
        const QString name = column.table ? QString(column.name) : prefix + column.name;
        if (name == prefix + "TVA")
            lines_->AddColumn(name, column.type)->Caption = LoadText(VatCaption);
        else
            AddColumn({.column = name,
                       .type = column.type,
                       .table = column.table,
                       .visible = column.shown != Shown::NotInReturns || !kind().isReturn()});
    }

    const LineColumns made = LineColumns::of(*lines_, prefix);
    SetArticleButtons(made.arID, false, false);
    if (auto *delivery = dynamic_cast<TreeDateColumn *>(made.DateLivr))
        delivery->Completion = {kind().deliverySense(), [this] { return pe().Date.date(); }};
    if (GetFamily() == DocFamily::Stock)
        return;
    for (const auto &counter : CounterValues) {
        if (const TreeColumn *converted = made.*counter.converted)
            AddCurrencyColumn(*converted, counter.name);
    }
}

TreeColumn *TVyPce::AddColumn(DictionaryColumn column)
{
    if (column.table.isEmpty())
        column.table = lineTableName();
    return AddDictionaryColumn(*lines_, column, GetDictionary());
}

TreeColumn *TVyPce::AddCurrencyColumn(const TreeColumn &converted, const QString &name)
{
    const TAppParamsVy &company = GetAppParamsVy();
    auto *column = lines_->AddColumn<TECurrencyColumn>(name, converted.Caption + " (" +
                                                                 company.GetExchangeCurrencyName() + ')');
    column->SetDisplayFormat(GroupedNumberFormat({}, company.GetExchangeDecimals()));
    column->SetEditFormat(PlainNumberFormat(company.GetExchangeDecimals()));
    column->SetIndex(converted.Index() + 1);
    return column;
}

void TVyPce::SetArticleButtons(TreeColumn *column, bool listOnly, bool formButtonVisible)
{
    auto *buttons = dynamic_cast<TEdxTreeListButtonColumn *>(column);
    if (!buttons)
        return;
    buttons->ClickKey = Qt::Key_F4;
    buttons->Buttons = {{.Glyph = "IDB_EDITBTNLIST", .Default = true}};
    if (!listOnly)
        buttons->Buttons.prepend({.Glyph = "IDB_EDITBTNFORM", .Visible = formButtonVisible});
    buttons->changed();
}

void TVyPce::UpdateArticleButton(const TVyNodePce *line)
{
    auto *column = dynamic_cast<TEdxTreeListButtonColumn *>(pl_.arID);
    if (!line || !column || column->Buttons.size() < 2)
        return;
    const bool hasArticle = line->ItemType() == TVyNodePce::ArticleItem;
    if (std::exchange(column->Buttons.first().Visible, hasArticle) != hasArticle)
        column->changed();
}

void TVyPce::FillUnitColumn()
{
    auto *column = dynamic_cast<TETreeListImageColumn *>(pl_.Unite);
    if (!column)
        return;
    const QList<QVariantList> units =
        GetDatabase().rows("SELECT unID, unLib FROM Unite ORDER BY " + SQLCollated("unLib"));
    column->Values.clear();
    column->Descriptions.clear();
    for (const QVariantList &unit : units) {
        column->Values << valueAs<QString>(unit[0]);
        column->Descriptions << valueAs<QString>(unit[1]);
    }
    unitDecimals_.clear();
    column->changed();
}

int TVyPce::decimalsOfUnit(const QString &unit) const
{
    const int usual = GetAppParamsVy().GetQuantityDecimals();
    if (unit.isEmpty())
        return usual;
    if (!unitDecimals_.contains(unit))
        unitDecimals_.insert(
            unit,
            valueAs<int>(GetDatabase().value("SELECT unDecimal FROM Unite WHERE unID=?", {unit}), usual));
    return unitDecimals_.value(unit);
}

bool TVyPce::IsColumnEditable(const TVyNodePce &line, const TreeColumn &column) const
{
    if (const TreeColumn *converted = pl_.convertedBy(column))
        return IsColumnEditable(line, *converted);

    const bool startsALine = isAmong(column, {pl_.arID, pl_.LibCom, pl_.Unite, pl_.Qte, pl_.PR, pl_.PV});
    switch (line.Type()) {
    case LineType::Subtotal:
    case LineType::PageBreak: return false;
    case LineType::Blank:
    case LineType::Text: return startsALine;
    case LineType::Article: break;
    }
    if (line.isEmptyCell(pl_.PR) && line.isEmptyCell(pl_.PV))
        return startsALine || isAmong(column, {pl_.PA, pl_.TVA});
    return !isAmong(column, {pl_.RemiseC, pl_.PVNetNet, pl_.MontHTNet, pl_.MargeNet, pl_.MargeHTNet,
                             pl_.MontTTCNet, pl_.QteLivre, pl_.QteRest, pl_.QteBL});
}
