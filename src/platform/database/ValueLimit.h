#pragma once

#include <QtGlobal>

/// While it lives, no value that a file's engine makes may be longer: the read then fails. It is for a
/// statement from outside, whose functions could fill the memory in one go, or search for hours, and hear no
/// Cancel meanwhile.
///
/// Main thread only.
class ValueLimit {
public:
    explicit ValueLimit(int bytes);
    ~ValueLimit();
    Q_DISABLE_COPY_MOVE(ValueLimit)

    /// The largest number while none lives.
    static int current();
    /// Of LIKE and GLOB, which compare each letter of the text with each of the pattern.
    static int longestPattern() { return current() / 1000; }

private:
    int outer_;
};
