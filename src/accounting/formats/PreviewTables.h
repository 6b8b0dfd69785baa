#pragma once

#include "accounting/entries/Ledger.h"

namespace accounting {

/// Puts a transfer into the tables CptaCptes and CptaEcr of the company, from which its journal is printed.
class TComptaFileFormatDB {
public:
    static constexpr FormatNeeds Needs{.decimals = 4};

    /// Replaces all that the tables hold, in one transaction; throws when that fails. The ledger has merged
    /// its accounts and has no errors.
    static void WriteTables(const TComptaInfo &ledger);
};

} // namespace accounting
