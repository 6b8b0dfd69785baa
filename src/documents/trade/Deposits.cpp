#include "documents/trade/Deposits.h"

#include "documents/DocumentKinds.h"
#include "documents/arithmetic/VatRecap.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "settlements/TradeSide.h"

#include <QPointer>

namespace {

constexpr int NoLink = -1;

QList<Deposit> readDeposits(const QString &condition, int value)
{
    static const QString columns = [] {
        QStringList names{"veID", "veType", "veNumero", "veTiersID", "veDate", "veMontTTC", "veTVA"};
        for (const QLatin1String link : DepositLink::All)
            names << link;
        for (int slot = 0; slot < TRecapTVA::Slots; ++slot)
            names << QString("vetvID%1,veMontHT%1,veMontTVA%1").arg(slot);
        return names.join(',');
    }();

    QList<Deposit> deposits;
    for (const QVariantList &row :
         StoredDocuments(salesSide())
             .rows(columns,
                   condition + " AND veType IN (" + typeList(DocFamily::Sales, &DocumentKind::isDeposit) +
                       ") ORDER BY veNumero DESC",
                   {value})) {
        auto next = row.begin();
        Deposit deposit{.key = valueAs<int>(*next++),
                        .type = valueAs<int>(*next++),
                        .number = valueAs<QString>(*next++),
                        .customer = valueAs<QString>(*next++),
                        .date = valueAs<QDate>(*next++),
                        .total = valueAs<Currency>(*next++),
                        .vat = valueAs<Currency>(*next++)};
        for (int &link : deposit.links)
            link = valueAs<int>(*next++, NoLink);
        while (next != row.end()) {
            const Deposit::VatSlot slot{valueAs<int>(*next++, -1), valueAs<Currency>(*next++),
                                        valueAs<Currency>(*next++)};
            if (slot.code != -1)
                deposit.vatSlots << slot;
        }
        deposits << deposit;
    }
    return deposits;
}

} // namespace

std::optional<Deposit> Deposit::read(int key)
{
    const QList<Deposit> found = readDeposits("veID=?", key);
    return found.isEmpty() ? std::nullopt : std::optional(found.first());
}

bool Deposit::isFreeFor(int documentKey) const
{
    return std::ranges::all_of(links, [&](int link) { return link == NoLink || link == documentKey; });
}

TVyTreeListAcomptes::TVyTreeListAcomptes(QObject *owner) : TTreeListCom(owner)
{
    SetOptions(
        {.rowSelect = true, .autoSort = true, .showLines = false, .showButtons = false, .showRoot = false});
}

std::unique_ptr<RowNode> TVyTreeListAcomptes::CreateNode()
{
    return std::make_unique<TVyNodePceAcomptes>(*this);
}

void TVyTreeListAcomptes::DeclareColumns(const QString &linkColumn)
{
    linkColumn_ = linkColumn;
    const auto add = [this](const QString &name, ColumnClass type) {
        return AddDictionaryColumn(*this, {name, type, salesSide().documentTable},
                                   GetAppDatabase().GetDictionary());
    };
    add("veNumero", columnClass<TreeColumn>())->Sorted = ColumnSort::Descending;
    add("veDate", columnClass<TreeDateColumn>());
    add("veMontTTC", columnClass<TECurrencyColumn>());
}

void TVyTreeListAcomptes::startAfresh(int documentKey)
{
    Clear();
    ClearModified();
    stored_.clear();
    documentKey_ = documentKey;
}

void TVyTreeListAcomptes::LoadAcomptes(int documentKey)
{
    const QList<Deposit> linked = readDeposits(linkColumn_ + "=?", documentKey);
    updating([&] {
        startAfresh(documentKey);
        for (const Deposit &deposit : linked) {
            put(deposit);
            stored_ << deposit.key;
        }
    });
    SetFocusedNode(Item(0));
}

QList<int> TVyTreeListAcomptes::storedKeysOf(int documentKey) const
{
    QList<int> keys;
    for (const Deposit &deposit : readDeposits(linkColumn_ + "=?", documentKey))
        keys << deposit.key;
    return keys;
}

