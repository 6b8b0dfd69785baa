#pragma once

#include "reports/letters/FieldCatalogue.h"
#include "reports/letters/Package.h"

/// Turns the package of an .odt letter into that of one letter for each record; there is at least one, and
/// they outlive the package.
///
/// The first paragraph or table of each letter gets a style that begins page 1. Headers and footers belong to
/// the page styles, so when one of them holds a field each letter has page styles of its own. Pictures and
/// all other styles are shared.
void mergeOdt(Package &package, FieldCatalogue &catalogue, const MergeRecords &records);
