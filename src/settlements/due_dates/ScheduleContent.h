#pragma once

#include "settlements/due_dates/Schedule.h"

/// All that a schedule holds, as a value: what a load gives, and what a rollback brings back.
struct TEcheancier::Content {
    QList<TEcheance> dues = {};
    QList<EcheanceRecord> deleted = {};
    TEchRegs allocations = {};
};
