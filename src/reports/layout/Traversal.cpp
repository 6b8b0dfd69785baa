#include "reports/layout/Traversal.h"

#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "reports/model/Bands.h"

#include <ranges>

using Printed::BandKind;

namespace {

/// Codes that differ only in case are one key to the database, which returns them mixed.
QString groupKey(const BoundField &field, int row)
{
    return comparableText(field.valueAt(row)).toUpper();
}

/// The pipeline directly below `owner` on the way to `detail`; null when it is no detail of it.
const ReportPipeline *stepTowards(const ReportPipeline &owner, const ReportPipeline &detail)
{
    const ReportPipeline *step = &detail;
    while (step && step->master() != &owner)
        step = step->master();
    return step;
}

/// -1 when the traversal has no such group.
qsizetype levelOf(const Traversal &traversal, const RunningTotal::Request &request)
{
    for (qsizetype level = 0; level < traversal.groups.size(); ++level)
        if (request.group.isEmpty() ? traversal.groups[level] == request.band.group()
                                    : sameText(traversal.groups[level]->objectName(), request.group))
            return level;
    return -1;
}

bool isOfPage(const ReportBand &band)
{
    return (band.Kind == BandKind::Header || band.Kind == BandKind::Footer) && !band.parent()->parent();
}

/// The traversals whose rows the total covers: the one that sets its limits, and those under way inside it.
std::vector<const Traversal *> traversalsOf(const RunningTotal::Request &request,
                                            std::span<Traversal *const> all)
{
    std::vector<const Traversal *> chain;
    for (const Traversal *traversal : std::views::reverse(all)) {
        const ReportPipeline *walked = traversal->pipeline;
        const ReportPipeline &inner = chain.empty() ? request.pipeline : *chain.front()->pipeline;
        if (!walked || !(stepTowards(*walked, inner) || (chain.empty() && walked == &inner)))
            continue;
        chain.insert(chain.begin(), traversal);
        if (request.group.isEmpty() ? !isOfPage(request.band) : levelOf(*traversal, request) >= 0)
            return chain;
    }
    if (!request.group.isEmpty())
        throw Error(Format(tr("le groupe « %s » n'existe pas."), request.group));
    return chain;
}

RowRange rowsOfBand(const Traversal &traversal, const RunningTotal::Request &request)
{
    const int row = traversal.row();
    const qsizetype level = levelOf(traversal, request);
    if (row < 0)
        return {};
    RowRange rows = level < 0 ? traversal.rows : traversal.groupAround(level, row);
    if (isOfPage(request.band))
        rows.end = std::clamp(traversal.printedRow + 1, rows.first, rows.end);
    else if (request.band.Kind == BandKind::Detail && traversal.amongRows)
        rows = {traversal.pipeline == &request.pipeline || level >= 0 ? rows.first : row, row + 1};
    return rows;
}

} // namespace

Traversal::Traversal(BandedReport &report, ReportPipeline *pipeline)
    : report(report), pipeline(pipeline), rows(pipeline ? pipeline->rows() : RowRange{0, 1}),
      groups(report.parts<ReportGroup>())
{
    std::vector<int> starts{rows.first, rows.end};
    for (const ReportGroup *group : std::as_const(groups)) {
        if (pipeline && !group->BreakField.isEmpty()) {
            const BoundField field = blaming(*group, [&] { return pipeline->field(group->BreakField); });
            QString key;
            for (int row = rows.first; row < rows.end; ++row)
                if (const QString before = std::exchange(key, groupKey(field, row)); before != key)
                    starts.push_back(row);
            std::ranges::sort(starts);
        }
        groupStarts_.push_back(starts);
    }
}

void Traversal::moveTo(int row) const
{
    if (pipeline)
        pipeline->moveTo(row);
}

RowRange Traversal::groupAround(qsizetype level, int row) const
{
    const std::vector<int> &starts = groupStarts_[size_t(level)];
    const auto next = std::ranges::upper_bound(starts, row);
    CHECK_INVARIANT(next != starts.begin() && next != starts.end());
    return {*std::prev(next), *next};
}

QVariant RunningTotal::of(const Request &request, std::span<Traversal *const> traversals)
{
    const std::vector<const Traversal *> chain = traversalsOf(request, traversals);
    if (chain.empty())
        return parts_[&request.pipeline].over(request, request.pipeline, request.pipeline.rows()).result();

    const bool isSoFar = isOfPage(request.band) || request.band.Kind == BandKind::Detail;
    Tally total(request.calculation);
    for (const Traversal *traversal : chain) {
        RowRange rows = rowsOfBand(*traversal, request);
        // A row whose details are under way counts only as far as they have got.
        const bool lastIsPartial =
            isSoFar && traversal != chain.back() && traversal->amongRows && rows.end > traversal->row();
        rows.end -= lastIsPartial;
        total.add(parts_[traversal->pipeline].over(request, *traversal->pipeline, rows));
        if (!lastIsPartial)
            break;
    }
    return total.result();
}

const Tally &RunningTotal::Part::over(const Request &request, const ReportPipeline &owner, RowRange rows)
{
    const auto asked = std::tuple(&request.pipeline, request.field, request.calculation);
    if (asked != subject || rows.first != covered.first || rows.end < covered.end) {
        subject = asked;
        covered = {rows.first, rows.first};
        tally = Tally(request.calculation);
    }
    for (; covered.end < rows.end; ++covered.end)
        addRow(request, owner, covered.end);
    return tally;
}

void RunningTotal::Part::addRow(const Request &request, const ReportPipeline &owner, int row)
{
    if (&owner == &request.pipeline)
        return tally.add(request.field < 0 ? QVariant(1) : owner.valueAt(row, request.field));
    const ReportPipeline &detail = *stepTowards(owner, request.pipeline);
    const RowRange rows = detail.rowsOf(row);
    for (int detailRow = rows.first; detailRow < rows.end; ++detailRow)
        addRow(request, detail, detailRow);
}
