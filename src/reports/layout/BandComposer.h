#pragma once

#include "reports/layout/Strip.h"
#include "reports/model/ReportComponent.h"

/// What composing a band needs of the run around it.
class ComposerServices {
public:
    virtual ~ComposerServices() = default;

    virtual ReportPipeline &pipeline(const QString &name) const = 0;
    virtual QVariant total(const ReportComponent &component, const ReportBand &band,
                           const FieldBinding &binding, Printed::Calculation calculation,
                           const QString &group) = 0;
    virtual QVariant run(ReportObject &object, const char *event, const QString &source) = 0;
    virtual const ReportEnvironment &environment() const = 0;
    /// All that a sub-report prints, as one strip.
    virtual Strip stack(BandedReport &report) = 0;
};

/// The part of a band from `top` down to `bottom`, with the components that stand in it.
struct BandSection {
    ReportBand &band;
    QList<ReportComponent *> components;
    int top = 0;
    int bottom = 0;
};

/// Lays out the components for the present rows, each below what has grown above it. Throws `ModelError`.
Strip composeBand(const BandSection &section, Printed::BandKind mainBand, ComposerServices &services);
