// The rows of a list window: its template, tabs and query. Its commands are in ListCommands.cpp.

#include "screens/lists/ListWindow.h"

#include "controls/grids/ControlSetup.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/dictionary/Dictionary.h"
#include "foundation/installation/Paths.h"
#include "foundation/lists/OwnStatement.h"
#include "foundation/options/Options.h"
#include "foundation/tools/TextTools.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "screens/categories/CategoryTree.h"
#include "screens/search/FindInList.h"
#include "screens/search/QuickSearch.h"
#include "widgets/AfterPicture.h"
#include "widgets/HelpContext.h"
#include "widgets/Look.h"

#include <QBoxLayout>
#include <QDir>
#include <QScopedValueRollback>
#include <QSplitter>
#include <QTimer>

namespace {

constexpr TextId FilterUnreadable{468};
constexpr TextId ColumnsUnreadable{469};
constexpr TextId OrderUnreadable{470};
constexpr TextId AllRows{471};
constexpr int ListHelp = 20;

/// False, once the user knows, when the file can't be read or used.
bool reading(const QString &fileName, TextId complaint, const std::function<void()> &read)
{
    try {
        read();
        return true;
    } catch (const Error &error) {
        showError(FormatText(complaint, QDir::toNativeSeparators(fileName)) + "\n\n" + error.message());
        return false;
    }
}

bool isSortable(TroDicoDataType type)
{
    static constexpr TroDicoDataType unsortable[] = {
        dtBinary,        dtError,       dtEmpty,        dtIDispatch,   dtIUnknown,
        dtLongVarBinary, dtLongVarChar, dtLongVarWChar, dtPropVariant, dtUnknownType,
        dtUserDefined,   dtVarBinary,   dtVariant};
    return std::ranges::find(unsortable, type) == std::end(unsortable);
}

// A tab holds the tag of its predicate, the name of its filter file, or nothing.

bool isPredicateTab(const QVariant &tab)
{
    return tab.typeId() == QMetaType::Int;
}

bool isFileTab(const QVariant &tab)
{
    return tab.typeId() == QMetaType::QString;
}

} // namespace

TfrmNDList::TfrmNDList()
    : tacList(new TETabControl(this)), dbgrdList(new TEdxDBGrid(this)), popList(new TEPopupMenu(this)),
      listLayout(new QHBoxLayout), dataSet_(GetAppDatabase().CreateDataSet()), sideButtons_(new QVBoxLayout),
      footButtons_(new QHBoxLayout),
      whenSeen_(new AfterPicture(*dbgrdList->viewport(), [this] { refreshIfDue(); }))
{
    splitter_ = new QSplitter(this);
    splitter_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    splitter_->setChildrenCollapsible(false);
    connect(splitter_, &QSplitter::splitterMoved, this,
            [this] { ListProperties().SetCategoriesWidth(splitter_->sizes().first()); });
    auto *rows = new QVBoxLayout(new QWidget(splitter_));
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(tacList);
    rows->addWidget(dbgrdList, 1);

    const int spacing = Form::spacing(*this);
    listLayout->setContentsMargins(spacing, spacing, spacing, 0);
    listLayout->setSpacing(spacing);
    listLayout->addWidget(splitter_, 1);
    listLayout->addLayout(sideButtons_);
    bodyLayout().addLayout(listLayout, 1);
    buttonsLayout().addLayout(footButtons_);
}

TfrmNDList::~TfrmNDList() = default;

void TfrmNDList::CreateEx(const QVariant &key, int filterId, int callerData)
{
    TfrmNData::CreateEx(key, filterId, callerData);
    BuildFilterTabs();
    turnToTab(filterId == -1 ? SavedTabIndex() : tabOfFilter(filterId));
    RefreshList();
    SetKey(key);
    listen();
}

void TfrmNDList::listen()
{
    onMessage<WM_RELOADLISTSETTINGS>([this](const auto &message) {
        if (message.listId == GetFormId())
            reloadSettings();
    });
    onMessage<WM_SAVELAYOUT>([this](const auto &message) {
        if (message.listId == GetFormId() && message.window == Handle())
            SaveFormProperties();
    });
    onMessage<RecordAdded>([this](const RecordAdded &message) {
        if (listTemplate_ && sameText(message.table, listTemplate_->MasterTable())) {
            addedKey_ = message.key;
            refreshWhenSeen();
        }
    });
    onMessage<WM_NAVBARCHANGED>([this](auto &) { BuildButtonPanel(); });
}

