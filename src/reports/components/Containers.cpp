#include "reports/components/Containers.h"

bool TEpRegion::canHold(const QObject &object) const
{
    return qobject_cast<const ReportComponent *>(&object);
}

int TEpRegion::layOut(LayoutContext &context, const PaperArea &area)
{
    const int height = context.layOutParts(*this, area);
    if (!Transparent || Pen.Style != Printed::Stroke::None)
        context.drawBehind({area.left, area.top, area.width, height}, DrawShape{Pen, fill()});
    return height;
}

BandedReport &TEpSubReport::Report()
{
    return children().isEmpty() ? add<BandedReport>() : *parts<BandedReport>().first();
}

bool TEpSubReport::canHold(const QObject &object) const
{
    return object.metaObject() == &BandedReport::staticMetaObject && children().isEmpty();
}

int TEpSubReport::layOut(LayoutContext &context, const PaperArea &area)
{
    return context.layOutReport(Report(), area);
}
