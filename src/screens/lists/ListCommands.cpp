// What the user does with a list window: its actions, buttons and menu.

#include "screens/lists/ListWindow.h"

#include "controls/commands/SpeedButtons.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/messages/ExportNotice.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "screens/categories/CategoryTree.h"
#include "screens/list_editors/ListPropertiesDialog.h"
#include "screens/search/QuickSearch.h"
#include "screens/windows/RecordForm.h"
#include "screens/windows/ScreenRegistry.h"
#include "screens/windows/SelectedRecords.h"
#include "widgets/Hints.h"

#include <QBoxLayout>
#include <QKeyEvent>

namespace {

constexpr TextId DeleteSeveral{472};
constexpr TextId DeleteOne{473};
constexpr TextId ExportFilter{480};

/// A deletion of more records than this shows its progress.
constexpr int FewRecords = 20;

void empty(QLayout &layout)
{
    while (QLayoutItem *item = layout.takeAt(0))
        delete item;
}

/// The first cells that say something, by which the user knows the row.
QString rowInWords(const TEdxDBGrid &grid, int row)
{
    constexpr int EnoughCells = 3;
    const TEADODataSet &rows = *grid.DataSet();
    QStringList cells;
    for (const GridColumn &column : grid.Columns()) {
        using enum GridColumnKind;
        if (!column.Visible || (column.Kind != Text && column.Kind != Number && column.Kind != Date))
            continue;
        const QString text = column.displayText(rows.value(row, rows.indexOfField(column.FieldName)));
        if (!text.isEmpty() && cells.size() < EnoughCells)
            cells << text;
    }
    return cells.join(" · ");
}

} // namespace

int TfrmNDList::GetRecordFormId() const
{
    return Screen::isList(GetFormId()) ? Screen::recordOf(GetFormId()) : Screen::None;
}

bool TfrmNDList::CanAppend() const
{
    return !SelectOnly && userMay(RightBit::Create) && FindNavigatorClass(GetRecordFormId());
}

bool TfrmNDList::CanEdit() const
{
    return !SelectOnly && userMay(RightBit::View | RightBit::Modify) && !isNothing(GetKey()) &&
           FindNavigatorClass(GetRecordFormId());
}

bool TfrmNDList::CanDelete() const
{
    return userMay(RightBit::Delete) && CanEdit() && dbgrdList->SelectedCount() > 0;
}

bool TfrmNDList::CanDuplicate() const
{
    return GetAppVars().Features.testFlag(Feature::Duplication) && userMay(RightBit::Duplicate) &&
           !isNothing(GetKey()) && HasDataObject() && CanAppend();
}

bool TfrmNDList::DoEdit()
{
    if (openScreen(GetRecordFormId(), {.key = GetKey()}))
        return true;
    // Somebody else may have deleted the record.
    Refresh();
    return false;
}

bool TfrmNDList::appendRecord(int formId, OpenRequest request)
{
    request.append = true;
    request.prepare = [category = GetSelectedCategory(), prepare = request.prepare](TfrmNavigator &form) {
        if (!category.isEmpty())
            SetNewRecordCategory(form, category);
        if (prepare)
            prepare(form);
    };
    return openScreen(formId, request);
}

void TfrmNDList::ShowProperties()
{
    ShowListProperties(
        {Handle(), GetFormId(), listTemplate_ ? listTemplate_->MasterTable() : QString(), ListProperties()});
}

QVariantList TfrmNDList::selectedKeysWhere(const std::function<bool()> &wanted)
{
    const int current = dataSet_->currentRow();
    QVariantList keys;
    for (const int row : dbgrdList->SelectedRows()) {
        dataSet_->setCurrentRow(row);
        if (!isNothing(GetKey()) && wanted())
            keys << GetKey();
    }
    dataSet_->setCurrentRow(current);
    return keys;
}

void TfrmNDList::GetSelection(TFormSelect &selection)
{
    if (dbgrdList->SelectedCount() == 0)
        dbgrdList->SelectCurrentRow();
    selection.Values = selectedKeysWhere([this] { return IncludeInSelection(); });
}

QString TfrmNDList::GetDeleteConfirmText() const
{
    if (dbgrdList->SelectedCount() > 1)
        return LoadText(DeleteSeveral);
    const QList<int> rows = dbgrdList->SelectedRows();
    return LoadText(DeleteOne) + (rows.isEmpty() ? QString() : "\n\n" + rowInWords(*dbgrdList, rows.first()));
}

