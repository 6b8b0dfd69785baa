#include "documents/base/DocumentLines.h"

#include "business/company/ProductParameters.h"
#include "documents/articles/Article.h"
#include "documents/base/Document.h"
#include "documents/base/DocumentVat.h"
#include "documents/base/LineOrigin.h"
#include "foundation/tools/ValueTools.h"
#include "platform/Translation.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

static_assert(TVyNodePce::ArticleItem == TVyArticle::NavigatorType);

namespace {

using Column = TreeColumn *LineColumns::*;

constexpr struct Figure {
    Column column;
    LineChange change;
    bool makesArticleLine = false;
} Figures[] = {
    {&LineColumns::Qte, LineChange::Quantity, true},
    {&LineColumns::PA, LineChange::PurchasePrice, true},
    {&LineColumns::PANet, LineChange::PurchaseNetPrice, true},
    {&LineColumns::PR, LineChange::Cost, true},
    {&LineColumns::PV, LineChange::Price, true},
    {&LineColumns::Marge, LineChange::MarginRate, true},
    {&LineColumns::MargeHT, LineChange::Margin, true},
    {&LineColumns::Remise, LineChange::DiscountRate},
    {&LineColumns::RemiseHT, LineChange::DiscountAmount},
    {&LineColumns::PVNet, LineChange::NetPrice},
    {&LineColumns::MontHT, LineChange::Amount},
    {&LineColumns::TVA, LineChange::VatCode},
    {&LineColumns::MontTTC, LineChange::AmountWithTax},
    {&LineColumns::FraisUnPo, LineChange::UnitChargeRate},
    {&LineColumns::FraisUn, LineChange::UnitCharge},
    {&LineColumns::FraisPo, LineChange::LineChargeRate},
    {&LineColumns::Frais, LineChange::LineCharge},
    {&LineColumns::QteMini, LineChange::Tariff},
    {&LineColumns::MultipReap, LineChange::Tariff},
};

constexpr Column AmountColumns[] = {
    &LineColumns::PV,       &LineColumns::PVNet,      &LineColumns::PVNetNet, &LineColumns::MontHT,
    &LineColumns::MontTTC,  &LineColumns::MontHTNet,  &LineColumns::Marge,    &LineColumns::MargeHT,
    &LineColumns::MargeNet, &LineColumns::MargeHTNet,
};

bool isZeroFigure(const TreeColumn &column, const QVariant &cell)
{
    switch (column.kind()) {
    case ColumnKind::Money: return valueAs<Currency>(cell).isZero();
    case ColumnKind::Double:
    case ColumnKind::Integer: return valueAs<double>(cell) == 0;
    default: return false;
    }
}

bool mayBecomeArticle(const TVyNodePce &line)
{
    return line.Type() == LineType::Blank || line.Type() == LineType::Text;
}

/// "3 - 21,00" is code 3, words are none, and a number that names no code changes nothing.
int vatCodeOfLabel(const QString &label, const TTva &vat, int present)
{
    if (const auto code = vat.codeOfNumber(label))
        return *code == NoVatCode ? present : *code;
    bool isNumber = false;
    const int code = label.contains('-') ? label.section('-', 0, 0).trimmed().toInt(&isNumber) : NoVatCode;
    if (!isNumber)
        return NoVatCode;
    return TAppParamsVy::isVatCode(code) ? code : present;
}

} // namespace

// One line

TVyNodePce::TVyNodePce(TVyTreeListPce &list)
    : TNodeCom(list), qteDecimals_(GetAppParamsVy().GetQuantityDecimals())
{
}

TVyTreeListPce &TVyNodePce::list() const
{
    return static_cast<TVyTreeListPce &>(TNodeCom::list());
}

TVyPce *TVyNodePce::GetPce() const
{
    return list().GetPce();
}

bool TVyNodePce::mayChange() const
{
    TVyPce *document = GetPce();
    return !document || document->EnsureEditing(true);
}

