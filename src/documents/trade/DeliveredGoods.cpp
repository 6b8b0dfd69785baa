#include "documents/trade/DeliveredGoods.h"

#include "documents/base/LineOrigin.h"
#include "documents/base/Quantities.h"
#include "documents/trade/CorrectedDelivery.h"
#include "documents/trade/TradeDocument.h"
#include "documents/trade/UnbilledGoods.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

/// What of `quantity` there is room for. Both may be negative.
double fitting(double quantity, double room)
{
    return quantity * room <= 0 ? 0 : std::abs(quantity) < std::abs(room) ? quantity : room;
}

bool canAsk(const TVyPceAchVte &document)
{
    return !document.hasOption(ooSilent) && !Uninterrupted::isActive();
}

/// What has been delivered of each line: worked out from how the lines have changed since they were loaded,
/// and written only by `write`.
class DeliveredLines {
public:
    explicit DeliveredLines(const TVyPceAchVte &document) : document_(document)
    {
        for (const auto &record : std::as_const(document.Lines().DeletedNodes())) {
            const auto &removed = static_cast<const TDeletedNodePce &>(*record);
            if (!removed.Origin || !removed.Origin->isTaken())
                lose(removed.Loaded);
            else if (!removed.Origin->isTakenBy(document))
                movedAway_[removed.Loaded.article.toUpper()] += deliveredOf(removed.Loaded);
        }
        QList<TVyNodePce *> typed;
        for (TVyNodePce *line : document.Lines().articleLines()) {
            if (line->isNew() && !line->Origin)
                typed << line;
            else
                add(*line, line->isNew() ? line->Origin->line : line->Loaded);
        }
        for (TVyNodePce *line : std::as_const(typed))
            add(*line, stateWhenMade(*line));
        passOn();
    }

    /// What had been delivered of lines that have gone, and that no other line takes.
    const GoodsByArticle &left() const { return lost_; }

    /// Asks whether the added lines mean goods that notes have delivered and that no bill holds.
    void askAboutNotes()
    {
        GoodsByArticle held;
        for (const Line &line : lines_) {
            if (line.room != 0 && line.node->SuiviStk())
                held[line.article] = movedAway_.value(line.article);
        }
        for (const Line &line : lines_) {
            if (held.contains(line.article))
                held[line.article] += line.delivered;
        }
        QHash<QString, UnbilledGoods> unbilled = unbilledGoods(document_, held);
        QList<std::pair<Line *, double>> doubtful;
        QStringList described;
        for (Line &line : lines_) {
            UnbilledGoods &goods = unbilled[line.article];
            const double part = line.node->SuiviStk() ? cleaned(fitting(goods.quantity, line.room)) : 0;
            if (part == 0)
                continue;
            goods.quantity -= part;
            doubtful.emplaceBack(&line, part);
            described << Format("%s: %g (%s)", line.article, part, goods.notes.join(", "));
        }
        if (doubtful.isEmpty() ||
            !confirm(::tr("Des bons ont déjà déplacé des marchandises qui ne sont dans aucune facture. Les "
                          "lignes ajoutées sont-elles ces mêmes marchandises ? Si oui, elles ne changent pas "
                          "le stock une seconde fois.") +
                         "\n\n" + described.join('\n'),
                     Answer::No))
            return;
        for (const auto &[line, part] : std::as_const(doubtful))
            line->delivered += part;
    }

    void write() const
    {
        const LineColumns &pl = document_.pl();
        for (const Line &line : lines_) {
            if (cleaned(deliveredOf(line.node->state()) - line.delivered) == 0)
                continue;
            line.node->store(pl.QteBL ? pl.QteBL : pl.QteLivre, cleaned(line.delivered));
            line.node->GetPce()->AfterLineCalc(*line.node);
        }
    }

private:
    struct Line {
        TVyNodePce *node;
        QString article;
        double delivered;
        bool takes;   ///< it is new, has grown or has another article
        double room;  ///< what it has grown by, and has not taken over yet
        double spare; ///< what has been delivered beyond its quantity since that was brought down
    };

    void lose(const LineState &line) { lost_[line.article.toUpper()] += deliveredOf(line); }

    /// The lines of a new document that was made of notes know what these have delivered.
    LineState stateWhenMade(const TVyNodePce &line) const
    {
        LineState made = line.state();
        if (document_.State() != osInsert || deliveredOf(made) == 0 || lost_.contains(made.article.toUpper()))
            return {};
        made.quantity = deliveredOf(made);
        return made;
    }

