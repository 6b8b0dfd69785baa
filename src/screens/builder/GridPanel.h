#pragma once

#include "screens/builder/FormBuilder.h"

class QMenu;
class TEdxTreeList;

/// `grid` under a tool bar with the commands of `menu`, which also becomes its context menu.
Form::Item gridWithCommands(TEdxTreeList &grid, QMenu &menu);