void TVyNodePce::SetModified(bool modified)
{
    const TVyPce *document = GetPce();
    if (document && (!modified || document->calcState() != CalcState::AddingBlanks))
        TNodeCom::SetModified(modified);
}

void TVyNodePce::storeValue(const TreeColumn *column, const QVariant &value)
{
    std::optional<QVariant> wanted = column ? column->toCell(value) : std::nullopt;
    if (!wanted)
        return;
    if (isZeroFigure(*column, *wanted))
        wanted->clear();
    if (*wanted == cell(column) || !mayChange())
        return;
    list().storeCell(*this, *column, *wanted);
    SetModified(true);
}

int TVyNodePce::GetTVAIdDef() const
{
    return GetPce() ? GetPce()->GetTVAIdDef() : NoVatCode;
}

void TVyNodePce::SetTVA(int code)
{
    TVyPce *document = GetPce();
    if (!document || !document->pl().TVA)
        return change(vatCode_, code);
    // Outside the recap, its amount would be taxed under the code of another line.
    if (code == NoVatCode && isArticle())
        code = ExemptVatCode;
    if (code != vatCode_ && !mayChange())
        return;

    const TRecapTVA &recap = document->Recap();
    if (code != vatCode_ && isArticle() && !document->AddRecapCode(code))
        code = recap.FindItem(GetTVAIdDef()) ? GetTVAIdDef() : recap.first().code;
    const bool recapIsStale = code != vatCode_ || (code != NoVatCode && !recap.FindItem(code));
    change(vatCode_, code);
    store(document->pl().TVA, document->Tva().GetLabel(code, true));
    if (recapIsStale && isArticle())
        document->Prix().vatCodesChanged();
}

void TVyNodePce::SetQteDecimals(int decimals)
{
    if (std::exchange(qteDecimals_, decimals) == decimals || !GetPce())
        return;
    const LineColumns &pl = GetPce()->pl();
    const int shown = decimals == GetAppParamsVy().GetQuantityDecimals() ? -1 : decimals;
    for (const TreeColumn *column : {pl.Qte, pl.QteLivre, pl.QteRest})
        SetDecimals(column, shown);
}

int TVyNodePce::GetUnitDecimals() const
{
    const TVyPce *document = GetPce();
    if (!document)
        return qteDecimals_;
    return document->decimalsOfUnit(isArticle() ? GetAsString(document->pl().Unite) : QString());
}

bool TVyNodePce::ReloadDecimals()
{
    const int before = qteDecimals_;
    if (isArticle())
        SetQteDecimals(GetUnitDecimals());
    return qteDecimals_ != before;
}

LineState TVyNodePce::state() const
{
    const LineColumns &pl = GetPce()->pl();
    return {.type = type_,
            .article = GetAsString(pl.arID),
            .tracked = suiviStk_,
            .stockMoveId = stockMoveId_,
            .quantity = GetAsFloat(pl.Qte),
            .delivered = GetAsFloat(pl.QteLivre),
            .remaining = GetAsFloat(pl.QteRest),
            .movedByNotes = GetAsFloat(pl.QteBL),
            .purchasePrice = GetAsCurrency(pl.PA),
            .cost = GetAsCurrency(pl.PR),
            .totalCost = GetAsCurrency(pl.PRTot)};
}

void TVyNodePce::takeArticleCode(const QString &code)
{
    if (sameText(std::exchange(ArticleCode, code), code))
        return;
    const LineState delivered = sameText(Loaded.article, code) ? Loaded : LineState();
    store(GetPce()->pl().QteBL, delivered.movedByNotes);
    store(GetPce()->pl().QteLivre, delivered.delivered);
}

void TVyNodePce::FillDeletedNode(TDeletedNode &record) const
{
    auto &removed = static_cast<TDeletedNodePce &>(record);
    removed.Loaded = Loaded;
    removed.Origin = Origin;
}

