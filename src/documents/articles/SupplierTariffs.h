#pragma once

#include "business/objects/DetailRows.h"

enum class SupplierChoice { Default = 0, Cheapest = 1, Fastest = 2 };

/// Which of the two cells of a cost was typed, as it is stored.
namespace CostOrigin {
inline constexpr QLatin1String Amount{"M"};
inline constexpr QLatin1String Percentage{"P"};
} // namespace CostOrigin

/// What a tariff holds beside its cells.
struct TariffTerms {
    /// In place of a lead time of its own.
    static constexpr int SuppliersLeadTime = -1;

    QString Supplier = {}; ///< the code last accepted; empty for a free row
    int SupplierLeadTime = -1;
    int OwnLeadTime = SuppliersLeadTime;
    QString UnitCostOrigin = CostOrigin::Amount;
    QString CostsOrigin = CostOrigin::Amount;
};

class TVyNodeFrn : public TNodeCom, public TariffTerms {
public:
    using TNodeCom::TNodeCom;

    bool hasSupplier() const { return !Supplier.isEmpty(); }
};

/// The supplier tariffs of an article: always ten rows, of which those without a supplier are free.
///
/// Setting a cell, by hand or from code, applies the rules of its row. No supplier is on two rows. One of the
/// filled rows is the default, which gives the article its `arfoID` and `arRefFrn`.
class TVyTreeListFrn : public TTreeListCom {
public:
    static constexpr int RowCount = 10;

    using TTreeListCom::TTreeListCom;

    /// Named as in the table: `row->GetAsCurrency(tariffs.Columns.atPaNet)`.
    struct TariffColumns {
        TreeColumn *label, *atDefTarif, *atfoID, *foNom, *atRefFrn, *atPaPublic, *atRemise, *atPaNet,
            *atQteMini, *atMultipReap, *atDelaislivr, *atDatePa, *atFraisUnPo, *atFraisUn, *atFraisPo,
            *atFrais, *atNotes;
    } Columns{};

    TVyNodeFrn *Item(int index) const { return static_cast<TVyNodeFrn *>(RowList::Item(index)); }
    QList<TVyNodeFrn *> filledRows() const;
    /// Of equally good rows, the default or else the first. Null when there is none.
    TVyNodeFrn *choose(SupplierChoice choice) const;

    void SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell) override;

    // For the article

    void declareColumns();
    /// Those whose cells are stored as they are.
    QList<TreeColumn *> storedColumns() const;
    void ResetRows();
    /// A stored tariff whose number is taken or out of range gets a free row. Throws when the read fails.
    void LoadTariffs(const QString &articleId);
    /// Frees the row; the next save deletes its tariff.
    void EmptyTariffRow(TVyNodeFrn &row);
    /// The button that opens the supplier is shown only on a row that has one.
    void updateSupplierButton();

protected:
    std::unique_ptr<RowNode> CreateNode() override;
    void AssignNodeData(const TNodeCom &source, TNodeCom &target) override;
    bool DoEditing(RowNode &node, TreeColumn &column) override;
    void DoCustomDrawCell(const RowNode &node, const TreeColumn &column, bool selected,
                          CellLook &look) const override;

private:
    /// Writes a cell past the rules.
    template <class T>
    void put(TVyNodeFrn &row, const TreeColumn *column, const T &value);
    void loadRow(TVyNodeFrn &row, const QVariantList &values);
    TVyNodeFrn *FindBestTariffRow(const TreeColumn *column) const;

    void TariffValueChanged(TVyNodeFrn &row, const TreeColumn *column);
    void supplierChanged(TVyNodeFrn &row);
    bool FillSupplier(TVyNodeFrn &row, const QString &code);
    void priceChanged(TVyNodeFrn &row, const TreeColumn *column);
    void RecalcCosts(TVyNodeFrn &row);
    void AdjustMinimumQuantity(TVyNodeFrn &row);
    /// Null keeps the default, or takes the first filled row when there is none.
    void SetDefaultTariff(const TVyNodeFrn *row);
    void SyncMainSupplier();
};
