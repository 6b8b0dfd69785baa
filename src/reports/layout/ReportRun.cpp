#include "reports/layout/ReportRun.h"

#include "platform/Translation.h"
#include "reports/Report.h"
#include "reports/components/Containers.h"
#include "reports/data/ReportData.h"
#include "reports/layout/BandComposer.h"
#include "reports/layout/Paginator.h"
#include "reports/layout/Traversal.h"
#include "reports/script/ScriptHost.h"

#include <QScopedValueRollback>

using Printed::BandKind;

namespace {

constexpr size_t DeepestSubReport = 8;

// Sub-reports over unrelated rows multiply, and if they print nothing no page ever ends. No sound report
// takes more steps on one page than these allow.
constexpr qint64 StepsOnAnyPage = 500'000;
constexpr qint64 StepsForEachRow = 50;
constexpr qint64 StepsBetweenProgress = 10'000;

/// Where the bands of one report or sub-report go.
struct Target {
    StripFlow &flow;
    int left = 0;
};

/// The sub-reports of a band that have its whole width to themselves, from the top down.
QList<TEpSubReport *> flowingSubReports(const QList<ReportComponent *> &components)
{
    QList<TEpSubReport *> flowing;
    for (ReportComponent *component : components) {
        auto *subReport = qobject_cast<TEpSubReport *>(component);
        const auto standsBeside = [&](const ReportComponent *other) {
            return other != subReport && other->Top < qint64(subReport->Top) + subReport->Height &&
                   qint64(other->Top) + other->Height > subReport->Top;
        };
        if (subReport && subReport->Top >= 0 && subReport->Height > 0 &&
            std::ranges::none_of(components, standsBeside))
            flowing << subReport;
    }
    std::ranges::sort(flowing, {}, &TEpSubReport::Top);
    return flowing;
}

/// Walks the rows and groups of a report, and of its sub-reports, and has each band composed and placed.
class Run : public ComposerServices, public PageMaker {
public:
    Run(TEpReport &report, const ReportEnvironment &environment, ReportDevice &device,
        const std::function<void(int)> &progress)
        : report_(report), environment_(environment), progress_(progress), pages_(report, *this, device),
          data_(report, environment), scripts_({report, environment, pages_}, data_.pipelines())
    {
    }

    void print()
    {
        Traversal traversal(report_, pipelineOf(report_));
        traversals_ = {&traversal};
        const Target target{pages_};
        run(report_, "OnStart", report_.OnStart);
        printRows(traversal, target);
        printBand(report_.band(BandKind::Summary), target, StripFlow::Free);
        pages_.finish();
    }

private:
    // The walk

    ReportPipeline *pipelineOf(const BandedReport &report) const
    {
        return report.DataPipeline.isEmpty()
                   ? nullptr
                   : blaming(report, [&] { return &data_.pipeline(report.DataPipeline); });
    }

    void printSubReport(BandedReport &report, const Target &target)
    {
        Traversal traversal(report, pipelineOf(report));
        const auto walksSameRows = [&](const Traversal *outer) {
            return outer->pipeline && outer->pipeline == traversal.pipeline && outer->amongRows;
        };
        if (traversals_.size() > DeepestSubReport || std::ranges::any_of(traversals_, walksSameRows))
            throw Error(
                tr("le sous-état se contient lui-même ou reprend les données de l'état qui le contient."));
        if (traversal.rows.isEmpty())
            return;

        const int rowBefore = traversal.row();
        traversals_.push_back(&traversal);
        traversal.moveTo(traversal.rows.first);
        run(report, "OnStart", report.OnStart);
        ReportBand *header = report.band(BandKind::Header);
        printBand(report.band(BandKind::Title), target, StripFlow::WithNext);
        printBand(header, target, StripFlow::Repeated);
        printRows(traversal, target);
        printBand(report.band(BandKind::Summary), target, StripFlow::Free);
        printBand(report.band(BandKind::Footer), target, StripFlow::Free);
        if (header)
            target.flow.release(*header);
        traversal.moveTo(rowBefore);
        traversals_.pop_back();
    }

    void printRows(Traversal &traversal, const Target &target)
    {
        const QScopedValueRollback amongRows(traversal.amongRows, true);
        printLevel(traversal, 0, traversal.rows, target);
    }

