#pragma once

/// Registers the classes of this room. It comes before the first use of the database.
void registerBusiness();
