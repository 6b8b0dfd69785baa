#include "documents/articles/SupplierTariffs.h"

#include "business/company/ProductParameters.h"
#include "business/objects/MasterDetailObject.h"
#include "documents/arithmetic/PricesAndRates.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/ValueTools.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"

#include <cmath>

namespace {

constexpr TextId TariffLabel{11288};
constexpr TextId UnknownSupplier{11289};
constexpr TextId SupplierOnOtherRow{11290};

constexpr double LargestQuantity = 999'999'999;

using Named = TVyTreeListFrn::TariffColumns;

struct TariffColumn {
    TreeColumn *Named::*member;
    const char *name;
    ColumnClass type;
    const char *table = "ArticleTarifFr";
};

/// In the order in which they are shown, after the label.
constexpr TariffColumn tariffColumns[] = {
    {&Named::atDefTarif, "atDefTarif", columnClass<TECheckColumn>()},
    {&Named::atfoID, "atfoID", columnClass<TEdxTreeListButtonColumn>()},
    {&Named::foNom, "foNom", columnClass<TreeColumn>(), "Fournisseur"},
    {&Named::atRefFrn, "atRefFrn", columnClass<TreeColumn>()},
    {&Named::atPaPublic, "atPaPublic", columnClass<TECurrencyColumn>()},
    {&Named::atRemise, "atRemise", columnClass<TEDoubleColumn>()},
    {&Named::atPaNet, "atPaNet", columnClass<TECurrencyColumn>()},
    {&Named::atQteMini, "atQteMini", columnClass<TEDoubleColumn>()},
    {&Named::atMultipReap, "atMultipReap", columnClass<TEDoubleColumn>()},
    {&Named::atDelaislivr, "atDelaislivr", columnClass<TEIntColumn>()},
    {&Named::atDatePa, "atDatePa", columnClass<TreeDateColumn>()},
    {&Named::atFraisUnPo, "atFraisUnPo", columnClass<TEDoubleColumn>()},
    {&Named::atFraisUn, "atFraisUn", columnClass<TECurrencyColumn>()},
    {&Named::atFraisPo, "atFraisPo", columnClass<TEDoubleColumn>()},
    {&Named::atFrais, "atFrais", columnClass<TECurrencyColumn>()},
    {&Named::atNotes, "atNotes", columnClass<TEdxTreeListMemoColumn>()},
};

/// A cost is typed as an amount or as a percentage of the net price; the other cell follows.
struct Cost {
    TreeColumn *Named::*amount;
    TreeColumn *Named::*percentage;
    QString TariffTerms::*origin;
};
constexpr Cost costs[] = {{&Named::atFraisUn, &Named::atFraisUnPo, &TariffTerms::UnitCostOrigin},
                          {&Named::atFrais, &Named::atFraisPo, &TariffTerms::CostsOrigin}};

/// The first columns that `LoadTariffs` reads; the cells follow.
enum Loaded { Id, Number, SupplierLeadTime, UnitCostOrigin, CostsOrigin, FirstCell };

int priceDecimals()
{
    return GetAppParamsVy().GetUnitPriceDecimals();
}

} // namespace

template <class T>
void TVyTreeListFrn::put(TVyNodeFrn &row, const TreeColumn *column, const T &value)
{
    TTreeListCom::SetNodeText(row, *column, column->toCell(toValue(value)).value_or(QVariant()));
}

std::unique_ptr<RowNode> TVyTreeListFrn::CreateNode()
{
    return std::make_unique<TVyNodeFrn>(*this);
}

void TVyTreeListFrn::AssignNodeData(const TNodeCom &source, TNodeCom &target)
{
    static_cast<TariffTerms &>(static_cast<TVyNodeFrn &>(target)) = static_cast<const TVyNodeFrn &>(source);
}

// Columns and rows

