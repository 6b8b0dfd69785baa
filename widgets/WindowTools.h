#pragma once

#include <QRect>

class QScrollArea;

/// Whether a child window of the main window is maximized.
bool AnyMDIChildMaximized();

/// The smallest rectangle that holds the origin and every control of the scroll box.
QRect GetControlsBounds(const QScrollArea &scrollBox);
