#pragma once

#include "reports/letters/FieldCatalogue.h"
#include "reports/letters/Package.h"

/// Turns the package of a .docx letter into that of one letter for each record; there is at least one, and
/// they outlive the package.
///
/// Each letter is a run of sections. It has its own notes, its own numbered lists, and its own copy of each
/// header and footer that holds a field. Pictures, styles and all other parts are shared.
void mergeDocx(Package &package, FieldCatalogue &catalogue, const MergeRecords &records);
