#pragma once

// The keys that all data-entry controls share. They count only without Shift, Ctrl and Alt. The functions
// know the lines and the selection of a QLineEdit, QPlainTextEdit and QTextEdit; any other widget has one
// line.

class QKeyEvent;
class QWidget;

/// Enter and Down on the last line move to the next control, Up on the first line to the previous one,
/// F2 toggles select-all. True when the key was one of these: `keyPressEvent` then has nothing left to do.
bool HandleEditNavigationKeys(QWidget &control, QKeyEvent &event);
/// The same for Enter alone.
bool HandleEnterAsTab(QWidget &control, QKeyEvent &event);
bool IsPlainEnter(const QKeyEvent &event);
/// Whether the key brings a character. Ctrl and Alt together are how some keyboards report AltGr.
bool typesText(const QKeyEvent &event);

/// Selects all, or nothing when all is selected.
void ToggleEditSelection(QWidget &control);
/// Lines are those on the screen, so a wrapped paragraph has several.
bool IsOnFirstLine(const QWidget &control);
bool IsOnLastLine(const QWidget &control);

/// As Tab and Shift+Tab would.
void focusNextControl(QWidget &control, bool forward = true);
/// The same for an arrow key, which may have been meant for what it leaves: a list that drops down when it is
/// entered stays closed.
void followArrow(QWidget &control, bool forward);
bool isFollowingArrow();
/// The first control in tab order within `container`. False when there is none.
bool focusFirstControl(QWidget &container);

/// Makes `editor` the editor of a grid's cell: it has no frame, and the keys that would leave it are
/// passed on to the grid.
void placeInCell(QWidget &editor);
bool isInCell(const QWidget &editor);
