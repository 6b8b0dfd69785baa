#pragma once

// The editors of values that don't fit a row of the inspector.

#include "reports/designer/Properties.h"

class TEpChart;

/// For a long text, a list of texts, a rich text or a picture; nothing when the user cancels.
std::optional<QVariant> askValue(const DesignProperty &property, const QVariant &value);
std::optional<QVariant> askSeries(const TEpChart &chart);
