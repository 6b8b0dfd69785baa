#pragma once

#include "accounting/entries/Ledger.h"
#include "accounting/formats/RecordWriter.h"

#include <memory>

namespace accounting {

/// The files in which one accounting program takes entries: the one that the user names, and others of fixed
/// names beside it. A format has no state, and knows nothing of folders: it writes to what it is handed.
class TComptaFileFormat {
public:
    virtual ~TComptaFileFormat() = default;

    /// Kept in settings.
    virtual int GetFormatId() const = 0;
    virtual QString GetName() const = 0;
    virtual QString GetDefaultFileName() const;
    virtual FormatNeeds needs() const { return {}; }
    QStringList otherFileNames() const;

    /// `files` are the chosen one, then those of `otherFileNames`; each is complete before the next is begun.
    /// The ledger was made for `needs()`, has merged its accounts and has no errors. Throws `Error` for an
    /// amount that doesn't fit its field.
    void WriteFiles(const TComptaInfo &ledger, const QList<FileSink> &files) const;

protected:
    struct File {
        const char *name; ///< null for the first, which the user names
        void (*write)(const TComptaInfo &ledger, RecordWriter &out);
    };
    virtual QList<File> files() const = 0;
};

/// Takes the place of a format with the same id.
void RegisterComptaFileFormat(std::unique_ptr<TComptaFileFormat> format);
/// In order of registration.
const std::vector<std::unique_ptr<TComptaFileFormat>> &GetComptaFileFormats();
/// Null when there is none.
const TComptaFileFormat *FindComptaFileFormat(int id);

} // namespace accounting
