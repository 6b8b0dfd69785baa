#include "bench/Bench.h"

#include "platform/files/Files.h"

#include <QElapsedTimer>

#include <cstdio>
#include <limits>

namespace {

double megabytesOf(const QByteArray &label)
{
    const QByteArray status = readFile("/proc/self/status");
    const QByteArray figure = status.mid(status.indexOf(label) + label.size()).simplified();
    return figure.left(figure.indexOf(' ')).toDouble() / 1024;
}

} // namespace

void report(const Figure &figure)
{
    const auto amount = [&](double value) {
        return QString::number(value, 'f', value < 10 ? 3 : 1) + ' ' + figure.unit;
    };
    const bool compared = figure.yardstick > 0;
    const bool byRatio = figure.goalRatio > 0;
    const double limit = byRatio ? figure.goalRatio * figure.yardstick : figure.goal;
    const QString line = QString("%1 %2 %3 %4 %5 %6")
                             .arg(figure.name, -58)
                             .arg(amount(figure.ours), 13)
                             .arg(compared ? amount(figure.yardstick) : "-", 13)
                             .arg(compared ? QString::number(figure.ours / figure.yardstick, 'f', 2) : "-", 7)
                             .arg(byRatio ? QString("%1 x").arg(figure.goalRatio) : amount(figure.goal), 13)
                             .arg(figure.ours <= limit ? "ok" : "short");
    std::puts(qUtf8Printable(line));
    std::fflush(stdout);
}

double millisecondsOf(const std::function<void()> &work, int runs)
{
    qint64 shortest = std::numeric_limits<qint64>::max();
    for (int run = 0; run < runs; ++run) {
        QElapsedTimer timer;
        timer.start();
        work();
        shortest = std::min(shortest, timer.nsecsElapsed());
    }
    return double(shortest) / 1e6;
}

double megabytesInUse()
{
    return megabytesOf("VmRSS:");
}

double peakMegabytes()
{
    return megabytesOf("VmHWM:");
}
