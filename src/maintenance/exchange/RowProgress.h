#pragma once

#include <functional>

/// Told now and then how far an import or an export is; false stops it.
using RowProgress = std::function<bool(int row, int total)>;
