#include "reports/data/Tally.h"

using Printed::Calculation;

void Tally::add(const QVariant &value)
{
    if (isNothing(value))
        return;
    ++count_;
    if (calculation_ == Calculation::Sum || calculation_ == Calculation::Average) {
        sum_ += valueAs<Currency>(value);
    } else if (calculation_ != Calculation::Count) {
        const int order = compareValues(value, extreme_);
        if (count_ == 1 || (calculation_ == Calculation::Minimum ? order < 0 : order > 0))
            extreme_ = value;
    }
}

void Tally::add(const Tally &other)
{
    if (calculation_ == Calculation::Minimum || calculation_ == Calculation::Maximum)
        return add(other.extreme_);
    count_ += other.count_;
    sum_ += other.sum_;
}

QVariant Tally::result() const
{
    switch (calculation_) {
    case Calculation::Sum: return toValue(sum_);
    case Calculation::Count: return count_;
    case Calculation::Average: return count_ > 0 ? toValue(sum_.dividedBy(count_)) : nullValue();
    default: return extreme_;
    }
}
