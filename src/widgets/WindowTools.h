#pragma once

#include <QList>
#include <QRect>

class QFileDialog;
class QMdiArea;
class QMdiSubWindow;
class QScrollArea;
class QWidget;

/// Whether a child window of the main window is maximized.
bool AnyMDIChildMaximized();

/// In the order in which they were opened, without those that are hidden or closing.
QList<QMdiSubWindow *> openChildWindows(const QMdiArea &area);
/// Shows it, restores it if it is minimized, and makes it the active one.
void bringForward(QMdiSubWindow &window);

/// Whether the control has the focus of its window. Unlike `hasFocus`, it stays true while the user moves
/// through a context menu, which borrows the focus.
bool holdsFocus(const QWidget &control);

/// Makes the columns of Qt's own file dialog easy to read. The desktop's is left as it is.
void widenFileDialog(QFileDialog &dialog);

// The rest of the interface, which nothing in the program calls.

/// The smallest rectangle that holds the origin and every control of the scroll box.
QRect GetControlsBounds(const QScrollArea &scrollBox);
