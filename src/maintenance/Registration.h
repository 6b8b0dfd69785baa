#pragma once

/// Puts the product's wizards and tools in place.
void registerMaintenance();
