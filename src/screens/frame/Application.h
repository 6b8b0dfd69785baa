#pragma once

// The life of the program, from its command line to its exit code.

#include <QApplication>

enum ExitCode { ExitDone = 0, ExitFailed = 1, ExitBadArguments = 2 };

/// No exception leaves its event loop: the user is told, and chooses whether to go on.
class Application : public QApplication {
public:
    using QApplication::QApplication;
    bool notify(QObject *receiver, QEvent *event) override;
};

/// Starts the program, or wakes the one that runs already, and returns when it ends. The rooms have been
/// registered. `arguments` are without the program's name. Every failure is told, to the user or, for a
/// silent command, to the log; nothing is thrown, and no process-wide object is left.
int RunApplication(const QStringList &arguments);
