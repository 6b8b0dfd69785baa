#pragma once

#include "foundation/lists/ListTemplate.h"
#include "foundation/lists/SavedDefinitions.h"
#include "screens/windows/DataNavigator.h"

class AfterPicture;
class CategoryTree;
class QSplitter;
class QuickSearch;
class TEADODataSet;
class TETabControl;
class TEdxDBGrid;
class TFindObject;
struct CellLook;
struct GridColumn;
struct SelectedRecords;

/// What a list shows until the user chooses otherwise. Each name is a column of its table or a field path.
struct DefaultColumns {
    QStringList shown;
    QString order; ///< empty: the key
    TOrderSortOrder direction = soAscending;
    /// By which people know a record; empty: the second one shown.
    QString name = {};
    /// Read for the screen's own use (`currentValue`), also with a column set of the user's. So is the key.
    QStringList hidden;
};

/// The base of every list window: a grid over the table of its business object, with filter tabs, the way to
/// the record form of a row, deletion, export and picking. A subclass gives its facts and columns:
///
///     class TfrmNDLUnite : public TfrmNDList {
///     public:
///         static constexpr int FormId = Screen::listOf(RecordType::Unit);
///         static constexpr int RightsType = Right::ReferenceTables;
///         static constexpr TextId CaptionText{…};
///     protected:
///         DefaultColumns defaultColumns() const override { return {{"unID", "unLib", "unDecimal"}}; }
///     };
class TfrmNDList : public TfrmNData {
public:
    TfrmNDList();
    ~TfrmNDList() override;

    void CreateEx(const QVariant &key, int filterId, int callerData) override;

    TEADODataSet &GetDataSet() const { return *dataSet_; }
    TEdxDBGrid &Grid() const { return *dbgrdList; }
    /// Null for a list without a table.
    TListTemplate *ListTemplate() const { return listTemplate_.get(); }
    TListProperties &ListProperties() const { return static_cast<TListProperties &>(FormProperties()); }

    /// Null without a current row.
    QVariant GetKey() const override;
    /// Moves to the row of that key, if it is there.
    bool SetKey(const QVariant &key) override;
    /// Of the current row, by column or path. Null without a row or when the list doesn't read that column.
    QVariant currentValue(const QString &column) const;
    /// In the order of the rows.
    QVariantList selectedKeys() const;

    int GetRecordFormId() const override;
    /// The tag of the predicate whose tab is active; -1 on any other tab.
    int GetFilterId() const override;
    /// Turns to that tab, or to the first, and shows its rows.
    void SetFilterId(int filterId) override;

    bool CanAppend() const override;
    bool CanDelete() const override;
    bool CanDuplicate() const override;
    bool CanEdit() const override;
    bool CanFind() const override;
    bool CanFindNext() const override;
    bool CanInsert() const override { return CanAppend(); }
    bool CanRefresh() const override { return true; }
    bool CanShowProperties() const override { return true; }

    void Find() override;
    void FindNext() override;
    /// Reads the rows again and keeps the user's place. A failure is told.
    void Refresh() override;
    /// The same after the filter may have changed, from the first row.
    void RefreshList();
    /// Shows the rows whose code begins with what was typed, or else those whose name contains it. Without a
    /// text, and for a complete code, it shows them all. Any earlier search ends.
    void searchTyped(const QString &typed, const QString &codeColumn) override;
    /// Reads its saved settings, column set, order and filters again.
    void reloadSettings();
    void ShowProperties() override;
    /// Adds the columns and the order that it has without a column set.
    virtual void DefineDefaultTemplate(TListTemplate &list);
    void ShowRowPosition();
    bool ShowsGroupPanel() const;
    void SetShowsGroupPanel(bool show);
    /// In the format that the extension names. Throws on failure, and for an unknown one.
    void exportTo(const QString &fileName) const;

    /// Whether its records have a column for their category.
    bool CategoriesAvailable() const;
    bool ShowsCategories() const { return ListProperties().ShowCategories(); }
    void SetShowCategories(bool show);
    /// Empty for the root, and while the tree isn't shown.
    QString GetSelectedCategory() const;

