#include "settlements/due_dates/ScheduleRows.h"

#include "foundation/options/StoredColor.h"
#include "foundation/tools/ValueTools.h"
#include "settlements/due_dates/Schedule.h"

#include <QScopedValueRollback>

namespace {

struct ColumnSpec {
    TreeColumn *EcheancierColumns::*member;
    const char *name;
    ColumnClass type;
    std::optional<TextId> caption;
};

constexpr ColumnClass Text = columnClass<TreeColumn>();
constexpr ColumnClass Check = columnClass<TECheckColumn>();
constexpr ColumnClass Money = columnClass<TECurrencyColumn>();
constexpr ColumnClass Code = columnClass<TETreeListImageColumn>();

// clang-format off
constexpr ColumnSpec Specs[] = {
    {&EcheancierColumns::ehAcompte,     "ehAcompte",     Check, TextId{3248}},
    {&EcheancierColumns::fldNumDoc,     "fldNumDoc",     Text,  TextId{3247}},
    {&EcheancierColumns::ehDate,        "ehDate",        columnClass<TreeDateColumn>(), TextId{3251}},
    {&EcheancierColumns::ehTypePaie,    "ehTypePaie",    Code,  TextId{3244}},
    {&EcheancierColumns::ehMontant,     "ehMontant",     Money, TextId{3249}},
    {&EcheancierColumns::ehSoldeDu,     "ehSoldeDu",     Money, TextId{3250}},
    {&EcheancierColumns::egMontant,     "egMontant",     Money, TextId{3258}},
    {&EcheancierColumns::ehSoldee,      "ehSoldee",      Check, TextId{3246}},
    {&EcheancierColumns::ehType,        "ehType",        Check, TextId{3259}},
    {&EcheancierColumns::ehIDDoc,       "ehIDDoc",       Text,  TextId{3252}},
    {&EcheancierColumns::ehModePmnt,    "ehModePmnt",    Code,  TextId{3257}},
    {&EcheancierColumns::ehMoisCpt,     "ehMoisCpt",     Check, TextId{3256}},
    {&EcheancierColumns::ehNbrJ,        "ehNbrJ",        Text,  TextId{3242}},
    {&EcheancierColumns::ehJour,        "ehJour",        Text,  TextId{3243}},
    {&EcheancierColumns::ehID,          "ehID",          Text,  TextId{3245}},
    {&EcheancierColumns::egrgID,        "egrgID",        Text,  TextId{3254}},
    {&EcheancierColumns::egID,          "egID",          Text,  TextId{3255}},
    {&EcheancierColumns::fldDeleted,    "fldDeleted",    Check, TextId{3253}},
    {&EcheancierColumns::AffecteOrigin, "AffecteOrigin", Money, TextId{3263}},
    {&EcheancierColumns::fldMaxAffect,  "fldMaxAffect",  Money, TextId{3262}},
    {&EcheancierColumns::ehIndexEch,    "ehIndexEch",    Text,  std::nullopt},
};
// clang-format on

constexpr int ShownAtFirst = 7;
constexpr int DocumentNumberLength = 10;

} // namespace

void offerCodes(TETreeListImageColumn &column, const TPaiement &choices)
{
    column.Values = choices.codes();
    column.Descriptions = choices.labels();
    column.DropDownRows = int(column.Values.size());
}

TTreeListEcheancier::TTreeListEcheancier(TEcheancier &schedule) : schedule_(schedule) {}

void TTreeListEcheancier::opening()
{
    RowList::opening();
    SetOptions(
        {.editing = true, .autoSort = true, .showLines = false, .showButtons = false, .showRoot = false});
    CreateColumns();
    ShowColumns(columns().first(ShownAtFirst));
    SetEditableColumns({columns_.egMontant});
}

