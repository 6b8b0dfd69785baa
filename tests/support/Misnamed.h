#pragma once

#include <QFile>
#include <QFileInfo>

#include <filesystem>

/// Gives a file or folder the name that an old archive would: in Latin-1, so that Qt can't see it any more.
/// Nor could Qt remove it, so this does at the end.
class Misnamed {
public:
    explicit Misnamed(const QString &path)
        : path_(QFile::encodeName(QFileInfo(path).path()) + '/' + QFileInfo(path).fileName().toLatin1())
    {
        std::filesystem::rename(path.toStdU16String(), path_.toStdString());
    }
    ~Misnamed() { std::filesystem::remove_all(path_.toStdString()); }
    Q_DISABLE_COPY_MOVE(Misnamed)

    bool exists() const { return std::filesystem::exists(path_.toStdString()); }

private:
    QByteArray path_;
};
