#pragma once

// What a print screen declares about its criteria.

#include <QList>
#include <QString>

inline constexpr char PropertyTab[] = "tabProperty";

/// The kinds of criterion that every print screen knows; the product's are in PrintScreenTable.h.
namespace Criterion {
inline constexpr int Period = 2000;
inline constexpr int EndPeriod = 2001;
} // namespace Criterion

struct TOptionsParam {
    int Id = 0;
    QString Table;
    QString Field;
    QString Tab = PropertyTab;
    int Extra = -1;          ///< the tab on which the look-up's list opens
    QString Caption;         ///< of a period; empty: the usual one
    bool MasterOnly = false; ///< it leaves detail views alone
};

class TOptionsParams : public QList<TOptionsParam> {
public:
    void AddCriterion(const TOptionsParam &criterion) { append(criterion); }
    /// Null when that kind isn't declared.
    const TOptionsParam *FindCriterion(int id) const
    {
        const auto found = std::ranges::find(*this, id, &TOptionsParam::Id);
        return found == end() ? nullptr : &*found;
    }
};

struct TRegTab {
    QString Name;
    QString Caption;
};
using TRegTabs = QList<TRegTab>;