void TTreeListEcheancier::CreateColumns()
{
    for (const auto &[member, name, type, caption] : Specs) {
        TreeColumn *column = columns_.*member = AddColumn(name, type);
        column->Caption = caption ? LoadText(*caption) : QString();
        if (auto *money = dynamic_cast<TECurrencyColumn *>(column)) {
            money->SetDisplayFormat(GroupedNumberFormat({}, schedule_.GetMontantDecimals()));
            money->SetDecimals(schedule_.GetMontantDecimals());
        }
    }
    columns_.fldNumDoc->MaxLength = DocumentNumberLength;
    columns_.ehDate->Sorted = ColumnSort::Ascending;
    auto &date = static_cast<TreeDateColumn &>(*columns_.ehDate);
    date.OfferToday = true;
    date.Completion = {DateSense::Coming, [this] { return schedule_.BaseDate(); }};
    offerCodes(static_cast<TETreeListImageColumn &>(*columns_.ehTypePaie), TMoyenPaiement());
    offerCodes(static_cast<TETreeListImageColumn &>(*columns_.ehModePmnt), TModePaiement());
}

void TTreeListEcheancier::ShowColumns(const QList<TreeColumn *> &shown)
{
    for (TreeColumn *column : columns())
        column->SetVisible(shown.contains(column));
    for (int index = 0; index < shown.size(); ++index)
        shown[index]->SetIndex(index);
}

void TTreeListEcheancier::SetEditableColumns(const QList<TreeColumn *> &editable)
{
    for (TreeColumn *column : columns())
        column->DisableEditor = !editable.contains(column);
}

// Rows

TEcheance *TTreeListEcheancier::echeanceOf(const RowNode *row) const
{
    return row ? schedule_.Echeances().findByNumber(valueAs<int>(row->Data)) : nullptr;
}

RowNode *TTreeListEcheancier::FindRowByIndex(int index) const
{
    for (RowNode *row : nodes()) {
        if (row->GetAsInteger(columns_.ehIndexEch) == index)
            return row;
    }
    return nullptr;
}

void TTreeListEcheancier::focusEcheance(int ehID)
{
    if (RowNode *row = FindRowByIndex(schedule_.Echeances().indexOf(schedule_.FindEcheance(ehID))))
        SetFocusedNode(row);
}

void TTreeListEcheancier::synchronize()
{
    QHash<int, Currency> allocated;
    for (const TEchReg &allocation : schedule_.EchRegs().ofReglement(schedule_.ReglementID()))
        allocated[allocation.egehID] += allocation.egMontant;
    QHash<int, RowNode *> unclaimed;
    for (RowNode *row : nodes())
        unclaimed.insert(valueAs<int>(row->Data), row);

    updating([&] {
        int index = 0;
        for (const TEcheance *due : schedule_.Echeances()) {
            RowNode *row = unclaimed.take(due->number);
            FillRow(row ? *row : *Add(), *due, index++, allocated.value(due->ehID));
        }
        for (int position = Count() - 1; position >= 0; --position) {
            if (unclaimed.contains(valueAs<int>(Item(position)->Data)))
                Delete(Item(position));
        }
        Sort();
        if (!FocusedNode())
            SetFocusedNode(Item(0));
    });
}

void TTreeListEcheancier::FillRow(RowNode &row, const TEcheance &due, int index, Currency allocated)
{
    const auto show = [&](const TreeColumn *column, const auto &value) {
        const QVariant cell = column->toCell(toValue(value)).value_or(QVariant());
        if (cell != row.cell(column))
            storeCell(row, *column, cell);
    };
    row.Data = due.number;
    show(columns_.ehID, due.ehID);
    show(columns_.ehIndexEch, index);
    show(columns_.fldNumDoc, due.documentNumber);
    show(columns_.ehAcompte, due.ehAcompte);
    show(columns_.ehDate, due.ehDate);
    show(columns_.ehTypePaie, due.ehTypePaie);
    show(columns_.ehModePmnt, due.ehModePmnt);
    show(columns_.ehMontant, due.ehMontant);
    show(columns_.ehSoldeDu, due.ehSoldeDu);
    show(columns_.ehSoldee, due.ehSoldee);
    show(columns_.egMontant, allocated);
    show(columns_.fldMaxAffect, due.ehSoldeDu);
    show(columns_.AffecteOrigin, due.AffecteOrigin());
    show(columns_.fldDeleted, false);
}

