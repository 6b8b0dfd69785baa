#pragma once

#include "foundation/company/Database.h"

/// A company whose database is a file or lies on a SQL Server. Its properties say where, and are what the
/// company file stores. A database that lies beside the company file is stored by its bare name, so the two
/// can be copied and moved together.
class TAppDatabaseADO : public TAppDatabase {
    Q_OBJECT
    Q_PROPERTY(QString Address READ Address WRITE SetAddress)
    Q_PROPERTY(TAppDatabaseType DatabaseType READ DatabaseType WRITE SetDatabaseType)
    Q_PROPERTY(QString DatabaseName READ DatabaseName WRITE SetDatabaseName)
    Q_PROPERTY(QString IgnoredDatabase READ IgnoredDatabase WRITE SetIgnoredDatabase)
    Q_PROPERTY(QString Network READ Network WRITE SetNetwork)
    Q_PROPERTY(QString Password READ Password WRITE SetPassword)
    Q_PROPERTY(QString Server READ Server WRITE SetServer)
    Q_PROPERTY(QString UserName READ UserName WRITE SetUserName)

public:
    /// `adtAccess` is the file engine; `adtFoxPro` can be named but neither created nor opened.
    enum TAppDatabaseType { adtAccess, adtFoxPro, adtSQLServer };
    Q_ENUM(TAppDatabaseType)

    using TAppDatabase::TAppDatabase;

    TAppDatabaseType DatabaseType() const { return type_; }
    void SetDatabaseType(TAppDatabaseType type) { type_ = type; }
    /// The file, or the name on the server. A file name without a folder is put beside the company file, or,
    /// where that is a link, beside the file that it leads to.
    const QString &DatabaseName() const { return databaseName_; }
    void SetDatabaseName(const QString &name);
    /// A file that lies beside the company file and looks like its database, but isn't: the user said so.
    const QString &IgnoredDatabase() const { return ignoredDatabase_; }
    void SetIgnoredDatabase(const QString &fileName) { ignoredDatabase_ = fileName; }
    const QString &Address() const { return address_; }
    void SetAddress(const QString &address) { address_ = address; }
    const QString &UserName() const { return userName_; }
    void SetUserName(const QString &name) { userName_ = name; }

    /// These three close the database when the value changes.
    const QString &Server() const { return server_; }
    void SetServer(const QString &server) { closeAndSet(server_, server); }
    const QString &Network() const { return network_; }
    void SetNetwork(const QString &network) { closeAndSet(network_, network); }
    const QString &Password() const { return password_; }
    void SetPassword(const QString &password) { closeAndSet(password_, password); }

    void Assign(const TAppDatabaseADO &source);
    /// For the database `name`, else for `DatabaseName`. It may hold the password: never show or log it.
    QString BuildConnectionString(const QString &name = {}) const;

    void SetActive(bool active) override;
    /// Whoever opens, copies or deletes a company learns here which database is the company's. Where the file
    /// names one, but another lies beside it, the user is asked which is meant, once: the answer is written
    /// into the file. When he gives none, `EAbort` is thrown. A silent command takes the one that is named.
    ///
    /// What the file doesn't name is empty afterwards. `TAppDatabase::LoadFromFile` only reads.
    void LoadFromFile(const QString &fileName = {}) override;
    bool CompactDatabase() override;
    bool IsLocalDatabase() const override;

protected:
    void Connect() override;
    bool CreateDatabaseFile() override;
    std::unique_ptr<TroDicoConnector> CreateConnector() override;
    bool holdsPassword() const override { return !password_.isEmpty(); }

private:
    void closeAndSet(QString &property, const QString &value);
    bool RelocateDataFile();
    bool chooseDatabaseFile();
    QString databaseBeside() const;

    TAppDatabaseType type_ = adtAccess;
    QString databaseName_;
    QString ignoredDatabase_;
    QString address_;
    QString userName_;
    QString server_;
    QString network_;
    QString password_;
    QString loadedFrom_; ///< the company file that gave `databaseName_`, if one did
};

using TAppDatabaseType = TAppDatabaseADO::TAppDatabaseType;
inline constexpr TAppDatabaseType adtAccess = TAppDatabaseADO::adtAccess;
inline constexpr TAppDatabaseType adtFoxPro = TAppDatabaseADO::adtFoxPro;
inline constexpr TAppDatabaseType adtSQLServer = TAppDatabaseADO::adtSQLServer;

TAppDatabaseADO &GetAppDatabaseADO();

/// What a company file at `path` says of `company`.
QString companyFileText(const TAppDatabase &company, const QString &path);

/// Makes the builders of SQL write for `database`: needed after work with a second one.
void ApplySQLDialect(const TAppDatabaseADO &database);

/// The SQL Server instances that answer on the local network within `wait`, as "HOST" or "HOST\INSTANCE".
QStringList GetOLEDBProviders(std::chrono::milliseconds wait = std::chrono::seconds(1));
/// The instances that one answer of a server's browser service names.
QStringList serverNamesIn(const QByteArray &answer);
