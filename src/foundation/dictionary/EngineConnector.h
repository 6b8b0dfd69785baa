#pragma once

#include "foundation/dictionary/SchemaConnector.h"

#include <span>

class Connection;

/// A column type that an engine offers.
struct TroDicoConnType {
    const char *Name;
    int DataType; ///< the provider's code
    bool IsLong = false;
    bool BestMatch = true; ///< the one to write for its code; the others are only understood
    bool Nullable = true;
    bool FixedPrecScale = false;
};

enum TDatabaseKind { dkUnknown, dkAccess, dkSQLServer };

/// The connector to a company database, file or server: reads its structure, compares it with the
/// declaration, writes the script that removes the differences, and runs it.
///
/// A script runs in one transaction (a savepoint, when the caller has one open) with exclusive use of a file,
/// so it takes effect whole or not at all. A database that matches the declaration yields no statement. Keys,
/// views and procedures are never written, and the engine's own tables never touched.
class TroCustomDicoConnectorADO : public TroDicoConnectorSQL {
public:
    using TroDicoConnectorSQL::TroDicoConnectorSQL;

    /// Not owned; it must outlive the connector or be taken away.
    void SetConnection(Connection *connection) { connection_ = connection; }
    /// That of the connection's last database, unless one was set, as to write a script for another engine.
    TDatabaseKind DatabaseKind() const;
    void SetDatabaseKind(TDatabaseKind kind) { kind_ = kind; }
    bool IsSQLServer() const { return DatabaseKind() == dkSQLServer; }

    /// Both tell the user of a failure and return false. Neither needs nor changes the connection.
    bool CreateAccessDatabase(const QString &fileName);
    bool CreateSQLServerDatabase(const QString &databaseName, const QString &server, const QString &userName,
                                 const QString &password, const QString &network, const QString &address);

    void ReadStructure(TroCustomDictionary &dictionary) override;
    void UpdateDatabase(UpdateMode mode) override;
    void ResetProgress() override;

    std::span<const TroDicoConnType> ConnTypes() const;
    /// The type to write for a column of `type`; null when the engine has none.
    const TroDicoConnType *FindProviderType(TroDicoDataType type) const;
    int DataTypeToProviderType(TroDicoDataType type) const override;
    TroDicoDataType ProviderTypeToDataType(int providerType, int size) const override;
    QString ProviderTypeName(int providerType) const override;

    // The builders return lines of script and run nothing. They throw when the declaration lacks what they
    // need.

    /// Every drop precedes every creation. User tables that the declaration lacks join it.
    QStringList BuildUpdateScript(UpdateMode mode);
    QStringList BuildCreateTable(const QString &table) const;
    QStringList BuildCreateIndexes(const QString &table) const;
    QStringList BuildCreateIndex(const QString &table, const QString &index) const;
    QStringList BuildAddColumn(const QString &table, const QString &column) const;
    QStringList BuildAlterColumn(const QString &table, const QString &column) const;
    QStringList BuildDropColumn(const QString &table, const QString &column) const;
    QStringList BuildDropIndex(const QString &table, const QString &index, bool isConstraint) const;
    QStringList BuildDropTable(const QString &table) const;
    QStringList BuildDropDefaultConstraint(const QString &table, const QString &column) const;
    /// Moves the values through a second column; where Null is no longer allowed, it becomes the default.
    QStringList RebuildColumnForNullableChange(const QString &table, const TroDicoColumn &column) const;

    /// The column's SQL type: VARCHAR(30).
    QString GetColumnDesc(const TroDicoColumn &column) const;
    /// The literal of its default, else of its type's zero; empty when there is neither.
    /// Throws when the default is no value of the column's type.
    QString GetDefaultValueSQL(const TroDicoColumn &column) const;
    /// Types are compared as they are stored, defaults by their meaning. What is missing on one side differs.
    bool ColumnDiffers(const QString &table, const QString &column) const;
    bool IndexDiffers(const QString &table, const QString &index) const;

protected:
    void BeforeExecuteScript() override;
    void ExecuteStatement(const QString &statement) override;
    void AfterExecuteScript() override;
    void runStatements() override;
    /// The name that a server gave to the column's default; empty when it has none.
    virtual QString defaultConstraintName(const QString &table, const QString &column) const;

private:
    Connection &connection() const;
    int dialect() const;
    QString QuoteName(const QString &name) const;
    QStringList statement(const QString &comment, const QStringList &lines) const;
    QString defaultClause(const TroDicoColumn &column) const;
    QStringList addColumn(const QString &table, const QString &name, const TroDicoColumn &column) const;
    QStringList alterColumn(const QString &table, const QString &name, const TroDicoColumn &column) const;
    QStringList dropsFor(TroDicoTable &liveTable, UpdateMode mode);
    QStringList changesFor(const TroDicoTable &table) const;
    bool storedAlike(const TroDicoColumn &wanted, const TroDicoColumn &found) const;
    bool nullabilityDiffers(const TroDicoColumn &wanted, const TroDicoColumn &found) const;
    bool mustDropIndex(const QString &table, const TroDicoIndex &liveIndex) const;

    Connection *connection_ = nullptr;
    TDatabaseKind kind_ = dkUnknown;
    bool madeExclusive_ = false;
};

class TroDicoConnectorADO : public TroCustomDicoConnectorADO {
public:
    using TroCustomDicoConnectorADO::TroCustomDicoConnectorADO;
};
