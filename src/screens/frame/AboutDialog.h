#pragma once

/// Shows the product's version, its authors and how to reach the maker.
void ShowAbout();
