#pragma once

class QWidget;
class QSize;

/// Gives the application its style, font and palette. The program calls it once at start, and so does
/// every test that shows a widget; it is the same on every desktop, and sizes follow the system's font.
void applyLook();

/// The air that an edit adds on either side of its text, so that it stands where that of a memo does.
int textInset(const QWidget &widget);

/// The size of a one-line edit that shows `characters` digits in the font of `widget`.
QSize editSize(const QWidget &widget, int characters);
