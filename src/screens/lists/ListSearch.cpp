// How a list window is searched: the quick search in its header, and the find dialog.

#include "screens/lists/ListWindow.h"

#include "business/objects/TableObject.h"
#include "controls/grids/ListGrid.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "screens/search/FindInList.h"
#include "screens/search/QuickSearch.h"

#include <QKeyEvent>

void TfrmNDList::createQuickSearch()
{
    if (!listTemplate_)
        return;
    quickSearch_ = new QuickSearch(*listTemplate_, [this] {
        if (isOpen())
            OpenList();
    });
    addToHeader(Form::control(quickSearch_).wide().stretch());
}

bool TfrmNDList::searchKey(QKeyEvent &key)
{
    if (!quickSearch_)
        return false;
    if (key.key() == Qt::Key_Down && !(key.modifiers() & Qt::AltModifier) && quickSearch_->isTyping()) {
        quickSearch_->ApplyQuickSearch();
        dbgrdList->setFocus();
        return true;
    }
    return dbgrdList->hasFocus() && quickSearch_->typeFromGrid(key);
}

void TfrmNDList::applyQuickSearch()
{
    if (!quickSearch_)
        return;
    const QVariant key = GetKey();
    quickSearch_->ApplyQuickSearch();
    SetKey(key);
}

void TfrmNDList::searchTyped(const QString &typed, const QString &codeColumn)
{
    if (!quickSearch_ || !dataObject())
        return;
    const QString &keys = dataObject()->KeyFields, &codes = codeColumn.isEmpty() ? keys : codeColumn;
    const auto show = [&](const QString &column, TFilterOperator comparison, const QString &text) {
        const TListColumn *listed = listTemplate_->FindColumn(column);
        if (!listed || !quickSearch_->setSearch(listed->FieldAlias(), comparison, text))
            return false;
        quickSearch_->ApplyQuickSearch();
        return !dataSet_->isEmpty();
    };

    const QVariant known =
        typed.isEmpty() ? nullValue()
                        : GetAppDatabase().value("SELECT " + keys + " FROM " + listTemplate_->MasterTable() +
                                                     " WHERE " + codes + "=?",
                                                 {typed});
    if (!typed.isEmpty() && isNothing(known)) {
        const DefaultColumns columns = defaultColumns();
        const QString name = columns.name.isEmpty() ? columns.shown.value(1) : columns.name;
        if (!show(codes, foBeginWith, typed))
            show(name, foLike, typed);
        return;
    }
    show(codes, foBeginWith, {});
    SetKey(known);
}

bool TfrmNDList::CanFind() const
{
    return listTemplate_ && !dataSet_->isEmpty();
}

bool TfrmNDList::CanFindNext() const
{
    return CanFind() && findObject_ && findObject_->hasFound();
}

void TfrmNDList::Find()
{
    if (!CanFind())
        return;
    if (!findObject_) {
        findObject_ = std::make_unique<TFindObject>(*listTemplate_, [this](const QVariant &key) {
            const bool shown = dataSet_->locate(listTemplate_->GetKeyFields(), key);
            dbgrdList->SelectCurrentRow();
            return shown;
        });
    }
    const GridColumn *column = dbgrdList->FocusedColumn();
    ShowFindDialog(*findObject_, column ? column->FieldName : QString());
}

void TfrmNDList::FindNext()
{
    if (!CanFindNext())
        return;
    findObject_->SyncTo(GetKey());
    findObject_->Next();
}
