#include "documents/base/LineOrigin.h"

#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "platform/values/Collation.h"

namespace {

/// Goods keep their place among the notes and bills of their direction.
bool movesSameGoods(const DocumentKind &from, const DocumentKind &to)
{
    using enum DocRole;
    const auto isBoth = [&](auto... roles) { return from.is(roles...) && to.is(roles...); };
    return from.family == to.family &&
           (isBoth(DeliveryNote, Invoice) || isBoth(ReturnNote, CreditNote) || isBoth(Corrective));
}

bool hasLine(const TVyPce &document, int lineId)
{
    return std::ranges::any_of(document.Lines().lines(),
                               [lineId](const TVyNodePce *line) { return line->GetId() == lineId; });
}

} // namespace

std::shared_ptr<LineOrigin> LineOrigin::of(const TVyNodePce &line)
{
    TVyPce *document = line.GetPce();
    if (!document || line.isNew())
        return line.Origin;
    if (!line.Origin || line.Origin->lineId != line.GetId()) {
        auto origin = std::make_shared<LineOrigin>();
        origin->company = GetAppDatabase().FileName();
        origin->documentType = document->GetStoredType();
        origin->lineId = line.GetId();
        // A window that has been open for a while can show lines that have gone.
        if (!origin->isStored())
            return nullptr;
        line.Origin = origin;
    }
    line.Origin->documentKey = document->key();
    line.Origin->document = document;
    line.Origin->line = line.Loaded;
    return line.Origin;
}

void LineOrigin::handOn(const TVyNodePce &copy, TVyNodePce &pasted)
{
    TVyPce &target = *pasted.GetPce();
    const std::shared_ptr<LineOrigin> &origin = copy.Origin;
    if (!origin || origin->company != GetAppDatabase().FileName() || hasLine(target, origin->lineId) ||
        origin->isTakenBy(target))
        return;
    const DocumentKind &from = *findDocumentKind(origin->documentType);
    if (!origin->isLeaving(target) && !movesSameGoods(from, target.kind()))
        return;
    pasted.Origin = origin;
    if (!origin->targets.contains(&target))
        origin->targets << &target;
    if (from.type == target.GetStoredType() && sameText(pasted.ArticleCode, origin->line.article)) {
        pasted.store(target.pl().QteBL, origin->line.movedByNotes);
        pasted.store(target.pl().QteLivre, origin->line.delivered);
        target.AfterLineCalc(pasted);
    }
}

bool LineOrigin::isStored() const
{
    const QString sql =
        onSide(findDocumentKind(documentType)->family, "SELECT COUNT(*) FROM PceVenLig WHERE vlID=?");
    return valueAs<int>(GetAppDatabase().value(sql, {lineId})) > 0;
}

bool LineOrigin::isLeaving(const TVyPce &from) const
{
    return document == &from && from.Lines().DeletedNodes().FindId(lineId);
}

bool LineOrigin::isTakenBy(const TVyPce &target) const
{
    return std::ranges::any_of(target.Lines().lines(), [this](const TVyNodePce *line) {
        return line->isNew() && line->Origin.get() == this;
    });
}

bool LineOrigin::isTaken() const
{
    return std::ranges::any_of(targets, [this](const auto &target) { return target && isTakenBy(*target); });
}
