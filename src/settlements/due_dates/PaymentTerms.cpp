#include "settlements/due_dates/PaymentTerms.h"

#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "platform/values/Clock.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/due_dates/ScheduleRows.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId MonthsCaption{3424};
constexpr TextId DaysCaption{3425};
constexpr TextId RuleCaption{3426};
constexpr TextId DayOfMonthCaption{3427};
constexpr TextId MeansCaption{3428};
constexpr TextId NotHundredPerCent{3430};

constexpr Currency Whole = 100;
constexpr int PercentDecimals = 2;
constexpr int DaysInMonth = 30;
constexpr int MostDays = 999;
constexpr int LastDay = 31;

/// Makes the amounts add up. None crosses zero: what the first can't give up comes from the next.
void balance(TEcheances &dues, Currency amount)
{
    Currency difference = amount - dues.TotalMontant();
    const auto add = [&](TEcheance &due, Currency part) {
        due.setAmounts(due.ehMontant + part, due.ehMontant + part);
        difference -= part;
    };
    if (difference.sign() == amount.sign())
        return add(*dues.GetItem(dues.Count() - 1), difference);
    for (TEcheance *due : dues)
        add(*due, difference.abs() < due->ehMontant.abs() ? difference : -due->ehMontant);
}

} // namespace

// The lines

void TModeRegList::CreateColumns()
{
    mePercent = AddColumn<TECurrencyColumn>("mePercent", "%");
    mePercent->SetWidth(60);
    mePercent->SetDisplayFormat(",0.00;-,0.00");
    mePercent->SetDecimals(PercentDecimals);
    mePercent->MaxValue = Whole.toDouble();
    mePercent->Sizing = false;

    meMoisCpt = AddColumn<TECheckColumn>("meMoisCpt", LoadText(MonthsCaption));
    meMoisCpt->SetWidth(125);

    meNbrJ = AddColumn<TreeSpinColumn>("meNbrJ", LoadText(DaysCaption));
    meNbrJ->SetWidth(75);
    meNbrJ->MaxLength = 3;
    meNbrJ->MaxValue = MostDays;

    meModePmnt = AddColumn<TETreeListImageColumn>("meModePmnt", LoadText(RuleCaption));
    meModePmnt->SetWidth(200);
    offerCodes(*meModePmnt, TModePaiement());

    meJour = AddColumn<TreeSpinColumn>("meJour", LoadText(DayOfMonthCaption));
    meJour->SetWidth(50);
    meJour->MaxLength = 2;
    meJour->MinValue = 1;
    meJour->MaxValue = LastDay;

    meMoyenPmnt = AddColumn<TETreeListImageColumn>("meMoyenPmnt", LoadText(MeansCaption));
    meMoyenPmnt->SetWidth(110);
    offerCodes(*meMoyenPmnt, TMoyenPaiement());

    meInvisibleSort = AddColumn<TreeDateColumn>("meInvisibleSort");
    meInvisibleSort->SetVisible(false);
    meInvisibleSort->DisableEditor = meInvisibleSort->DisableDragging = meInvisibleSort->DisableCustomizing =
        true;
    meInvisibleSort->Sorted = ColumnSort::Ascending;

    RowListOptions options = Options();
    options.autoSort = true;
    SetOptions(options);
}

Currency TModeRegList::GetTotalPercent() const
{
    Currency total;
    for (const RowNode *line : nodes())
        total += line->GetAsCurrency(mePercent);
    return total;
}

TCalculDateEcheance TModeRegList::ruleOf(const RowNode &line, QDate baseDate) const
{
    return {.Date = baseDate,
            .ModePmnt = line.GetAsString(meModePmnt),
            .NbrJ = line.GetAsInteger(meNbrJ),
            .Jour = line.GetAsInteger(meJour),
            .MoisCpt = line.GetAsBoolean(meMoisCpt)};
}

void TModeRegList::RefreshSortKeys()
{
    updating([this] {
        for (RowNode *line : nodes())
            storeCell(*line, *meInvisibleSort, toValue(CalcDateEcheance(ruleOf(*line, today()))));
    });
    SetFocusedNode(Item(0));
}