void TfrmNDList::WMDataChanged(const WM_DATACHANGED &message)
{
    if (message.dataType == GetRecordFormId())
        refreshWhenSeen();
    else
        TfrmNData::WMDataChanged(message);
}

void TfrmNDList::refreshWhenSeen()
{
    refreshIsDue_ = true;
    if (IsActive())
        QTimer::singleShot(0, this, [this] { whenFree(this, [this] { refreshIfDue(); }); });
    else
        whenSeen_->request();
}

void TfrmNDList::refreshIfDue()
{
    if (std::exchange(refreshIsDue_, false) && isOpen())
        Refresh();
}

void TfrmNDList::InitData()
{
    TfrmNData::InitData();
    if (const TAppObjDB *object = GetNavigatorTableObject(this)) {
        listTemplate_ = std::make_unique<TListTemplate>(object->TableName);
        LoadListTemplate();
        LoadOrderTemplate();
    }
}

void TfrmNDList::CreateControls()
{
    TfrmNData::CreateControls();
    SetPrintMode(pmList);
    if (helpContextOf(this) == 0)
        setHelpContext(*this, ListHelp);

    tacList->OnChange = [this](QObject *) {
        if (!turningTab_)
            RefreshList();
    };
    dbgrdList->SetDataSet(dataSet_.get());
    dbgrdList->OnColumnClick = [this](const GridColumn &column) { sortBy(column); };
    dbgrdList->OnCustomDrawCell = [this](int row, const GridColumn &column, CellLook &look) {
        CustomDrawCell(row, column, look);
    };
    dbgrdList->OnDblClick = [this] { pickOrEdit(); };
    dbgrdList->SetPopupMenu(popList);
    connect(dataSet_.get(), &TEADODataSet::currentRowChanged, this, guardedSlot([this] {
                if (!reading_ && !dbgrdList->InRegroupList())
                    RowChanged();
            }));
    connect(dataSet_.get(), &TEADODataSet::counted, this, [this] { ShowRowPosition(); });
    createQuickSearch();
    BuildButtonPanel();
    arrangeCategories();
}

void TfrmNDList::DoneData()
{
    delete std::exchange(categories_, nullptr);
    delete std::exchange(quickSearch_, nullptr);
    dataSet_->disconnect(this);
    dbgrdList->SetDataSet(nullptr);
    TfrmNData::DoneData();
}

void TfrmNDList::ApplyOptions()
{
    TfrmNData::ApplyOptions();
    GridOptions options = dbgrdList->Options();
    options.MultiSelect = GetAppOptions().MultiSelect();
    dbgrdList->SetOptions(options);
    if (isCreated() && buttonsAtFoot_ != GetAppOptions().SideBarIsVisible())
        BuildButtonPanel();
}

void TfrmNDList::LoadFormProperties()
{
    TfrmNData::LoadFormProperties();
    SetShowsGroupPanel(ListProperties().ShowGroupPanel());
    if (isCreated())
        arrangeCategories();
}

bool TfrmNDList::ShowsGroupPanel() const
{
    return dbgrdList->Options().ShowGroupPanel;
}

void TfrmNDList::SetShowsGroupPanel(bool show)
{
    GridOptions options = dbgrdList->Options();
    options.ShowGroupPanel = show;
    dbgrdList->SetOptions(options);
    ListProperties().SetShowGroupPanel(show);
}

void TfrmNDList::SetFlat(bool flat)
{
    dbgrdList->setFrameShadow(flat ? QFrame::Plain : QFrame::Sunken);
    if (categories_)
        categories_->view().SetFlat(flat);
    TfrmNData::SetFlat(flat);
}

QSize TfrmNDList::sizeHint() const
{
    constexpr int Characters = 110, Lines = 20;
    const QSize line = editSize(*this, Characters);
    return TfrmNData::sizeHint().expandedTo({line.width(), line.height() * Lines});
}

