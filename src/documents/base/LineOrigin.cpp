#include "documents/base/LineOrigin.h"

#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "platform/values/Collation.h"

namespace {

QList<std::shared_ptr<LineOrigin>> &knownOrigins()
{
    static QList<std::shared_ptr<LineOrigin>> origins;
    return origins;
}

} // namespace

std::shared_ptr<LineOrigin> LineOrigin::find(const TVyNodePce &line)
{
    TVyPce *document = line.GetPce();
    if (!document || line.isNew())
        return line.Origin;
    const auto isIt = [&](const auto &origin) {
        return origin->lineId == line.GetId() && origin->documentType == document->kind().type &&
               origin->company == GetAppDatabase().FileName();
    };
    const auto known = std::ranges::find_if(knownOrigins(), isIt);
    if (known == knownOrigins().end())
        return line.Origin;
    LineOrigin &origin = **known;
    if (origin.isStored()) {
        origin.document = document;
        origin.line = line.Loaded;
        origin.billedBy = -1;
    }
    return *known;
}

std::shared_ptr<LineOrigin> LineOrigin::of(const TVyNodePce &line)
{
    std::shared_ptr<LineOrigin> origin = find(line);
    if (line.isNew() || (origin && origin->lineId == line.GetId()))
        return origin;
    origin = std::make_shared<LineOrigin>(LineOrigin{.company = GetAppDatabase().FileName(),
                                                     .documentType = line.GetPce()->kind().type,
                                                     .lineId = line.GetId(),
                                                     .line = line.Loaded,
                                                     .document = line.GetPce()});
    // A window that has been open for a while can show lines that have gone.
    if (!origin->isStored())
        return nullptr;
    knownOrigins() << origin;
    return origin;
}

QList<std::shared_ptr<LineOrigin>> LineOrigin::pastedInto(const TVyPce &target)
{
    QList<std::shared_ptr<LineOrigin>> origins = knownOrigins();
    origins.removeIf(
        [&](const auto &origin) { return origin->target != &target || origin->targetKey != target.key(); });
    return origins;
}

void LineOrigin::forgetPasted(const TVyPce &target)
{
    for (const auto &origin : std::as_const(knownOrigins())) {
        if (origin->target == &target) {
            origin->target.clear();
            origin->billedNext.reset();
        }
    }
}

void LineOrigin::handOn(const TVyNodePce &copy, TVyNodePce &pasted, bool moves)
{
    TVyPce &target = *pasted.GetPce();
    auto *dragged = static_cast<TVyNodePce *>(copy.SourceNode());
    const std::shared_ptr<LineOrigin> origin =
        dragged && dragged->GetPce() != &target ? of(*dragged) : copy.Origin;
    if (dragged && moves)
        dragged->Origin.reset();
    if (!origin || !origin->mayGoTo(target))
        return;
    pasted.Origin = origin;
    origin->target = &target;
    origin->targetKey = target.key();
    origin->billedNext.reset();
    if (sameText(pasted.ArticleCode, origin->line.article)) {
        pasted.store(target.pl().QteBL, origin->line.movedByNotes);
        pasted.store(target.pl().QteLivre, origin->line.delivered);
        target.AfterLineCalc(pasted);
    }
}

bool LineOrigin::isStored() const
{
    const DocumentTables &tables = tablesOf(findDocumentKind(documentType)->family);
    const QString sql = QString("SELECT COUNT(*) FROM %1 WHERE %2ID=?").arg(tables.lines, tables.linePrefix);
    return valueAs<int>(GetAppDatabase().value(sql, {lineId})) > 0;
}

bool LineOrigin::isTaken() const
{
    return target && std::ranges::any_of(target->Lines().lines(), [this](const TVyNodePce *line) {
               return line->isNew() && line->Origin.get() == this;
           });
}

bool LineOrigin::isLeaving(const TVyPce &from) const
{
    return document == &from && from.Lines().DeletedNodes().FindId(lineId);
}

bool LineOrigin::mayGoTo(const TVyPce &to) const
{
    if (isTaken() || company != GetAppDatabase().FileName())
        return false;
    const auto isIt = [this](const TVyNodePce *line) { return line->GetId() == lineId; };
    const bool stands = document == &to && std::ranges::any_of(to.Lines().lines(), isIt);
    return isLeaving(to) ||
           (line.movedByNotes != 0 && billedBy < 0 && !stands && to.kind().type == documentType);
}
