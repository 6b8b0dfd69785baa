#pragma once

#include <QStringList>

#include <functional>
#include <memory>

class QLocalServer;
class QLockFile;

/// Finds out whether this is the user's first running instance of the program, and lets a later one hand it
/// its command line. An instance that died blocks nobody.
class SingleInstance {
public:
    /// Instances with the same `name` exclude each other.
    explicit SingleInstance(const QString &name);
    ~SingleInstance();

    bool isFirst() const { return first_; }

    /// In a later instance: returns when the first one has handled `arguments`, which may be none.
    /// False when it couldn't be reached or ended before that.
    bool handOver(const QStringList &arguments) const;

    /// In the first instance: called from the event loop, never during an uninterrupted period.
    std::function<void(const QStringList &arguments)> onHandOver;

private:
    void accept();

    QString socketPath_;
    std::unique_ptr<QLockFile> lock_;
    std::unique_ptr<QLocalServer> server_;
    bool first_ = false;
};