    void printLevel(Traversal &traversal, qsizetype level, RowRange rows, const Target &target)
    {
        if (level == traversal.groups.size()) {
            ReportBand *detail = traversal.report.band(BandKind::Detail);
            const bool inColumns = &traversal.report == &report_ && report_.Columns > 1;
            for (int row = rows.first; row < rows.end; ++row) {
                traversal.moveTo(row);
                const QScopedValueRollback lastOnly(keptBelow_, row + 1 == rows.end ? keptBelow_ : 0);
                printBand(detail, target, inColumns ? StripFlow::Column : StripFlow::Free);
                target.flow.endRow();
                countStep(traversal.report);
            }
            return;
        }
        const ReportGroup &group = *traversal.groups[level];
        ReportBand *header = group.band(BandKind::GroupHeader);
        ReportBand *footer = group.band(BandKind::GroupFooter);
        for (int row = rows.first; row < rows.end;) {
            const RowRange members = traversal.groupAround(level, row);
            if (group.NewPage || group.ResetPageNo)
                target.flow.breakPage(group.ResetPageNo);
            traversal.moveTo(row);
            printBand(header, target, group.RepeatHeader ? StripFlow::Repeated : StripFlow::WithNext);
            {
                const QScopedValueRollback kept(keptBelow_, group.FooterKeepsRow ? heightOf(footer) : 0);
                printLevel(traversal, level + 1, members, target);
            }
            printBand(footer, target, StripFlow::Free);
            if (header)
                target.flow.release(*header);
            row = members.end;
        }
    }

    int heightOf(ReportBand *band)
    {
        if (!band || !band->Visible)
            return 0;
        return composeBand({*band, band->parts<ReportComponent>(), 0, band->Height}, band->Kind, *this)
            .height;
    }

    void countStep(const BandedReport &report)
    {
        if (++stepsOnPage_ > StepsOnAnyPage + StepsForEachRow * data_.rowCount())
            throw ModelError(report, tr("les données sont parcourues sans fin et rien ne s'imprime."));
        if (stepsOnPage_ % StepsBetweenProgress == 0)
            progress_(pagesLaidOut_);
    }

    /// False when the band is not to be printed this time.
    bool prepare(ReportBand *band, BandKind kind)
    {
        if (!band)
            return false;
        run(*band, "OnBeforePrint", band->OnBeforePrint);
        if (band->Visible && (band->Height < 0 || band->Height > pages_.highestBand(kind)))
            throw ModelError(*band, tr("la bande ne tient pas sur la page."));
        return band->Visible;
    }

    void printBand(ReportBand *band, const Target &target, StripFlow::Tie tie)
    {
        if (band)
            target.flow.needPage();
        if (!prepare(band, BandKind::Detail))
            return;
        const QScopedValueRollback inBand(mainBand_, traversals_.size() == 1 ? band->Kind : mainBand_);
        if (std::exchange(band->OutOfSpace, false)) {
            target.flow.breakPage(false);
            target.flow.needPage();
        }

        BandSection rest{*band, band->parts<ReportComponent>(), 0, band->Height};
        if (tie == StripFlow::Free && target.flow.hasPages() && band->Kind != BandKind::GroupFooter)
            for (TEpSubReport *subReport : flowingSubReports(rest.components))
                printDownThrough(*subReport, rest, target);
        place(rest, target, tie);
        run(*band, "OnAfterPrint", band->OnAfterPrint);
    }

    /// Prints what stands above the sub-report and the sub-report itself, and leaves the rest in `section`.
    void printDownThrough(TEpSubReport &subReport, BandSection &section, const Target &target)
    {
        BandSection above{section.band, {}, section.top, subReport.Top};
        section.components.removeOne(&subReport);
        std::ranges::copy_if(
            section.components, std::back_inserter(above.components),
            [&](const ReportComponent *component) { return component->Top <= subReport.Top; });
        section.components.removeIf(
            [&](ReportComponent *component) { return above.components.contains(component); });
        blaming(subReport, [&] {
            subReport.checkArea();
            section.top = subReport.area().bottom();
            place(above, target, StripFlow::WithNext);
            const Target inner{target.flow, target.left + subReport.Left};
            run(subReport, "OnPrint", subReport.OnPrint);
            if (subReport.Visible)
                printSubReport(subReport.Report(), inner);
        });
    }

