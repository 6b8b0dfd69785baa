#pragma once

// The formats that the product ships. Each has a source file of its own.

#include "accounting/formats/FileFormat.h"

namespace accounting {

/// Four files with semicolons: entries, due dates, accounts and the VAT register.
class TComptaFileFormatIslaSoft : public TComptaFileFormat {
public:
    int GetFormatId() const override { return 9; }
    QString GetName() const override;
    QString GetDefaultFileName() const override { return "EXTRA01.CSV"; }

protected:
    QList<File> files() const override;
};

/// Two files of fixed widths: the journal, in pesetas and in euros, and the accounts.
class TComptaFileFormatSP : public TComptaFileFormat {
public:
    int GetFormatId() const override { return 12; }
    QString GetName() const override;
    QString GetDefaultFileName() const override { return "XDiario.txt"; }
    FormatNeeds needs() const override
    {
        return {.MergeByPortVat = true, .KeepEmptyVatLines = true, .taxesByCode = true};
    }

protected:
    QList<File> files() const override;
};

/// Two files with tabs: the entries, each line with its role, and the accounts.
class TComptaFileFormatLibrato : public TComptaFileFormat {
public:
    int GetFormatId() const override { return 27; }
    QString GetName() const override;
    FormatNeeds needs() const override { return {.taxesByCode = true, .taxIdKinds = true}; }

protected:
    QList<File> files() const override;
};

} // namespace accounting
