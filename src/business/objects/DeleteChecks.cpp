#include "business/objects/DeleteChecks.h"

#include "business/objects/TableObject.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"

#include <QScopeGuard>

namespace {

constexpr TextId StillInUse{160};

bool hasRows(const QString &table, const QString &condition)
{
    return valueAs<int>(GetAppDatabase().value("SELECT COUNT(*) FROM " + table + " WHERE " + condition)) > 0;
}

} // namespace

QString TCheckDelete::GetMessage() const
{
    if (!Message.isEmpty())
        return Message;
    const TroDicoTable *table = GetAppDatabase().GetDictionary().FindTable(Table);
    return FormatText(StillInUse, table ? table->GetCaption() : Table);
}

bool TCheckDelete::IsReferenced(const QString &keyLiteral) const
{
    QString condition = Column + '=' + keyLiteral;
    if (!ExtraColumn.isEmpty() && !ExtraValue.isEmpty())
        condition += " AND " + ExtraColumn + '=' + ExtraValue;
    return hasRows(Table, condition);
}

void TCheckDeletes::AddCheck(const TCheckDelete &check)
{
    const auto existing = std::ranges::find(checks_, check.Column, &TCheckDelete::Column);
    if (existing == checks_.end())
        checks_ << check;
    else
        *existing = check;
}

const TCheckDelete *TCheckDeletes::FindCheck(const QString &column) const
{
    const auto found = std::ranges::find(checks_, column, &TCheckDelete::Column);
    return found == checks_.end() ? nullptr : &*found;
}

TAppErrors TCheckDeletes::objections(const QString &keyLiteral) const
{
    TAppErrors found;
    QStringList askedTables;
    for (const TCheckDelete &first : checks_) {
        if (askedTables.contains(first.Table, Qt::CaseInsensitive))
            continue;
        askedTables << first.Table;

        QStringList conditions;
        for (const TCheckDelete &check : checks_) {
            if (check.Table.compare(first.Table, Qt::CaseInsensitive) == 0)
                conditions << check.Column + '=' + keyLiteral;
        }
        try {
            if (conditions.size() == 1 ? first.IsReferenced(keyLiteral)
                                       : hasRows(first.Table, conditions.join(" OR ")))
                found.AddError(first.GetMessage(), first.Kind);
        } catch (const DatabaseError &error) {
            found.AddError(error.message());
            break;
        }
    }
    return found;
}

bool TCheckDeletes::CanDelete(const QString &keyLiteral, bool silent) const
{
    const TAppErrors found = objections(keyLiteral);
    if (found.isEmpty())
        return true;

    TAppErrors &errors = owner_.GetErrors();
    const TAppErrors earlier = std::exchange(errors, found);
    if (silent) {
        errors.append(earlier);
        return false;
    }
    const auto restore = qScopeGuard([&] { errors = earlier; });
    return owner_.ShowErrors();
}
