#pragma once

#include <QtGlobal>

class TAppDatabase;

/// Keeps everybody else out of an open company for as long as it lives: by the application lock, and by
/// taking a database file alone. It is not granted while somebody else is in, logged in or not.
class SoleUse {
public:
    /// Throws when the database fails, as opposed to refusing.
    explicit SoleUse(TAppDatabase &database);
    ~SoleUse() { release(); }
    Q_DISABLE_COPY_MOVE(SoleUse)

    explicit operator bool() const { return granted_; }

private:
    bool take();
    void release() noexcept;

    TAppDatabase &database_;
    bool tookLock_ = false;
    bool tookFile_ = false;
    bool granted_ = false;
};
