#include "reports/designer/Properties.h"

#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "reports/designer/ModelEditor.h"
#include "reports/designer/References.h"

#include <span>

namespace {

using enum DesignProperty::Kind;

constexpr auto PaperPath = "Paper";

struct Row {
    const char *path; ///< after "Class::" when it means something else there
    const char *caption;
    DesignProperty::Kind kind = ByType;
    int least = 0;
    int most = 0;
};

constexpr Row General[] = {
    {"objectName", QT_TR_NOOP("Nom"), Name},
    {"Caption", QT_TR_NOOP("Texte")},
    {"Text", QT_TR_NOOP("Texte"), LongText},
    {"Rtf", QT_TR_NOOP("Texte"), FormattedText},
    {"Shows", QT_TR_NOOP("Affiche")},
    {"Title", QT_TR_NOOP("Titre affiché")},
    {"ReportSeries::Kind", QT_TR_NOOP("Type de graphique")},
    {"ReportSeries::Color", QT_TR_NOOP("Couleur")},
    {"Picture", QT_TR_NOOP("Image"), Picture},
    {"FileName", QT_TR_NOOP("Fichier de l'image")},
    {"KeepProportions", QT_TR_NOOP("Garder les proportions")},
    {"Center", QT_TR_NOOP("Centrer l'image")},
    {"Data", QT_TR_NOOP("Contenu du code")},
    {"Symbology", QT_TR_NOOP("Type de code")},
    {"PrintHumanReadable", QT_TR_NOOP("Texte sous les barres")},
    {"Checked", QT_TR_NOOP("Cochée")},
    {"Shape", QT_TR_NOOP("Figure")},
    {"Position", QT_TR_NOOP("Côté tracé")},
    {"Angle", QT_TR_NOOP("Angle en degrés"), ByType, -360, 360},
    {"ColCount", QT_TR_NOOP("Nombre de colonnes"), ByType, 1, 2000},
    {"RowCount", QT_TR_NOOP("Nombre de rangées"), ByType, 1, 2000},
    {"Groups", QT_TR_NOOP("Colonnes du cadre"), Columns},
    {"ShowUpperLine", QT_TR_NOOP("Trait du haut")},
    {"ShowLowerLine", QT_TR_NOOP("Trait du bas")},
    {"KeepLines", QT_TR_NOOP("Traits entre les rangées")},
    {"Series", QT_TR_NOOP("Séries"), Series},
    {"ShowLegend", QT_TR_NOOP("Légende du graphique")},
    {"Visible", QT_TR_NOOP("S'imprime")},
    {"UserName", QT_TR_NOOP("Description")},
};

constexpr Row Data[] = {
    {"DataPipeline", QT_TR_NOOP("Source de données"), Source},
    {"DataField", QT_TR_NOOP("Champ"), Field},
    {"BreakField", QT_TR_NOOP("Grouper par"), Field},
    {"RowField", QT_TR_NOOP("Champ des rangées"), Field},
    {"ColumnField", QT_TR_NOOP("Champ des colonnes"), Field},
    {"YValueSource", QT_TR_NOOP("Champ des valeurs"), Field},
    {"XLabelsSource", QT_TR_NOOP("Champ des libellés"), Field},
    {"XValueSource", QT_TR_NOOP("Champ de tri"), Field},
    {"Values", QT_TR_NOOP("Valeurs fixes"), LongText},
    {"Labels", QT_TR_NOOP("Libellés fixes"), LongText},
    {"Calculation", QT_TR_NOOP("Calcul effectué")},
    {"ResetGroup", QT_TR_NOOP("Groupe totalisé"), Group},
    {"DisplayFormat", QT_TR_NOOP("Format d'affichage"), Pattern},
    {"MarksFormat", QT_TR_NOOP("Format des valeurs"), Pattern},
    {"BlankWhenZero", QT_TR_NOOP("Vide si zéro")},
    {"ShowTotals", QT_TR_NOOP("Avec totaux")},
};

constexpr Row Page[] = {
    {PaperPath, QT_TR_NOOP("Papier"), Paper},
    {"PaperWidth", QT_TR_NOOP("Largeur du papier"), Distance},
    {"PaperHeight", QT_TR_NOOP("Hauteur du papier"), Distance},
    {"MarginLeft", QT_TR_NOOP("Marge gauche"), Distance},
    {"MarginRight", QT_TR_NOOP("Marge droite"), Distance},
    {"MarginTop", QT_TR_NOOP("Marge du haut"), Distance},
    {"MarginBottom", QT_TR_NOOP("Marge du bas"), Distance},
    {"Columns", QT_TR_NOOP("Colonnes d'étiquettes"), ByType, 1, 100},
    {"ColumnPitch", QT_TR_NOOP("Pas des colonnes"), Distance},
    {"NewPage", QT_TR_NOOP("Commence une page")},
    {"ResetPageNo", QT_TR_NOOP("Repart à la page 1")},
    {"RepeatHeader", QT_TR_NOOP("Répète l'en-tête")},
    {"FooterKeepsRow", QT_TR_NOOP("Pied jamais seul")},
};

constexpr Row Place[] = {
    {"Left", QT_TR_NOOP("Depuis la gauche"), Position},
    {"Top", QT_TR_NOOP("Depuis le haut"), Position},
    {"Width", QT_TR_NOOP("Largeur occupée"), Distance},
    {"Height", QT_TR_NOOP("Hauteur occupée"), Distance},
    {"CaptionWidth", QT_TR_NOOP("Largeur des libellés"), Distance},
    {"ColumnWidth", QT_TR_NOOP("Largeur des colonnes"), Distance},
    {"AutoSize", QT_TR_NOOP("Taille automatique")},
    {"Stretch", QT_TR_NOOP("Grandit avec le texte")},
    {"StretchWithParent", QT_TR_NOOP("Grandit avec la bande")},
    {"ShiftWithParent", QT_TR_NOOP("Suit ce qui le précède")},
    {"CollapseWhenEmpty", QT_TR_NOOP("Sans place si vide")},
};

constexpr Row Lettering[] = {
    {"Font.Name", QT_TR_NOOP("Famille de police"), FontName},
    {"Font.Size", QT_TR_NOOP("Taille en points"), ByType, 1, 500},
    {"Font.Bold", QT_TR_NOOP("Gras")},
    {"Font.Italic", QT_TR_NOOP("Italique")},
    {"Font.Underline", QT_TR_NOOP("Souligné")},
    {"Font.StrikeOut", QT_TR_NOOP("Barré")},
    {"Font.Color", QT_TR_NOOP("Couleur du texte")},
    {"Alignment", QT_TR_NOOP("Alignement")},
};

constexpr Row Paint[] = {
    {"Pen.Style", QT_TR_NOOP("Style du trait")},
    {"Pen.Weight", QT_TR_NOOP("Épaisseur en points"), ByType, 0, 100},
    {"Pen.Color", QT_TR_NOOP("Couleur du trait")},
    {"Transparent", QT_TR_NOOP("Fond transparent")},
    {"Color", QT_TR_NOOP("Couleur du fond")},
    {"Brush.Color", QT_TR_NOOP("Couleur du fond")},
    {"HeaderColor", QT_TR_NOOP("Fond des libellés")},
};

constexpr Row Events[] = {
    {"OnStart", QT_TR_NOOP("Au début"), Handler},
    {"OnEndPage", QT_TR_NOOP("En fin de page"), Handler},
    {"OnBeforePrint", QT_TR_NOOP("Avant d'imprimer"), Handler},
    {"OnAfterPrint", QT_TR_NOOP("Après avoir imprimé"), Handler},
    {"OnCalc", QT_TR_NOOP("Au calcul"), Handler},
    {"OnPrint", QT_TR_NOOP("À l'impression"), Handler},
};

constexpr std::pair<const char *, std::span<const Row>> Sections[] = {
    {QT_TR_NOOP("Général"), General},
    {QT_TR_NOOP("Données"), Data},
    {QT_TR_NOOP("Page"), Page},
    {QT_TR_NOOP("Position et taille"), Place},
    {QT_TR_NOOP("Caractères"), Lettering},
    {QT_TR_NOOP("Trait et fond"), Paint},
    {QT_TR_NOOP("Code du modèle"), Events},
};

/// By the key of a value, whichever its enumeration. A key that isn't here is shown as it is.
constexpr std::pair<const char *, const char *> ValueCaptions[] = {
    {"Left", QT_TR_NOOP("À gauche")},
    {"Centre", QT_TR_NOOP("Au centre")},
    {"Right", QT_TR_NOOP("À droite")},
    {"Justified", QT_TR_NOOP("Justifié")},
    {"Top", QT_TR_NOOP("En haut")},
    {"Bottom", QT_TR_NOOP("En bas")},
    {"None", QT_TR_NOOP("Sans trait")},
    {"Solid", QT_TR_NOOP("Continu")},
    {"Dash", QT_TR_NOOP("Tirets")},
    {"Dot", QT_TR_NOOP("Pointillé")},
    {"DashDot", QT_TR_NOOP("Tirets et points")},
    {"Rectangle", QT_TR_NOOP("Rectangle")},
    {"RoundRectangle", QT_TR_NOOP("Rectangle arrondi")},
    {"Ellipse", QT_TR_NOOP("Ellipse")},
    {"Sum", QT_TR_NOOP("Somme")},
    {"Count", QT_TR_NOOP("Comptage")},
    {"Minimum", QT_TR_NOOP("Minimum")},
    {"Maximum", QT_TR_NOOP("Maximum")},
    {"Average", QT_TR_NOOP("Moyenne")},
    {"Date", QT_TR_NOOP("Date")},
    {"Time", QT_TR_NOOP("Heure")},
    {"DateTime", QT_TR_NOOP("Date et heure")},
    {"DocumentName", QT_TR_NOOP("Nom du modèle")},
    {"PageNo", QT_TR_NOOP("Numéro de page")},
    {"PageCount", QT_TR_NOOP("Nombre de pages")},
    {"PageSet", QT_TR_NOOP("1/3")},
    {"PageNoDesc", QT_TR_NOOP("Page 1")},
    {"PageSetDesc", QT_TR_NOOP("Page 1 sur 3")},
    {"Interleaved2of5", QT_TR_NOOP("2 parmi 5 entrelacé")},
    {"QRCode", QT_TR_NOOP("Code QR")},
    {"Money", QT_TR_NOOP("Somme d'argent")},
    {"Integer", QT_TR_NOOP("Nombre entier")},
    {"Real", QT_TR_NOOP("Nombre décimal")},
    {"Text", QT_TR_NOOP("Texte")},
    {"Boolean", QT_TR_NOOP("Oui ou non")},
    {"Bars", QT_TR_NOOP("En barres")},
    {"Line", QT_TR_NOOP("En courbe")},
    {"Pie", QT_TR_NOOP("En secteurs")},
};

struct Sheet {
    const char *name;
    int width;
    int height;
};

constexpr Sheet Sheets[] = {{"A4", 210'000, 297'000},
                            {"A5", 148'000, 210'000},
                            {"A6", 105'000, 148'000},
                            {"A3", 297'000, 420'000},
                            {"DL", 110'000, 220'000}};

QString paperValue(int width, int height)
{
    return QString("%1 %2").arg(width).arg(height);
}

QList<PropertyChoice> sheets()
{
    QList<PropertyChoice> choices;
    for (const Sheet &sheet : Sheets)
        choices << PropertyChoice{paperValue(sheet.width, sheet.height),
                                  Format(tr("%s en hauteur"), QString(sheet.name))}
                << PropertyChoice{paperValue(sheet.height, sheet.width),
                                  Format(tr("%s en largeur"), QString(sheet.name))};
    return choices;
}

QList<PropertyChoice> valuesOf(const QMetaEnum &enumeration)
{
    QList<PropertyChoice> choices;
    for (int i = 0; i < enumeration.keyCount(); ++i)
        choices.append({QString::number(enumeration.value(i)), enumCaption(enumeration.key(i))});
    return choices;
}

QList<PropertyChoice> fixedChoices(const DesignProperty &property)
{
    if (property.kind == Paper)
        return sheets();
    if (property.kind == Pattern)
        return {{"#,##0.00"},
                {"#,##0.00 \"€\""},
                {"#,##0"},
                {"#,##0.####"},
                {"0.## \"%\""},
                {"dd/mm/yyyy"},
                {"d \"de\" mmmm \"de\" yyyy"},
                {"mmmm yyyy"},
                {"hh:nn"}};
    return property.stored.isEnumType() ? valuesOf(property.stored.enumerator()) : QList<PropertyChoice>();
}

void collectStored(const QMetaObject &meta, const QString &prefix, QList<DesignProperty> &found)
{
    for (int i = 0; i < meta.propertyCount(); ++i) {
        const QMetaProperty property = meta.property(i);
        const QString path = prefix + property.name();
        if (property.metaType().flags().testFlag(QMetaType::IsGadget))
            collectStored(*property.metaType().metaObject(), path + '.', found);
        else if (property.isStored())
            found.append(
                {.path = path, .section = tr("Autres propriétés"), .caption = path, .stored = property});
    }
}

QMetaProperty partOf(const QVariant &gadget, const QString &name)
{
    const QMetaObject &meta = *gadget.metaType().metaObject();
    return meta.property(meta.indexOfProperty(name.toUtf8()));
}

void writeProperty(QObject &object, const QString &path, const QVariant &value)
{
    if (path == PaperPath) {
        const QStringList sides = valueAs<QString>(value).split(' ');
        writeProperty(object, "PaperWidth", sides.first().toInt());
        return writeProperty(object, "PaperHeight", sides.last().toInt());
    }
    const QByteArray name = path.section('.', 0, 0).toUtf8();
    QVariant whole = value;
    if (path.contains('.')) {
        whole = object.property(name);
        partOf(whole, path.section('.', 1)).writeOnGadget(whole.data(), value);
    }
    CHECK_INVARIANT(object.setProperty(name, whole));
}

} // namespace

