#pragma once

#include "reports/letters/Package.h"

#include <chrono>

/// The office suite that turns a .doc or an .rtf into an .odt.
struct LetterConverter {
    QString program = "soffice";
    std::chrono::milliseconds timeLimit = std::chrono::minutes(2);
};

/// Reads a letter, whose first bytes tell its format whatever its name says. A .doc or an .rtf is converted,
/// as a copy in a private folder; nothing is written beside the letter and no converter is left running.
Package readLetter(const QString &path, const LetterConverter &converter, const MergeProgress &progress);
