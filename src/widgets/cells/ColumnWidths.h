#pragma once

#include "widgets/cells/BandHeader.h"

/// Makes the columns fill `room`.
///
/// The main column takes what is left; without one, all share it. Where there is too little, long texts give
/// way, down to `readableText` pixels. If that isn't enough the view has to scroll sideways, and they keep up
/// to `comfortableText`. A width that the user has set stays.
void fitColumns(QList<ShownColumn> &columns, int room, int readableText, int comfortableText);
