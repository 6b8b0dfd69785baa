#include "document_screens/lists/DocumentList.h"

#include "business/objects/ObjectRegistry.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "document_screens/SharedTexts.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/data_sets/DataSet.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "screens/dialogs/RecordKindDialog.h"
#include "screens/windows/RelatedScreens.h"
#include "screens/windows/ScreenRegistry.h"
#include "screens/windows/SelectedRecords.h"

#include <QScopeGuard>

namespace {

int kindIn(const QVariant &value)
{
    return valueAs<int>(value) > 0 ? valueAs<int>(value) : -1;
}

bool isCorrective(int type)
{
    const DocumentKind *kind = findDocumentKind(type);
    return kind && kind->is(DocRole::Corrective);
}

} // namespace

DocumentListCommands &documentListCommands()
{
    static DocumentListCommands commands;
    return commands;
}

int storedKindOf(DocFamily family, const QVariant &key)
{
    return kindIn(StoredDocuments(family).value("veType", valueAs<int>(key)));
}

bool DocumentExists(DocFamily family, const QVariant &key)
{
    const bool exists = storedKindOf(family, key) != -1;
    if (!exists)
        showInformation(LoadText(Text::DocumentGone));
    return exists;
}

bool userMayOnKind(int kind, int operations)
{
    const NavigatorClass *form = FindNavigatorClass(kind);
    return form && CheckUserRight(form->RightsType, operations, true);
}

// The rows

void TfrmNDLPce::InitData()
{
    TfrmNDList::InitData();
    for (const auto &[name, type] : GetListNomDoc(family_))
        addFilterTab(type, name, column("veType"), QString::number(type));
}

QVariant TfrmNDLPce::headerValue(const QString &name) const
{
    return headerValue(name, GetDataSet().currentRow());
}

QVariant TfrmNDLPce::headerValue(const QString &name, int row) const
{
    const TEADODataSet &rows = GetDataSet();
    if (const TListColumn *listed = ListTemplate()->FindColumn(column(name)))
        return rows.value(row, rows.indexOfField(listed->FieldAlias()));
    // A user's own statement brings only the columns that it names.
    const int key = valueAs<int>(rows.value(row, rows.indexOfField(KeyFieldName)));
    return StoredDocuments(family_).value(name, key);
}

void TfrmNDLPce::RowChanged()
{
    currentKind_ = kindIn(headerValue("veType"));
    TfrmNDList::RowChanged();
}

void TfrmNDLPce::WMDataChanged(const WM_DATACHANGED &message)
{
    const DocumentKind *kind = findDocumentKind(message.dataType);
    if (kind && kind->family == family_)
        refreshWhenSeen();
}

void TfrmNDLPce::NotifyDataChanged()
{
    SendMessageToAllForms(WM_DATACHANGED{Handle(), Screen::recordOf(GetFormId())});
}

bool TfrmNDLPce::currentDocumentExists()
{
    const bool exists = DocumentExists(family_, GetKey());
    if (!exists)
        Refresh();
    return exists;
}

// What the kind decides

int TfrmNDLPce::GetRecordFormId() const
{
    return currentKind_ != -1 ? currentKind_ : TfrmNDList::GetRecordFormId();
}

int TfrmNDLPce::GetPrintFormId() const
{
    if (currentKind_ == -1)
        return GetFilterId() != -1 ? GetFilterId() : GetFormId();
    const int row = rowInHand();
    return row == GetDataSet().currentRow() ? currentKind_ : kindIn(headerValue("veType", row));
}

bool TfrmNDLPce::CanAppend() const
{
    const bool showsAll = tacList->currentIndex() == 0;
    return TfrmNDList::CanAppend() && (showsAll || !isCorrective(GetPrintFormId()));
}

bool TfrmNDLPce::CanDelete() const
{
    return TfrmNDList::CanDelete() && userMayOnKind(currentKind_, RightBit::Delete);
}

bool TfrmNDLPce::CanDuplicate() const
{
    using enum DocRole;
    return TfrmNDList::CanDuplicate() && !currentIs(DepositInvoice, DepositCreditNote, Corrective);
}

bool TfrmNDLPce::mayCopy() const
{
    return CanDuplicate() && userMayOnKind(currentKind_, RightBit::Duplicate) &&
           userMayOnKind(currentKind_, RightBit::Create);
}

const ObjDataClass *TfrmNDLPce::DataObjectClassFor(const QVariant &key)
{
    const bool isStored = !isNothing(key) && DocumentExists(family_, key);
    return FindObjDataClass(isStored ? storedKindOf(family_, key) : Screen::recordOf(GetFormId()));
}

