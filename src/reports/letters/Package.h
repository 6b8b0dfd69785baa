#pragma once

#include "reports/letters/Stencil.h"

#include <QHash>

/// Is told how far the work is, 0 of 0 while that is unknown. False cancels it, with `EAbort`.
using MergeProgress = std::function<bool(qint64 done, qint64 total)>;

/// The parts of a .docx or .odt, which is a zip archive. A part that grows with the number of letters is
/// never in memory: it is made piece by piece while it is packed.
class Package {
public:
    /// So many pieces of a part. Each may be asked for several times, and must come out the same.
    struct Pieces {
        int count;
        std::function<QByteArray(int index)> make;
    };
    using Content = std::vector<Pieces>;

    /// Throws `EMailMergeError` for an archive that is damaged or encrypted, or that unpacks beyond reason.
    explicit Package(const QByteArray &archive);

    /// The three tell of the archive as it was read. A part that it lacks is empty, and no XML.
    bool has(const QString &name) const { return read_.contains(name); }
    QByteArray bytes(const QString &name) const { return read_.value(name); }
    XmlNode xml(const QString &name) const { return XmlNode::parse(bytes(name)); }

    /// Each adds the part or replaces it.
    void put(const QString &name, Content content);
    void put(const QString &name, const QByteArray &bytes);
    void put(const QString &name, const XmlNode &root) { put(name, Stencil::file(root)); }
    /// Each `Stencil::gap()` in `root` takes the next of `fillings`.
    void put(const QString &name, const XmlNode &root, const Content &fillings);
    void remove(const QString &name);

    /// Writes the whole file, or throws and leaves nothing.
    void write(const QString &path, const MergeProgress &progress) const;

private:
    QHash<QString, QByteArray> read_;
    QStringList order_;
    QHash<QString, Content> contents_;
};

/// The stencil filled with each of the records, which must outlive the writing.
Package::Pieces forEachLetter(Stencil stencil, const MergeRecords &records);
