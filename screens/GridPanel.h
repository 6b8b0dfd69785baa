#pragma once

#include "screens/FormBuilder.h"

class QMenu;
class TEdxTreeList;

/// `grid` under a tool bar with the commands of `menu`, which also becomes its context menu.
Form::Item gridWithCommands(TEdxTreeList &grid, QMenu &menu);
