#pragma once

#include "foundation/installation/NumberedTexts.h"
#include "platform/Error.h"

class TAppDatabase;

/// An upgrade that must not run, as opposed to one that failed.
class UpgradeRefusal : public Error {
public:
    explicit UpgradeRefusal(TextId reason) : Error(LoadText(reason)) {}
    UpgradeRefusal(TextId reason, const QStringList &users)
        : Error(LoadText(reason) + "\n\n" + users.join('\n'))
    {
    }
};

/// By the version and level that `database` has read. Throws the refusal of a company that is newer than the
/// program.
bool needsUpgrade(TAppDatabase &database);
