#include "platform/database/ValueLimit.h"

#include <limits>
#include <utility>

static int limit = std::numeric_limits<int>::max();

ValueLimit::ValueLimit(int bytes) : outer_(std::exchange(limit, bytes)) {}

ValueLimit::~ValueLimit()
{
    limit = outer_;
}

int ValueLimit::current()
{
    return limit;
}
