#pragma once

// What the form of a document leaves to other units. Each fills its place in its registration.

#include <functional>

class ScreenWindow;
class TVyPceAchVte;

struct DocumentCommands {
    /// The document is saved when this is called.
    std::function<void(ScreenWindow &caller, TVyPceAchVte &document)> transform;
};

inline DocumentCommands &documentCommands()
{
    static DocumentCommands commands;
    return commands;
}
