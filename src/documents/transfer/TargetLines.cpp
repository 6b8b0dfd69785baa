#include "documents/transfer/TargetLines.h"

#include "documents/arithmetic/Quantities.h"
#include "documents/kinds/OrderDeliveries.h"
#include "platform/office_formats/Rtf.h"

namespace {

constexpr TextId DeliveredInExcess{11619};
constexpr TextId NeverDelivered{11620};
constexpr TextId StillToDeliver{11621};

/// A whole line keeps its amount, which may have been typed, also when all of it is taken back; for a part of
/// it the price wins.
TVyNodePce &appendCopy(TVyPceAchVte &target, const TVyNodePce &line, double quantity)
{
    TVyNodePce &copy = *target.Lines().Add();
    const LineColumns &from = line.GetPce()->pl(), &to = target.pl();
    const bool isOther = line.isArticle() && line.GetAsFloat(from.Qte) != quantity;
    target.Lines().CopyLineFrom(line, copy, {.recompute = isOther});
    if (!isOther)
        return copy;

    const auto follow = [&](LineChange change) {
        target.Prix().LineChanged(change, copy, {.totals = false, .quantityRule = false});
    };
    copy.store(to.Qte, quantity);
    follow(LineChange::Quantity);
    const Currency takenBack = -line.GetAsCurrency(from.MontHT);
    if (line.GetAsFloat(from.Qte) == -quantity && copy.GetAsCurrency(to.MontHT) != takenBack) {
        copy.store(to.MontHT, takenBack);
        follow(LineChange::Amount);
    }
    return copy;
}

/// All that must be equal for two article lines to become one.
QString mergeKeyOf(const TVyNodePce &line)
{
    const LineColumns &pl = line.GetPce()->pl();
    QStringList parts{line.GetAsString(pl.arID).toUpper(), RtfToPlainText(line.GetAsString(pl.LibCom)),
                      QString::number(line.TVA())};
    for (const TreeColumn *column :
         {pl.Unite, pl.PV, pl.PVNet, pl.PA, pl.PANet, pl.Delaislivr, pl.FraisUnPo, pl.FraisPo})
        parts << line.GetAsString(column);
    return parts.join(QChar(u'\x1f'));
}

/// How one article line of an order is billed.
struct Billing {
    std::optional<double> moved = {};   ///< of the line as ordered, what moves no stock; none drops the line
    std::optional<TextId> section = {}; ///< under which a further line stands
    double quantity = 0;                ///< of that line
    bool movesStock = false;
};

Billing billingOf(const LineState &line, bool closed, TransferOptions options)
{
    const double ordered = std::abs(line.quantity), delivered = std::abs(line.delivered);
    const bool billsRest = !closed || options.testFlag(toBillUndelivered);
    if (options.testFlag(toOnlyRemaining)) {
        if (delivered >= ordered || !billsRest)
            return {};
        return {.section = StillToDeliver, .quantity = line.remaining, .movesStock = !closed};
    }
    if (delivered > ordered && options.testFlag(toBillExcess))
        return {.moved = line.quantity,
                .section = DeliveredInExcess,
                .quantity = cleaned(line.delivered - line.quantity)};
    if (delivered >= ordered || !closed)
        return {.moved = line.delivered};
    if (billsRest)
        return {.moved = line.quantity};
    return {.moved = line.quantity, .section = NeverDelivered, .quantity = -line.remaining};
}

using BilledLines = QList<std::pair<TVyNodePce *, Billing>>;

void appendSection(TVyPceAchVte &invoice, TextId section, BilledLines lines)
{
    lines.removeIf([section](const auto &billed) { return billed.second.section != section; });
    if (!lines.isEmpty())
        addTextLine(invoice, LoadText(section));
    for (const auto &[line, billing] : std::as_const(lines))
        appendCopy(invoice, *line, billing.quantity)
            .store(invoice.pl().QteBL, billing.movesStock ? 0.0 : billing.quantity);
}

/// Blank lines and subtotals that the dropped articles have left at the top.
void dropEmptyHead(TVyTreeListPce &lines)
{
    while (lines.Count() > 1 &&
           (lines.Item(0)->Type() == LineType::Blank || lines.Item(0)->Type() == LineType::Subtotal))
        lines.Delete(lines.Item(0));
}

} // namespace

void addTextLine(TVyPceAchVte &document, const QString &text, TVyNodePce *before)
{
    addDesignation(document, TVyPce::designationOf(text), before);
}

void addDesignation(TVyPceAchVte &document, const QString &rtf, TVyNodePce *before)
{
    TVyNodePce &line = *document.Lines().Insert(before);
    line.SetLineType(LineType::Text);
    line.store(document.pl().LibCom, rtf);
}

void CopyLinesFrom(TVyPceAchVte &source, TVyPceAchVte &target, DeliveryLineOptions options)
{
    const TVyNodePce *last = source.GetLastLine();
    QHash<QString, TVyNodePce *> copies;
    target.Prix().inOneCalculation([&] {
        for (TVyNodePce *line : source.Lines().lines().first(last ? last->Index() + 1 : 0)) {
            if (!options.keepQuantities)
                line->SetQteALivrer(line->GetAsFloat(source.pl().Qte));
            if (line->isArticle() && line->QteALivrer() == 0)
                continue;
            if (!options.merge || !line->isArticle())
                appendCopy(target, *line, line->QteALivrer());
            else if (TVyNodePce *&equal = copies[mergeKeyOf(*line)])
                target.MergeLine(*line, *equal);
            else
                equal = &appendCopy(target, *line, line->QteALivrer());
        }
    });
    target.RefreshSuiviStk();
}

bool CopyLinesForInvoice(TVyPceAchVteCommLivr &order, TVyPceAchVte &invoice, TransferOptions options)
{
    if (options.testFlag(toCloseOrder))
        order.SetSolder(true);
    const bool closed = options.testFlag(toCloseOrder) || order.pe().Livree.text() == DeliveryState::Closed;

    BilledLines billed;
    for (const TVyNodePce *line : order.Lines().articleLines())
        billed.emplaceBack(invoice.Lines().Item(line->Index()), billingOf(line->state(), closed, options));

    invoice.Prix().inOneCalculation([&] {
        for (const TextId section : {DeliveredInExcess, NeverDelivered, StillToDeliver})
            appendSection(invoice, section, billed);
        for (const auto &[line, billing] : std::as_const(billed)) {
            if (billing.moved)
                line->store(invoice.pl().QteBL, *billing.moved);
            else
                invoice.Lines().Delete(line);
        }
        dropEmptyHead(invoice.Lines());
    });

    if (!closed)
        order.LivrerReste();
    order.RecomputesStateOnWrite = false;
    order.pe().Livree.set(QString(closed ? DeliveryState::Closed : DeliveryState::Totally));
    return !invoice.Lines().articleLines().isEmpty();
}
