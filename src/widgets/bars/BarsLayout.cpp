// The saved form of the bars: a section for each bar and sub-menu, a line for each link.
//
//     [Bar Application]
//     Visible=1
//     Edge=Top
//     Position=0
//     NewRow=0
//     Item1=FileNew
//     Item2=FileOpen,group,hidden

#include "foundation/installation/Paths.h"
#include "platform/files/IniFile.h"
#include "widgets/bars/Bars.h"

#include <QMainWindow>
#include <QToolBar>

namespace {

constexpr std::pair<Qt::ToolBarArea, const char *> Edges[] = {{Qt::TopToolBarArea, "Top"},
                                                              {Qt::BottomToolBarArea, "Bottom"},
                                                              {Qt::LeftToolBarArea, "Left"},
                                                              {Qt::RightToolBarArea, "Right"}};

QString sectionOf(const Bar &bar)
{
    return "Bar " + bar.name();
}

QString linkKey(qsizetype position)
{
    return "Item" + QString::number(position + 1);
}

QList<std::pair<QString, BarLinks *>> sectionsOf(const BarManager &manager)
{
    QList<std::pair<QString, BarLinks *>> sections;
    for (Bar *bar : manager.bars())
        sections.append({sectionOf(*bar), bar});
    for (BarItem *item : manager.items()) {
        if (auto *subMenu = dynamic_cast<BarSubMenu *>(item))
            sections.append({"Menu " + item->name(), subMenu});
    }
    return sections;
}

QString linkText(const BarLink &link)
{
    return link.item->name() + (link.beginsGroup ? ",group" : "") + (link.visible ? "" : ",hidden") +
           (link.addedByUser ? ",added" : "");
}

qsizetype positionOf(const BarItem *item, const QList<BarLink> &links)
{
    const auto found = std::ranges::find(links, item, &BarLink::item);
    return found == links.end() ? -1 : found - links.begin();
}

QList<BarLink> mergedLinks(const BarManager &manager, QList<BarLink> built, const IniFile &layout,
                           const QString &section)
{
    built.removeIf([](const BarLink &link) { return link.addedByUser; });

    QList<BarLink> links;
    for (int position = 0; layout.contains(section, linkKey(position)); ++position) {
        const QStringList words = layout.value(section, linkKey(position)).split(',');
        BarItem *item = manager.findItem(words.first());
        if (!item || positionOf(item, links) >= 0)
            continue;
        const bool isBuilt = positionOf(item, built) >= 0;
        // The user adds no sub-menus, so none can come to hold itself.
        if (isBuilt || (words.contains("added") && !dynamic_cast<BarSubMenu *>(item)))
            links.append({item, !words.contains("hidden"), words.contains("group"), !isBuilt});
    }

    qsizetype previous = -1;
    for (const BarLink &link : std::as_const(built)) {
        if (const qsizetype position = positionOf(link.item, links); position >= 0)
            previous = position;
        else
            links.insert(++previous, link);
    }
    return links;
}

QMainWindow *windowOf(const Bar &bar)
{
    return bar.toolBar() ? qobject_cast<QMainWindow *>(bar.toolBar()->parent()) : nullptr;
}

QList<Bar *> movableBars(const BarManager &manager)
{
    QList<Bar *> bars = manager.bars();
    bars.removeIf([](const Bar *bar) { return !windowOf(*bar); });
    return bars;
}

/// Row by row from the edge inwards, then along the row.
std::tuple<int, int, int> placeOf(const Bar *bar)
{
    const Qt::ToolBarArea edge = windowOf(*bar)->toolBarArea(bar->toolBar());
    const QPoint at = bar->toolBar()->pos();
    const int inwards = edge == Qt::TopToolBarArea || edge == Qt::LeftToolBarArea ? 1 : -1;
    if (bar->toolBar()->orientation() == Qt::Horizontal)
        return {edge, inwards * at.y(), at.x()};
    return {edge, inwards * at.x(), at.y()};
}

void writePlaces(const BarManager &manager, IniFile &layout)
{
    QList<Bar *> bars = movableBars(manager);
    std::ranges::stable_sort(bars, {}, placeOf);
    for (int position = 0; const Bar *bar : std::as_const(bars)) {
        const QString section = sectionOf(*bar);
        layout.setBoolean(section, "Visible", bar->isVisible());
        for (const auto &[edge, name] : Edges) {
            if (edge == windowOf(*bar)->toolBarArea(bar->toolBar()))
                layout.setValue(section, "Edge", name);
        }
        layout.setInteger(section, "Position", position++);
        layout.setBoolean(section, "NewRow", windowOf(*bar)->toolBarBreak(bar->toolBar()));
    }
}

void applyPlaces(const BarManager &manager, const IniFile &layout)
{
    QList<Bar *> bars = movableBars(manager);
    std::ranges::stable_sort(bars, {}, [&](Bar *bar) { return layout.integer(sectionOf(*bar), "Position"); });
    for (Bar *bar : std::as_const(bars)) {
        const QString section = sectionOf(*bar);
        const bool visible = layout.boolean(section, "Visible", bar->isVisible());
        QMainWindow &window = *windowOf(*bar);
        for (const auto &[edge, name] : Edges) {
            if (layout.value(section, "Edge") != name)
                continue;
            window.removeToolBarBreak(bar->toolBar());
            window.addToolBar(edge, bar->toolBar());
            if (layout.boolean(section, "NewRow"))
                window.insertToolBarBreak(bar->toolBar());
        }
        bar->setVisible(visible);
    }
}

} // namespace

IniFile BarManager::layout() const
{
    IniFile layout;
    writePlaces(*this, layout);
    for (const auto &[section, content] : sectionsOf(*this)) {
        for (qsizetype position = 0; const BarLink &link : content->links())
            layout.setValue(section, linkKey(position++), linkText(link));
    }
    return layout;
}

void BarManager::applyLayout(const IniFile &layout)
{
    for (const auto &[section, content] : sectionsOf(*this)) {
        if (layout.hasSection(section))
            content->setLinks(mergedLinks(*this, content->links(), layout, section));
    }
    applyPlaces(*this, layout);
}

void BarManager::saveLayout(const QString &fileName) const
{
    ForceFolders(folderOf(fileName));
    layout().save(fileName);
}

void BarManager::loadLayout(const QString &fileName)
{
    applyLayout(IniFile::load(fileName));
}