void TVyTreeListFrn::declareColumns()
{
    Columns.label = AddColumn("Tarif");
    for (const TariffColumn &column : tariffColumns) {
        Columns.*column.member =
            AddDictionaryColumn(*this, {.column = column.name, .type = column.type, .table = column.table},
                                GetAppDatabase().GetDictionary());
    }
    TAppObjDBMD::SetupLineButtonColumn(Columns.atfoID);
    for (TreeColumn *quantity : {Columns.atQteMini, Columns.atMultipReap})
        static_cast<TEDoubleColumn *>(quantity)->MaxValue = LargestQuantity;
    ResetRows();
}

QList<TreeColumn *> TVyTreeListFrn::storedColumns() const
{
    QList<TreeColumn *> stored = columns();
    for (TreeColumn *other : {Columns.label, Columns.foNom, Columns.atDelaislivr})
        stored.removeOne(other);
    return stored;
}

void TVyTreeListFrn::ResetRows()
{
    updating([this] {
        Clear();
        for (int number = 1; number <= RowCount; ++number)
            storeCell(*Add(), *Columns.label, FormatText(TariffLabel, number));
    });
    DeletedNodes().clear();
}

void TVyTreeListFrn::LoadTariffs(const QString &articleId)
{
    QString sql = "SELECT atID, atNumTarif, foDelais, atFraisUnOr, atFraisOr";
    for (const TariffColumn &column : tariffColumns)
        sql += ", " + QString(column.name);
    sql += " FROM ArticleTarifFr LEFT JOIN Fournisseur ON Fournisseur.foID=ArticleTarifFr.atfoID"
           " WHERE atarID=? ORDER BY atID";
    const QList<QVariantList> tariffs = GetAppDatabase().rows(sql, {articleId});

    updating([&] {
        ResetRows();
        QList<QVariantList> strays;
        for (const QVariantList &tariff : tariffs) {
            const int index = valueAs<int>(tariff[Number]) - 1;
            if (index >= 0 && index < RowCount && !Item(index)->hasSupplier())
                loadRow(*Item(index), tariff);
            else
                strays << tariff;
        }
        for (TVyNodeFrn *row : nodes<TVyNodeFrn>()) {
            if (!row->hasSupplier() && !strays.isEmpty())
                loadRow(*row, strays.takeFirst());
        }
    });
    updateSupplierButton();
}

void TVyTreeListFrn::loadRow(TVyNodeFrn &row, const QVariantList &values)
{
    int position = FirstCell;
    for (const TariffColumn &column : tariffColumns)
        put(row, Columns.*column.member, values[position++]);

    row.SetId(valueAs<int>(values[Id]));
    row.StoredPosition = valueAs<int>(values[Number]) - 1;
    row.Supplier = row.GetAsString(Columns.atfoID);
    row.SupplierLeadTime = valueAs<int>(values[SupplierLeadTime]);
    row.OwnLeadTime = row.GetAsInteger(Columns.atDelaislivr);
    row.UnitCostOrigin = valueAs<QString>(values[UnitCostOrigin], CostOrigin::Amount);
    row.CostsOrigin = valueAs<QString>(values[CostsOrigin], CostOrigin::Amount);
    if (row.OwnLeadTime == TariffTerms::SuppliersLeadTime)
        put(row, Columns.atDelaislivr, row.SupplierLeadTime);
}

QList<TVyNodeFrn *> TVyTreeListFrn::filledRows() const
{
    QList<TVyNodeFrn *> rows = nodes<TVyNodeFrn>();
    rows.removeIf([](const TVyNodeFrn *row) { return !row->hasSupplier(); });
    return rows;
}

TVyNodeFrn *TVyTreeListFrn::choose(SupplierChoice choice) const
{
    if (choice != SupplierChoice::Default)
        return FindBestTariffRow(choice == SupplierChoice::Cheapest ? Columns.atPaNet : Columns.atDelaislivr);
    for (TVyNodeFrn *row : filledRows()) {
        if (row->GetAsBoolean(Columns.atDefTarif))
            return row;
    }
    return nullptr;
}

