#pragma once

// The conversions that bring the data of an older company to the present format. They work with statements
// alone: nobody is logged in yet, nobody can be asked, and the company need not be the program's own.

#include "platform/values/Currency.h"

class TAppDatabase;

/// What a company was before its structure was brought up to date.
struct StoredFormat {
    Currency version;
    bool otherLevel = false;
};

/// A conversion for companies that are older than version `since`, in ten-thousandths.
struct DataUpgrade {
    void (*run)(TAppDatabase &);
    int since;
    bool atOtherLevel = false; ///< also for a current company of another level

    bool operator==(const DataUpgrade &) const = default;
};

/// For what a later room keeps; it runs after this room's own, and once though added twice.
void addDataUpgrade(const DataUpgrade &upgrade);

/// Runs the steps that such a company needs, in the caller's transaction; throws on failure. A step that
/// runs a second time does no harm.
void runDataUpgrades(TAppDatabase &database, StoredFormat stored);

bool mayLackDepots(StoredFormat stored);
