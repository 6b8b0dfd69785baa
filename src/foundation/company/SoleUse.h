#pragma once

#include "foundation/installation/NumberedTexts.h"

class TAppDatabase;

/// The other users who are logged in: "Bea (BEA), en el equipo SOL". In a file, the mark that a crash has
/// left is told from a living session and doesn't count, and the present user does when he is in twice.
QStringList othersAtWork(TAppDatabase &database);
/// Names everybody else who has the open company open, and says how to get them out; empty when there is
/// nobody. A file is asked itself, so that a log-in window and a second session of one user count too.
QString refusalWhileOthersAreIn(TAppDatabase &database);
/// For a database file that isn't open here: throws, and names those who have it open.
void requireNobodyIn(const QString &databaseFile);
/// Who has it to himself and lets nobody open it; empty when he can't be found out.
QString holderOfWholeFile(const QString &databaseFile);

/// Keeps everybody else out of an open company for as long as it lives: by the application lock, and by
/// taking a database file alone. It is not granted while another program has that file open, logged in or
/// not. On a server only the users' marks can tell.
class SoleUse {
public:
    /// Throws when the database fails, as opposed to refusing.
    explicit SoleUse(TAppDatabase &database);
    ~SoleUse() { release(); }
    Q_DISABLE_COPY_MOVE(SoleUse)

    explicit operator bool() const { return refusal_.isEmpty(); }
    /// `what` needs the company alone; then who is in, at which computer, and how to get him out.
    QString refusal(TextId what) const { return LoadText(what) + "\n\n" + refusal_; }

private:
    void take();
    void release() noexcept;

    TAppDatabase &database_;
    QString refusal_;
    bool tookLock_ = false;
    bool tookFile_ = false;
};
