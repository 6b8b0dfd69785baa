#pragma once

#include "reports/page/Chart.h"

/// Lets the user change the headings, the legend, the marks, the look and the colours of a chart of one
/// series. False when he cancels, which leaves it as it was.
bool editChart(Chart &chart);

/// Shows all points of the chart on paper, and prints them on request.
void previewChart(const Chart &chart);