bool TfrmNDList::DoDelete()
{
    // What is deleted is what was selected when the question came, whatever happens to the list meanwhile.
    const QString question = GetDeleteConfirmText();
    // The rows of one list may belong to several forms.
    QList<int> formIds;
    const QVariantList keys = selectedKeysWhere([&] {
        const bool allowed = CanDelete();
        if (allowed)
            formIds << GetRecordFormId();
        return allowed;
    });

    if (ask({.text = question,
             .kind = MessageKind::Warning,
             .buttons = Answer::Yes | Answer::No,
             .defaultAnswer = deletesByDefault() ? Answer::Yes : Answer::No}) != Answer::Yes)
        return false;

    QMap<int, QVariantList> deleted;
    QVariant reached;
    const bool ended = guarded([&] {
        const ProgressScope progress;
        for (qsizetype index = 0; index < keys.size(); ++index) {
            reached = keys[index];
            const bool goesOn = keys.size() <= FewRecords ||
                                progress.show({tr("Suppression en cours..."), index, keys.size(), true});
            if (!goesOn || !DeleteRecord(keys[index]))
                throw EAbort();
            deleted[formIds[index]] << keys[index];
        }
    });
    for (auto form = deleted.cbegin(); form != deleted.cend(); ++form)
        notifyDeleted(form.key(), form.value());
    if (!deleted.isEmpty())
        Refresh();
    // Of several rows, the one that was refused stays selected.
    if (!ended && moveToKey(reached))
        dbgrdList->SelectCurrentRow();
    return ended && !deleted.isEmpty();
}

bool TfrmNDList::DeleteRecord(const QVariant &key)
{
    TAppObjData *object = GetDataObject();
    if (!object)
        return false;
    object->GetErrors().clear();
    object->SetKeyValue(key);
    const bool loaded = object->Refresh();
    const bool hadGone = !loaded && object->GetErrors().isEmpty();
    const bool done = hadGone || (loaded && object->Delete());
    if (!done && !object->GetErrors().isEmpty() && !object->errorsWereShown())
        object->ShowErrors();
    object->GetErrors().clear();
    return done;
}

SelectedRecords TfrmNDList::recordsToPrint() const
{
    const int count = dbgrdList->SelectedCount();
    if (KeyFieldName.isEmpty() || count < (listsPapers() ? 1 : 2))
        return {};
    return {listTemplate_->MasterTable(), dataObject()->KeyFields, selectedKeys(),
            Format(tr("Seulement ce qui est sélectionné dans la liste (%d)"), count)};
}

QStringList TfrmNDList::GetPrintParamNames() const
{
    return {SelectedRecords::PrintParameter};
}

QVariantList TfrmNDList::GetPrintParamValues() const
{
    return {QVariant::fromValue(recordsToPrint())};
}

bool TfrmNDList::KeyDown(QKeyEvent &key)
{
    if (categories_ && categories_->takeKey(key))
        return true;
    const int step = tabStepOf(key);
    if (const int tabs = tacList->count(); step != 0 && tabs > 1) {
        tacList->setCurrentIndex((tacList->currentIndex() + step + tabs) % tabs);
        return true;
    }
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    if (isEnter && !(key.modifiers() & Qt::AltModifier)) {
        if (dbgrdList->hasFocus() && dbgrdList->isOnHeading())
            return false;
        // In any other filter above the list, Enter ends what is being typed.
        if (pnlHeader->isAncestorOf(focusWidget()) && !(quickSearch_ && quickSearch_->isTyping()))
            return false;
        applyQuickSearch();
    }
    return searchKey(key) || TfrmNData::KeyDown(key);
}

void TfrmNDList::exportTo(const QString &fileName) const
{
    const QString extension = extensionOf(fileName).toLower();
    if (extension == ".xls")
        dbgrdList->SaveToExcel(fileName);
    else if (extension == ".htm" || extension == ".html")
        dbgrdList->SaveToHTML(fileName);
    else if (extension == ".txt")
        dbgrdList->SaveToText(fileName);
    else if (extension == ".xml")
        dbgrdList->SaveToXML(fileName);
    else
        throw Error(tr("La liste n'a pas été enregistrée. Le nom doit finir par .xls, .htm, .txt ou .xml."));
}

void TfrmNDList::saveAs()
{
    if (const auto fileName =
            ExecuteFileDialog({.DefaultExt = "xls", .Filter = LoadText(ExportFilter), .Open = false})) {
        exportTo(*fileName);
        tellFileExported(*fileName);
    }
}

