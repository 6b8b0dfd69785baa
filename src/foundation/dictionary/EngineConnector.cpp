#include "foundation/dictionary/EngineConnector.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "platform/database/Connection.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/DatabaseFile.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId FileNotCreated{1488};
constexpr TextId ServerNotReached{1489};
constexpr TextId ServerDatabaseNotCreated{1490};

constexpr std::chrono::seconds StatementTimeout{600};
/// On a server, a longer text column counts as a long text.
constexpr int LongestShortText = 256;

enum ProviderType {
    ptNone = -1,
    ptSmallInt = 2,
    ptInteger = 3,
    ptSingle = 4,
    ptDouble = 5,
    ptCurrency = 6,
    ptDate = 7,
    ptBoolean = 11,
    ptDecimal = 14,
    ptTinyInt = 16,
    ptUnsignedTinyInt = 17,
    ptBigInt = 20,
    ptGuid = 72,
    ptBinary = 128,
    ptChar = 129,
    ptWideChar = 130,
    ptNumeric = 131,
    ptTime = 134,
    ptTimeStamp = 135,
    ptLongBinary = 205,
};

constexpr TroDicoConnType FileTypes[] = {
    {.Name = "BIT", .DataType = ptBoolean, .Nullable = false},
    {.Name = "BOOLEAN", .DataType = ptBoolean, .BestMatch = false, .Nullable = false},
    {.Name = "TINYINT", .DataType = ptUnsignedTinyInt},
    {.Name = "SMALLINT", .DataType = ptSmallInt},
    {.Name = "INTEGER", .DataType = ptInteger},
    {.Name = "INT", .DataType = ptInteger, .BestMatch = false},
    {.Name = "BIGINT", .DataType = ptBigInt},
    {.Name = "REAL", .DataType = ptSingle},
    {.Name = "DOUBLE", .DataType = ptDouble},
    {.Name = "FLOAT", .DataType = ptDouble, .BestMatch = false},
    {.Name = "CURRENCY", .DataType = ptCurrency, .FixedPrecScale = true},
    {.Name = "DECIMAL", .DataType = ptDecimal},
    {.Name = "NUMERIC", .DataType = ptNumeric},
    {.Name = "DATETIME", .DataType = ptDate},
    {.Name = "TIME", .DataType = ptTime},
    {.Name = "CHAR", .DataType = ptChar},
    {.Name = "VARCHAR", .DataType = ptWideChar},
    {.Name = "LONGTEXT", .DataType = ptWideChar, .IsLong = true, .BestMatch = false},
    {.Name = "TEXT", .DataType = ptWideChar, .IsLong = true, .BestMatch = false},
    {.Name = "GUID", .DataType = ptGuid},
    {.Name = "BINARY", .DataType = ptBinary},
    {.Name = "LONGBLOB", .DataType = ptLongBinary, .IsLong = true},
};

constexpr TroDicoConnType ServerTypes[] = {
    {.Name = "bit", .DataType = ptBoolean},
    {.Name = "tinyint", .DataType = ptUnsignedTinyInt},
    {.Name = "smallint", .DataType = ptSmallInt},
    {.Name = "int", .DataType = ptInteger},
    {.Name = "bigint", .DataType = ptBigInt},
    {.Name = "real", .DataType = ptSingle},
    {.Name = "float", .DataType = ptDouble},
    {.Name = "money", .DataType = ptCurrency, .FixedPrecScale = true},
    {.Name = "smallmoney", .DataType = ptCurrency, .BestMatch = false, .FixedPrecScale = true},
    {.Name = "decimal", .DataType = ptDecimal},
    {.Name = "numeric", .DataType = ptNumeric},
    {.Name = "datetime", .DataType = ptTimeStamp},
    {.Name = "smalldatetime", .DataType = ptTimeStamp, .BestMatch = false},
    {.Name = "time", .DataType = ptTime},
    {.Name = "varchar", .DataType = ptChar},
    {.Name = "char", .DataType = ptChar, .BestMatch = false},
    {.Name = "varchar(max)", .DataType = ptChar, .IsLong = true, .BestMatch = false},
    {.Name = "text", .DataType = ptChar, .IsLong = true, .BestMatch = false},
    {.Name = "nvarchar", .DataType = ptWideChar},
    {.Name = "uniqueidentifier", .DataType = ptGuid},
    {.Name = "binary", .DataType = ptBinary},
    {.Name = "image", .DataType = ptLongBinary, .IsLong = true},
};

template <class Test>
const TroDicoConnType *findType(std::span<const TroDicoConnType> types, Test test)
{
    const auto found = std::ranges::find_if(types, test);
    return found == types.end() ? nullptr : &*found;
}

