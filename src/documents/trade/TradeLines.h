#pragma once

#include "documents/base/DocumentLines.h"

class TVyPceAchVte;

/// The lines of a sales or purchase document. A copied line has had nothing delivered, unless a note is being
/// invoiced; a purchase line reacts to its supplier's reference, its lead time and its delivery date.
class TVyTreeListPceAchVte : public TVyTreeListPce {
public:
    using TVyTreeListPce::TVyTreeListPce;

protected:
    void CopyLine(const TVyNodePce &source, TVyNodePce &target, bool keepAmounts) override;
    void DoLineCellChanged(TVyNodePce &line, const TreeColumn &column) override;
};
