#pragma once

#include "tests/printing/PrintShop.h"

/// Has two records of everything that is printed, on two days.
class FullShop : public PrintShop {
public:
    FullShop();
    void addOneOfEach(const QString &letter) const;
};
