#pragma once

#include "accounting/formats/FileFormat.h"

namespace accounting {

/// Brings the files of one transfer to their places so that they agree with its marks, although no
/// transaction covers both.
///
/// 1. `write` leaves them complete and on the disk, under temporary names beside their places. The previous
///    export stands; if the delivery ends here, its files go.
/// 2. `note`, inside the transaction that sets the marks, tells the company of them. From the commit on they
///    are owed, and outlive this object and this process.
/// 3. `finish` gives them their names, the chosen one last, and removes the note.
///
/// A temporary name holds a token that only its note knows, so no other file is ever renamed. All operations
/// throw an `Error` in words for the user.
class Delivery {
public:
    /// Refuses a target that is empty, a folder, another file of the format or a file of the company. A
    /// relative one lies in the export folder.
    Delivery(const TComptaFileFormat &format, const QString &target);
    ~Delivery();
    Q_DISABLE_COPY_MOVE(Delivery)

    /// `wrote` hears of each piece, and may throw.
    void write(const TComptaInfo &ledger, const std::function<void(const QString &place)> &wrote);
    void note();
    void finish() const;

private:
    const TComptaFileFormat &format_;
    QStringList places_; ///< the chosen file first
    QString token_;
    QStringList stamps_; ///< of the written files
    bool owed_ = false;
};

/// Finishes the delivery that a kill or a failed renaming left on this computer, if there is one, and tells
/// the user. Of files that are gone he is told too, and they are no longer owed. Throws, saying where the
/// files lie, when they still can't take their names.
void finishPendingDelivery();

} // namespace accounting
