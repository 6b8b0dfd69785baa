#include "documents/base/LineOrigin.h"

#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "platform/values/Collation.h"

namespace {

QHash<QStringList, std::weak_ptr<LineOrigin>> &knownOrigins()
{
    static QHash<QStringList, std::weak_ptr<LineOrigin>> origins;
    return origins;
}

QStringList keyOf(const TVyPce &document, int lineId)
{
    return {GetAppDatabase().FileName(), document.lineTableName(), QString::number(lineId)};
}

} // namespace

std::shared_ptr<LineOrigin> LineOrigin::find(const TVyNodePce &line)
{
    TVyPce *document = line.GetPce();
    if (!document || line.isNew())
        return line.Origin;
    const std::shared_ptr<LineOrigin> origin = knownOrigins().value(keyOf(*document, line.GetId())).lock();
    if (!origin)
        return line.Origin;
    origin->document = document;
    return origin;
}

std::shared_ptr<LineOrigin> LineOrigin::of(const TVyNodePce &line)
{
    std::shared_ptr<LineOrigin> origin = find(line);
    if (line.isNew() || (origin && origin->lineId == line.GetId()))
        return origin;
    TVyPce *document = line.GetPce();
    origin = std::make_shared<LineOrigin>(LineOrigin{.key = keyOf(*document, line.GetId()),
                                                     .lineId = line.GetId(),
                                                     .documentType = document->kind().type,
                                                     .line = line.Loaded,
                                                     .document = document});
    knownOrigins().removeIf([](const auto &known) { return known.value().expired(); });
    knownOrigins().insert(origin->key, origin);
    return origin;
}

void LineOrigin::handOn(const TVyNodePce &copy, TVyNodePce &pasted)
{
    TVyPce &target = *pasted.GetPce();
    const auto *dragged = static_cast<const TVyNodePce *>(copy.SourceNode());
    const std::shared_ptr<LineOrigin> origin =
        dragged && dragged->GetPce() != &target ? of(*dragged) : copy.Origin;
    if (!origin || !origin->mayGoTo(target))
        return;
    pasted.Origin = origin;
    origin->pastedInto = &target.Lines();
    if (sameText(pasted.ArticleCode, origin->line.article)) {
        pasted.store(target.pl().QteBL, origin->line.movedByNotes);
        pasted.store(target.pl().QteLivre, origin->line.delivered);
        target.AfterLineCalc(pasted);
    }
}

bool LineOrigin::isTaken() const
{
    return pastedInto && std::ranges::any_of(pastedInto->lines(), [this](const TVyNodePce *line) {
               return line->isNew() && line->Origin.get() == this;
           });
}

bool LineOrigin::isLeaving(const TVyPce &from) const
{
    return document == &from && from.Lines().DeletedNodes().FindId(lineId);
}

bool LineOrigin::mayGoTo(const TVyPce &target) const
{
    if (isTaken() || keyOf(target, lineId) != key)
        return false;
    const auto isIt = [this](const TVyNodePce *line) { return line->GetId() == lineId; };
    const bool stands = std::ranges::any_of(target.Lines().lines(), isIt);
    return isLeaving(target) ||
           (line.movedByNotes != 0 && !billed && !stands && target.kind().type == documentType);
}