// Printing

int TfrmNDLPce::rowInHand() const
{
    const int current = GetDataSet().currentRow();
    return Grid().SelectedCount() == 0 || Grid().isSelected(current) ? current
                                                                     : Grid().SelectedRows().first();
}

SelectedRecords TfrmNDLPce::recordsToPrint() const
{
    SelectedRecords records = TfrmNDList::recordsToPrint();
    if (records.keys.isEmpty())
        return records;
    const int kind = GetPrintFormId();
    QVariantList ofKind;
    for (qsizetype i = 0; const int row : Grid().SelectedRows()) {
        if (kindIn(headerValue("veType", row)) == kind)
            ofKind << records.keys[i];
        ++i;
    }
    if (ofKind.size() < records.keys.size())
        records.inWords = Format(tr("Seulement %d des %d pièces sélectionnées : les autres, d'un autre type, "
                                    "s'impriment à part"),
                                 ofKind.size(), records.keys.size());
    records.keys = ofKind;
    return records;
}

QStringList TfrmNDLPce::GetPrintParamNames() const
{
    return TfrmNDList::GetPrintParamNames() + QStringList{"DocDu", "DocAu"};
}

QVariantList TfrmNDLPce::GetPrintParamValues() const
{
    // A single one is proposed as its form does it.
    const bool isOne = currentKind_ != -1 && Grid().SelectedCount() < 2;
    const QVariant number = isOne ? headerValue("veNumero", rowInHand()) : QVariant();
    return TfrmNDList::GetPrintParamValues() + QVariantList{number, number};
}

// Commands

void TfrmNDLPce::BuildActions()
{
    TfrmNDList::BuildActions();
    TEAction &copy = *ActionList().Find("actDupplicate");
    copy.OnUpdate = enabledWhen([this] { return mayCopy(); });
}

bool TfrmNDLPce::DoAppend()
{
    QList<TfrmChoiceForInsert::Kind> kinds;
    for (const auto &[name, type] : GetListNomDoc(family_)) {
        if (!isCorrective(type))
            kinds.append({name, type});
    }
    const int kind = TfrmChoiceForInsert::ask(LoadText(Text::KindOfDocument), kinds, GetFilterId());
    return kind != -1 && appendRecord(kind);
}

bool TfrmNDLPce::DoEdit()
{
    return currentDocumentExists() && TfrmNDList::DoEdit();
}

bool TfrmNDLPce::DoDuplicate()
{
    if (!mayCopy() || !currentDocumentExists())
        return false;
    const bool confirmed = documentListCommands().copy(*this);
    Refresh();
    return confirmed;
}

bool TfrmNDLPce::DoDelete()
{
    // Before the question, so that a Yes never deletes only a part of what was selected.
    for (const int row : Grid().SelectedRows()) {
        const NavigatorClass *form = FindNavigatorClass(kindIn(headerValue("veType", row)));
        if (form && !CheckUserRight(form->RightsType, RightBit::Delete, false))
            return false;
    }
    const int before = GetDataSet().rowCount();
    const bool deletedAll = TfrmNDList::DoDelete();
    if (deletedAll || GetDataSet().rowCount() != before)
        NotifyDataChanged();
    return deletedAll;
}

bool TfrmNDLPce::deletesByDefault() const
{
    // Its number would be missing from the series.
    return std::ranges::none_of(Grid().SelectedRows(), [this](int row) {
        const DocumentKind *kind = findDocumentKind(kindIn(headerValue("veType", row)));
        return kind && kind->isOwed();
    });
}

bool TfrmNDLPce::DeleteRecord(const QVariant &key)
{
    const auto backToTheFirstKind =
        qScopeGuard([this] { guarded([this] { CreateDataObject(nullValue()); }); });
    return CreateDataObject(key) && TfrmNDList::DeleteRecord(key);
}

// Stock documents

DefaultColumns TfrmNDLPceStk::defaultColumns() const
{
    return {.shown = {"seType", "seNumero", "seDate", "seNotes"},
            .order = "seNumero",
            .direction = soDescending,
            .hidden = {"seType"}};
}

void TfrmNDLPceStk::BuildActions()
{
    TfrmNDLPce::BuildActions();
    constexpr int Moves = Screen::listOf(RecordType::StockMove);
    AddAction(
        {"actStockMvt", LoadText(Text::StockMoves), Picture::MouvementStock, [this] { openScreen(Moves); }},
        {.group = TNavigatorFormAction::SideBarOnly});
}
