#pragma once

#include "reports/data/ReportPipeline.h"
#include "reports/data/Tally.h"

#include <span>
#include <vector>

class BandedReport;
class ReportBand;
class ReportGroup;

/// The way of a report or sub-report through its rows, which knows beforehand where each group ends.
struct Traversal {
    /// Without a pipeline there is one row.
    Traversal(BandedReport &report, ReportPipeline *pipeline);

    int row() const { return pipeline ? pipeline->currentRow() : 0; }
    void moveTo(int row) const;
    /// The group of that level, 0 being the outermost, which holds `row`.
    RowRange groupAround(qsizetype level, int row) const;

    BandedReport &report;
    ReportPipeline *pipeline;
    RowRange rows;
    QList<ReportGroup *> groups;
    int printedRow = -1;    ///< the last one of which something is on a page
    bool amongRows = false; ///< between its title and its summary

private:
    std::vector<std::vector<int>> groupStarts_;
};

/// The total of one sum component, which reads each row once while the rows that it covers only grow.
class RunningTotal {
public:
    struct Request {
        const ReportPipeline &pipeline;
        int field; ///< -1 counts rows
        Printed::Calculation calculation;
        QString group;
        const ReportBand &band;
    };

    /// `traversals` are those under way, the outermost first.
    QVariant of(const Request &request, std::span<Traversal *const> traversals);

private:
    /// The tally over some rows of the pipeline itself, or over the details of some rows of a master.
    struct Part {
        const Tally &over(const Request &request, const ReportPipeline &owner, RowRange rows);
        void addRow(const Request &request, const ReportPipeline &owner, int row);

        std::tuple<const ReportPipeline *, int, Printed::Calculation> subject;
        RowRange covered;
        Tally tally;
    };

    QHash<const ReportPipeline *, Part> parts_;
};
