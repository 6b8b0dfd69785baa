#include "bench/Bench.h"
#include "platform/office_formats/Rtf.h"

namespace {

void measure()
{
    QStringList labels;
    for (int i = 0; i < 100'000; ++i)
        labels << PlainTextToRtf(QString("Tornillo de cabeza cónica nº %1\r\nCaja de 100").arg(i), "Arial",
                                 10);
    const double time = millisecondsOf(
        [&] {
            for (const QString &label : labels)
                CHECK_INVARIANT(RtfToPlainText(label).endsWith("100"));
        },
        3);
    report({.name = "Plain text of 100,000 RTF labels", .ours = time, .goal = 1000});
}

} // namespace

TARVOS_BENCH(measure)