void TTreeListEcheancier::dispose(std::unique_ptr<RowNode> row)
{
    if (inEdit_)
        removedByEdit_.push_back(std::move(row));
    else
        removedByEdit_.clear();
}

// Editing

bool TTreeListEcheancier::DoEditing(RowNode &row, TreeColumn &)
{
    const QScopedValueRollback inEdit(inEdit_, true);
    editApplied_ = false;
    const TEcheance *due = echeanceOf(&row);
    if (!due || (due->ehMontant.isZero() && !schedule_.AllowZeroEdit))
        return false;
    if (due->ehAcompte && schedule_.OnEditAcompte && !schedule_.OnEditAcompte())
        return false;
    return schedule_.CanEdit() && echeanceOf(&row);
}

void TTreeListEcheancier::SetNodeText(RowNode &row, const TreeColumn &column, const QVariant &cell)
{
    const QScopedValueRollback inEdit(inEdit_, true);
    const TEcheance *due = echeanceOf(&row);
    const QVariant value = column.value(cell);
    editApplied_ = due && !sameValue(value, row.GetValue(&column)) && apply(*due, column, value);
}

bool TTreeListEcheancier::apply(const TEcheance &due, const TreeColumn &column, const QVariant &value)
{
    if (column.kind() == ColumnKind::Money) {
        const Currency amount = valueAs<Currency>(value).rounded(schedule_.GetMontantDecimals());
        if (&column == columns_.egMontant)
            return schedule_.Allocate(due, amount);
        return &column == columns_.ehMontant &&
               schedule_.editEcheance(due, [&](TEcheance &edited) { edited.setAmounts(amount, amount); });
    }
    if (const auto *codes = dynamic_cast<const TETreeListImageColumn *>(&column)) {
        const QString code = valueAs<QString>(value);
        const auto member = &column == columns_.ehTypePaie ? &TEcheance::ehTypePaie : &TEcheance::ehModePmnt;
        return codes->Values.contains(code) &&
               schedule_.editEcheance(due, [&](TEcheance &edited) { edited.*member = code; });
    }
    if (&column == columns_.ehDate && !isNothing(value)) {
        return schedule_.editEcheance(due, [&](TEcheance &edited) {
            edited.ehDate = valueAs<QDate>(value);
            edited.DateAuto = false;
        });
    }
    return false;
}

void TTreeListEcheancier::AfterEdit(RowNode &row, TreeColumn &column)
{
    const QScopedValueRollback inEdit(inEdit_, true);
    RowList::AfterEdit(row, column);
    if (std::exchange(editApplied_, false) && OnEdited)
        OnEdited(column);
}

void TTreeListEcheancier::DblClickAllocate()
{
    const QScopedValueRollback inEdit(inEdit_, true);
    const TEcheance *due = CurrentEcheance();
    if (!due)
        return;
    const bool nothingLeft =
        schedule_.GetResteReglement().isZero() && !schedule_.GetMontantReglement().isZero();
    if (nothingLeft && due->ehSoldeDu > 0 && !schedule_.IsNetZero(due->ehSoldeDu))
        return;
    if (schedule_.AutoAllocate(due->ehID) && FocusedNode() && FocusedNode()->GetNext())
        SetFocusedNode(FocusedNode()->GetNext());
}

void TTreeListEcheancier::DoCustomDrawCell(const RowNode &row, const TreeColumn &, bool selected,
                                           CellLook &look) const
{
    look.strikeOut = row.GetAsBoolean(columns_.ehSoldee) && !row.GetAsCurrency(columns_.ehSoldeDu).isZero();
    look.bold = !look.strikeOut && !row.GetAsCurrency(columns_.egMontant).isZero();
    if (!selected && (look.strikeOut || look.bold))
        look.color = AppColor(QPalette::Highlight).toColor();
}
