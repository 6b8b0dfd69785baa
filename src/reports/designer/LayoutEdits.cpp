#include "reports/designer/LayoutEdits.h"

#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "reports/components/BarCode.h"
#include "reports/components/ChartComponents.h"
#include "reports/components/Containers.h"
#include "reports/components/Memos.h"
#include "reports/components/RuledTable.h"
#include "reports/designer/Palette.h"
#include "reports/designer/References.h"
#include "reports/designer/ViewEdits.h"

#include <QFontMetricsF>
#include <QRegularExpression>

using Printed::BandKind;

namespace {

constexpr int FourPixels = 1058;
constexpr int GapAfterLabel = 2500; ///< at most: what follows begins on a whole millimetre
constexpr int TextWidth = 55'000;
constexpr int PasteOffset = 3000;
constexpr auto ClipboardName = "CopiedComponents";

TEpReport &reportOf(const QObject &object)
{
    return *enclosing<TEpReport>(&object);
}

template <class T>
QList<ReportObject *> asObjects(const QList<T *> &list)
{
    return {list.begin(), list.end()};
}

/// Also when it is there already: it becomes the last child.
void appendTo(QObject &holder, QObject &object)
{
    object.setParent(nullptr);
    object.setParent(&holder);
}

/// Tenths of a millimetre, in which a hand places things, with room for `distance`.
int roundedUp(int distance)
{
    return (distance + 99) / 100 * 100;
}

/// As far right as asked, but with its end within the holder where it fits at all.
int startWithin(const ReportObject &holder, int start, int length)
{
    return std::max(std::min(start, roomAcross(holder) - length), 0);
}

/// A band is stored as high as it is shown.
void fitBandAround(const ReportObject &holder)
{
    if (auto *band = qobject_cast<ReportBand *>(const_cast<ReportObject *>(&holder)))
        band->Height = std::min(std::max(band->Height, contentHeight(*band)), Printed::LargestDistance);
}

ReportComponent &makeComponent(const QString &className, ReportObject &holder, const QString &wantedName)
{
    std::unique_ptr<QObject> made = readObjectText("object " + className + "\nend");
    auto *component = qobject_cast<ReportComponent *>(made.get());
    CHECK_INVARIANT(component);
    component->setObjectName(freshName(reportOf(holder), wantedName));
    if (const QSize size = paletteEntry(className).size; size.isValid())
        component->setArea({0, 0, size.width(), size.height()});
    CHECK_INVARIANT(holder.adoptNested(std::move(made)));
    return *component;
}

/// Gives a new component enough to be seen and understood.
void furnish(ReportComponent &component)
{
    if (component.metaObject()->indexOfProperty("Caption") >= 0)
        component.setProperty("Caption", kindForUser(component));
    if (auto *total = qobject_cast<TEpDBCalc *>(&component))
        total->Alignment = Printed::Alignment::Right;
    if (auto *table = qobject_cast<TEpTableau *>(&component))
        table->Groups.first().Columns = TEpColumns(2, {.Width = table->Width / 3});
    if (auto *subReport = qobject_cast<TEpSubReport *>(&component))
        makeBand(subReport->Report(), BandKind::Detail);
}

/// From the top left corner of its band.
QRect inBand(const ReportComponent &component)
{
    QRect rect(component.Left, component.Top, component.Width, component.Height);
    for (auto *region = qobject_cast<TEpRegion *>(component.parent()); region;
         region = qobject_cast<TEpRegion *>(region->parent()))
        rect.translate(region->Left, region->Top);
    return rect;
}

int shiftToAlign(int start, int length, int targetStart, int targetLength, int halves)
{
    return targetStart - start + (targetLength - length) * halves / 2;
}

void restack(ModelEditor &editor, const QString &caption, bool selectedOnTop)
{
    const QList<ReportComponent *> selected = editor.selectedComponents();
    editor.edit(caption, [&] {
        QSet<QObject *> holders;
        for (const ReportComponent *component : selected)
            holders << component->parent();
        for (QObject *holder : std::as_const(holders))
            for (QObject *child : QObjectList(holder->children()))
                if (selected.contains(child) == selectedOnTop)
                    appendTo(*holder, *child);
    });
}

std::unique_ptr<QObject> readCopied(const QString &text)
{
    try {
        std::unique_ptr<QObject> copied = readObjectText(text);
        if (qobject_cast<TEpRegion *>(copied.get()) && copied->objectName() == ClipboardName)
            return copied;
    } catch (const Error &) {
        // Why somebody else's text is no object text is of no use to the user.
    }
    throw Error(tr("Le presse-papiers ne contient pas de composants d'un modèle."));
}

bool hidesAnother(const ReportComponent &pasted, const ReportObject &holder)
{
    return std::ranges::any_of(holder.parts<ReportComponent>(), [&](const ReportComponent *other) {
        return other->Left == pasted.Left && other->Top == pasted.Top;
    });
}

} // namespace