// The list

TVyTreeListPce::TVyTreeListPce(QObject *owner) : TTreeListCom(owner)
{
    RowListOptions options = Options();
    options.multiSelect = true;
    SetOptions(options);
}

TVyPce *TVyTreeListPce::GetPce() const
{
    return static_cast<TVyPce *>(DataObject);
}

QList<TVyNodePce *> TVyTreeListPce::articleLines() const
{
    QList<TVyNodePce *> articles = lines();
    articles.removeIf([](const TVyNodePce *line) { return !line->isArticle(); });
    return articles;
}

const TreeColumn *TVyTreeListPce::GetArticleColumn() const
{
    return GetPce() ? GetPce()->pl().arID : nullptr;
}

const TreeColumn *TVyTreeListPce::GetDesignationColumn() const
{
    return GetPce() ? GetPce()->pl().LibCom : nullptr;
}

bool TVyTreeListPce::IsAmountColumn(const TreeColumn &column) const
{
    return GetPce() && std::ranges::any_of(AmountColumns,
                                           [&](Column amount) { return GetPce()->pl().*amount == &column; });
}

std::unique_ptr<RowNode> TVyTreeListPce::CreateNode()
{
    return std::make_unique<TVyNodePce>(*this);
}

std::unique_ptr<TDeletedNode> TVyTreeListPce::createDeletedNode() const
{
    return std::make_unique<TDeletedNodePce>();
}

void TVyTreeListPce::ResetNode(TNodeCom &node)
{
    TTreeListCom::ResetNode(node);
    auto &line = static_cast<TVyNodePce &>(node);
    line.stored_ = line.GetId() != TNodeCom::NoId;
    line.Loaded = line.stored_ ? line.state() : LineState();
    line.IsDescribedByHand = false;
}

std::function<void()> TVyTreeListPce::rememberStoredState()
{
    struct Stored {
        bool stored;
        int stockMoveId;
        LineState loaded;
    };
    QHash<int, Stored> before;
    for (const TVyNodePce *line : lines())
        before.insert(line->number(), {line->stored_, line->stockMoveId_, line->Loaded});

    return [list = QPointer(this), restoreMarks = rememberMarks(), before] {
        if (!list)
            return;
        restoreMarks();
        for (TVyNodePce *line : list->lines()) {
            const auto was = before.constFind(line->number());
            if (was == before.constEnd())
                continue;
            // The save may have renumbered a line that nobody had changed.
            line->TNodeCom::SetModified(true);
            line->stored_ = was->stored;
            line->stockMoveId_ = was->stockMoveId;
            line->Loaded = was->loaded;
        }
    };
}

// Copies

void TVyTreeListPce::AssignNodeData(const TNodeCom &source, TNodeCom &target)
{
    CopyLineFrom(static_cast<const TVyNodePce &>(source), static_cast<TVyNodePce &>(target),
                 {.recompute = false});
    if (!GetPce())
        static_cast<TVyNodePce &>(target).Origin = LineOrigin::of(static_cast<const TVyNodePce &>(source));
}

void TVyTreeListPce::CopyLineFrom(const TVyNodePce &source, TVyNodePce &target, CopyLineOptions options)
{
    TVyPce *document = GetPce();
    if (!document)
        return CopyLine(source, target, options.keepAmounts);

    const auto updating = document->enter(CalcState::Updating);
    CopyLine(source, target, options.keepAmounts);
    if (target.isArticle())
        document->AfterLineCalc(target);
    if (options.recompute)
        document->Prix().LineChanged(LineChange::Refresh, target, {.totals = false});
}

