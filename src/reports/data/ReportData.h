#pragma once

#include "reports/data/ReportPipeline.h"

#include <memory>
#include <vector>

class ReportDataView;
class TEpReport;
struct ReportEnvironment;

/// The pipelines of one run: those that the program gives the report, and one for each of its data views.
///
/// All rows are copied at once, with one query a view, so the report shows one moment and holds up nobody's
/// save while it prints. A `ReadingGuard` watches over that.
class ReportData {
public:
    ReportData(const TEpReport &report, const ReportEnvironment &environment);

    const QList<ReportPipeline *> &pipelines() const { return pipelines_; }
    /// Of all data views together.
    qint64 rowCount() const { return rowCount_; }
    /// By name or display name. Throws when there is none.
    ReportPipeline &pipeline(const QString &name) const;

private:
    void readViews(const QList<ReportDataView *> &views, const ReportEnvironment &environment);

    std::vector<std::unique_ptr<ReportPipeline>> owned_;
    QList<ReportPipeline *> pipelines_;
    qint64 rowCount_ = 0;
};
