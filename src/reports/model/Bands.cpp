#include "reports/model/Bands.h"

#include "reports/model/ReportComponent.h"

using Printed::BandKind;

namespace {

bool belongsToGroups(BandKind kind)
{
    return kind == BandKind::GroupHeader || kind == BandKind::GroupFooter;
}

} // namespace

QString ReportBand::Caption() const
{
    constexpr const char *captions[] = {QT_TR_NOOP("Fond de page"),    QT_TR_NOOP("Titre de l'état"),
                                        QT_TR_NOOP("En-tête de page"), QT_TR_NOOP("En-tête de groupe"),
                                        QT_TR_NOOP("Détail"),          QT_TR_NOOP("Pied de groupe"),
                                        QT_TR_NOOP("Pied de page"),    QT_TR_NOOP("Résumé")};
    const QString caption = tr(captions[int(Kind)]);
    return group() && !group()->BreakField.isEmpty() ? caption + " (" + group()->BreakField + ')' : caption;
}

ReportGroup *ReportBand::group() const
{
    return qobject_cast<ReportGroup *>(parent());
}

QString ReportBand::place() const
{
    return objectName().isEmpty() ? Caption() : objectName();
}

bool ReportBand::canHold(const QObject &object) const
{
    return qobject_cast<const ReportComponent *>(&object);
}

ReportBand *BandHolder::band(BandKind kind) const
{
    for (QObject *child : children())
        if (auto *band = qobject_cast<ReportBand *>(child); band && band->Kind == kind)
            return band;
    return nullptr;
}

ReportBand &BandHolder::addBand(BandKind kind, int height, const QString &name)
{
    auto band = std::make_unique<ReportBand>();
    ReportBand &added = *band;
    added.setObjectName(name);
    added.Kind = kind;
    added.Height = height;
    CHECK_INVARIANT(adoptNested(std::move(band)));
    return added;
}

bool ReportGroup::canHold(const QObject &object) const
{
    const auto *offered = qobject_cast<const ReportBand *>(&object);
    return offered && belongsToGroups(offered->Kind) && !band(offered->Kind);
}

bool BandedReport::canHold(const QObject &object) const
{
    if (const auto *offered = qobject_cast<const ReportBand *>(&object))
        return !belongsToGroups(offered->Kind) && !band(offered->Kind);
    return qobject_cast<const ReportGroup *>(&object);
}
