#include "reports/model/ReportComponent.h"

void ReportComponent::checkArea() const
{
    constexpr int Limit = Printed::LargestDistance;
    if (std::min(Left, Top) < -Limit || std::min(Width, Height) < 0 ||
        std::max({Left, Top, Width, Height}) > Limit)
        throw Error(tr("la position ou la taille n'est pas valide."));
}
