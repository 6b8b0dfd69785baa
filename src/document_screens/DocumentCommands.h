#pragma once

// What the form of a document leaves to other units. Each fills its place in its registration, and the form
// hides a command while its place is empty.

#include <functional>

class ScreenWindow;
class TreeListView;
class TVyPceAchVte;

struct DocumentCommands {
    /// The document is saved when this is called.
    std::function<void(ScreenWindow &caller, TVyPceAchVte &document)> transform;
    /// Opens the search dialog on the lines.
    std::function<void(TreeListView &lines)> searchLines;
};

inline DocumentCommands &documentCommands()
{
    static DocumentCommands commands;
    return commands;
}
