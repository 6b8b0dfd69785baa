#include "printing/designer/ModelTree.h"

#include "foundation/installation/PictureLibrary.h"
#include "reports/designer/LayoutEdits.h"
#include "reports/designer/Palette.h"
#include "reports/designer/References.h"
#include "reports/model/ModelNames.h"

#include <QScopedValueRollback>

namespace {

QList<ReportObject *> listedParts(const ReportObject &object)
{
    const auto *report = qobject_cast<const BandedReport *>(&object);
    if (!report)
        return object.parts<ReportObject>();
    QList<ReportObject *> parts;
    for (ReportBand *band : bandsInOrder(*report))
        parts << (band->group() ? static_cast<ReportObject *>(band->group()) : band);
    for (ReportGroup *group : report->parts<ReportGroup>())
        parts << group;
    QList<ReportObject *> once;
    for (ReportObject *part : std::as_const(parts))
        if (!once.contains(part))
            once << part;
    return once;
}

QString pictureOf(const ReportObject &object)
{
    return qobject_cast<const ReportComponent *>(&object)
               ? paletteEntry(object.metaObject()->className()).picture
           : qobject_cast<const ReportBand *>(&object)  ? PictureName::PartBand
           : qobject_cast<const ReportGroup *>(&object) ? PictureName::PartGroup
                                                        : PictureName::DocStd;
}

} // namespace

ModelTree::ModelTree(ModelEditor &editor) : editor_(editor)
{
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setRootIsDecorated(false);
    setIndentation(fontMetrics().height() * 3 / 4);
    setSelectionMode(ExtendedSelection);
    connect(this, &QTreeWidget::itemSelectionChanged, this, guardedSlot([this] {
                if (!refreshing_)
                    editor_.select(selectedObjects());
            }));
}

void ModelTree::refresh()
{
    const QScopedValueRollback refreshing(refreshing_, true);
    QList<Line> lines;
    outline(editor_.report(), 0, lines);
    if (lines != std::exchange(lines_, lines))
        rebuild();
    if (selectedObjects() != editor_.selection())
        showSelection();
}

void ModelTree::outline(const ReportObject &object, int depth, QList<Line> &lines)
{
    const bool hasCode = std::ranges::any_of(handlersOf(object), [&](const QMetaProperty &handler) {
        return !valueAs<QString>(handler.read(&object)).isEmpty();
    });
    lines.append({pathOf(object), depth,
                  qobject_cast<const BandedReport *>(&object) ? kindForUser(object) : nameForUser(object),
                  pictureOf(object), valueAs<bool>(object.property("Visible"), true), hasCode});
    for (const ReportObject *part : listedParts(object))
        outline(*part, depth + 1, lines);
}

void ModelTree::rebuild()
{
    QSet<QString> opened;
    for (const QTreeWidgetItem *item : std::as_const(items_))
        if (item->isExpanded())
            opened << item->text(0);
    clear();
    items_.clear();

    QHash<QString, QIcon> icons;
    QList<QTreeWidgetItem *> parents{invisibleRootItem()};
    for (const Line &line : std::as_const(lines_)) {
        parents.resize(line.depth + 1);
        auto *item = new QTreeWidgetItem(parents.last(), {line.caption});
        item->setData(0, Qt::UserRole, QVariant::fromValue(line.path));
        if (!icons.contains(line.picture))
            icons[line.picture] = loadResIcon(line.picture);
        item->setIcon(0, icons[line.picture]);
        QFont face;
        face.setBold(line.hasCode);
        face.setItalic(!line.prints);
        item->setFont(0, face);
        if (!line.prints)
            item->setForeground(0, palette().brush(QPalette::Disabled, QPalette::Text));
        item->setExpanded(line.depth == 0 || opened.contains(line.caption));
        parents << item;
        items_ << item;
    }
}

void ModelTree::showSelection()
{
    QItemSelection selection;
    for (const ReportObject *object : editor_.selection()) {
        const auto line = std::ranges::find(std::as_const(lines_), pathOf(*object), &Line::path);
        const QModelIndex index = indexFromItem(items_.value(line - lines_.cbegin()));
        selection.select(index, index);
    }
    if (selection.isEmpty())
        return;
    selectionModel()->setCurrentIndex(selection.first().topLeft(), QItemSelectionModel::NoUpdate);
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    scrollTo(selection.first().topLeft());
}

QList<ReportObject *> ModelTree::selectedObjects() const
{
    QList<ReportObject *> objects;
    for (const QTreeWidgetItem *item : selectedItems())
        objects << editor_.objectAt(item->data(0, Qt::UserRole).value<ObjectPath>());
    return objects;
}
