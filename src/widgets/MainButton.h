#pragma once

#include <QPalette>

/// The colours of the one button that a window is there for. Give them to that button alone: the others keep
/// the window's.
QPalette mainButtonPalette();