void TfrmNDList::BuildActions()
{
    TfrmNData::BuildActions();
    using List = TfrmNDList;
    const auto define = [this](const QString &name, const QString &caption, int picture,
                               const std::function<void(List &)> &run,
                               const std::function<bool(const List &)> &allowed) {
        return InitAction(ActionList(), {name, caption, picture, [this, run] { run(*this); },
                                         enabledWhen([this, allowed] { return allowed(*this); })});
    };
    const auto canExport = [](const List &list) {
        return list.userMay(RightBit::View) && !list.GetDataSet().isEmpty();
    };

    TEAction *append = define("actAppend", tr("Ajouter"), Picture::Append, &List::Append, &List::CanAppend);
    TEAction *edit = define("actEdit", tr("Modifier"), Picture::Edit, &List::Edit, &List::CanEdit);
    TEAction *duplicate =
        define("actDupplicate", tr("Dupliquer"), Picture::Dupplicate, &List::Duplicate, &List::CanDuplicate);
    TEAction *remove = define("actDelete", tr("Supprimer"), Picture::Delete, &List::Delete, &List::CanDelete);
    TEAction *select =
        define("actSelect", tr("Sélectionner"), Picture::Select, &List::SelectAndClose, &List::IsPicking);
    TEAction *leave = define("actClose", tr("Fermer"), Picture::Close, &List::close, &List::CanClose);
    define("actRefresh", tr("Rafraîchir"), Picture::Refresh, &List::Refresh, &List::CanRefresh);
    define("actSaveAs", tr("Enregistrer sous..."), -1, &List::saveAs, canExport);
    define("actFind", tr("Rechercher..."), Picture::EditFind, &List::Find, &List::CanFind);
    define("actFindNext", tr("Rechercher suivant"), Picture::EditFindNext, &List::FindNext,
           &List::CanFindNext);
    // What a click on a column's title does, for those who use the keyboard.
    InitAction(ActionList(),
               {"actSort",
                {},
                -1,
                [this] { sortBy(*dbgrdList->FocusedColumn()); },
                [this](TEAction &action) {
                    const GridColumn *column = dbgrdList->FocusedColumn();
                    action.setEnabled(column != nullptr);
                    action.setText(Format(tr("Trier par «%s»"), column ? column->Caption : QString()));
                }});
    define("actProperty", tr("Propriétés"), Picture::Property, &List::ShowProperties,
           &List::CanShowProperties);
    TEAction *print =
        InitAction(ActionList(), {"actPrint", tr("Imprimer"), Picture::FilePrint, [this] { Print(true); },
                                  [this](TEAction &action) { updatePrintAction(action); }});
    updatePrintAction(*print);
    nameKeyInHint(*append, Qt::CTRL | Qt::Key_Insert);
    nameKeyInHint(*edit, IsPicking() ? QKeySequence() : Qt::Key_Return);
    nameKeyInHint(*remove, Qt::CTRL | Qt::Key_Delete);
    nameKeyInHint(*select, Qt::Key_Return);
    nameKeyInHint(*print, QKeySequence::Print);
    nameKeyInHint(*leave, Qt::Key_Escape);

    constexpr int Main = TNavigatorFormAction::Main, Secondary = TNavigatorFormAction::Secondary;
    constexpr bool Right = true, Gap = true;
    if (GetAppOptions().SideBarIsVisible())
        offerActions({{append, Main, Right},
                      {edit, Main, Right},
                      {duplicate, Main, Right},
                      {remove, Main, Right, Gap},
                      {print, Main, Right, Gap},
                      {select, Main, Right, Gap},
                      {leave, Main, Right}});
    else
        offerActions({{leave},
                      {select, Secondary, !Right, Gap},
                      {edit, Main, !Right, Gap},
                      {append},
                      {duplicate},
                      {remove, Main, !Right, Gap},
                      {print, Main, !Right, Gap}});
}

void TfrmNDList::BuildButtonPanel()
{
    RebuildActions();
    BuildPopupMenu();
    for (const QPointer<QWidget> &button : std::exchange(buttons_, {}))
        delete button;
    empty(*sideButtons_);
    empty(*footButtons_);

    buttonsAtFoot_ = GetAppOptions().SideBarIsVisible();
    QBoxLayout &panel = buttonsAtFoot_ ? *footButtons_ : *sideButtons_;
    const int spacing = Form::spacing(*this);
    panel.setSpacing(spacing * 2 / 3);
    const auto addGroup = [&](int group) {
        bool first = true;
        for (const TNavigatorFormAction &entry : Actions()) {
            if (entry.Group != group)
                continue;
            const bool apart = std::exchange(first, false) || entry.GapBefore;
            if (apart && entry.Action->isVisible() && !buttons_.isEmpty())
                panel.addSpacing(spacing);
            TESpeedButton *button = makeButton(*entry.Action);
            if (!buttonsAtFoot_) {
                button->SetMargin(spacing);
                button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
            }
            panel.addWidget(button);
            buttons_ << button;
        }
    };
    addGroup(TNavigatorFormAction::Main);
    if (!buttonsAtFoot_) {
        addGroup(TNavigatorFormAction::Secondary);
        panel.addStretch();
    }
    pnlButtons->setVisible(buttonsAtFoot_);
    listLayout->setContentsMargins(spacing, spacing, spacing, buttonsAtFoot_ ? 0 : spacing);
}

void TfrmNDList::BuildPopupMenu()
{
    static const QStringList standard = {
        "actEdit", "actAppend", "actDupplicate", "actDelete", "-",          "actFind", "actFindNext",
        "actSort", "-",         "actSaveAs",     "-",         "actRefresh", "-",       "actProperty",
        "-"};
    popList->clear();
    for (const QString &name : standard) {
        if (name == "-")
            popList->addSeparator();
        else
            popList->addAction(ActionList().Find(name));
    }
    for (const TNavigatorFormAction &entry : Actions()) {
        if (entry.Group == TNavigatorFormAction::Secondary)
            popList->addAction(entry.Action);
    }
}
