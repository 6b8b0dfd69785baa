#pragma once

#include "business/rows/RowList.h"

class TAppObjData;
class TTreeListCom;

/// What is left of a stored row that has been removed, until the save deletes it.
struct TDeletedNode {
    virtual ~TDeletedNode() = default;
    int Id = -1;
};

/// Never holds two records of one id.
class TDeletedNodes : public QList<std::shared_ptr<TDeletedNode>> {
public:
    /// Null when there is none.
    TDeletedNode *FindId(int id) const;
    TDeletedNode *GetItem(int index) const { return at(index).get(); }
};

/// The decimals that one row shows in some columns of the money family, in place of the columns' own.
class TSpecialsFormat {
public:
    /// -1 takes the column's own again.
    void SetDecimals(const TreeColumn *column, int decimals);
    std::optional<int> FindColumn(const TreeColumn *column) const;
    /// 0 and an empty text for a column without an entry.
    int GetDecimals(const TreeColumn *column) const { return FindColumn(column).value_or(0); }
    QString GetFormat(const TreeColumn *column) const;

private:
    QHash<QString, int> decimals_; ///< by name of column, so that it serves a copy in another list too
};

/// A row that stands for a record of a detail table.
class TNodeCom : public RowNode {
public:
    static constexpr int NoId = -1;

    explicit TNodeCom(TTreeListCom &list);

    TTreeListCom &list() const;

    /// `NoId` for a row that has never been written.
    virtual int GetId() const { return id_; }
    virtual void SetId(int id) { id_ = id; }
    bool Modified() const { return modified_; }
    /// True also marks the business object, and is ignored while that loads or deletes.
    virtual void SetModified(bool modified);
    bool IsNew = false; ///< it got its id in the running save

    /// Is told its position among the top-level rows just before it is written.
    virtual void SetPosition(int) {}
    /// The position that the table holds; a row found elsewhere is written. A loader sets it when the stored
    /// positions may have gaps; otherwise it is the row's own after each load and save.
    std::optional<int> StoredPosition;

    /// Completes the record of this row's deletion, which is of the list's `createDeletedNode`.
    virtual void FillDeletedNode(TDeletedNode &) const {}

    const TSpecialsFormat &SpecialFormats() const { return specialFormats_; }
    void SetDecimals(const TreeColumn *column, int decimals);

    /// In a linked copy, the row that this one was copied from; null once that has been removed.
    TNodeCom *SourceNode() const;
    void SetSourceNode(TNodeCom *source);

    // The rest of the interface, which nothing in the program calls.

    int GetDecimals(const TreeColumn *column) const { return specialFormats_.GetDecimals(column); }

private:
    friend class TTreeListCom;

    int id_ = NoId;
    bool modified_ = false;
    TSpecialsFormat specialFormats_;
    QPointer<TTreeListCom> sourceList_;
    int sourceNumber_ = 0;
};

enum DragOption {
    dragFromOtherLists = 1, ///< of the same class
    dragCopyWithCtrl = 2,
    dragIntoWithShift = 4,
    dragSingleRow = 8, ///< at most one row may be selected
};
using TDragOptions = QFlags<DragOption>;
Q_DECLARE_OPERATORS_FOR_FLAGS(TDragOptions)

/// The detail rows of a business object: document lines, instalments, supplier tariffs.
///
/// No cell changes unless `DataObject` agrees to be edited, and each change marks the row and the object. A
/// stored row that is removed leaves a record in `DeletedNodes`; nothing is marked or recorded while the
/// object loads. A zero in the money family is kept as an empty cell. Subclasses supply the columns, and keep
/// the constructor that takes only an owner, through which copies are made.
///
/// Agreeing to an edit may reload the object, and with it these rows. The former rows then stay readable,
/// outside the list, so that the call that caused the reload can end in peace.
class TTreeListCom : public RowList {
public:
    explicit TTreeListCom(QObject *owner = nullptr);

