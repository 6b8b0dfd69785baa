#include "reports/designer/Palette.h"

#include "pictures/Pictures.h"
#include "platform/Translation.h"
#include "reports/Report.h"

namespace {

using namespace PictureName;

struct Row {
    const char *className;
    const char *caption;
    const char *picture;
    QSize millimetres = {};
};

constexpr Row Rows[] = {
    {"TEpLabel", QT_TR_NOOP("Étiquette"), PartLabel},
    {"TEpMemo", QT_TR_NOOP("Texte long"), PartMemo, {60, 14}},
    {"TEpRichText", QT_TR_NOOP("Texte mis en forme"), PartRichText, {60, 14}},
    {"TEpSystemVariable", QT_TR_NOOP("Date ou page"), PartSystemVariable},
    {"TEpVariable", QT_TR_NOOP("Variable"), PartVariable},
    {"TEpImage", QT_TR_NOOP("Image"), PartImage, {30, 20}},
    {"TEpShape", QT_TR_NOOP("Figure"), PartShape, {30, 15}},
    {"TEpLine", QT_TR_NOOP("Trait"), PartLine, {50, 0}},
    {"TEpBarCode", QT_TR_NOOP("Code à barres"), PartBarCode},
    {"TEpChart", QT_TR_NOOP("Graphique"), PartChart},
    {"TEpCheckBox", QT_TR_NOOP("Case à cocher"), PartCheckBox},
    {"TEpTableau", QT_TR_NOOP("Cadre de tableau"), PartTable, {90, 7}},
    {"TRotatedLabel", QT_TR_NOOP("Étiquette inclinée"), PartRotatedLabel},
    {"TSimpleGrid", QT_TR_NOOP("Quadrillage"), PartGrid},
    {"TEpDBText", QT_TR_NOOP("Champ"), PartDataText},
    {"TEpDBMemo", QT_TR_NOOP("Champ de texte long"), PartDataMemo, {60, 9}},
    {"TEpDBRichText", QT_TR_NOOP("Champ mis en forme"), PartDataRichText, {60, 9}},
    {"TEpDBCalc", QT_TR_NOOP("Total"), PartDataTotal},
    {"TEpDBImage", QT_TR_NOOP("Champ d'image"), PartDataImage, {30, 20}},
    {"TEpDBBarCode", QT_TR_NOOP("Champ en code à barres"), PartDataBarCode},
    {"TEpDPChart", QT_TR_NOOP("Graphique de champs"), PartDataChart},
    {"TEpDBChart", QT_TR_NOOP("Graphique de la base"), PartDataChart},
    {"TEpDBCheckBox", QT_TR_NOOP("Champ à cocher"), PartDataCheckBox},
    {"TEpRegion", QT_TR_NOOP("Zone groupée"), PartRegion, {60, 20}},
    {"TEpSubReport", QT_TR_NOOP("Sous-état"), PartSubReport, {120, 10}},
    {"TEpCrossTab", QT_TR_NOOP("Tableau croisé"), PartCrossTab, {130, 20}},
};

QString pageCaption(const QString &page)
{
    return page == "Standard Components" ? tr("Composants de base")
           : page == "Data Components"   ? tr("Composants de données")
                                         : tr("Composants avancés");
}

} // namespace

QList<PalettePage> palettePages()
{
    QList<PalettePage> pages;
    for (const PaletteItem &item : reportPalette()) {
        if (pages.isEmpty() || pages.last().caption != pageCaption(item.page))
            pages.append({pageCaption(item.page), {}});
        pages.last().entries << paletteEntry(item.className);
    }
    return pages;
}

PaletteEntry paletteEntry(const QString &className)
{
    for (const Row &row : Rows)
        if (className == QLatin1String(row.className))
            return {className, tr(row.caption), row.picture, row.millimetres * 1000};
    return {className, className, {}, {}};
}