    void place(const BandSection &section, const Target &target, StripFlow::Tie tie)
    {
        Strip strip = composeBand(section, mainBand_, *this);
        for (DrawCommand &command : strip.commands)
            command.area.left += target.left;
        if (section.band.Kind == BandKind::Detail && !strip.isBlank())
            strip.keptBelow = keptBelow_;
        target.flow.place(std::move(strip), tie);
    }

    // For the composer

    ReportPipeline &pipeline(const QString &name) const override
    {
        if (!name.isEmpty())
            return data_.pipeline(name);
        for (size_t i = std::min(traversals_.size(), visibleDepth_); i-- > 0;)
            if (traversals_[i]->pipeline)
                return *traversals_[i]->pipeline;
        throw Error(tr("aucune source de données n'est indiquée."));
    }

    QVariant total(const ReportComponent &component, const ReportBand &band, const FieldBinding &binding,
                   Printed::Calculation calculation, const QString &group) override
    {
        const ReportPipeline &rows = pipeline(binding.DataPipeline);
        const bool countsRows = calculation == Printed::Calculation::Count && binding.DataField.isEmpty();
        return totals_[&component].of(
            {rows, countsRows ? -1 : rows.field(binding.DataField).index, calculation, group, band},
            traversals_);
    }

    QVariant run(ReportObject &object, const char *event, const QString &source) override
    {
        return source.isEmpty() ? QVariant() : scripts_.run(object, event, source);
    }

    const ReportEnvironment &environment() const override { return environment_; }

    Strip stack(BandedReport &report) override
    {
        const QScopedValueRollback allVisible(visibleDepth_, Everything);
        StackedStrips strips;
        printSubReport(report, {strips});
        return std::move(strips.result);
    }

    // For the paginator

    std::optional<Strip> furniture(BandKind kind) override
    {
        ReportBand *band = report_.band(kind);
        if (!prepare(band, kind))
            return {};
        // A page may turn in the middle of a sub-report, but its furniture belongs to the main report.
        const QScopedValueRollback mainOnly(visibleDepth_, size_t(1));
        const QScopedValueRollback inBand(mainBand_, kind);
        const QScopedValueRollback amongRows(traversals_.front()->amongRows,
                                             traversals_.front()->amongRows && kind != BandKind::Title);
        Strip strip = composeBand({*band, band->parts<ReportComponent>(), 0, band->Height}, kind, *this);
        run(*band, "OnAfterPrint", band->OnAfterPrint);
        return strip;
    }

    void rowsPrinted() override
    {
        for (Traversal *traversal : traversals_)
            traversal->printedRow = traversal->row();
    }

    void endPage(const std::function<void()> &printFooter) override
    {
        const std::vector<Traversal *> all = traversals_;
        std::vector<int> rows;
        rows.reserve(all.size());
        for (const Traversal *traversal : all)
            rows.push_back(traversal->row());

        // Sub-reports that began under a row of which nothing is printed yet are no part of this page.
        for (size_t i = 0; i < traversals_.size(); ++i) {
            if (all[i]->printedRow >= 0 && all[i]->printedRow != rows[i]) {
                all[i]->moveTo(all[i]->printedRow);
                traversals_.resize(i + 1);
            }
        }
        run(report_, "OnEndPage", report_.OnEndPage);
        printFooter();

        traversals_ = all;
        for (size_t i = 0; i < all.size(); ++i)
            all[i]->moveTo(rows[i]);
    }

    void progress(int pagesLaidOut) override
    {
        stepsOnPage_ = 0;
        pagesLaidOut_ = pagesLaidOut;
        progress_(pagesLaidOut);
    }

    static constexpr size_t Everything = std::numeric_limits<size_t>::max();

    TEpReport &report_;
    const ReportEnvironment &environment_;
    const std::function<void(int)> &progress_;
    Paginator pages_;
    ReportData data_;
    ScriptHost scripts_;
    std::vector<Traversal *> traversals_; ///< those under way, the main report's first
    size_t visibleDepth_ = Everything;    ///< how many of them give components their pipeline
    BandKind mainBand_ = BandKind::Detail;
    int keptBelow_ = 0; ///< on the last row before a footer that keeps it: that footer's height
    int pagesLaidOut_ = 0;
    qint64 stepsOnPage_ = 0;
    QHash<const ReportComponent *, RunningTotal> totals_;
};

} // namespace

void runReport(TEpReport &report, const ReportEnvironment &environment, ReportDevice &device,
               const std::function<void(int)> &progress)
{
    Run(report, environment, device, progress).print();
}
