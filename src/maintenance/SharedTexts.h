#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId ConnectionFailed{1068};
inline constexpr TextId ReopeningFailed{1266};
inline constexpr TextId FolderNotCreated{1267};
inline constexpr TextId AskToStopBackup{1275};
inline constexpr TextId Backup{1294};
inline constexpr TextId OthersAreIn{1897};
inline constexpr TextId AskToCorrectProblems{10874};
inline constexpr TextId ActivityCode{10879};
inline constexpr TextId Activity{11440};
inline constexpr TextId NothingDeleted{24806};
} // namespace Text