void TVyTreeListPce::CopyLine(const TVyNodePce &source, TVyNodePce &target, bool)
{
    target.SetLineType(source.Type());
    target.SetItemType(source.ItemType());
    target.SetSuiviStk(source.SuiviStk());
    target.SetStockMoveId(TVyNodePce::NoMove);
    target.SetFraisUnOr(source.FraisUnOr());
    target.SetFraisOr(source.FraisOr());
    target.SetPRForce(source.PRForce());
    CopyLineCells(source, target);
    target.SetTVA(source.TVA());
    target.ArticleCode = target.GetAsString(GetArticleColumn());
    target.ReloadDecimals();
}

void TVyTreeListPce::CopyLineCells(const TVyNodePce &source, TVyNodePce &target)
{
    const QList<TreeColumn *> &from = source.list().columns(), &own = columns();
    qsizetype next = 0;
    for (const TreeColumn *column : from) {
        // Two lists mostly have their columns in the same order, which spares the search.
        const bool inStep = next < own.size() && own[next]->Name() == column->Name();
        if (const TreeColumn *to = inStep ? own[next] : ColumnByName(column->Name())) {
            next = (inStep ? next : to->Index()) + 1;
            target.store(to, source.cell(column));
        }
    }
}

// Edits

void TVyTreeListPce::SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell)
{
    const QVariant before = node.cell(&column);
    TTreeListCom::SetNodeText(node, column, cell);
    TVyPce *document = GetPce();
    if (!document || document->isBusy(bfLoading))
        return;
    auto &line = static_cast<TVyNodePce &>(node);
    // The quantity 0 of an option leaves the cell as empty as it was.
    const bool isOption = &column == document->pl().Qte && mayBecomeArticle(line) && !isNothing(cell);
    if (node.cell(&column) == before && !isOption)
        return;

    if (&column == document->pl().TVA)
        line.SetTVA(line.isEmptyCell(&column)
                        ? line.TVA()
                        : vatCodeOfLabel(line.GetAsString(&column), document->Tva(), line.TVA()));
    if (document->calcState() != CalcState::Updating && document->calcState() != CalcState::AddingBlanks)
        DoLineCellChanged(line, column);
}

void TVyTreeListPce::DoLineCellChanged(TVyNodePce &line, const TreeColumn &column)
{
    const LineColumns &pl = GetPce()->pl();
    if (&column == pl.arID)
        return articleCodeChanged(line);
    if (&column == pl.LibCom)
        return designationChanged(line);
    if (&column == pl.Unite)
        return unitChanged(line);

    if (const TreeColumn *converted = pl.convertedBy(column)) {
        const TAppParamsVy &company = GetAppParamsVy();
        const int decimals =
            converted == pl.MontHT ? company.GetMoneyDecimals() : company.GetUnitPriceDecimals();
        return line.SetValue(converted, company.FromExchangeCurrency(decimals, line.GetAsCurrency(&column)));
    }

    for (const Figure &figure : Figures) {
        if (pl.*figure.column != &column)
            continue;
        const bool isQuantity = figure.change == LineChange::Quantity;
        if (figure.makesArticleLine)
            MakeArticleLine(line, isQuantity ? LineChange::Refresh : figure.change,
                            isQuantity ? line.GetAsFloat(&column) : 1);
        return GetPce()->Prix().LineChanged(figure.change, line);
    }
}

void TVyTreeListPce::articleCodeChanged(TVyNodePce &line)
{
    TVyPce &document = *GetPce();
    const QString code = line.GetAsString(document.pl().arID);
    if (line.Type() == LineType::Subtotal || line.Type() == LineType::PageBreak || code == line.ArticleCode)
        return;

    TVyTreeArticle found;
    if (!code.isEmpty() && TVyArticle::LoadTreeItem(found, code)) {
        line.IsScanned = !sameText(found.first().arID, code);
        return document.SetLineArticle(line, &found);
    }

    document.CheckArticleCode(&line, false);
    line.SetItemType(TVyNodePce::NoItem);
    line.SetSuiviStk(false);
    line.takeArticleCode(code);
    MakeArticleLine(line);
    document.AfterLineCalc(line);
}

