#pragma once

// Which page of the help belongs to a widget. Contexts are numbers above 0.

#include <functional>

class QWidget;

void setHelpContext(QWidget &widget, int context);
/// Its own, or else that of the nearest parent that has one; 0 when none has. A dialog without one is
/// explained with the window that it stands over.
int helpContextOf(const QWidget *widget);

/// The main window installs what opens the help; until then `showHelp` does nothing.
void setHelpViewer(std::function<void(int context)> viewer);
void showHelp(int context);
