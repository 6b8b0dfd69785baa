#include "documents/trade/DeliveredGoods.h"

#include "documents/base/LineOrigin.h"
#include "documents/base/Quantities.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

using Quantities = QHash<QString, double>; ///< by article in upper case

/// What of `quantity` there is room for. Both may be negative.
double fitting(double quantity, double room)
{
    return quantity * room <= 0 ? 0 : std::abs(quantity) < std::abs(room) ? quantity : room;
}

bool canAsk(const TVyPceAchVte &document)
{
    return !document.hasOption(ooSilent) && !Uninterrupted::isActive();
}

/// What had been delivered of the lines before this edit, and which lines can take it on.
class EditedLines {
public:
    explicit EditedLines(TVyPceAchVte &document) : document_(document)
    {
        for (const auto &record : std::as_const(document.Lines().DeletedNodes())) {
            const auto &removed = static_cast<const TDeletedNodePce &>(*record);
            const bool isTaken = removed.Origin && removed.Origin->isTaken();
            if (isTaken && removed.Origin->target != &document)
                movedAway_[removed.Loaded.article.toUpper()] += deliveredOf(removed.Loaded);
            if (isTaken)
                continue;
            lose(removed.Loaded);
            if (removed.Origin)
                origins_ << removed.Origin;
        }
        // Those that were pasted here, and have gone again before the save.
        for (const auto &origin : LineOrigin::pastedInto(document)) {
            const bool billedElsewhere = origin->billedBy >= 0 && origin->billedBy != document.key();
            if (billedElsewhere || origin->isTaken() || origins_.contains(origin) || origin->isStored())
                continue;
            lose(origin->line);
            origins_ << origin;
        }
        for (TVyNodePce *line : document.Lines().articleLines()) {
            // The line of an order that delivers now counts that already.
            if (line->QteALivrer() == 0)
                sort(*line);
        }
    }

    /// Gives what nobody takes.
    Quantities passOn()
    {
        for (const auto &[article, takers] : std::as_const(takers_).asKeyValueRange()) {
            double left = lost_.take(article);
            for (const Taker &taker : takers) {
                const double share = &taker == &takers.last() ? left : fitting(left, taker.added);
                setDelivered(*taker.line, taker.delivered + share);
                left -= share;
            }
        }
        for (const auto &origin : std::as_const(origins_)) {
            origin->target = &document_;
            origin->targetKey = document_.key();
            origin->billedNext = takers_.contains(origin->line.article.toUpper()) ? document_.key() : -1;
        }
        lost_.removeIf([](const auto &lost) { return cleaned(lost.value()) == 0; });
        return lost_;
    }

    /// Asks whether the added lines mean what the notes of this bill have delivered beyond its lines.
    void askAboutNotes() const
    {
        if (takers_.isEmpty() || document_.State() != osEdit || !canAsk(document_))
            return;
        Quantities unbilled = deliveredByNotes();
        for (const TVyNodePce *line : document_.Lines().articleLines())
            unbilled[articleOf(*line)] -= deliveredOf(line->state());
        for (const auto &[article, quantity] : movedAway_.asKeyValueRange())
            unbilled[article] -= quantity;

        QList<std::pair<TVyNodePce *, double>> doubtful;
        QStringList described;
        for (const auto &[article, takers] : takers_.asKeyValueRange()) {
            for (const Taker &taker : takers) {
                const double taken = deliveredOf(taker.line->state()) - taker.delivered;
                // It may have taken over more than it has grown by.
                const double room = (taker.added - taken) * taker.added > 0 ? taker.added - taken : 0;
                const double part = cleaned(fitting(unbilled[article], room));
                if (part == 0 || !taker.line->SuiviStk())
                    continue;
                unbilled[article] -= part;
                doubtful.emplaceBack(taker.line, part);
                described << Format("%s: %g", article, part);
            }
        }
        if (doubtful.isEmpty() ||
            !confirm(::tr("Les bons de cette pièce ont déjà déplacé des marchandises que ses lignes ne "
                          "contenaient plus. Les lignes ajoutées sont-elles ces mêmes marchandises ? Si oui, "
                          "elles ne changent pas le stock une seconde fois.") +
                     "\n\n" + described.join('\n')))
            return;
        for (const auto &[line, part] : std::as_const(doubtful))
            setDelivered(*line, deliveredOf(line->state()) + part);
    }

private:
    /// A line that is new, has grown or has another article.
    struct Taker {
        TVyNodePce *line;
        double delivered; ///< of the stored line that it goes on from
        double added;
    };

    void lose(const LineState &line) { lost_[line.article.toUpper()] += deliveredOf(line); }

    void sort(TVyNodePce &line)
    {
        const LineState now = line.state();
        const LineState *former = !line.isNew() ? &line.Loaded : line.Origin ? &line.Origin->line : nullptr;
        // The lines of a new document that was made of notes know what these have delivered.
        if (!former && document_.State() == osInsert && !lost_.contains(articleOf(line)))
            return;
        const bool goesOn = former && sameText(former->article, now.article);
        if (former && !goesOn)
            lose(*former);
        const LineState before = goesOn ? *former : LineState();
        if (!goesOn || std::abs(now.quantity) > std::abs(before.quantity))
            takers_[articleOf(line)] << Taker{&line, deliveredOf(before), now.quantity - before.quantity};
        else
            setDelivered(line, deliveredOf(before));
    }

