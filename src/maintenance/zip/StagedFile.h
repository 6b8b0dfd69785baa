#pragma once

#include <QFile>

/// A file that is made beside its place and takes it only when it is complete and on the disk. Unlike an
/// `AtomicFile` it has a name meanwhile, so that it can be checked, or written by a library, and many can
/// wait together. Failures throw `Error`.
///
/// States: waiting, in which its end leaves nothing of it; placed; and placed on trial, in which its end puts
/// back what was there before, unless it was confirmed.
class StagedFile {
public:
    /// Removes what a killed run left waiting for these places. It would take ours too, so it comes first.
    static void removeAbandoned(const QStringList &targets);

    /// Makes it, empty. A place that is a folder or a file that may not be written is refused.
    explicit StagedFile(const QString &target);
    ~StagedFile();
    Q_DISABLE_COPY_MOVE(StagedFile)

    const QString &name() const { return name_; }
    /// Hands it to `fill`, open for writing.
    void write(const std::function<void(QFile &)> &fill) const;
    /// For a `fill` that opens it itself. A failure names the place, since the user knows no other name.
    void writeByName(const std::function<void()> &fill) const;

    void place();
    void placeOnTrial();
    /// Ends the trial. What was there before is deleted, or kept under the name `keepFormerAs`.
    void confirm(const QString &keepFormerAs = {}) noexcept;

private:
    QString target_;
    QString name_;
    QString former_; ///< during a trial, the second name of what was there before, if anything
    bool onTrial_ = false;
};
