#pragma once

#include "platform/messages/Prompts.h"

#include <QElapsedTimer>

class Connection;

/// Watches over a reading of which somebody else decides the size: the data views of a report's model, the
/// statement of a column set. One that lasts shows progress and can be cancelled (`EAbort`); one that takes
/// more than its room in memory or in temporary files, or is about to fill the disk, ends with an `Error`.
///
/// While it lives nothing starts by itself, since the connection is in the middle of a read.
class ReadingGuard {
public:
    /// `task` is what the user reads meanwhile: "Reading the list". `room` is in bytes; on a small computer
    /// it is less, a third of the memory.
    ReadingGuard(Connection &connection, QString task, qint64 room);
    ~ReadingGuard();
    Q_DISABLE_COPY_MOVE(ReadingGuard)

    /// Runs `work`, during which the database is watched too: it may sort for long before its first row.
    void watch(const std::function<void()> &work);
    void countRow();
    /// Throws when the work has to stop. It is cheap enough for every row.
    void check();

private:
    bool takesTooMuch() const;

    const Uninterrupted quiet_;
    Connection &connection_;
    const QString task_;
    const qint64 room_;
    const qint64 memoryBefore_;
    const qint64 scratchBefore_;
    qint64 rows_ = 0;
    QElapsedTimer clock_;
    qint64 nextLook_;
    std::optional<ProgressScope> progress_;
    std::exception_ptr stop_; ///< why the database was told to stop
};
