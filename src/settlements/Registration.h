#pragma once

/// Registers the business objects of this room. `registerBusiness` comes first.
void registerSettlements();
