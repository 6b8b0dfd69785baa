// The pages of a record form that are generated from the columns of a table.

#include "screens/windows/RecordForm.h"

#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/values/Collation.h"
#include "screens/builder/FormEditors.h"

namespace {

constexpr TextId GeneralTab{368};
constexpr TextId NotesTab{369};
constexpr TextId UserFieldsTab{374};
constexpr int UserFieldsHelp = 32;

bool isPlainTextTwin(const TroDicoColumn &column, const TroDicoTable &table)
{
    return std::ranges::any_of(table.Columns(), [&](const TroDicoColumn *rich) {
        return rich->TypeRtf() && sameText(rich->FieldNameRtfAsClear(), column.Name());
    });
}

bool isKeptByProgram(const TroDicoColumn &column, const TroDicoTable &table)
{
    static const QStringList suffixes = {"CreaDate", "ModiDate", "CreaUser", "ModiUser", "BaseID"};
    const auto isNamed = [&](const QString &suffix) {
        return sameText(column.Name(), table.Prefix() + suffix);
    };
    return std::ranges::any_of(suffixes, isNamed) || sameText(column.ColumnCategoryName(), u"CategoryID") ||
           isPlainTextTwin(column, table);
}

bool belongsOn(const ColumnsPage &page, const TroDicoColumn &column, const TroDicoTable &table)
{
    const TroDicoDataType type = column.DataType();
    const bool binary = type == dtBinary || type == dtLongVarBinary || type == dtVarBinary;
    return column.Visible() && column.IsUserColumn() == page.userColumnsOnly && !binary &&
           !page.excluded.contains(column.Name(), Qt::CaseInsensitive) &&
           !sameText(column.Name(), page.notesColumn) && !isKeptByProgram(column, table);
}

Form::Item itemFor(const ColumnsPage &page, const TroDicoColumn &column)
{
    Form::Item item = Form::field(column.Name());
    if (const auto related = Form::relatedRecords(column)) {
        item = Form::lookup(column.Name(), related->listId);
        for (const auto &[key, description] : page.lookups) {
            if (sameText(key, column.Name()))
                item = item.describedBy(description);
        }
    }
    return item.readOnly(column.ReadOnly() || column.AutoUnique());
}

} // namespace

const TroDicoTable *TfrmNDForm::tableOf(const ColumnsPage &page) const
{
    const auto *object = dynamic_cast<TAppObjDB *>(dataObject());
    if (!object)
        return nullptr;
    return page.table.isEmpty() ? object->table() : object->GetDictionary().FindTable(page.table);
}

Form::Items TfrmNDForm::columnItems(const ColumnsPage &page) const
{
    const TroDicoTable *table = tableOf(page);
    if (!table || (page.userColumnsOnly && !table->Options().testFlag(toSupportUserColumn)))
        return {};

    Form::Items items;
    bool endsWithMemo = false;
    for (const TroDicoColumn *column : table->Columns()) {
        if (belongsOn(page, *column, *table) && dataObject()->FieldByName(column->Name())) {
            items.push_back(itemFor(page, *column));
            endsWithMemo = column->DataType() == dtLongVarChar;
        }
    }
    if (endsWithMemo)
        items.back() = items.back().grow();
    return items;
}

void TfrmNDForm::AddColumnsPage(const ColumnsPage &page)
{
    const Form::Items items = columnItems(page);
    if (!tableOf(page) || (page.userColumnsOnly && items.empty()))
        return;
    if (page.userColumnsOnly)
        addPage(Form::Page{LoadText(UserFieldsTab), items}.help(UserFieldsHelp));
    else
        addPage(Form::Page{LoadText(GeneralTab), items});
    if (!page.notesColumn.isEmpty())
        AddNotesPage(page.notesColumn);
}

QWidget *TfrmNDForm::AddNotesPage(const QString &columnName, int helpContext)
{
    const TroDicoTable *table = tableOf({});
    if (!table || !table->ColumnByName(columnName))
        throw Error("Notes : Field not found " + columnName);
    return addPage(
        Form::Page{LoadText(NotesTab), Form::field(columnName).noCaption().grow()}.help(helpContext));
}
