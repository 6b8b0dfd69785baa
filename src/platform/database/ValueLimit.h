#pragma once

#include <QtGlobal>

/// While it lives, no value that a file's engine makes may be longer: the read then fails with `Refused`. It
/// is for a statement from outside, whose functions could fill the memory in one go, and hear no Cancel
/// meanwhile.
///
/// Main thread only.
class ValueLimit {
public:
    explicit ValueLimit(int bytes);
    ~ValueLimit();
    Q_DISABLE_COPY_MOVE(ValueLimit)

    /// The largest number while none lives.
    static int current();

private:
    int outer_;
};
