#pragma once

/// Puts the product's link to the web shop and its wizard in place.
void registerWebShop();
