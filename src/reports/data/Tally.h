#pragma once

#include "platform/values/Value.h"
#include "reports/page/PageStyle.h"

/// One calculation over values that arrive one by one. Sums are exact; Null takes no part.
class Tally {
public:
    explicit Tally(Printed::Calculation calculation = Printed::Calculation::Sum) : calculation_(calculation)
    {
    }

    void add(const QVariant &value);
    void add(const Tally &other);
    /// Without values a sum or count is 0, and the others are Null.
    QVariant result() const;

private:
    Printed::Calculation calculation_;
    int count_ = 0;
    Currency sum_;
    QVariant extreme_ = nullValue();
};
