#pragma once

#include <QString>

/// Hears the steps of a tool's work, one a line. A wizard shows them; this base lets the work run unheard.
class Steps {
public:
    virtual ~Steps() = default;

    /// Adds a running line; the one that ran before is done.
    virtual void begin(const QString & /*text*/) {}
    /// Marks the last line, if it is still running.
    virtual void end(bool /*succeeded*/) {}
    virtual void reword(const QString & /*text*/) {}
    /// Adds a line that doesn't run, with one of the shared pictures or -1.
    virtual void add(int /*imageIndex*/, const QString & /*text*/) {}
    /// Lets the user be heard; false once he has cancelled.
    virtual bool keepGoing() { return true; }
};