bool TModeRegList::DoEditing(RowNode &line, TreeColumn &column)
{
    const TCalculDateEcheance rule = ruleOf(line, {});
    meNbrJ->Increment = rule.MoisCpt ? DaysInMonth : 1;
    meNbrJ->MaxValue = MostDays - MostDays % meNbrJ->Increment;

    if ((&column == meNbrJ || &column == meMoisCpt) && isCashRule(rule.ModePmnt))
        return false;
    if (&column == meJour && !NeedsDayOfMonth(rule.ModePmnt))
        return false;
    return !line.Parent() && TTreeListCom::DoEditing(line, column);
}

QVariant TModeRegList::withinRange(const TreeColumn &column, const QVariant &cell) const
{
    if (&column == mePercent)
        return toValue(std::clamp(valueAs<Currency>(cell).rounded(PercentDecimals), Currency(), Whole));
    if (&column == meNbrJ || &column == meJour)
        return std::clamp(valueAs<int>(cell), 0, &column == meJour ? LastDay : MostDays);
    return cell;
}

void TModeRegList::SetNodeText(RowNode &line, const TreeColumn &column, const QVariant &cell)
{
    if (DataObject && DataObject->isBusy(bfLoading))
        return TTreeListCom::SetNodeText(line, column, cell);
    TTreeListCom::SetNodeText(line, column, withinRange(column, cell));
    if (ModifiedByEdit())
        LineEdited(line);
}

void TModeRegList::LineEdited(RowNode &line)
{
    TCalculDateEcheance rule = ruleOf(line, {});
    if (isCashRule(rule.ModePmnt)) {
        rule = {};
    } else if (NeedsDayOfMonth(rule.ModePmnt)) {
        rule.Jour = std::max(rule.Jour, 1);
        rule.NbrJ = std::max(rule.NbrJ, 1);
    } else {
        rule.Jour = 0;
    }
    if (rule.MoisCpt && (rule.NbrJ <= 0 || rule.NbrJ % DaysInMonth != 0))
        rule.NbrJ = DaysInMonth;

    storeCell(line, *meNbrJ, rule.NbrJ);
    storeCell(line, *meJour, rule.Jour);
    storeCell(line, *meMoisCpt, rule.MoisCpt);
}

// The terms

void TModeReg::BindTable()
{
    TableName = "ModeReg";
    KeyFields = "mrID";
    EditCounterField = "mrEditCntr";
    setOption(ooImportable, false);
}

void TModeReg::DeclareDetails()
{
    Details().AddDetail({.treeListClass = &classOf<TModeRegList>(),
                         .table = "ModeRegEch",
                         .keyColumn = "meID",
                         .linkColumn = "memrID"});
}

void TModeReg::DeclareLineColumns(TTreeListCom &)
{
    Lines().CreateColumns();
}

TModeRegList &TModeReg::Lines() const
{
    return static_cast<TModeRegList &>(*Details().GetItem(0).TreeList);
}

bool TModeReg::InitNewRecord()
{
    Lines().Clear();
    return TAppObjDBMD::InitNewRecord() && addCashLine();
}

TNodeCom *TModeReg::AddLine()
{
    return EnsureEditing(false) ? addCashLine() : nullptr;
}

TNodeCom *TModeReg::addCashLine()
{
    TModeRegList &lines = Lines();
    const QScopedValueRollback unwatched(lines.CheckEditing, false);
    const Currency total = lines.GetTotalPercent();
    TNodeCom *line = nullptr;
    lines.updating([&] {
        line = lines.Add();
        line->SetValue(lines.meModePmnt, DueRule::Cash);
        line->SetValue(lines.meMoyenPmnt, Means::Cash);
        line->SetValue(lines.meNbrJ, 0);
        line->SetValue(lines.meJour, 0);
        line->SetValue(lines.meMoisCpt, false);
        if (total.rounded(0) < Whole)
            line->SetValue(lines.mePercent, Whole - total);
        lines.SetFocusedNode(line);
    });
    return line;
}

void TModeReg::DeleteLine(RowNode *line)
{
    if (line)
        DeleteLine(Lines(), line);
}