    void add(TVyNodePce &line, LineState before)
    {
        // The line of an order that delivers now counts that already.
        if (line.QteALivrer() != 0)
            return;
        const LineState now = line.state();
        if (!sameText(before.article, now.article)) {
            lose(before);
            before = {};
        }
        const double delivered = deliveredOf(before), grown = now.quantity - before.quantity;
        const bool takes =
            before.type == LineType::Blank || std::abs(now.quantity) > std::abs(before.quantity);
        lines_ << Line{.node = &line,
                       .article = now.article.toUpper(),
                       .delivered = delivered,
                       .takes = takes,
                       .room = takes ? grown : 0,
                       .spare = takes ? 0 : fitting(delivered - now.quantity, -grown)};
    }

    void passOn()
    {
        QHash<QString, QList<Line *>> takers;
        for (Line &line : lines_) {
            if (line.takes)
                takers[line.article] << &line;
        }
        const auto give = [](Line &taker, double part) {
            taker.delivered += part;
            taker.room = (taker.room - part) * taker.room > 0 ? taker.room - part : 0;
            return part;
        };
        for (const auto &[article, lines] : std::as_const(takers).asKeyValueRange()) {
            double lost = lost_.take(article);
            for (Line *taker : lines)
                lost -= give(*taker, taker == lines.last() ? lost : fitting(lost, taker->room));
        }
        for (Line &giver : lines_) {
            for (Line *taker : takers.value(giver.article)) {
                const double part = give(*taker, fitting(giver.spare, taker->room));
                giver.spare -= part;
                giver.delivered -= part;
            }
        }
        lost_.removeIf([](const auto &lost) { return cleaned(lost.value()) == 0; });
    }

    double deliveredOf(const LineState &line) const
    {
        return document_.pl().QteBL ? line.movedByNotes : line.delivered;
    }

    const TVyPceAchVte &document_;
    QList<Line> lines_;
    GoodsByArticle lost_;
    GoodsByArticle movedAway_; ///< with lines that stand in another document now
};

// Lines that come from other documents

/// Null when `source` doesn't show it any more.
TVyNodePce *originalOf(const TVyNodePce &pasted, const TVyPce &source)
{
    const QList<TVyNodePce *> lines = source.Lines().lines();
    const auto found = std::ranges::find(lines, pasted.Origin->lineId, &TVyNodePce::GetId);
    return found == lines.end() ? nullptr : *found;
}

/// An open document that has the line from which `pasted` comes, or has just removed it.
TVyPceAchVte *sourceOf(const TVyNodePce &pasted)
{
    auto *source = dynamic_cast<TVyPceAchVte *>(pasted.Origin->document.data());
    return source && (pasted.Origin->isLeaving(*source) || originalOf(pasted, *source)) ? source : nullptr;
}

bool isLeaving(const LineOrigin &origin)
{
    return origin.document && origin.isLeaving(*origin.document);
}

/// The pasted lines whose originals are still stored, and are not about to go with this save or with the one
/// that has led to it: two documents may exchange their lines.
QList<TVyNodePce *> unsettledLines(const TVyPceAchVte &document)
{
    QList<TVyNodePce *> lines = document.Lines().articleLines();
    lines.removeIf([&](const TVyNodePce *line) {
        const LineOrigin *origin = line->isNew() ? line->Origin.get() : nullptr;
        return !origin ||
               (isLeaving(*origin) &&
                (origin->document == &document || origin->document->isBusy(bfPosting))) ||
               !origin->isStored();
    });
    return lines;
}

/// Lines of an older document can also serve as a model for the next.
bool mayLoseLines(const TVyPceAchVte &source, const TVyPceAchVte &document)
{
    return !source.Lines().ReadOnly && !source.IsReadOnly() &&
           sameText(source.pe().TiersID.text(), document.pe().TiersID.text());
}

