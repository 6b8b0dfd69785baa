#include "documents/trade/DeliveredGoods.h"

#include "documents/arithmetic/Quantities.h"
#include "documents/base/LineOrigin.h"
#include "documents/trade/BilledGoods.h"
#include "documents/trade/CancelledDeposits.h"
#include "documents/trade/CorrectedDelivery.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QTimer>

namespace {

/// What nobody has billed by then is a gift, or was never delivered.
constexpr int MonthsToBill = 3;

bool canAsk(const TVyPceAchVte &document)
{
    return !document.hasOption(ooSilent) && !Uninterrupted::isActive();
}

/// Whether another document has been saved with a copy in the place of the line.
bool isSavedElsewhere(const TDeletedNodePce &removed)
{
    return removed.Origin && removed.Origin->lineId != removed.Id;
}

/// What has been delivered of each line: worked out from how the lines have changed since they were loaded,
/// and written only by `write`.
class DeliveredLines {
public:
    explicit DeliveredLines(const TVyPceAchVte &document) : document_(document)
    {
        for (const auto &record : std::as_const(document.Lines().DeletedNodes())) {
            const auto &removed = static_cast<const TDeletedNodePce &>(*record);
            if (!isSavedElsewhere(removed) && (!removed.Origin || !removed.Origin->isTaken()))
                lose(removed.Loaded);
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

    /// Asks whether the added lines mean goods that notes have delivered and that no bill holds. Gives these
    /// notes.
    QList<int> askAboutNotes()
    {
        QVariantList articles;
        for (const Line &line : lines_) {
            if (line.room != 0 && line.node->SuiviStk() && !line.article.isEmpty())
                articles << line.article;
        }
        if (articles.isEmpty())
            return {};
        QHash<QString, Unbilled> unbilled;
        for (const NoteGoods &goods : unbilledOfParty(articles))
            unbilled[goods.article.toUpper()].add(goods);
        QList<std::pair<Line *, double>> doubtful;
        QStringList described;
        QList<int> notes;
        for (Line &line : lines_) {
            Unbilled &goods = unbilled[line.article];
            const double part = line.node->SuiviStk() ? cleaned(fitting(goods.quantity, line.room)) : 0;
            if (part == 0)
                continue;
            goods.quantity -= part;
            notes << goods.notes.keys();
            doubtful.emplaceBack(&line, part);
            described << Format("%s: %g (%s)", line.article, part,
                                QStringList(goods.notes.values()).join(", "));
        }
        if (doubtful.isEmpty() ||
            !confirm(::tr("Des bons ont déjà déplacé des marchandises qui ne sont dans aucune facture. Les "
                          "lignes ajoutées sont-elles ces mêmes marchandises ? Si oui, elles ne changent pas "
                          "le stock une seconde fois.") +
                         "\n\n" + described.join('\n'),
                     Answer::No))
            return {};
        for (const auto &[line, part] : std::as_const(doubtful))
            line->delivered += part;
        return notes;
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

    /// Of one article.
    struct Unbilled {
        double quantity = 0;
        QMap<int, QString> notes; ///< their numbers by their keys

        void add(const NoteGoods &goods)
        {
            quantity += goods.quantity;
            notes.insert(goods.note, goods.noteNumber);
        }
    };

    /// Of notes that are closed by bills. Pasted lines bring theirs along.
    QList<NoteGoods> unbilledOfParty(const QVariantList &articles) const
    {
        const DocRole note = document_.kind().isCreditNote() ? DocRole::ReturnNote : DocRole::DeliveryNote;
        return unbilledGoods(
            document_.side(),
            "veType=? AND veTiersID=? AND veDate>=? AND EXISTS (SELECT 1 FROM PceVenEnt Bill WHERE "
            "Bill.veID=PceVenEnt.veIDNext AND Bill.veType=?) AND NOT " +
                isPastedInto(document_) + " AND vlarID IN (" + QStringList(articles.size(), "?").join(',') +
                ')',
            QVariantList{typeOfRole(document_, note), document_.pe().TiersID.text(),
                         toValue(document_.pe().Date.date().addMonths(-MonthsToBill)),
                         document_.GetStoredType()} +
                articles);
    }

    void lose(const LineState &line)
    {
        if (const double delivered = deliveredOf(line); delivered != 0)
            lost_[line.article.toUpper()] += delivered;
    }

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
        // "5" and "-2" have become "3".
        for (Line &giver : lines_) {
            double &lost = lost_[giver.article];
            const double part = fitting(-lost, giver.spare);
            giver.spare -= part;
            giver.delivered -= part;
            lost += part;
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

bool isBillOf(const TVyPceAchVte &bill, const TVyPceAchVte &note)
{
    return bill.pl().QteBL && note.kind().is(DocRole::DeliveryNote, DocRole::ReturnNote);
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
        return !origin || origin->isBilledByCopy() ||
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

/// A colleague may have billed the note since its window was opened.
void refuseWhatIsBilled(const TVyPceAchVte &note, const TVyPceAchVte &bill)
{
    if (isBillOf(bill, note) && valueAs<bool>(StoredDocuments(bill.side()).value("veTrans", note.key())))
        throw Error(Format(::tr("Le bon %s a été facturé entre-temps. Enlevez ses lignes d'ici."),
                           note.pe().Numero.text()));
}

/// Deletes the originals of copied lines from their document and saves it, if the user agrees. Otherwise the
/// copies are further goods. False when he has agreed in vain.
bool takeCopiedLines(TVyPceAchVte &source, const QList<TVyNodePce *> &copies)
{
    const QString question =
        ::tr("Des lignes viennent de la pièce %s, qui les contient toujours. Leurs marchandises ont déjà été "
             "déplacées par un bon. Voulez-vous supprimer ces lignes de l'autre pièce ? Si non, celles d'ici "
             "sont d'autres marchandises, qui changent aussi le stock.");
    if (!confirm(Format(question, source.pe().Numero.text()), Answer::No))
        return true;
    if (!source.EnsureEditing(false))
        return false;
    for (const TVyNodePce *line : copies) {
        if (TVyNodePce *original = originalOf(*line, source)) {
            // Its window may have closed since: the order still hears that the goods only move.
            original->Origin = line->Origin;
            source.DeleteLine(original);
        }
    }
    return source.Post();
}

/// An open note that has been copied whole is billed so, if the user agrees. Without its lines it would still
/// be billed: by an empty invoice.
void billCopiedNote(const TVyPceAchVte &note, TVyPceAchVte &bill, const QList<TVyNodePce *> &copies)
{
    const QString question = ::tr(
        "Les lignes viennent du bon %s, qui n'est pas encore facturé. Voulez-vous le facturer ainsi ? Si "
        "non, ce sont d'autres marchandises, qui changent aussi le stock.");
    if (!confirm(Format(question, note.pe().Numero.text()), Answer::No))
        return;
    note.TransferAcomptes(bill); // first: when it fails, the next save has to ask again
    warnOfCancelledDeposits(bill);
    const auto lacks = [&](HeaderField TpeFields::*amount) {
        return !(note.pe().*amount).money().isZero() && (bill.pe().*amount).money().isZero();
    };
    if (lacks(&TpeFields::PortHT) || lacks(&TpeFields::RemiseHT))
        bill.GetErrors().AddError(
            Format(::tr("Le bon %s a des frais de port ou une remise que cette pièce n'a pas."),
                   note.pe().Numero.text()),
            ekInformation);
    for (const TVyNodePce *line : copies) {
        line->Origin->noteLines = {line->Origin->lineId};
        line->Origin->line.movedByNotes = line->Origin->line.quantity;
    }
    bill.BilledNotes << note.key();
}

/// Saves a document that has lost its lines already, if the user agrees: `document` can't be saved with them
/// before.
bool saveWithoutLines(TVyPceAchVte &source, TVyPceAchVte &document)
{
    const QString name = source.pe().Numero.text();
    if (canAsk(document))
        return confirm(Format(::tr("Des lignes viennent de la pièce %s, qui n'a pas encore été enregistrée "
                                   "sans elles. Voulez-vous l'enregistrer maintenant ?"),
                              name)) &&
               source.Post();
    document.GetErrors().AddError(
        Format(::tr("Des lignes viennent de la pièce %s. Enregistrez-la d'abord sans elles."), name));
    return false;
}

/// The documents from which lines have been copied into `document`, and still hold them. An open note that no
/// window shows any more is opened for it.
class CopySources {
public:
    explicit CopySources(const TVyPceAchVte &document) : document_(document) {}

    /// Null when the copy is one of goods that nothing has moved. Throws when a colleague has the note.
    TVyPceAchVte *of(const TVyNodePce &copy)
    {
        TVyPceAchVte *source = sourceOf(copy);
        if (!source && isOfOpenNote(copy)) {
            std::unique_ptr<TVyPceAchVte> &note = opened_[copy.Origin->documentKey];
            if (!note)
                note = lockDocument(copy.Origin->documentType, copy.Origin->documentKey, false);
            if (!note)
                throw Error(QString()); // the user has been told
            source = note.get();
        }
        const bool hasMoved = source && (copy.Origin->line.movedByNotes != 0 || isBillOf(document_, *source));
        return hasMoved && !isLeaving(*copy.Origin) ? source : nullptr;
    }

private:
    bool isOfOpenNote(const TVyNodePce &copy) const
    {
        const DocumentKind &kind = *findDocumentKind(copy.Origin->documentType);
        return kind.is(DocRole::DeliveryNote, DocRole::ReturnNote) && document_.pl().QteBL &&
               canAsk(document_) &&
               !StoredDocuments(document_.side())
                    .rows("veID", "veID=? AND veTrans=? AND veTiersID=?",
                          {copy.Origin->documentKey, false, document_.pe().TiersID.text()})
                    .isEmpty();
    }

    const TVyPceAchVte &document_;
    std::map<int, std::unique_ptr<TVyPceAchVte>> opened_;
};

bool settleMovedLines(TVyPceAchVte &document)
{
    CopySources sources(document);
    QHash<TVyPceAchVte *, QList<TVyNodePce *>> copiesBySource;
    for (TVyNodePce *line : unsettledLines(document)) {
        if (TVyPceAchVte *source = sources.of(*line))
            copiesBySource[source] << line;
    }
    for (const auto &[source, copies] : std::as_const(copiesBySource).asKeyValueRange()) {
        if (!canAsk(document) || !mayLoseLines(*source, document))
            continue;
        refuseWhatIsBilled(*source, document);
        if (isBillOf(document, *source) && copies.size() == source->Lines().articleLines().size())
            billCopiedNote(*source, document, copies);
        else if (!takeCopiedLines(*source, copies))
            return false;
    }
    for (const TVyNodePce *line : unsettledLines(document)) {
        // An earlier line may have had its document saved.
        if (isLeaving(*line->Origin) && !saveWithoutLines(*sourceOf(*line), document))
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
            described << describeGoods(origin->line.article, origin->line.movedByNotes);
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
        document.BilledNotes << lines.askAboutNotes();
    lines.write();
    tellUnbilled(document, lines.left());
    // Where other lines have taken the goods over, a copy can't bring them once more.
    for (const auto &record : std::as_const(document.Lines().DeletedNodes())) {
        const auto &removed = static_cast<const TDeletedNodePce &>(*record);
        if (removed.Origin && !isSavedElsewhere(removed) && !removed.Origin->isTaken() &&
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

GoodsByArticle billedGoodsWithoutLine(const TVyPceAchVte &note)
{
    if (note.State() != osEdit || !note.kind().is(DocRole::DeliveryNote, DocRole::ReturnNote))
        return {};
    QHash<int, LineState> lines;
    for (const TVyNodePce *line : note.Lines().articleLines())
        lines.insert(line->GetId(), line->state());
    // Another note takes them along.
    const auto isNote = [&](const QPointer<TVyPce> &target) {
        return target && target->GetStoredType() == note.GetStoredType();
    };
    for (const auto &record : std::as_const(note.Lines().DeletedNodes())) {
        const auto &removed = static_cast<const TDeletedNodePce &>(*record);
        if (removed.Origin && std::ranges::any_of(removed.Origin->targets, isNote) &&
            (removed.Origin->isTaken() || isSavedElsewhere(removed)))
            lines.insert(removed.Id, removed.Loaded);
    }
    QList<NoteGoods> billed = billedGoods(note.side(), "veID=?", {note.key()});
    for (NoteGoods &goods : billed) {
        LineState &line = lines[goods.line];
        const double part =
            sameText(line.article, goods.article) ? fitting(goods.quantity, line.quantity) : 0;
        line.quantity -= part;
        goods.quantity -= part;
    }
    return sumOf(billed);
}

QString refusalToTakeOff(const GoodsByArticle &billed)
{
    return Format(
        ::tr("Ces marchandises du bon sont déjà dans une facture, et doivent rester dans le bon : %s. "
             "Quand vous facturerez le bon, seul le reste le sera."),
        describeGoods(billed));
}

void tellUnbilled(TVyPceAchVte &bill, const GoodsByArticle &goods)
{
    if (!goods.isEmpty())
        bill.GetErrors().AddError(
            Format(
                ::tr("Des bons ont déjà déplacé des marchandises qui ne sont plus dans aucune facture : %s. "
                     "Si leur bon est de nouveau à facturer, facturez-le ou corrigez-le. Sinon, collez-les "
                     "dans une autre, ou saisissez-les dans une autre du même tiers. Si elles y sont déjà, "
                     "retapez-les là. Si elles ne sont jamais parties ou sont revenues, retapez-les, "
                     "enregistrez, puis mettez leur quantité à 0."),
                describeGoods(goods)),
            ekWarning);
}

void tellGivenUpLines(const TVyPceAchVte &document)
{
    QStringList described;
    for (const TVyNodePce *line : document.Lines().articleLines()) {
        const LineOrigin *origin = line->isNew() ? line->Origin.get() : nullptr;
        const auto isElsewhere = [&](const QPointer<TVyPce> &target) {
            return target && target != &document && origin->isTakenBy(*target);
        };
        if (origin && canAsk(document) && std::ranges::none_of(origin->targets, isElsewhere) &&
            !origin->isStored())
            described << describeGoods(origin->line.article, origin->line.quantity);
    }
    if (described.isEmpty())
        return;
    // Its window may be closing.
    const QString text =
        Format(::tr("Les lignes abandonnées venaient d'une autre pièce, déjà enregistrée sans "
                    "elles : %s. Collez-les ou saisissez-les dans celle qui convient."),
               described.join(", "));
    QTimer::singleShot(0, qApp, [text] { guarded([&] { showInformation(text); }); });
}