void TfrmNDList::focusFirst()
{
    dbgrdList->setFocus();
}

void TfrmNDList::Activate()
{
    if (refreshIsDue_)
        whenFree(this, [this] { refreshIfDue(); });
    ShowRowPosition();
    TfrmNData::Activate();
}

void TfrmNDList::Deactivate()
{
    ShowPosition(-1, -1);
    TfrmNData::Deactivate();
}

void TfrmNDList::ShowRowPosition()
{
    if (!IsActive() || isModal())
        return;
    if (dataSet_->isEmpty())
        ShowPosition(-1, -1);
    else
        ShowPosition(dataSet_->currentRow() + 1, dataSet_->isCounted() ? dataSet_->rowCount() : -1);
}

// The template

QString TfrmNDList::savedFile(DefinitionKind kind, const QString &name) const
{
    return DefinitionFolder(kind, GetFormId()).find(name);
}

void TfrmNDList::DefineDefaultTemplate(TListTemplate &list)
{
    const DefaultColumns columns = defaultColumns();
    if (columns.shown.isEmpty())
        list.AddTableColumns(false, false, true);
    for (const QString &name : columns.shown)
        list.Columns().Add(name);
    for (const QString &name :
         ListToStrings(columns.order.isEmpty() ? dataObject()->KeyFields : columns.order))
        list.Order().Columns().AddColumn(QualifyFieldPath(name, list.MasterTable()), columns.direction);
}

void TfrmNDList::useDefaultTemplate()
{
    listTemplate_->Clear();
    listTemplate_->SetUserQuery(false);
    DefineDefaultTemplate(*listTemplate_);
}

void TfrmNDList::followRights()
{
    TListTemplate standard(listTemplate_->MasterTable());
    DefineDefaultTemplate(standard);
    listTemplate_->followRights(standard.Columns().GetNames() + standard.Order().Columns().GetNames() +
                                defaultColumns().hidden);
}

void TfrmNDList::loadColumnSet(const QString &fileName)
{
    TListTemplate loaded(listTemplate_->MasterTable());
    loadDefinition(loaded, fileName);
    loaded.followRightsOf(*listTemplate_);
    const auto shows = [](const TListColumn *column) { return column->Visible() && !column->isWithheld(); };
    if (std::ranges::none_of(loaded.Columns(), shows))
        return useDefaultTemplate();
    if (!loaded.Columns().HasOrder()) {
        TListTemplate standard(loaded.MasterTable());
        DefineDefaultTemplate(standard);
        loaded.Order().Assign(standard.Order());
    }
    listTemplate_->Assign(loaded);
}

void TfrmNDList::addNeededColumns()
{
    if (listTemplate_->UserQuery())
        return;
    for (const QString &name : ListToStrings(dataObject()->KeyFields) + defaultColumns().hidden) {
        if (!listTemplate_->FindColumn(name))
            listTemplate_->Columns().Add(name)->SetVisible(false);
    }
}

void TfrmNDList::LoadListTemplate()
{
    if (!listTemplate_ || !GetDataObject())
        return;
    followRights();
    const QString fileName = savedFile(DefinitionKind::Columns, ListProperties().DefaultColumns());
    if (fileName.isEmpty() || !reading(fileName, ColumnsUnreadable, [&] { loadColumnSet(fileName); }))
        useDefaultTemplate();
    completeTemplate();
}

void TfrmNDList::completeTemplate()
{
    listTemplate_->SetListType(GetFormId());
    addNeededColumns();
    const TListColumn *key = listTemplate_->FindColumn(dataObject()->KeyFields);
    KeyFieldName = key ? key->FieldAlias() : QString();
    hasColumns_ = false;
}

void TfrmNDList::LoadOrderTemplate()
{
    if (!listTemplate_)
        return;
    const QString fileName = savedFile(DefinitionKind::Order, ListProperties().DefaultOrder());
    if (!fileName.isEmpty()) {
        reading(fileName, OrderUnreadable, [&] { loadDefinition(listTemplate_->Order(), fileName); });
    } else if (listTemplate_->Columns().HasOrder()) {
        listTemplate_->SyncOrderFromColumns();
    }
}

