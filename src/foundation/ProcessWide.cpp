#include "foundation/ProcessWide.h"

#include <QCoreApplication>

#include <vector>

namespace {

std::vector<std::function<void()>> &pendingEnds()
{
    static std::vector<std::function<void()>> ends;
    return ends;
}

} // namespace

void atProcessEnd(std::function<void()> end)
{
    if (pendingEnds().empty())
        qAddPostRoutine(endProcessWideObjects);
    pendingEnds().push_back(std::move(end));
}

void endProcessWideObjects()
{
    // An object that closes may bring another one to life, so the list can grow meanwhile.
    while (!pendingEnds().empty()) {
        const auto end = std::move(pendingEnds().back());
        pendingEnds().pop_back();
        end();
    }
}
