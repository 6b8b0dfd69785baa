#pragma once

// Reading and writing whole files. A file is written beside the old one and takes its name only when it is
// complete and on the disk, so a crash leaves the old file or the new one. Failures throw `Error` with the
// file's name and the reason.

#include <QSaveFile>
#include <QString>

struct WriteOptions {
    bool keepBackup = false; ///< the old content stays as the name followed by ".bak"
    bool ownerOnly = false;  ///< for secrets: nobody else can read it, not even while it is written
};

QByteArray readFile(const QString &path);
void writeFile(const QString &path, QByteArrayView bytes, const WriteOptions &options = {});

/// A file written piece by piece. Without `finish()` nothing is left of it.
class AtomicFile : public QSaveFile {
public:
    explicit AtomicFile(const QString &path, const WriteOptions &options = {});

    /// Throws when any write failed.
    void finish();

protected:
    qint64 writeData(const char *data, qint64 size) override;

private:
    WriteOptions options_;
};

/// Gives a complete file the name `path` in one step, in place of the file that has it. Both lie in one
/// folder.
void renameOver(const QString &finished, const QString &path);

/// `path` with "/" for every "\".
QString withForwardSlashes(QString path);

/// The existing file or folder that `path` names whatever the case of its letters and whichever the
/// separators; when there is none, `path` with forward slashes.
QString findIgnoringCase(const QString &path);

/// `folder` joined with a name from outside; empty when the name is absolute or would leave the folder.
QString pathInside(const QString &folder, const QString &name);