ReportComponent &TEpLayoutFactory::CreateLabel(ReportObject &holder, const QString &caption,
                                               const ReportFont &font)
{
    auto &label = holder.add<TEpLabel>(freshName(reportOf(holder), "Titulo " + caption));
    const QFontMetricsF metrics(font.toFont());
    label.Caption = caption;
    label.Font = font;
    label.Width = roundedUp(Printed::unitsOfDots(std::ceil(metrics.horizontalAdvance(caption)) + 2));
    label.Height = roundedUp(Printed::unitsOfDots(metrics.height()) + FourPixels);
    return label;
}

QString TEpLayoutFactory::DataComponentClass(const ViewTerm &field)
{
    return field.type == varBytes ? "TEpDBImage" : field.isLongText ? "TEpDBMemo" : "TEpDBText";
}

// Bands and groups

ReportBand &makeBand(BandHolder &holder, BandKind kind)
{
    constexpr int millimetres[] = {60, 20, 20, 10, 7, 10, 12, 15};
    ReportBand &band = holder.addBand(kind, millimetres[int(kind)] * 1000);
    band.setObjectName(freshName(reportOf(holder), kindForUser(band)));
    return band;
}

QList<ReportBand *> bandsInOrder(const BandedReport &report)
{
    QList<ReportBand *> bands{report.band(BandKind::Detail)};
    const QList<ReportGroup *> groups = report.parts<ReportGroup>();
    for (auto group = groups.crbegin(); group != groups.crend(); ++group) {
        bands.prepend((*group)->band(BandKind::GroupHeader));
        bands.append((*group)->band(BandKind::GroupFooter));
    }
    bands = QList{report.band(BandKind::Title), report.band(BandKind::Header)} + bands;
    bands << report.band(BandKind::Summary) << report.band(BandKind::Footer)
          << report.band(BandKind::PageStyle);
    bands.removeAll(nullptr);
    return bands;
}

int contentHeight(const ReportObject &holder)
{
    int height = 0;
    for (const ReportComponent *component : holder.parts<ReportComponent>())
        height = std::max(height, component->area().bottom());
    return height;
}

int roomAcross(const ReportObject &holder)
{
    const auto sound = [](int distance) { return std::clamp(distance, 0, Printed::LargestDistance); };
    if (const auto *region = qobject_cast<const TEpRegion *>(&holder))
        return sound(region->Width);
    if (const auto *subReport = enclosing<TEpSubReport>(&holder))
        return sound(subReport->Width);
    const TEpReport &report = reportOf(holder);
    return sound(sound(report.PaperWidth) - sound(report.MarginLeft) - sound(report.MarginRight));
}

BandHolder *placeForBand(const ModelEditor &editor, BandKind kind)
{
    BandedReport &scope = editor.scope();
    if (kind != BandKind::GroupHeader && kind != BandKind::GroupFooter)
        return scope.band(kind) || (kind == BandKind::PageStyle && scope.parent()) ? nullptr : &scope;
    QList<ReportGroup *> groups = scope.parts<ReportGroup>();
    std::ranges::stable_partition(groups, [&](QObject *group) { return isWithin(&editor.current(), group); });
    const auto lacking = std::ranges::find_if(groups, [&](ReportGroup *group) { return !group->band(kind); });
    return lacking == groups.end() ? nullptr : *lacking;
}

void addBand(ModelEditor &editor, BandKind kind)
{
    if (BandHolder *holder = placeForBand(editor, kind))
        editor.edit(tr("Ajouter une bande"), [&] { editor.select({&makeBand(*holder, kind)}); });
}

void addGroup(ModelEditor &editor, const QString &breakField)
{
    editor.edit(tr("Ajouter un groupe"), [&] {
        BandedReport &scope = editor.scope();
        if (ReportDataView *view = findView(editor.report(), scope.DataPipeline))
            sortForGroup(*view, breakField, scope.parts<ReportGroup>().size());
        auto &group = scope.add<ReportGroup>(freshName(editor.report(), tr("Groupe")));
        group.BreakField = breakField;
        makeBand(group, BandKind::GroupHeader);
        makeBand(group, BandKind::GroupFooter);
        editor.select({&group});
    });
}

