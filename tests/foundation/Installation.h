#pragma once

#include <QTemporaryDir>

/// A product freshly installed in a temporary folder, which is also the current one: the program in
/// "program/", the user's data under "user/", the installers' under "system/". No process-wide object
/// outlives it.
class Installation {
public:
    Installation();
    ~Installation();

    QString path(const QString &name) const { return folder_.filePath(name); }
    /// Makes the file with its folders and gives its full name.
    QString write(const QString &name, const QByteArray &content = {}) const;
    QByteArray read(const QString &name) const;
    bool has(const QString &name) const;

private:
    QTemporaryDir folder_;
    QString formerFolder_;
};