QList<DesignProperty> designProperties(const QMetaObject &meta)
{
    QList<DesignProperty> unsorted;
    collectStored(meta, {}, unsorted);
    // Scripts know a report as "Report", and a sub-report by the component that holds it.
    if (meta.inherits(&BandedReport::staticMetaObject))
        unsorted.removeFirst();
    // A band is of its kind for life.
    if (meta.inherits(&ReportBand::staticMetaObject))
        unsorted.removeOne(DesignProperty{.path = "Kind"});
    // What a field gives is not typed too.
    if (meta.indexOfProperty("DataField") >= 0)
        for (const char *given : {"Picture", "FileName", "Data", "Checked"})
            unsorted.removeOne(DesignProperty{.path = given});
    if (meta.inherits(&TEpReport::staticMetaObject))
        unsorted.append({.path = PaperPath});

    QList<DesignProperty> properties;
    const QString ownPrefix = meta.className() + QString("::");
    for (const auto &[section, rows] : Sections) {
        for (const Row &row : rows) {
            const auto found =
                std::ranges::find(unsorted, QString(row.path).remove(ownPrefix), &DesignProperty::path);
            if (found == unsorted.end())
                continue;
            properties.append(
                {found->path, tr(section), tr(row.caption), row.kind, row.least, row.most, found->stored});
            unsorted.erase(found);
        }
    }
    return properties + unsorted;
}

