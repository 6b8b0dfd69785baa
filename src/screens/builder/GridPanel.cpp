#include "screens/builder/GridPanel.h"

#include "controls/commands/BarLists.h"
#include "controls/grids/EditableTreeList.h"

#include <QBoxLayout>

Form::Item gridWithCommands(TEdxTreeList &grid, QMenu &menu)
{
    auto *panel = new QWidget;
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(&grid, 1);
    grid.SetPopupMenu(&menu);
    CreateBarDockFromMenu(*panel, menu, {.showCaptions = true});
    return Form::control(panel).wide().grow();
}