TVyNodeFrn *TVyTreeListFrn::FindBestTariffRow(const TreeColumn *column) const
{
    TVyNodeFrn *best = choose(SupplierChoice::Default);
    for (TVyNodeFrn *row : filledRows()) {
        if (!best || row->GetAsCurrency(column) < best->GetAsCurrency(column))
            best = row;
    }
    return best;
}

// How they look

bool TVyTreeListFrn::DoEditing(RowNode &node, TreeColumn &column)
{
    if (!static_cast<TVyNodeFrn &>(node).hasSupplier())
        return &column == Columns.atfoID;
    if (&column == Columns.atDefTarif)
        return !node.GetAsBoolean(&column);
    return &column != Columns.label && &column != Columns.foNom && TTreeListCom::DoEditing(node, column);
}

void TVyTreeListFrn::DoCustomDrawCell(const RowNode &node, const TreeColumn &column, bool selected,
                                      CellLook &look) const
{
    TTreeListCom::DoCustomDrawCell(node, column, selected, look);
    const auto &row = static_cast<const TVyNodeFrn &>(node);
    if (!row.hasSupplier())
        return;
    if (&column == Columns.atDelaislivr) {
        look.text = QString::number(row.GetAsInteger(&column));
        if (row.OwnLeadTime != TariffTerms::SuppliersLeadTime)
            look.text += QString("(%1)").arg(row.SupplierLeadTime);
    }
    for (const Cost &cost : costs) {
        if (&column == Columns.*(row.*cost.origin == CostOrigin::Percentage ? cost.percentage : cost.amount))
            look.bold = true;
    }
}

void TVyTreeListFrn::updateSupplierButton()
{
    const auto *row = static_cast<const TVyNodeFrn *>(FocusedNode() ? FocusedNode() : Item(0));
    auto *column = static_cast<TEdxTreeListButtonColumn *>(Columns.atfoID);
    column->Buttons.first().Visible = row && row->hasSupplier();
    column->changed();
}

// The rules of a row

void TVyTreeListFrn::SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell)
{
    auto &row = static_cast<TVyNodeFrn &>(node);
    if (DataObject && !row.hasSupplier() && &column != Columns.atfoID)
        return;
    TTreeListCom::SetNodeText(node, column, cell);
    if (DataObject && ModifiedByEdit())
        TariffValueChanged(row, &column);
}

void TVyTreeListFrn::TariffValueChanged(TVyNodeFrn &row, const TreeColumn *column)
{
    if (column == Columns.atfoID) {
        supplierChanged(row);
    } else if (column == Columns.atPaPublic || column == Columns.atRemise || column == Columns.atPaNet) {
        priceChanged(row, column);
    } else if (column == Columns.atDefTarif) {
        SetDefaultTariff(&row);
    } else if (column == Columns.atRefFrn) {
        SyncMainSupplier();
    } else if (column == Columns.atDelaislivr) {
        const int days = row.GetAsInteger(column);
        row.OwnLeadTime = days == row.SupplierLeadTime ? TariffTerms::SuppliersLeadTime : days;
    } else if (column == Columns.atQteMini || column == Columns.atMultipReap) {
        AdjustMinimumQuantity(row);
    }

    for (const Cost &cost : costs) {
        if (column == Columns.*cost.amount || column == Columns.*cost.percentage) {
            row.*cost.origin = column == Columns.*cost.amount ? CostOrigin::Amount : CostOrigin::Percentage;
            RecalcCosts(row);
        }
    }
    DataObject->Recalc();
}

void TVyTreeListFrn::supplierChanged(TVyNodeFrn &row)
{
    const QString code = row.GetAsString(Columns.atfoID).trimmed();
    if (code.isEmpty())
        return EmptyTariffRow(row);

    // The cell holds only accepted codes, also while a refusal is on the screen.
    put(row, Columns.atfoID, row.Supplier);
    if (sameText(code, row.Supplier))
        return;
    if (std::ranges::any_of(filledRows(),
                            [&](const TVyNodeFrn *other) { return sameText(other->Supplier, code); }))
        showError(LoadText(SupplierOnOtherRow));
    else if (!FillSupplier(row, code) && !DataObject->hasOption(ooSilent))
        showError(LoadText(UnknownSupplier));
}