void TVyTreeListAcomptes::put(const Deposit &deposit)
{
    updating([&] {
        TVyNodePceAcomptes *row = FindNode(deposit.key);
        if (!row)
            row = static_cast<TVyNodePceAcomptes *>(Add());
        row->deposit = deposit;
        row->SetId(deposit.key);
        row->SetValue(ColumnByName("veNumero"), deposit.number);
        row->SetValue(ColumnByName("veDate"), deposit.date);
        row->SetValue(ColumnByName("veMontTTC"), deposit.total);
    });
}

TVyNodePceAcomptes *TVyTreeListAcomptes::FindNode(int key) const
{
    const auto rows = nodes<TVyNodePceAcomptes>();
    const auto found = std::ranges::find(rows, key, &TVyNodePceAcomptes::GetId);
    return found == rows.end() ? nullptr : *found;
}

QList<Deposit> TVyTreeListAcomptes::deposits() const
{
    QList<Deposit> all;
    for (const auto *row : nodes<TVyNodePceAcomptes>())
        all << row->deposit;
    return all;
}

bool TVyTreeListAcomptes::IsFromPrevious(const TVyNodePceAcomptes &row, bool earlierOnly) const
{
    for (size_t index = 0; index < DepositLink::All.size(); ++index) {
        const int other = DepositLink::All[index] == linkColumn_ ? NoLink : row.deposit.links[index];
        if (other != NoLink && (!earlierOnly || other < documentKey_))
            return true;
    }
    return false;
}

Currency TVyTreeListAcomptes::GetTotalTVA() const
{
    Currency sum;
    for (const auto *row : nodes<TVyNodePceAcomptes>())
        sum += row->deposit.vat;
    return sum;
}

Currency TVyTreeListAcomptes::GetRowHT(int index) const
{
    Currency sum;
    for (const Deposit::VatSlot &slot : std::as_const(Item(index)->deposit.vatSlots))
        sum += slot.base;
    return sum;
}

Currency TVyTreeListAcomptes::sumOfCode(int code, Currency Deposit::VatSlot::*figure) const
{
    Currency sum;
    for (const auto *row : nodes<TVyNodePceAcomptes>()) {
        const QList<Deposit::VatSlot> &used = row->deposit.vatSlots;
        if (const auto slot = std::ranges::find(used, code, &Deposit::VatSlot::code); slot != used.end())
            sum += (*slot).*figure;
    }
    return sum;
}

Currency TVyTreeListAcomptes::totalWithTaxes(bool deductedEarlier) const
{
    Currency sum;
    for (const auto *row : nodes<TVyNodePceAcomptes>()) {
        if (IsFromPrevious(*row, true) == deductedEarlier)
            sum += row->deposit.total;
    }
    return sum;
}

std::optional<QString> TVyTreeListAcomptes::writeLinks(int documentKey)
{
    documentKey_ = documentKey;
    QSet<int> present;
    for (const Deposit &deposit : deposits()) {
        present << deposit.key;
        if (!isStored(deposit.key) && !writeLink(deposit))
            return deposit.number;
    }
    if (present == stored_)
        return std::nullopt;

    // One that no longer names this document needs no release.
    for (const int key : stored_ - present)
        StoredDocuments(salesSide()).mark(key, {{linkColumn_, NoLink}}, linkColumn_ + "=?", {documentKey});

    GetAppDatabase().GetConnection().onRollback(
        [self = QPointer(this), documentKey, before = std::exchange(stored_, present)] {
            if (self && self->documentKey_ == documentKey)
                self->stored_ = before;
        });
    return std::nullopt;
}

bool TVyTreeListAcomptes::writeLink(const Deposit &deposit) const
{
    QString unchanged = "veMontTTC=?";
    QVariantList values{toValue(deposit.total)};
    for (size_t index = 0; index < DepositLink::All.size(); ++index) {
        unchanged += QString(" AND COALESCE(%1,-1) IN (-1,?)").arg(DepositLink::All[index]);
        values << deposit.links[index];
    }
    return StoredDocuments(salesSide()).mark(deposit.key, {{linkColumn_, documentKey_}}, unchanged, values);
}
