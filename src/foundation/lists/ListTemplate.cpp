#include "foundation/lists/ListTemplate.h"

#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/ListStatement.h"
#include "foundation/lists/PathColumns.h"
#include "foundation/lists/WithheldColumns.h"
#include "foundation/tools/SqlText.h"
#include "platform/files/CodePage.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

#include <QIODevice>
#include <QSet>

namespace {

constexpr TextId NoMasterTable{625};
constexpr TextId ColumnDropped{626};

constexpr int DeepestGroup = 5;

const TListColumns &columnsOf(const TListColumn &column)
{
    return static_cast<const TListColumns &>(*column.Collection());
}

TroDicoColumn *declarationOf(const TListColumn &column)
{
    return findPathColumn(QualifyFieldPath(column.Name(), columnsOf(column).GetTemplate().MasterTable()));
}

bool namesSecretColumn(const QString &name)
{
    return std::ranges::any_of(GetAppDatabase().GetDictionary().Tables(), [&](const TroDicoTable *table) {
        const TroDicoColumn *column = table->ColumnByName(name);
        return column && column->Secret();
    });
}

/// The values of the parameters are secrets too, since passwords are among them.
QList<ConcealedColumn> secretColumns()
{
    QList<ConcealedColumn> secrets{{"Societe", "soValue"}};
    for (const TroDicoTable *table : GetAppDatabase().GetDictionary().Tables()) {
        for (const TroDicoColumn *column : table->Columns()) {
            if (column->Secret())
                secrets.append({table->Name(), column->Name()});
        }
    }
    return secrets;
}

void copyAttributes(const TroDicoColumn &column, DataField &field)
{
    const ValueKind kind = valueKindOf(column);
    field.displayLabel = column.GetCaption();
    field.displayWidth =
        column.DisplayWidth() == 0 && kind == ValueKind::Text ? column.Size() : column.DisplayWidth();
    field.editMask = column.EditMask();
    field.alignment = column.Alignment();
    field.customConstraint = column.CustomConstraint();
    field.defaultExpression = column.DefaultExpression();
    field.memo = kind == ValueKind::Memo;
    field.readOnly = column.ReadOnly();
    field.required = column.Required();
    field.visible = column.Visible();
    field.secret = column.Secret();
    if (kind == ValueKind::Number || kind == ValueKind::Date)
        field.displayFormat = column.DisplayFormat();
    if (kind == ValueKind::Number)
        field.editFormat = column.EditFormat();
}

} // namespace

QString TListColumn::FieldAlias() const
{
    columnsOf(*this).refreshFieldAliases();
    return fieldAlias_;
}

bool TListColumn::IsKeyField() const
{
    const TroDicoColumn *column = declarationOf(*this);
    return column && column->IsInPrimaryIndex();
}

bool TListColumn::isWithheld() const
{
    return columnsOf(*this).GetTemplate().withholds(Name());
}

void TListColumn::SetPreview(bool preview)
{
    if (preview) {
        for (TListColumn *other : columnsOf(*this))
            other->preview_ = false;
    }
    preview_ = preview;
}

void TListColumn::SetGroupIndex(int index)
{
    if (index <= DeepestGroup)
        groupIndex_ = index;
}

TListColumns::TListColumns(TListTemplate &list) : NamedCollectionOf(&list)
{
    AppColor::registerType();
}

TListColumn *TListColumns::Add(const QString &name)
{
    return NamedCollectionOf::Add(QualifyFieldPath(name, GetTemplate().MasterTable()));
}

bool TListColumns::HasOrder() const
{
    return std::ranges::any_of(*this, [](const TListColumn *column) { return column->Order() != soNone; });
}

bool TListColumns::HasSummary() const
{
    return std::ranges::any_of(*this,
                               [](const TListColumn *column) { return column->SummaryType() != lstNone; });
}

TListTemplate &TListColumns::GetTemplate() const
{
    return static_cast<TListTemplate &>(*Owner());
}

