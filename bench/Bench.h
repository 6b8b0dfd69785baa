#pragma once

// What the benchmarks share. Each runs in the surroundings of a test (no display, a temporary home) and
// prints its figures beside a yardstick measured in the same run, so that they mean something on any machine.

#include "tests/support/Test.h"

#include <functional>

/// One line of the benchmark. It has one goal: a ratio to the yardstick, or a limit of its own.
struct Figure {
    QString name;
    double ours = 0;
    double yardstick = 0; ///< 0 when there is none
    double goalRatio = 0; ///< `ours` may be this many times the yardstick
    double goal = 0;      ///< or at most this much
    QString unit = "ms";
};

void report(const Figure &figure);

/// The time that `work` takes, in milliseconds; with several runs, the shortest.
double millisecondsOf(const std::function<void()> &work, int runs = 1);

/// The memory that the process holds now, and the most that it ever held.
double megabytesInUse();
double peakMegabytes();

/// The main function of a benchmark that consists of `void function()`.
#define TARVOS_BENCH(function)                                                                               \
    int main(int argc, char **argv)                                                                          \
    {                                                                                                        \
        return runInTestSurroundings<TestApplication>(argc, argv, [] { return function(), 0; });             \
    }
