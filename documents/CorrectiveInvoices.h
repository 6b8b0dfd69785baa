#pragma once

#include "documents/AppObjDBVyPceVte.h"

/// The invoice that replaces a corrected one.
class TVyPceAchVteFactRectif : public TVyPceAchVte {
public:
    using TVyPceAchVte::TVyPceAchVte;
};

class TVyPceVteFactRectif : public TVyPceAchVteFactRectif {
public:
    static constexpr int NavigatorType = DocType::SalesCorrective;
    using TVyPceAchVteFactRectif::TVyPceAchVteFactRectif;
};

class TVyPceAchFactRectif : public TVyPceAchVteFactRectif {
public:
    static constexpr int NavigatorType = DocType::PurchaseCorrective;
    using TVyPceAchVteFactRectif::TVyPceAchVteFactRectif;
};
