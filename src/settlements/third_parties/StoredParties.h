#pragma once

// What others need to know of a stored third party or contact without loading it. All throw `DatabaseError`.

#include "platform/values/Value.h"
#include "settlements/TradeSide.h"

struct StoredParty {
    QString name;
    QString typeCode; ///< "C", "P" or "F"

    bool isProspect() const { return typeCode == "P"; }
};

/// Nothing when that side has no such code.
std::optional<StoredParty> storedParty(const TradeSide &side, const QString &code);
/// Empty when that side has no such code.
QString storedPartyName(const TradeSide &side, const QString &code);
/// "C", "P" or "F"; empty when there is no such contact.
QString storedContactType(const QVariant &key);