QList<PropertyChoice> choicesFor(const DesignProperty &property, const QObject &user, const QString &source)
{
    if (property.kind != Source && property.kind != Field && property.kind != Group)
        return fixedChoices(property);
    const QList<DataSource> sources = dataSourcesOf(*enclosing<TEpReport>(&user));
    QList<PropertyChoice> choices;
    if (property.kind == Field) {
        for (const PipelineField &field : findSource(sources, source, user).fields)
            choices.append({field.Name, field.shownName()});
    } else if (property.kind == Source) {
        for (const DataSource &known : sources)
            choices.append({known.name, known.caption});
    } else {
        for (const auto *report = enclosing<BandedReport>(&user); report;
             report = enclosing<BandedReport>(report->parent()))
            for (const ReportGroup *group : report->parts<ReportGroup>())
                choices.append({group->objectName(), group->objectName()});
    }
    const bool inherits = property.kind == Source && !qobject_cast<const BandedReport *>(&user);
    choices.prepend({{},
                     inherits                 ? tr("(celle de l'état)")
                     : property.kind == Group ? tr("(celui de la bande)")
                                              : tr("(rien)")});
    return choices;
}

QString enumCaption(const char *key)
{
    for (const auto &[known, caption] : ValueCaptions)
        if (qstrcmp(known, key) == 0)
            return tr(caption);
    return key;
}