void TVyTreeListPce::designationChanged(TVyNodePce &line)
{
    line.IsDescribedByHand = true;
    if (!mayBecomeArticle(line))
        return;
    TVyPce &document = *GetPce();
    const bool hasText = !RtfToPlainText(line.GetAsString(document.pl().LibCom)).isEmpty();
    line.SetLineType(hasText ? LineType::Text : LineType::Blank);
    line.store(document.pl().Qte, nullValue());
    document.PadBlankLines();
}

void TVyTreeListPce::unitChanged(TVyNodePce &line)
{
    MakeArticleLine(line);
    const TreeColumn *quantity = GetPce()->pl().Qte;
    if (line.ReloadDecimals())
        line.SetValue(quantity, RoundFloat(line.GetAsFloat(quantity), line.QteDecimals()));
}

void TVyTreeListPce::MakeArticleLine(TVyNodePce &line, LineChange change, double quantity)
{
    if (!mayBecomeArticle(line) || !line.mayChange())
        return;
    TVyPce &document = *GetPce();
    line.SetLineType(LineType::Article);
    if (line.isEmptyCell(document.pl().Qte))
        line.store(document.pl().Qte, quantity);
    line.SetTVA(document.GetTVAIdDef());
    document.AfterLineCalc(line);
    document.Prix().LineChanged(change, line, {.totals = false});
    document.PadBlankLines();
}

// What the widget asks

QString TVyTreeListPce::objectionTo(const RowNode &, const TreeColumn &column, const QString &typed) const
{
    const TVyPce *document = GetPce();
    if (!document)
        return {};
    if (&column == document->pl().arID && typed.size() > column.MaxLength)
        return Format(tr("C'est trop long pour un code. Un texte s'écrit dans « %s »."),
                      document->pl().LibCom->Caption);
    if (&column != document->pl().TVA)
        return {};
    if (typed.isEmpty())
        return tr("Pour une ligne sans TVA, tapez 0.");
    const std::optional<int> code = document->Tva().codeOfNumber(typed);
    const bool namesCode = code ? *code != NoVatCode : document->Tva().labels().contains(typed);
    return namesCode ? QString()
                     : Format(tr("« %s » n'est pas un taux de TVA. F4 en donne la liste."), typed);
}

bool TVyTreeListPce::DoEditing(RowNode &node, TreeColumn &column)
{
    TVyPce *document = GetPce();
    if (ReadOnly || !document || !document->IsColumnEditable(static_cast<TVyNodePce &>(node), column))
        return false;
    if (&column == document->pl().Unite)
        document->FillUnitColumn();
    return TTreeListCom::DoEditing(node, column);
}

void TVyTreeListPce::DoExit()
{
    TTreeListCom::DoExit();
    if (GetPce())
        GetPce()->DoChangeNode(FocusedNode(), nullptr);
}

void TVyTreeListPce::DoCustomDrawCell(const RowNode &node, const TreeColumn &column, bool selected,
                                      CellLook &look) const
{
    TTreeListCom::DoCustomDrawCell(node, column, selected, look);
    const auto &line = static_cast<const TVyNodePce &>(node);
    if (line.Type() == LineType::Subtotal) {
        look.color = look.topLine = Qt::darkMagenta;
        if (&column != GetDesignationColumn())
            look.alignment = taRightJustify;
    } else if (line.Type() != LineType::Blank && IsAmountColumn(column) && GetPce()->IsLineInLoss(line)) {
        look.color = Qt::red;
    }
}

CellHeight TVyTreeListPce::DoCalcRowLineHeight(const RowNode &, const TreeColumn &column) const
{
    if (&column != GetDesignationColumn() && &column != GetArticleColumn())
        return CellHeight::OneLine;
    return column.kind() == ColumnKind::Rtf ? CellHeight::RichText : CellHeight::WrappedText;
}
