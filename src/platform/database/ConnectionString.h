#pragma once

#include <QHash>
#include <QString>

/// A connection string is "key=value;" pairs whose keys ignore case; its provider chooses the engine.
/// Values that hold ";", a quote or outer blanks are quoted, so that no name or password can add a key.

constexpr QLatin1String FileProvider("Microsoft.Jet.OLEDB.4.0");
constexpr QLatin1String ServerProvider("SQLOLEDB.1");

struct FileSource {
    QString fileName = {};
    QString userName =
        {}; ///< "Admin" when empty; a file is guarded by the rights of its folder, not by these two
    QString password = {};
    bool exclusive = false;
    bool readOnly = false; ///< for another program's file: nothing is written to it or beside it
};

struct ServerSource {
    QString server = {}; ///< "host", "host\instance" or "host,port"
    QString database = {};
    QString address = {}; ///< used instead of `server` to reach it, when given
    QString network = {};
    QString userName = {}; ///< without name and password the system's own identity is used
    QString password = {};
};

QString connectionStringFor(const FileSource &source);
QString connectionStringFor(const ServerSource &source);

/// A connection string taken apart.
class ConnectionSettings {
public:
    explicit ConnectionSettings(QStringView connectionString);

    /// Empty when the key is missing.
    QString value(const QString &key) const { return values_.value(key.toLower()); }

    /// The same server in the words of ODBC: a name without port or instance means port 1433, and the path of
    /// a pipe its host. The key "ODBC Driver" names another driver than FreeTDS.
    QString odbcString() const;

private:
    QHash<QString, QString> values_;
};
