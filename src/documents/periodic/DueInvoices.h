#pragma once

/// Whether the next date of any periodic invoice is today or has passed; false when that can't be read.
bool aPeriodicInvoiceIsDue();