void TfrmNDList::reloadSettings()
{
    const QVariant key = GetKey();
    LoadFormProperties();
    LoadListTemplate();
    LoadOrderTemplate();
    BuildFilterTabs();
    RefreshList();
    SetKey(key);
}

// Tabs

TFilterPredicate &TfrmNDList::addFilterTab(int tag, const QString &caption, const QString &column,
                                           const QString &value, TFilterOperator comparison)
{
    CHECK_INVARIANT(listTemplate_);
    TFilterPredicate &predicate = *TabPredicates.AddPredicate(
        QualifyFieldPath(column, listTemplate_->MasterTable()), value, comparison);
    predicate.SetTag(tag);
    predicate.SetCaption(caption);
    return predicate;
}

void TfrmNDList::BuildFilterTabs()
{
    const QScopedValueRollback quiet(turningTab_, true);
    const QVariant active = tacList->tabData(tacList->currentIndex());
    while (tacList->count() > 0)
        tacList->removeTab(0);

    const auto add = [&](QString caption, const QVariant &data) {
        const int index = tacList->addTab(caption.replace('&', "&&"));
        tacList->setTabData(index, data);
        if (data == active)
            tacList->setCurrentIndex(index);
    };
    add(LoadText(AllRows), {});
    for (const TFilterPredicate *predicate : TabPredicates)
        add(predicate->Caption(), predicate->Tag());

    QStringList files = ListProperties().Filters();
    files.removeIf([this](const QString &name) { return savedFile(DefinitionKind::Filter, name).isEmpty(); });
    ListProperties().SetFilters(files);
    for (const QString &name : std::as_const(files))
        add(withExtension(name, {}), name);
    tacList->setVisible(tacList->count() > 1);
    // While it isn't shown, it doesn't tell a layout that has already measured it without tabs.
    tacList->updateGeometry();
}

int TfrmNDList::SavedTabIndex() const
{
    const QString wanted = withExtension(ListProperties().DefaultFilter(), {});
    for (int index = 0; index < tacList->count(); ++index) {
        const QVariant tab = tacList->tabData(index);
        if (isFileTab(tab) && sameText(withExtension(valueAs<QString>(tab), {}), wanted))
            return index;
    }
    return 0;
}

int TfrmNDList::tabOfFilter(int filterId) const
{
    for (int index = 0; index < tacList->count(); ++index) {
        if (isPredicateTab(tacList->tabData(index)) && tacList->tabData(index) == filterId)
            return index;
    }
    return 0;
}

void TfrmNDList::turnToTab(int index)
{
    const QScopedValueRollback quiet(turningTab_, true);
    tacList->setCurrentIndex(index);
}

int TfrmNDList::GetFilterId() const
{
    const QVariant tab = tacList->tabData(tacList->currentIndex());
    return isPredicateTab(tab) ? valueAs<int>(tab) : -1;
}

void TfrmNDList::SetFilterId(int filterId)
{
    const QVariant key = GetKey();
    turnToTab(tabOfFilter(filterId));
    RefreshList();
    SetKey(key);
}

void TfrmNDList::ApplyFilterTab()
{
    if (!listTemplate_)
        return;
    TFilterTemplate &filter = listTemplate_->Filter();
    filter.Clear();

    const QVariant tab = tacList->tabData(tacList->currentIndex());
    if (isPredicateTab(tab)) {
        if (const TFilterPredicate *predicate = TabPredicates.FindByTag(valueAs<int>(tab)))
            filter.Predicates().Add()->Assign(*predicate);
        filter.SetPredicatesSystem(true); // so it holds whatever the user may view
    } else if (isFileTab(tab)) {
        const QString fileName = savedFile(DefinitionKind::Filter, valueAs<QString>(tab));
        if (!fileName.isEmpty())
            reading(fileName, FilterUnreadable, [&] { loadDefinition(filter, fileName); });
    }
    addCategoryCondition();
    if (quickSearch_)
        quickSearch_->AddQuickSearchPredicate();
}

// The rows