    bool KeyDown(QKeyEvent &key) override;
    QSize sizeHint() const override;

protected:
    /// Without any, the base shows the table's own.
    virtual DefaultColumns defaultColumns() const { return {}; }
    /// For `InitData`: a tab that shows the rows whose `column` compares so with `value`. Its `tag` is its
    /// filter id.
    TFilterPredicate &addFilterTab(int tag, const QString &caption, const QString &column,
                                   const QString &value, TFilterOperator comparison = foEqual);
    /// Replaces the template's filter by that of the active tab. An override adds its own conditions.
    virtual void ApplyFilterTab();
    virtual void OpenList();
    virtual void BuildColumns();
    virtual void LoadListTemplate();
    void LoadOrderTemplate();
    /// Stays on the active tab if that is still there.
    void BuildFilterTabs();
    int SavedTabIndex() const;

    /// For a change that was made elsewhere. The list in front reads again after this event, once for all
    /// that it brought; any other when it comes into sight.
    void refreshWhenSeen();
    void WMDataChanged(const WM_DATACHANGED &message) override;

    /// The place to note what update handlers need to know of the current row.
    virtual void RowChanged() { ShowRowPosition(); }
    virtual void CustomDrawCell(int /*row*/, const GridColumn &, CellLook &) {}
    /// Whether the current row may be picked.
    virtual bool IncludeInSelection() { return true; }
    virtual QString GetDeleteConfirmText() const;
    /// Whether Enter answers that question with Yes.
    virtual bool deletesByDefault() const { return true; }
    /// A refusal is told.
    virtual bool DeleteRecord(const QVariant &key);
    /// What its report is to print alone. Of a single row that takes a list of papers: elsewhere it only says
    /// where the user is.
    virtual SelectedRecords recordsToPrint() const;
    virtual bool listsPapers() const { return false; }
    /// An override adds its own.
    QStringList GetPrintParamNames() const override;
    QVariantList GetPrintParamValues() const override;
    /// Opens that form on a new record of this list, in the selected category.
    bool appendRecord(int formId, OpenRequest request = {});
    virtual void BuildPopupMenu();
    void BuildButtonPanel();

    TFormProperties *createFormProperties() override { return new TListProperties(this); }
    void BuildActions() override;
    void ApplyOptions() override;
    void LoadFormProperties() override;
    void InitData() override;
    void CreateControls() override;
    void focusFirst() override;
    void Activate() override;
    void Deactivate() override;
    void DoneData() override;
    bool DoAppend() override { return appendRecord(GetRecordFormId()); }
    bool DoDelete() override;
    bool DoEdit() override;
    bool DoInsert() override { return Append(); }
    void GetSelection(TFormSelect &selection) override;
    void SetFlat(bool flat) override;

    TETabControl *const tacList;
    TEdxDBGrid *const dbgrdList;
    TEPopupMenu *const popList;
    /// Categories, tabs and grid, then the buttons at their right.
    QBoxLayout *const listLayout;
    QVariant keyOfRow(int row) const;
    TFilterPredicates TabPredicates;
    /// The field of the data set that holds the object's key; empty when there is none.
    QString KeyFieldName;

private:
    void followRights();
    void useDefaultTemplate();
    void loadColumnSet(const QString &fileName);
    void addNeededColumns();
    void completeTemplate();
    bool openRows();
    QString savedFile(DefinitionKind kind, const QString &name) const;
    void turnToTab(int index);
    int tabOfFilter(int filterId) const;
    void sortBy(const GridColumn &column);
    bool moveToKey(const QVariant &key);
    /// The keys of the selected rows for which `wanted` holds while that row is current.
    QVariantList selectedKeysWhere(const std::function<bool()> &wanted);
    void saveAs();
    void listen();
    void refreshIfDue();
    void createQuickSearch();
    /// True when the key was one for the quick search.
    bool searchKey(QKeyEvent &key);
    /// At once, staying on the current row if that remains.
    void applyQuickSearch();
    /// Makes, sizes or ends their tree, as the settings say.
    void arrangeCategories();
    void addCategoryCondition();
    void fileSelectedRows(const QString &categoryId);

    std::unique_ptr<TEADODataSet> dataSet_;
    std::unique_ptr<TListTemplate> listTemplate_;
    QuickSearch *quickSearch_ = nullptr; ///< null for a list without a table
    std::unique_ptr<TFindObject> findObject_;
    CategoryTree *categories_ = nullptr; ///< null while they aren't shown
    QSplitter *splitter_ = nullptr;
    QBoxLayout *sideButtons_;
    QBoxLayout *footButtons_;
    QList<QPointer<QWidget>> buttons_;
    AfterPicture *const whenSeen_;
    QVariant addedKey_; ///< of a new record, to which the refresh that is due will go
    bool refreshIsDue_ = false;
    bool buttonsAtFoot_ = false;
    bool hasColumns_ = false;
    bool reading_ = false;
    bool turningTab_ = false;
};
