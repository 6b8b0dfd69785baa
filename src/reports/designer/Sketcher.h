#pragma once

#include "reports/designer/References.h"
#include "reports/page/ReportPage.h"

class ReportComponent;

/// Lays components out for the designer, as they print but without rows and without running a script: what
/// would come from a row is shown by the alias of its field. It changes no stored property and never throws.
class Sketcher {
public:
    /// Knows the sources as they are now.
    explicit Sketcher(const TEpReport &report) : report_(report), sources_(dataSourcesOf(report)) {}

    /// At that size, from the origin, and without the components that a region holds.
    std::vector<DrawCommand> sketch(ReportComponent &component, QSize size) const;
    /// The alias of the field that it shows, or by which it groups.
    QString aliasFor(const QObject &user, const QString &source, const QString &field) const;

private:
    class Context;

    const TEpReport &report_;
    QList<DataSource> sources_;
};
