#pragma once

#include "business/objects/DetailRows.h"

#include <QSet>

#include <array>

/// The header columns by which a deposit invoice or deposit credit note names the documents that deduct it.
namespace DepositLink {
inline constexpr QLatin1String Order{"veLinkAcComm"};
inline constexpr QLatin1String DeliveryNote{"veLinkAcBL"};
inline constexpr QLatin1String Invoice{"veLinkAcFact"};
inline constexpr std::array All{Invoice, Order, DeliveryNote};
} // namespace DepositLink

/// The header of a deposit invoice or deposit credit note as it is stored: a credit note's amounts are
/// negative.
struct Deposit {
    struct VatSlot {
        int code;
        Currency base;
        Currency vat;
    };

    int key = -1;
    int type = 0;
    QString number = {};
    QString customer = {};
    QDate date = {};
    Currency total = {};
    Currency vat = {};
    std::array<int, DepositLink::All.size()> links = {-1, -1, -1}; ///< in the order of `DepositLink::All`
    QList<VatSlot> vatSlots = {};                                  ///< those in use

    /// Nothing when that is the key of no deposit document. Throws `DatabaseError`.
    static std::optional<Deposit> read(int key);

    /// -1 when it has none.
    int vatCode() const { return vatSlots.isEmpty() ? -1 : vatSlots.first().code; }
    /// Whether no document but that one deducts it.
    bool isFreeFor(int documentKey) const;
};

class TVyNodePceAcomptes : public TNodeCom {
public:
    using TNodeCom::TNodeCom;

    Deposit deposit;
};

/// The deposit documents that one sales document deducts, highest number first; the id of a row is the
/// deposit's key.
///
/// Rows come and go through the document (`AddAcompte`, `RemoveAcompte`), which checks and recomputes. The
/// list knows which links are stored, and so which ones a save must write.
class TVyTreeListAcomptes : public TTreeListCom {
public:
    explicit TVyTreeListAcomptes(QObject *owner = nullptr);

    TVyNodePceAcomptes *Item(int index) const
    {
        return static_cast<TVyNodePceAcomptes *>(RowList::Item(index));
    }
    /// Null when that deposit isn't here.
    TVyNodePceAcomptes *FindNode(int key) const;
    QList<Deposit> deposits() const;

    /// Whether the document has deposits or, `withRemoved`, has lost one since it was loaded.
    bool IsModified(bool withRemoved) const { return Count() > 0 || (withRemoved && !stored_.isEmpty()); }
    /// Whether another document deducts that deposit too; with `earlierOnly`, one made before this one.
    bool IsFromPrevious(const TVyNodePceAcomptes &row, bool earlierOnly) const;
    bool isStored(int key) const { return stored_.contains(key); }

    Currency GetTVAByCode(int code) const { return sumOfCode(code, &Deposit::VatSlot::vat); }
    /// With taxes: the document's own deposits, and those that an earlier document has deducted already.
    Currency GetTotalTTC() const { return totalWithTaxes(false); }
    Currency GetTotalTTCPrev() const { return totalWithTaxes(true); }
    /// Empty without deposits.
    QString GetFirstTiers() const { return Count() > 0 ? Item(0)->deposit.customer : QString(); }

    // For the document. What meets the database throws `DatabaseError`.

    void DeclareColumns(const QString &linkColumn);
    /// Empties the list for a document that has no stored links.
    void startAfresh(int documentKey);
    void LoadAcomptes(int documentKey);
    /// Of the deposits that the table links to a document of this kind, whatever the list holds.
    QList<int> storedKeysOf(int documentKey) const;
    /// Adds a row, or renews the one of that deposit.
    void put(const Deposit &deposit);
    /// Inside the transaction of the document's save. Gives the number of a deposit that has meanwhile been
    /// changed, deleted or deducted elsewhere, and then the save must fail; otherwise nothing.
    std::optional<QString> writeLinks(int documentKey);

    // The rest of the interface, which nothing in the program calls.

    Currency GetTotalTVA() const;
    Currency GetHTByCode(int code) const { return sumOfCode(code, &Deposit::VatSlot::base); }
    Currency GetRowHT(int index) const;
    int GetRowFirstTvID(int index) const { return Item(index)->deposit.vatCode(); }

protected:
    std::unique_ptr<RowNode> CreateNode() override;

private:
    Currency sumOfCode(int code, Currency Deposit::VatSlot::*figure) const;
    Currency totalWithTaxes(bool deductedEarlier) const;
    bool writeLink(const Deposit &deposit) const;

    int documentKey_ = -1;
    QString linkColumn_;
    QSet<int> stored_;
};