/// Saves `source` without the lines that now stand in `document`, if the user agrees. False when `document`
/// can't be saved before that is done.
bool takeFrom(TVyPceAchVte &source, TVyPceAchVte &document, const QList<TVyNodePce *> &lines)
{
    const bool isLeft = std::ranges::any_of(lines, [](auto *line) { return isLeaving(*line->Origin); });
    if (!isLeft && !(canAsk(document) && mayLoseLines(source, document)))
        return true;
    const QString name = source.pe().Numero.text();
    if (!canAsk(document)) {
        document.GetErrors().AddError(
            Format(::tr("Des lignes viennent de la pièce %s. Enregistrez-la d'abord sans elles."), name));
        return false;
    }
    const QString question =
        isLeft ? ::tr("Des lignes viennent de la pièce %s, qui n'a pas encore été enregistrée sans elles. "
                      "Voulez-vous l'enregistrer maintenant ?")
               : ::tr("Des lignes viennent de la pièce %s, qui les contient toujours. Leurs marchandises ont "
                      "déjà été déplacées par un bon. Voulez-vous supprimer ces lignes de l'autre pièce ? Si "
                      "non, celles d'ici sont d'autres marchandises, qui changent aussi le stock.");
    if (!confirm(Format(question, name), isLeft ? Answer::Yes : Answer::No))
        return !isLeft;

    if (!source.EnsureEditing(false))
        return false;
    for (const TVyNodePce *line : lines)
        source.DeleteLine(originalOf(*line, source));
    return source.Post();
}

bool settleMovedLines(TVyPceAchVte &document)
{
    QHash<TVyPceAchVte *, QList<TVyNodePce *>> bySource;
    for (TVyNodePce *line : unsettledLines(document)) {
        if (line->Origin->line.movedByNotes != 0 || isLeaving(*line->Origin))
            bySource[sourceOf(*line)] << line;
    }
    bySource.remove(nullptr);
    for (const auto &[source, lines] : std::as_const(bySource).asKeyValueRange()) {
        if (!takeFrom(*source, document, lines))
            return false;
    }
    // The others are copies of lines that have stayed where they were.
    for (TVyNodePce *line : unsettledLines(document)) {
        line->Origin.reset();
        line->store(document.pl().QteBL, 0.0);
        document.AfterLineCalc(*line);
    }
    return true;
}

} // namespace

GoodsByArticle deliveredWithoutLine(const TVyPceAchVte &order)
{
    return DeliveredLines(order).left();
}

void passOnDelivered(TVyPceAchVte &order)
{
    DeliveredLines(order).write();
}

QString goodsDeliveredAgain(const TVyPceAchVte &note)
{
    QStringList described;
    if (!note.kind().is(DocRole::DeliveryNote, DocRole::ReturnNote) || !canAsk(note))
        return {};
    for (const TVyNodePce *line : note.Lines().articleLines()) {
        const LineOrigin *origin = line->isNew() ? line->Origin.get() : nullptr;
        if (origin && origin->line.movedByNotes != 0 && (isLeaving(*origin) || !origin->isStored()))
            described << Format("%s: %g", line->GetAsString(note.pl().arID), origin->line.movedByNotes);
    }
    return described.join(", ");
}

bool settleDeliveredGoods(TVyPceAchVte &document)
{
    if (!settleMovedLines(document))
        return false;
    joinOrder(document);
    if (!document.pl().QteBL)
        return true;

    DeliveredLines lines(document);
    if (canAsk(document))
        lines.askAboutNotes();
    lines.write();
    tellUnbilled(document, lines.left());
    // Where other lines have taken the goods over, a copy can't bring them once more.
    for (const auto &record : std::as_const(document.Lines().DeletedNodes())) {
        const auto &removed = static_cast<const TDeletedNodePce &>(*record);
        if (removed.Origin && !removed.Origin->isTaken() &&
            !lines.left().contains(removed.Loaded.article.toUpper()))
            removed.Origin->line.movedByNotes = 0;
    }
    return true;
}

void keepDeliveredGoods(const TVyPceAchVte &document)
{
    for (const TVyNodePce *line : document.Lines().articleLines()) {
        const std::shared_ptr<LineOrigin> &origin = line->Origin;
        if (!origin || origin->lineId == line->GetId())
            continue;
        GetAppDatabase().GetConnection().onRollback([origin, before = *origin] { *origin = before; });
        origin->documentType = document.GetStoredType();
        origin->documentKey = document.key();
        origin->lineId = line->GetId();
        origin->line = line->state();
        origin->document = line->GetPce();
    }
}

void tellUnbilled(TVyPceAchVte &bill, const GoodsByArticle &goods)
{
    QStringList described;
    for (const auto &[article, quantity] : goods.asKeyValueRange())
        described << Format("%s: %g", article.isEmpty() ? ::tr("sans code") : article, quantity);
    if (!described.isEmpty())
        bill.GetErrors().AddError(
            Format(::tr("Des bons ont déjà déplacé des marchandises qui ne sont plus dans aucune facture. "
                        "Pour les facturer, collez-les ou saisissez-les dans une autre : %s"),
                   described.join(", ")),
            ekWarning);
}
