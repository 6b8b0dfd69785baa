#pragma once

// What begins and ends every transformation of one document into another.

#include "documents/trade/TradeDocument.h"

/// The source, locked and in Edit. Null unless it may become the request's target, and the user agrees where
/// its customer is blocked, or where it would be billed or credited a second time.
std::unique_ptr<TVyPceAchVte> lockSource(const TransferRequest &request);

/// Runs a transformation, which gives the new key or Null. When it throws, the user is told that nothing has
/// changed, and why.
QVariant runTransformation(const std::function<QVariant()> &work);
