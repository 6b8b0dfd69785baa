#pragma once

/// The report components, and the general and the product's script functions.
void registerReports();
