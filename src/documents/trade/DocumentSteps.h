#pragma once

// What the operations that write several documents share. Their steps throw `Error`, whose message is empty
// when the user has been told already.

#include "documents/trade/TradeDocument.h"

inline constexpr int NoDocument = -1;
inline constexpr TextId TargetNotSaved{11038};

/// The type code of the kind that has this role on the side of `document`.
int typeOfRole(const TVyPce &document, DocRole role);

/// A document of that stored type, locked and in Edit. Null when it can't be had, or is of another type.
std::unique_ptr<TVyPceAchVte> lockDocument(int type, const QVariant &key, bool silent);

/// Throws unless `done`, with `what` and the errors that a silent object has kept to itself.
void require(bool done, const TAppObjData &object, const QString &what = {});

/// Saves the document that an operation has made.
void postTarget(TVyPceAchVte &target);