void addColumnTo(TroDicoTable &table, const Schema::Column &found, const TroCustomDicoConnectorADO &connector)
{
    const TroDicoConnType *type = findType(connector.ConnTypes(), [&](const TroDicoConnType &candidate) {
        return found.typeName.compare(QLatin1String(candidate.Name), Qt::CaseInsensitive) == 0;
    });
    // Drivers give a server's text without limit the size 0.
    const bool unlimited = connector.IsSQLServer() && type && type->DataType == ptChar && found.size <= 0;
    const TroDicoDataType dataType = unlimited ? dtLongVarChar
                                     : type    ? connector.ProviderTypeToDataType(type->DataType, found.size)
                                               : dtUnknownType;
    const bool hasScale = dataType == dtCurrency || dataType == dtDecimal || dataType == dtNumeric;
    table.Columns()
        .AddColumn(found.name, {}, dataType, found.size, hasScale ? found.scale : 0, found.nullable)
        ->SetDefaultExpression(found.defaultValue);
}

void addIndexTo(TroDicoTable &table, const Schema::Index &found)
{
    TroDicoIndex *index = table.Indexes().Add(found.name);
    index->SetPrimary(found.primary);
    index->SetUnique(found.unique);
    index->SetFilter(found.filter);
    for (const Schema::IndexColumn &column : found.columns)
        index->Columns()
            .Add(column.name)
            ->SetSortOrder(column.descending ? TroDicoSortOrder::soDescending
                                             : TroDicoSortOrder::soAscending);
}

void showFailure(TextId what, const DatabaseError &error)
{
    QString text = LoadText(what) + '\n' + error.message();
    if (!error.sqlState().isEmpty())
        text += "\nNative: " + QString::number(error.nativeNumber()) + "\nSQL State: " + error.sqlState();
    showError(text);
}

} // namespace

Connection &TroCustomDicoConnectorADO::connection() const
{
    CHECK_INVARIANT(connection_);
    return *connection_;
}

TDatabaseKind TroCustomDicoConnectorADO::DatabaseKind() const
{
    if (kind_ != dkUnknown || !connection_)
        return kind_;
    return connection_->engine() == Connection::Engine::Server ? dkSQLServer : dkAccess;
}

int TroCustomDicoConnectorADO::dialect() const
{
    return IsSQLServer() ? sdSQLServer : sdAccess;
}

void TroCustomDicoConnectorADO::ResetProgress()
{
    TroDicoConnectorSQL::ResetProgress();
    kind_ = dkUnknown;
}

std::span<const TroDicoConnType> TroCustomDicoConnectorADO::ConnTypes() const
{
    if (IsSQLServer())
        return ServerTypes;
    return FileTypes;
}

const TroDicoConnType *TroCustomDicoConnectorADO::FindProviderType(TroDicoDataType type) const
{
    const int code = DataTypeToProviderType(type);
    const bool isLong = type == dtLongVarBinary || type == dtLongVarChar;
    return findType(ConnTypes(), [=](const TroDicoConnType &candidate) {
        return candidate.DataType == code && (isLong ? candidate.IsLong : candidate.BestMatch);
    });
}

QString TroCustomDicoConnectorADO::ProviderTypeName(int providerType) const
{
    const TroDicoConnType *type = findType(
        ConnTypes(), [=](const TroDicoConnType &candidate) { return candidate.DataType == providerType; });
    return type ? type->Name : "";
}

int TroCustomDicoConnectorADO::DataTypeToProviderType(TroDicoDataType type) const
{
    switch (type) {
    case dtAutoInc:
    case dtInteger: return ptInteger;
    case dtBigInt: return ptBigInt;
    case dtBinary: return ptBinary;
    case dtBoolean: return ptBoolean;
    case dtChar: return ptChar;
    case dtCurrency: return ptCurrency;
    case dtDate:
    case dtTimeStamp: return IsSQLServer() ? ptTimeStamp : ptDate;
    case dtDecimal: return ptDecimal;
    case dtDouble:
    case dtFloat: return ptDouble;
    case dtGUID: return ptGuid;
    case dtLongVarBinary:
    case dtVarBinary: return ptLongBinary;
    case dtLongVarChar:
    case dtVarChar: return IsSQLServer() ? ptChar : ptWideChar;
    case dtNumeric: return ptNumeric;
    case dtSingle: return ptSingle;
    case dtSmallInt: return ptSmallInt;
    case dtTime: return ptTime;
    case dtTinyInt: return ptUnsignedTinyInt;
    default: return ptNone;
    }
}

