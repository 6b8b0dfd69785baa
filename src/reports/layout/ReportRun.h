#pragma once

#include <functional>

class ReportDevice;
class TEpReport;
struct ReportEnvironment;

/// Reads the rows of `report` and gives its pages to `device`. Scripts change the report as they please, so
/// it is a copy that serves once. `progress` is told the number of pages so far, and may throw.
void runReport(TEpReport &report, const ReportEnvironment &environment, ReportDevice &device,
               const std::function<void(int pages)> &progress);
