#pragma once

#include <QColor>

/// The colours of the statistics. It hands out every third, from the last backwards, and starts over.
class TVelColorsList {
public:
    /// The one that all statistics draw from.
    static TVelColorsList &shared();

    QColor NextColor();

private:
    int fromEnd_ = 0;
};