void TListColumns::Assign(const TNamedCollection &source)
{
    NamedCollectionOf::Assign(source);
    if (const auto *columns = dynamic_cast<const TListColumns *>(&source)) {
        distinct_ = columns->distinct_;
        topLine_ = columns->topLine_;
        countLine_ = columns->countLine_;
    }
}

void TListColumns::refreshFieldAliases() const
{
    if (std::exchange(aliasesAreFresh_, true))
        return;
    QSet<QString> taken;
    for (TListColumn *column : *this) {
        const QString field = PathFieldName(QualifyFieldPath(column->Name(), GetTemplate().MasterTable()));
        column->fieldAlias_ = field;
        for (int number = 1; taken.contains(column->fieldAlias_.toUpper()); ++number)
            column->fieldAlias_ = field + u'_' + QString::number(number);
        taken << column->fieldAlias_.toUpper();
    }
}

TListTemplate::TListTemplate(QString masterTable, QObject *owner)
    : QObject(owner), masterTable_(std::move(masterTable))
{
    setObjectName(UniqueComponentName(owner, "TListTemplate"));
}

QString TListTemplate::GetSQL()
{
    if (UserQuery())
        return checkedUserSQL();
    BuildSQL();
    return sql_;
}

void TListTemplate::BuildSQL()
{
    sql_.clear();
    sql_ = ListStatement(*this).text();
}

ListQuery TListTemplate::query() const
{
    if (!UserQuery())
        return ListStatement(*this).query();
    const QList<ConcealedColumn> withheld = withheldColumns();
    if (GetSQLDialect() == sdSQLServer)
        refuseNamedColumns(checkedUserSQL(), withheld);
    return {.statement = checkedUserSQL(), .concealed = secretColumns() + withheld};
}

bool TListTemplate::withholds(const QString &path) const
{
    const QString full = QualifyFieldPath(path, masterTable_);
    return open_ && isWithheldPath(full) && !open_->contains(full, Qt::CaseInsensitive);
}

/// For a statement of the user's own. It reads keys and links, or its joins would find nothing.
QList<ConcealedColumn> TListTemplate::withheldColumns() const
{
    QList<ConcealedColumn> withheld;
    if (!open_)
        return withheld;
    const auto isOpen = [this](const TroDicoColumn &column) {
        return std::ranges::any_of(*open_, [&](const QString &path) {
            return sameText(PathFieldName(path), column.Name()) &&
                   sameText(PathTableName(path), column.GetTable()->Name());
        });
    };
    for (const TroDicoTable *table : GetAppDatabase().GetDictionary().Tables()) {
        if (mayViewBehindLinks(table->Name()))
            continue;
        for (const TroDicoColumn *column : table->Columns()) {
            if (!isKeyOrLink(*column) && !isOpen(*column))
                withheld.append({table->Name(), column->Name()});
        }
    }
    return withheld;
}

const QString &TListTemplate::checkedUserSQL() const
{
    if (!sql_.isEmpty() && !IsSingleSelect(sql_))
        throw Error(
            tr("La requête de cette liste est refusée : elle doit être une seule instruction de lecture."));
    if (GetSQLDialect() == sdSQLServer)
        refuseNamedColumns(sql_, secretColumns());
    else
        refuseImplicitJoins(sql_);
    return sql_;
}

TListColumn *TListTemplate::FindColumn(const QString &fieldName) const
{
    return columns_.Find(QualifyFieldPath(fieldName, masterTable_));
}

TListColumn *TListTemplate::FindColumnByFieldName(const QString &fieldAlias) const
{
    for (TListColumn *column : columns_) {
        if (sameText(column->FieldAlias(), fieldAlias))
            return column;
    }
    return nullptr;
}

TroDicoColumn *TListTemplate::GetDictionaryColumn(const QString &fieldAlias) const
{
    const TListColumn *column = FindColumnByFieldName(fieldAlias);
    return column ? declarationOf(*column) : nullptr;
}