    TAppObjData *DataObject = nullptr; ///< null for a free list
    bool CheckEditing = true; ///< cleared by an owner that computes cells: nothing is asked or marked
    bool ReadOnly = false;    ///< the rows may no longer change; keys don't start an edit
    /// Whether the last `SetNodeText` marked its row: overrides read it after calling their base.
    bool ModifiedByEdit() const { return modifiedByEdit_; }

    TNodeCom *Item(int index) const { return static_cast<TNodeCom *>(RowList::Item(index)); }
    TNodeCom *FocusedNode() const { return static_cast<TNodeCom *>(RowList::FocusedNode()); }
    TNodeCom *GetLastNode() const { return static_cast<TNodeCom *>(RowList::GetLastNode()); }
    TNodeCom *Add(RowNode *parent = nullptr) { return static_cast<TNodeCom *>(RowList::Add(parent)); }
    /// Before `before`, or else last under `parent` or at the top level. The focus stays where it is.
    virtual TNodeCom *InsertNode(RowNode *parent, RowNode *before);

    TDeletedNodes &DeletedNodes() { return deletedNodes_; }
    const TDeletedNodes &DeletedNodes() const { return deletedNodes_; }
    /// After a save: forgets the deletions and resets each top-level row.
    void ClearModified();
    /// The same after a load, keeping the stored positions that the loader gave.
    void markLoaded();
    /// Returns what puts ids, marks and deletions back as they are now: hand it to `Connection::onRollback`
    /// before a save gives out ids. It does nothing once the list has ended.
    std::function<void()> rememberMarks();

    /// Replaces the rows by unsaved copies of those of `source`; cells go to the columns of the same name.
    void AssignTreeList(const TTreeListCom *source);
    /// A free list of the same class that holds copies of the selected rows.
    std::unique_ptr<TTreeListCom> CopySelectionTo(bool keepLinks) const;

    TDragOptions DragOptions;
    /// Lets a screen refuse a drag that the widget would accept.
    std::function<bool(TTreeListCom &source, TNodeCom &target, TTreeListCom &draggedCopy)> OnDragOverNodes;
    /// Carries the drop out. Rows from another list always come with Ctrl.
    std::function<void(TTreeListCom &draggedCopy, TNodeCom &target, Qt::KeyboardModifiers)> OnDropNodes;

    void SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell) override;
    bool CanShowEditor(RowNode &node, TreeColumn &column) override;
    bool acceptsTyping() override;

    // The rest of the interface, which nothing in the program calls.

    bool Assigning() const { return assigning_; }

protected:
    /// An override makes a subclass of `TNodeCom`.
    std::unique_ptr<RowNode> CreateNode() override;
    virtual std::unique_ptr<TDeletedNode> createDeletedNode() const;
    virtual void ResetNode(TNodeCom &node);
    virtual void BeforeAssignTreeList(const TTreeListCom &) {}
    /// Copies what a subclass keeps in its rows, once the cells have been copied.
    virtual void AssignNodeData(const TNodeCom & /*source*/, TNodeCom & /*target*/) {}

    void nodeRemoving(RowNode &node) override;
    void dispose(std::unique_ptr<RowNode> node) override;
    /// Gives the editor of the money family the decimals of the row.
    bool DoEditing(RowNode &node, TreeColumn &column) override;
    void DoCustomDrawCell(const RowNode &node, const TreeColumn &column, bool selected,
                          CellLook &look) const override;
    bool CanSelectNode(const RowNode &node) const override;

private:
    bool passesEditGate(bool failIfReloaded = true);
    bool followReload(int id, int index);
    void copyRow(TNodeCom &source, RowNode *parent, bool keepLink);

    TDeletedNodes deletedNodes_;
    std::vector<std::unique_ptr<RowNode>> replacedByReload_;
    bool modifiedByEdit_ = false;
    bool assigning_ = false;
};

/// The shown text of a cell of the money family, with the row's own decimals; empty for zero and for other
/// columns.
QString FormatCurrencyCell(const TNodeCom &node, const TreeColumn &column);
/// The same for any value and format; a cell of another column gives its plain text.
QString FormatColumnValue(const TreeColumn &column, const QVariant &cell, const QString &format);
