#pragma once

/// Registers the export formats, in the order in which they are offered, and the chart of accounts.
void registerAccounting();
