#pragma once

#include <QMap>
#include <QTemporaryDir>

/// A home in which only the older product has been used, where the shipped settings expect it: an option
/// file and four empty folders. Names count from the maker's folder: "Ostrel/Data/Sol.ant", "Merxa/Data".
///
/// At its end every file that `write` put into "Ostrel" must be as it was, or the running test fails.
class OldInstallation {
public:
    OldInstallation();
    ~OldInstallation();
    Q_DISABLE_COPY_MOVE(OldInstallation)

    static QString shippedSettings();
    /// The shipped settings with `old` replaced, in a file of their own.
    QString settingsWith(const QByteArray &old, const QByteArray &replacement);
    static QByteArray companyFile(const QByteArray &databaseName, const QByteArray &type = "adtAccess");

    QString home() const { return home_.path(); }
    QString path(const QString &name) const;
    /// Makes the file with its folders and gives its full name.
    QString write(const QString &name, const QByteArray &content = "x");
    void remove(const QString &name);
    QByteArray read(const QString &name) const;
    /// All files below that folder, in order: "Data/Sol.egd Data/Sol.mdb".
    QString filesIn(const QString &folder) const;

private:
    QTemporaryDir home_;
    QMap<QString, QByteArray> originals_;
};
