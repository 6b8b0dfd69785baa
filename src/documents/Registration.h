#pragma once

/// Registers the business objects of this room and the tables of the stock engine. `registerSettlements`
/// comes first.
void registerDocuments();