bool TModeReg::LoadDetails()
{
    TModeRegList &lines = Lines();
    const TreeColumn *columns[] = {lines.mePercent, lines.meModePmnt, lines.meMoisCpt,
                                   lines.meNbrJ,    lines.meJour,     lines.meMoyenPmnt};
    const QList<QVariantList> rows = GetDatabase().SelectRows(
        "SELECT mePercent,meModePmnt,meMoisCpt,meNbrJ,meJour,meMoyenPmnt,meID FROM ModeRegEch WHERE memrID=? "
        "ORDER BY meID",
        {GetKeyValue()});
    if (GetDatabase().lastFailed()) {
        GetErrors().AddError(GetDatabase().LastErrorText());
        return false;
    }

    lines.updating([&] {
        lines.Clear();
        for (const QVariantList &row : rows) {
            TNodeCom *line = lines.Add();
            line->SetId(valueAs<int>(row.last()));
            for (int index = 0; const TreeColumn *column : columns)
                line->SetValue(column, row[index++]);
        }
    });
    lines.RefreshSortKeys();
    return true;
}

bool TModeReg::DoValidate()
{
    TAppObjDBMD::DoValidate();
    Lines().commitEditor();
    if (Lines().GetTotalPercent() != Whole)
        GetErrors().AddError(LoadText(NotHundredPerCent));
    return GetErrors().isEmpty();
}

bool TModeReg::PrepareWrite()
{
    for (RowNode *line : Lines().nodes()) {
        if (line->GetAsCurrency(Lines().mePercent).isZero())
            Lines().Delete(line);
    }
    return true;
}

void TModeReg::CollectLineValues(TTreeListCom &, TNodeCom &line)
{
    const TModeRegList &lines = Lines();
    AddLineValue("meID", line.GetId());
    AddLineValue("memrID", GetKeyValue());
    for (const TreeColumn *column :
         std::initializer_list<const TreeColumn *>{lines.mePercent, lines.meModePmnt, lines.meMoisCpt,
                                                   lines.meNbrJ, lines.meJour, lines.meMoyenPmnt})
        AddLineColumnValue(line, column);
}

std::unique_ptr<TEcheances> TModeReg::GenerateEcheances(Currency amount, const TEcheancier *schedule) const
{
    const TModeRegList &lines = Lines();
    const int fixedDay = schedule ? schedule->JourFixe : 0;
    auto dues = std::make_unique<TEcheances>();
    for (const RowNode *line : lines.nodes()) {
        const TCalculDateEcheance rule = lines.ruleOf(*line, today());
        const Currency share =
            amount.share(line->GetAsCurrency(lines.mePercent), Whole, GetMontantDecimals());
        TEcheance &due = dues->Add({});
        due.setAmounts(share, share);
        due.ehType = GetEcheanceType();
        due.ehDate = rule.Date;
        due.ehTypePaie = line->GetAsString(lines.meMoyenPmnt);
        due.ehModePmnt = rule.ModePmnt;
        due.ehNbrJ = rule.NbrJ;
        due.ehJour = fixedDay != 0 && NeedsDayOfMonth(rule.ModePmnt) ? fixedDay : rule.Jour;
        due.ehMoisCpt = rule.MoisCpt;
    }
    if (dues->Count() > 1 && lines.GetTotalPercent() == Whole)
        balance(*dues, amount);
    return dues;
}

// The product's terms

int TVyModeReg::GetMontantDecimals() const
{
    return GetAppParamsVy().GetMoneyDecimals();
}

void TVyModeReg::BindTable()
{
    TModeReg::BindTable();
    for (const TradeSide *side : {&salesSide(), &purchaseSide()}) {
        AddDeleteCheck({side->sql("clmrID"), side->partyTable});
        AddDeleteCheck({side->sql("vemrID"), side->documentTable});
    }
}

bool TVyModeReg::InitNewRecord()
{
    field("mrMoyenPmnt").SetAsString(Means::Cash);
    return TModeReg::InitNewRecord();
}

void TVyModeReg::DoFieldChange(TAppObjField *changed)
{
    TModeReg::DoFieldChange(changed);
    TAppObjField &rule = field("mrModePmnt"), &day = field("mrJour");
    if (changed == &rule && isCashRule(rule.GetAsString()))
        field("mrNbrJ").SetAsInteger(0);
    if (NeedsDayOfMonth(rule.GetAsString()) && (changed == &rule || changed == &day))
        day.SetAsInteger(std::max(day.GetAsInteger(), 1));
    else if (changed == &rule)
        day.SetAsInteger(0);
    if (changed)
        Recalc();
}

void TVyModeReg::DoCalcFields()
{
    field("mrJour").SetReadOnly(!NeedsDayOfMonth(field("mrModePmnt").GetAsString()));
}