    Quantities deliveredByNotes() const
    {
        const DocRole note =
            document_.kind().is(DocRole::CreditNote) ? DocRole::ReturnNote : DocRole::DeliveryNote;
        const DocumentTables &tables = tablesOf(document_.GetFamily());
        const QString sql = QString("SELECT %1arID,%1Qte FROM %2,%3 WHERE %1%4ID=%4ID AND %4IDNext=? AND "
                                    "%4Type=? AND %1Type='A'")
                                .arg(tables.linePrefix, tables.lines, tables.header, tables.headerPrefix);
        Quantities quantities;
        for (const QVariantList &row : GetAppDatabase().rows(
                 sql, {document_.key(), findDocumentKind(document_.GetFamily(), note)->type}))
            quantities[valueAs<QString>(row[0]).toUpper()] += valueAs<double>(row[1]);
        return quantities;
    }

    QString articleOf(const TVyNodePce &line) const
    {
        return line.GetAsString(document_.pl().arID).toUpper();
    }
    double deliveredOf(const LineState &line) const
    {
        return document_.pl().QteBL ? line.movedByNotes : line.delivered;
    }
    void setDelivered(TVyNodePce &line, double quantity) const
    {
        if (cleaned(deliveredOf(line.state()) - quantity) == 0)
            return;
        const LineColumns &pl = document_.pl();
        line.store(pl.QteBL ? pl.QteBL : pl.QteLivre, cleaned(quantity));
        document_.AfterLineCalc(line);
    }

    TVyPceAchVte &document_;
    Quantities lost_;
    Quantities movedAway_; ///< with lines that stand in another document now
    QHash<QString, QList<Taker>> takers_;
    QList<std::shared_ptr<LineOrigin>> origins_; ///< of the removed lines that nobody has pasted
};

// Lines that come from other documents

/// The pasted lines whose originals are still stored.
QList<TVyNodePce *> unsettledLines(const TVyPceAchVte &bill)
{
    QList<TVyNodePce *> lines = bill.Lines().lines();
    lines.removeIf([&](const TVyNodePce *line) {
        return !line->isNew() || !line->Origin || line->Origin->isLeaving(bill) || !line->Origin->isStored();
    });
    return lines;
}

/// Null when it has been removed.
TVyNodePce *originalOf(const TVyNodePce &pasted, const TVyPceAchVte &source)
{
    const QList<TVyNodePce *> lines = source.Lines().lines();
    const auto found = std::ranges::find(lines, pasted.Origin->lineId, &TVyNodePce::GetId);
    return found == lines.end() ? nullptr : *found;
}

/// Lines of an older bill can also serve as a model for the next.
bool mayLoseLines(const TVyPceAchVte &source, const TVyPceAchVte &bill)
{
    return !source.Lines().ReadOnly && !source.IsReadOnly() &&
           sameText(source.pe().TiersID.text(), bill.pe().TiersID.text());
}

/// Saves `source` without the lines that now stand in `bill`, if the user agrees. False when `bill` can't be
/// saved before that is done.
bool takeFrom(TVyPceAchVte &source, TVyPceAchVte &bill, const QList<TVyNodePce *> &lines)
{
    const bool isLeft =
        std::ranges::any_of(lines, [&](auto *line) { return line->Origin->isLeaving(source); });
    if (!isLeft && !(canAsk(bill) && mayLoseLines(source, bill)))
        return true;
    const QString name = source.pe().Numero.text();
    if (!canAsk(bill)) {
        bill.GetErrors().AddError(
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

bool settleMovedLines(TVyPceAchVte &bill)
{
    QHash<TVyPceAchVte *, QList<TVyNodePce *>> bySource;
    for (TVyNodePce *line : unsettledLines(bill))
        bySource[dynamic_cast<TVyPceAchVte *>(line->Origin->document.data())] << line;
    bySource.remove(nullptr);
    bySource.remove(&bill);
    for (const auto &[source, lines] : std::as_const(bySource).asKeyValueRange()) {
        if (!takeFrom(*source, bill, lines))
            return false;
    }
    // The others are copies of lines that have stayed where they were.
    for (TVyNodePce *line : unsettledLines(bill)) {
        line->Origin.reset();
        line->store(bill.pl().QteBL, 0.0);
    }
    return true;
}

} // namespace

QHash<QString, double> passOnDelivered(TVyPceAchVte &document)
{
    return EditedLines(document).passOn();
}

bool settleDeliveredGoods(TVyPceAchVte &bill)
{
    if (!settleMovedLines(bill))
        return false;
    EditedLines lines(bill);
    lines.passOn();
    lines.askAboutNotes();
    return true;
}

void keepDeliveredGoods(TVyPceAchVte &bill)
{
    QList<std::shared_ptr<LineOrigin>> origins = LineOrigin::pastedInto(bill);
    for (const auto &origin : std::as_const(origins)) {
        GetAppDatabase().GetConnection().onRollback([origin, before = *origin] { *origin = before; });
        const auto standsForIt = [&](const TVyNodePce *line) { return line->Origin == origin; };
        if (std::ranges::any_of(bill.Lines().lines(), standsForIt))
            origin->billedBy = bill.key();
        else if (origin->billedNext)
            origin->billedBy = *origin->billedNext;
        origin->target.clear();
        origin->billedNext.reset();
    }
}
