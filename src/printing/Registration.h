#pragma once

/// The print screens, and the way by which windows reach them. It needs `registerReports()` too.
void registerPrinting();
