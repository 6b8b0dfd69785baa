#include "foundation/lists/LookUp.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/tools/SqlText.h"

QVariant valueOfRow(const QString &table, const QString &wanted, const QString &known, const QString &text)
{
    TAppDatabase &database = GetAppDatabase();
    const TroDicoColumn *column = database.GetDictionary().FindColumn(table, known);
    const auto typed =
        column && !text.isEmpty() ? convertValue(text, DataTypeToVarType(column->DataType())) : std::nullopt;
    if (!typed)
        return nullValue();
    return database.GetConnection().value("SELECT " + SQLQuotedName(wanted) + " FROM " +
                                              SQLQuotedName(table) + " WHERE " + SQLQuotedName(known) + "=?",
                                          {*typed});
}