TroDicoDataType TroCustomDicoConnectorADO::ProviderTypeToDataType(int providerType, int size) const
{
    switch (providerType) {
    case ptSmallInt: return dtSmallInt;
    case ptInteger: return dtInteger;
    case ptSingle: return dtSingle;
    case ptDouble: return dtDouble;
    case ptCurrency: return dtCurrency;
    case ptDate:
    case ptTimeStamp: return dtTimeStamp;
    case ptBoolean: return dtBoolean;
    case ptDecimal: return dtDecimal;
    case ptTinyInt:
    case ptUnsignedTinyInt: return dtTinyInt;
    case ptBigInt: return dtBigInt;
    case ptGuid: return dtGUID;
    case ptBinary: return dtBinary;
    case ptChar: return !IsSQLServer() ? dtChar : size <= LongestShortText ? dtVarChar : dtLongVarChar;
    case ptWideChar: return !IsSQLServer() && size == 0 ? dtLongVarChar : dtVarChar;
    case ptNumeric: return dtNumeric;
    case ptTime: return dtTime;
    case ptLongBinary: return dtLongVarBinary;
    default: return dtUnknownType;
    }
}

void TroCustomDicoConnectorADO::ReadStructure(TroCustomDictionary &dictionary)
{
    const Schema structure = connection().schema();
    dictionary.Clear();
    for (const Schema::Table &found : structure.tables) {
        TroDicoTable &table = *dictionary.Tables().Add(found.name);
        for (const Schema::Column &column : found.columns)
            addColumnTo(table, column, *this);
        for (const Schema::Index &index : found.indexes)
            addIndexTo(table, index);
    }
    for (const QString &view : structure.views)
        dictionary.Views().Add(view);
}

void TroCustomDicoConnectorADO::UpdateDatabase(UpdateMode mode)
{
    TroDicoConnectorSQL::UpdateDatabase(mode);
    Script() = BuildUpdateScript(mode);
    ExecuteScript();
}

void TroCustomDicoConnectorADO::BeforeExecuteScript()
{
    if (connection().isExclusive())
        return;
    connection().setExclusive(true);
    madeExclusive_ = true;
}

void TroCustomDicoConnectorADO::AfterExecuteScript()
{
    if (!std::exchange(madeExclusive_, false))
        return;
    // Until the caller's transaction ends, a newcomer would read the old structure and then work on the new
    // one.
    const auto letOthersIn = [connection = connection_] { connection->setExclusive(false); };
    connection_->onRollback(letOthersIn);
    connection_->afterCommit(letOthersIn);
}

void TroCustomDicoConnectorADO::runStatements()
{
    Transaction transaction(connection());
    TroDicoConnectorSQL::runStatements();
    transaction.commit();
}

void TroCustomDicoConnectorADO::ExecuteStatement(const QString &statement)
{
    const auto restore =
        qScopeGuard([this, usual = connection().timeout()] { connection_->setTimeout(usual); });
    connection_->setTimeout(StatementTimeout);
    connection_->execute(statement);
}

QString TroCustomDicoConnectorADO::defaultConstraintName(const QString &table, const QString &column) const
{
    const QString tableName = SQLTextLiteral(table);
    return valueAs<QString>(connection().value(
        "SELECT name FROM sysobjects so JOIN sysconstraints sc ON so.id = sc.constid WHERE "
        "object_name(so.parent_obj) =" +
        tableName + " AND so.xtype = 'D' AND sc.colid =(SELECT colid FROM syscolumns WHERE id = object_id(" +
        tableName + ") AND name = " + SQLTextLiteral(column) + ')'));
}

bool TroCustomDicoConnectorADO::CreateAccessDatabase(const QString &fileName)
{
    try {
        DatabaseFile::create(fileName);
        return true;
    } catch (const DatabaseError &error) {
        showFailure(FileNotCreated, error);
        return false;
    }
}

bool TroCustomDicoConnectorADO::CreateSQLServerDatabase(const QString &databaseName, const QString &server,
                                                        const QString &userName, const QString &password,
                                                        const QString &network, const QString &address)
{
    Connection master;
    try {
        master.open(connectionStringFor(ServerSource{.server = server,
                                                     .database = "Master",
                                                     .address = address,
                                                     .network = network,
                                                     .userName = userName,
                                                     .password = password}));
        const UseSQLDialect serverDialect(sdSQLServer);
        master.execute("CREATE DATABASE " + SQLQuotedName(databaseName));
        return true;
    } catch (const DatabaseError &error) {
        showFailure(master.isOpen() ? ServerDatabaseNotCreated : ServerNotReached, error);
        return false;
    }
}