QVariant readProperty(const QObject &object, const QString &path)
{
    if (const auto *report = qobject_cast<const TEpReport *>(&object); report && path == PaperPath)
        return paperValue(report->PaperWidth, report->PaperHeight);
    const QVariant whole = object.property(path.section('.', 0, 0).toUtf8());
    return path.contains('.') ? partOf(whole, path.section('.', 1)).readOnGadget(whole.constData()) : whole;
}

void setSelectionProperty(ModelEditor &editor, const QString &path, const QVariant &value,
                          const QString &series)
{
    const QList<DesignProperty> properties = designProperties(*editor.current().metaObject());
    const auto property = std::ranges::find(properties, path, &DesignProperty::path);
    CHECK_INVARIANT(property != properties.end());
    const auto write = [&] {
        for (ReportObject *object : editor.selection()) {
            writeProperty(*object, path, value);
            // Whoever chooses a background wants to see it.
            if (path == "Color" || path == "Brush.Color")
                writeProperty(*object, "Transparent", false);
        }
    };
    const bool isTyped = QList<int>{QMetaType::QString, QMetaType::Int, QMetaType::Double}.contains(
                             property->stored.typeId()) &&
                         !QList{Source, Field, Group, LongText, FormattedText}.contains(property->kind);
    editor.edit(Format(tr("Modifier « %s »"), property->caption), write, isTyped ? path + series : QString());
}