bool TVyTreeListFrn::FillSupplier(TVyNodeFrn &row, const QString &code)
{
    const QList<QVariantList> found =
        GetAppDatabase().rows("SELECT foID, foNom, foDelais FROM Fournisseur WHERE foID=?", {code});
    if (found.isEmpty())
        return false;
    row.Supplier = valueAs<QString>(found[0][0]);
    row.SupplierLeadTime = valueAs<int>(found[0][2]);
    row.OwnLeadTime = TariffTerms::SuppliersLeadTime;
    put(row, Columns.atfoID, row.Supplier);
    put(row, Columns.foNom, found[0][1]);
    put(row, Columns.atDelaislivr, row.SupplierLeadTime);
    updateSupplierButton();
    SetDefaultTariff(nullptr);
    return true;
}

void TVyTreeListFrn::EmptyTariffRow(TVyNodeFrn &row)
{
    if (!DataObject->EnsureEditing(true))
        return;
    nodeRemoving(row);
    row.SetId(TNodeCom::NoId);
    static_cast<TariffTerms &>(row) = {};
    for (const TariffColumn &column : tariffColumns)
        put(row, Columns.*column.member, nullValue());
    updateSupplierButton();
    SetDefaultTariff(nullptr);
}

void TVyTreeListFrn::priceChanged(TVyNodeFrn &row, const TreeColumn *column)
{
    const Currency list = row.GetAsCurrency(Columns.atPaPublic), net = row.GetAsCurrency(Columns.atPaNet);
    if (column != Columns.atPaNet)
        put(row, Columns.atPaNet, ApplyRate(priceDecimals(), -row.GetAsFloat(Columns.atRemise), list));
    else if (net.isZero() || list.isZero())
        put(row, Columns.atPaPublic, net);
    else
        put(row, Columns.atRemise, -RateBetween(TVyPrix::RateDecimals, list, net));
    put(row, Columns.atDatePa, today());
    RecalcCosts(row);
}

void TVyTreeListFrn::RecalcCosts(TVyNodeFrn &row)
{
    const Currency net = row.GetAsCurrency(Columns.atPaNet);
    for (const Cost &cost : costs) {
        const TreeColumn *amount = Columns.*cost.amount, *percentage = Columns.*cost.percentage;
        if (row.*cost.origin == CostOrigin::Percentage)
            put(row, amount, net.percent(row.GetAsFloat(percentage), priceDecimals()));
        else
            put(row, percentage,
                RoundFloat(RateBetween(Unrounded, net, row.GetAsCurrency(amount)) + 100,
                           TVyPrix::RateDecimals));
    }
}

void TVyTreeListFrn::AdjustMinimumQuantity(TVyNodeFrn &row)
{
    const double minimum = row.GetAsFloat(Columns.atQteMini), multiple = row.GetAsFloat(Columns.atMultipReap);
    if (multiple <= 0)
        return;
    // Rounded first, or 0.3 would not be three times 0.1.
    const double lots = std::max(1.0, std::ceil(RoundFloat(minimum / multiple, 5)));
    put(row, Columns.atQteMini, RoundFloat(lots * multiple, 5));
}

void TVyTreeListFrn::SetDefaultTariff(const TVyNodeFrn *row)
{
    const QList<TVyNodeFrn *> filled = filledRows();
    if (!row)
        row = choose(SupplierChoice::Default);
    if (!row)
        row = filled.value(0);
    for (TVyNodeFrn *other : filled)
        put(*other, Columns.atDefTarif, other == row);
    SyncMainSupplier();
}

void TVyTreeListFrn::SyncMainSupplier()
{
    const TVyNodeFrn *row = choose(SupplierChoice::Default);
    TAppObjField &supplier = DataObject->field("arfoID");
    if (row)
        supplier.SetAsString(row->Supplier);
    supplier.SetReadOnly(row != nullptr);
    DataObject->field("arRefFrn").SetAsString(row ? row->GetAsString(Columns.atRefFrn) : QString());
}