QString TListTemplate::GetKeyFields() const
{
    QStringList names;
    for (const TListColumn *column : columns_) {
        const QString path = QualifyFieldPath(column->Name(), masterTable_);
        if (PathLevel(path) == 0 && sameText(PathTableName(path), masterTable_) && column->IsKeyField())
            names << column->FieldAlias();
    }
    return names.join(u';');
}

void TListTemplate::AddTableColumns(bool includeAuditDates, bool includeBlobs, bool visibleOnly)
{
    if (masterTable_.isEmpty())
        throw Error(LoadText(NoMasterTable));
    const TroDicoTable &table = requireTable(masterTable_);
    const QStringList auditDates{table.Prefix() + CreaDateSuffix, table.Prefix() + ModiDateSuffix};

    columns_.Clear();
    for (const TroDicoColumn *column : table.Columns()) {
        const bool wanted =
            (includeBlobs || valueKindOf(*column) != ValueKind::Binary) &&
            (includeAuditDates || !auditDates.contains(column->Name(), Qt::CaseInsensitive)) &&
            (!visibleOnly || column->Visible());
        if (wanted && !column->Secret())
            columns_.Add(column->Name());
    }
}

void TListTemplate::RemoveInvalidColumns(bool warn)
{
    for (int i = columns_.Count() - 1; i >= 0; --i) {
        const TListColumn &column = *columns_.GetItem(i);
        if (const TroDicoColumn *declared = declarationOf(column);
            declared && declared->GetTable()->Enabled())
            continue;
        if (warn)
            showWarning(FormatText(ColumnDropped, column.Name()));
        columns_.Delete(i);
    }
}

void TListTemplate::SyncOrderFromColumns()
{
    order_.Clear();
    for (const TListColumn *column : columns_) {
        if (column->Order() != soNone)
            order_.Columns().AddColumn(column->Name(), column->Order());
    }
}

void TListTemplate::describeField(DataField &field) const
{
    if (const TListColumn *column = FindColumnByFieldName(field.name)) {
        field.summary = column->SummaryType();
        if (const TroDicoColumn *declared = declarationOf(*column))
            copyAttributes(*declared, field);
        field.secret = field.secret || column->isWithheld();
    }
    if (UserQuery() && namesSecretColumn(field.name))
        field.secret = true;
    if (field.secret)
        field.visible = false;
}

void TListTemplate::ApplyFieldAttributes(TEADODataSet &dataSet) const
{
    for (qsizetype i = 0; i < dataSet.fields().size(); ++i)
        describeField(dataSet.field(dataSet.fields()[i].name));
}

void TListTemplate::Clear()
{
    columns_.Clear();
    filter_.Clear();
    order_.Clear();
    sql_.clear();
    SetListType(-1);
    SetDefaultRowHeight(StandardRowHeight);
    SetShowRowFooter(true);
    SetShowSummaryFooter(true);
}

void TListTemplate::Assign(const TListTemplate &source)
{
    if (&source == this)
        return;
    masterTable_ = source.masterTable_;
    columns_.Assign(source.columns_);
    filter_.Assign(source.filter_);
    order_.Assign(source.order_);
    assignProperties(*this, source);
}

void TListTemplate::LoadFromFile(const QString &fileName)
{
    readText(readFile(fileName));
}

void TListTemplate::LoadFromStream(QIODevice &stream)
{
    stream.seek(0);
    readText(stream.readAll());
}

void TListTemplate::readText(const QByteArray &bytes)
{
    readObjectText(decodeText(bytes), *this);
    if (UserQuery())
        checkedUserSQL();
}

void TListTemplate::SaveToFile(const QString &fileName) const
{
    saveObjectFile(fileName, *this);
}

void TListTemplate::SaveToStream(QIODevice &stream) const
{
    if (const QByteArray bytes = writeObjectText(*this).toUtf8(); stream.write(bytes) != bytes.size())
        throw Error(stream.errorString());
    stream.seek(0);
}

bool TListTemplate::isStored(QByteArrayView property) const
{
    return UserQuery() || property != QByteArrayView("SQL");
}

bool TListTemplate::adoptNested(std::unique_ptr<QObject> object)
{
    object.release()->setParent(this);
    return true;
}
