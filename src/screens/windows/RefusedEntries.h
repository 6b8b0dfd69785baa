#pragma once

class QString;
class QWidget;
class ScreenWindow;

/// For a window that is about to keep what was typed in it. Where an edit or a cell has refused an entry, and
/// nothing else has been typed there, it says what stands there now and asks `question`. After No the focus
/// is there and the answer is false; after Yes it isn't asked again. With `page`, only what is on it counts.
bool confirmRefusals(ScreenWindow &window, const QString &question, const QWidget *page = nullptr);