/// A column set whose own statement fails gives way to the standard columns.
bool TfrmNDList::openRows()
{
    TAppDatabase &database = GetAppDatabase();
    const QString columnSet = ListProperties().DefaultColumns();
    if (listTemplate_->UserQuery() &&
        !reading(savedFile(DefinitionKind::Columns, columnSet), ColumnsUnreadable,
                 [&] { openOwnStatement(*dataSet_, *listTemplate_, database); })) {
        useDefaultTemplate();
        completeTemplate();
        LoadOrderTemplate();
        ApplyFilterTab();
    }
    return listTemplate_->UserQuery() || database.OpenListDataSet(*dataSet_, *listTemplate_);
}

void TfrmNDList::OpenList()
{
    if (!listTemplate_)
        return;
    {
        const BusyCursor busy;
        const QScopedValueRollback quiet(reading_, true);
        if (openRows() && !std::exchange(hasColumns_, true)) {
            BuildColumns();
            // The groups of a column set have moved the row that was the first.
            dataSet_->setCurrentRow(0);
        }
        dbgrdList->SelectCurrentRow();
    }
    if (findObject_)
        findObject_->invalidate();
    RowChanged();
}

void TfrmNDList::BuildColumns()
{
    if (!listTemplate_ || !dataSet_->isOpen())
        return;
    SetupGridFromTemplate(*listTemplate_, *dbgrdList, &GridColumn::summaryText);
    ApplyTemplateOrder(*listTemplate_, *dbgrdList);
    if (quickSearch_)
        quickSearch_->FillSearchColumns(*dbgrdList);
}

void TfrmNDList::RefreshList()
{
    ApplyFilterTab();
    OpenList();
}

void TfrmNDList::Refresh()
{
    TfrmNData::Refresh();
    if (!CanRefresh())
        return;
    refreshIsDue_ = false;
    const QVariant added = std::exchange(addedKey_, {}), key = GetKey();
    const int row = dataSet_->currentRow();
    OpenList();
    if (!moveToKey(added) && !moveToKey(key) && row > 0)
        dataSet_->setCurrentRow(row);
    dbgrdList->SelectCurrentRow();
}

void TfrmNDList::sortBy(const GridColumn &clicked)
{
    const TListColumn *column =
        listTemplate_ ? listTemplate_->FindColumnByFieldName(clicked.FieldName) : nullptr;
    const TroDicoColumn *declared = column ? listTemplate_->GetDictionaryColumn(clicked.FieldName) : nullptr;
    if (!declared || !isSortable(declared->DataType()))
        return;

    TOrderTemplate &order = listTemplate_->Order();
    const TOrderColumn *only = order.Columns().Count() == 1 ? order.FindColumn(column->Name()) : nullptr;
    const TOrderSortOrder direction = only && only->SortOrder() == soAscending ? soDescending : soAscending;
    order.Clear();
    order.Columns().AddColumn(column->Name(), direction);
    OpenList();
    ApplyTemplateOrder(*listTemplate_, *dbgrdList);
}

QVariant TfrmNDList::keyOfRow(int row) const
{
    const int field = dataSet_->indexOfField(KeyFieldName);
    return field >= 0 && field == dataSet_->keyField() ? dataSet_->key(row) : dataSet_->value(row, field);
}

QVariant TfrmNDList::GetKey() const
{
    return keyOfRow(dataSet_->currentRow());
}

bool TfrmNDList::moveToKey(const QVariant &key)
{
    return !isNothing(key) && dataSet_->indexOfField(KeyFieldName) >= 0 &&
           dataSet_->locate(KeyFieldName, key);
}

bool TfrmNDList::SetKey(const QVariant &key)
{
    // The record may be the very one that the list has yet to read.
    refreshIfDue();
    if (!sameKey(key, GetKey()) && moveToKey(key))
        dbgrdList->SelectCurrentRow();
    return TfrmNData::SetKey(key);
}

QVariant TfrmNDList::currentValue(const QString &column) const
{
    const TListColumn *listed = listTemplate_ ? listTemplate_->FindColumn(column) : nullptr;
    return dataSet_->value(dataSet_->currentRow(),
                           dataSet_->indexOfField(listed ? listed->FieldAlias() : column));
}

QVariantList TfrmNDList::selectedKeys() const
{
    QVariantList keys;
    for (const int row : dbgrdList->SelectedRows())
        keys << keyOfRow(row);
    return keys;
}