void setBandHeight(ModelEditor &editor, ReportBand &band, int height)
{
    editor.edit(tr("Changer la hauteur de la bande"), [&] {
        band.Height = std::max(height, 0);
        fitBandAround(band);
        editor.select({&band});
    });
}

// Components

ReportObject *currentHolder(const ModelEditor &editor)
{
    const BandedReport &scope = editor.scope();
    for (QObject *object = &editor.current(); object != &scope; object = object->parent())
        if (qobject_cast<ReportBand *>(object) || qobject_cast<TEpRegion *>(object))
            return static_cast<ReportObject *>(object);
    ReportBand *detail = scope.band(BandKind::Detail);
    return detail ? detail : bandsInOrder(scope).value(0);
}

void placeComponent(ModelEditor &editor, const QString &className, ReportObject &holder, QPoint at,
                    QSize size)
{
    editor.edit(tr("Ajouter un composant"), [&] {
        ReportComponent &component = makeComponent(className, holder, paletteEntry(className).caption);
        int left = at.x();
        if (!size.isValid()) {
            size = {component.Width, component.Height};
            left = startWithin(holder, left, size.width());
        }
        component.setArea({left, at.y(), size.width(), size.height()});
        furnish(component);
        fitBandAround(holder);
        editor.select({&component});
    });
}

void placeField(ModelEditor &editor, const OfferedField &offered, ReportObject &holder, QPoint at)
{
    editor.edit(tr("Ajouter un champ"), [&] {
        QString name = offered.field;
        ViewTerm term;
        if (ReportDataView *view = findView(editor.report(), offered.source)) {
            term = findTerm(termsOf(*view, editor.dictionary()), *view, offered.table, offered.field);
            name = offered.table.isEmpty() ? name : includeColumn(*view, term);
        }
        const QList<DataSource> sources = dataSourcesOf(editor.report());
        const QString alias = findSource(sources, offered.source, holder).aliasOf(name);

        // The number that keeps an alias unique is not for the reader.
        static const QRegularExpression number(R"( \(\d+\)$)");
        ReportComponent &label = TEpLayoutFactory::CreateLabel(holder, QString(alias).remove(number), {});
        label.setArea({at.x(), at.y(), label.Width, label.Height});
        ReportComponent &data = makeComponent(TEpLayoutFactory::DataComponentClass(term), holder, alias);
        auto *text = qobject_cast<TextComponent *>(&data);
        data.setArea({(label.area().right() + GapAfterLabel) / 1000 * 1000, at.y(), data.Width,
                      text ? label.Height : data.Height});
        if (term.type == varString)
            data.Width = std::max(data.Width, TextWidth);
        const int back = label.Left - startWithin(holder, label.Left, data.area().right() - label.Left);
        label.Left -= back;
        data.Left -= back;
        if (text && term.isNumber())
            text->Alignment = Printed::Alignment::Right;
        dynamic_cast<FieldBinding &>(data) = {
            findSource(sources, {}, holder).name == offered.source ? QString() : offered.source, name};
        fitBandAround(holder);
        editor.select({&data, &label});
    });
}

QPoint stoppedAtEdges(const QList<ReportComponent *> &components, QPoint by)
{
    for (const ReportComponent *component : components)
        by = {std::max(by.x(), -std::max(component->Left, 0)),
              std::max(by.y(), -std::max(component->Top, 0))};
    return by;
}

void moveSelection(ModelEditor &editor, QPoint by, ReportObject *into, const QString &series)
{
    const QList<ReportComponent *> components = editor.selectedComponents();
    by = stoppedAtEdges(components, by);
    const auto move = [&] {
        for (ReportComponent *component : components) {
            component->Left += by.x();
            component->Top += by.y();
            if (into && into != component->parent())
                appendTo(*into, *component);
        }
        if (into)
            fitBandAround(*into);
    };
    editor.edit(tr("Déplacer"), move, series);
}

PaperArea withEdgesMoved(PaperArea area, Qt::Edges edges, QPoint by)
{
    const auto move = [](int &start, int &length, int step, bool atStart, bool atEnd) {
        if (atStart) {
            step = std::clamp(step, -std::max(start, 0), length);
            start += step;
            length -= step;
        } else if (atEnd) {
            length = std::max(length + step, 0);
        }
    };
    move(area.left, area.width, by.x(), edges & Qt::LeftEdge, edges & Qt::RightEdge);
    move(area.top, area.height, by.y(), edges & Qt::TopEdge, edges & Qt::BottomEdge);
    return area;
}

