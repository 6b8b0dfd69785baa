#pragma once

#include "reports/components/Graphics.h"
#include "reports/model/Bands.h"

/// Components that show, move and grow together, and push down only what lies below the whole region.
class TEpRegion : public FilledComponent {
    Q_OBJECT

public:
    TEpRegion() { Pen = ReportPen::none(); }

    bool canHold(const QObject &object) const override;
    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// A report inside a band, as high as what it prints; without rows it prints nothing.
///
/// Standing alone across a detail or summary band it flows from page to page, repeating its headers. Beside
/// other components, in a region or in any other band it is one block, which is kept on one page if it can
/// be.
class TEpSubReport : public ReportComponent {
    Q_OBJECT

public:
    /// Made when it is first asked for.
    BandedReport &Report();

    bool canHold(const QObject &object) const override;
    int layOut(LayoutContext &context, const PaperArea &area) override;
};