void resizeSelection(ModelEditor &editor, Qt::Edges edges, QPoint by, const QString &series)
{
    const auto resize = [&] {
        for (ReportComponent *component : editor.selectedComponents()) {
            component->setArea(withEdgesMoved(component->area(), edges, by));
            if (auto *label = qobject_cast<TRotatedLabel *>(component))
                label->AutoSize = false;
        }
    };
    editor.edit(tr("Changer la taille"), resize, series);
}

void alignSelection(ModelEditor &editor, Qt::AlignmentFlag alignment)
{
    const QList<ReportComponent *> components = editor.selectedComponents();
    const int halves = alignment & Qt::AlignCenter                      ? 1
                       : alignment & (Qt::AlignRight | Qt::AlignBottom) ? 2
                                                                        : 0;
    editor.edit(tr("Aligner"), [&] {
        for (ReportComponent *component : components) {
            const QRect own = inBand(*component), target = inBand(*components.first());
            if (alignment & Qt::AlignHorizontal_Mask)
                component->Left += shiftToAlign(own.x(), own.width(), target.x(), target.width(), halves);
            else if (enclosing<ReportBand>(component) == enclosing<ReportBand>(components.first()))
                component->Top += shiftToAlign(own.y(), own.height(), target.y(), target.height(), halves);
        }
    });
}

void bringSelectionToFront(ModelEditor &editor)
{
    restack(editor, tr("Mettre au premier plan"), true);
}

void sendSelectionToBack(ModelEditor &editor)
{
    restack(editor, tr("Mettre à l'arrière-plan"), false);
}

QList<ReportObject *> deletableSelection(const ModelEditor &editor)
{
    QList<ReportObject *> objects = editor.selection();
    objects.removeOne(&editor.scope());
    return objects;
}

void deleteSelection(ModelEditor &editor)
{
    const QList<ReportObject *> objects = deletableSelection(editor);
    if (objects.isEmpty())
        return;
    editor.edit(tr("Supprimer"), [&] {
        BandedReport &scope = editor.scope();
        const QPointer holder = static_cast<ReportObject *>(objects.first()->parent());
        for (const QPointer<ReportObject> &object :
             QList<QPointer<ReportObject>>(objects.begin(), objects.end()))
            delete object;
        editor.select({holder ? holder.data() : &scope});
    });
}

QString copySelection(const ModelEditor &editor)
{
    const QList<ReportComponent *> selected = editor.selectedComponents();
    TEpRegion copied;
    copied.setObjectName(ClipboardName);
    for (const ReportComponent *component : editor.scope().findChildren<ReportComponent *>())
        if (selected.contains(component))
            copied.adoptNested(readObjectText(writeObjectText(*component)));
    return writeObjectText(copied);
}

void pasteComponents(ModelEditor &editor, const QString &text)
{
    const std::unique_ptr<QObject> copied = readCopied(text);
    const QList<ReportComponent *> components = static_cast<TEpRegion &>(*copied).parts<ReportComponent>();
    ReportObject *holder = currentHolder(editor);
    if (!holder || components.isEmpty())
        return;
    // The copy of a region that is still selected belongs beside it.
    if (auto *region = qobject_cast<TEpRegion *>(holder);
        region && copied->findChild<TEpRegion *>(region->objectName()))
        holder = static_cast<ReportObject *>(region->parent());

    editor.edit(tr("Coller"), [&] {
        for (ReportComponent *component : components)
            component->checkArea();
        while (hidesAnother(*components.first(), *holder))
            for (ReportComponent *component : components)
                component->setArea({component->Left + PasteOffset, component->Top + PasteOffset,
                                    component->Width, component->Height});
        QList<std::pair<QObject *, QString>> names;
        for (QObject *object : copied->findChildren<QObject *>())
            if (!object->objectName().isEmpty())
                names.append({object, object->objectName()});
        for (const auto &[object, name] : names)
            object->setObjectName({});
        for (ReportComponent *component : components)
            appendTo(*holder, *component);
        static const QRegularExpression number(R"(\d+$)");
        for (auto &[object, name] : names)
            object->setObjectName(hasObjectNamed(editor.report(), name)
                                      ? freshName(editor.report(), name.remove(number))
                                      : name);
        fitBandAround(*holder);
        editor.select(asObjects(components));
    });
}
