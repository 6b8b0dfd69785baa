#pragma once

#include "business/rows/RowListView.h"
#include "business/rows/RowNode.h"
#include "platform/Create.h"

struct RowListClass : ClassInfo {
    template <class T>
    explicit RowListClass(Type<T> type) : ClassInfo(type), create(type)
    {
    }
    Factory<RowList, QObject *> create;
};

/// What a list asks of the widget that shows it.
struct RowListOptions {
    bool editing = false;
    bool rowSelect = false; ///< the focus covers the row, not one cell
    bool multiSelect = false;
    bool autoSort = false; ///< `Sort` runs after each update and each edit
    bool rowAutoHeight = false;
    bool showHeader = true;
    bool showLines = true;
    bool showButtons = true;
    bool showRoot = true;
    bool showGrid = false;
    bool showIndicator = false;
    int HeaderMinRowCount = 1;
};

/// How one cell is to be drawn. Invalid colours leave the choice to the widget.
struct CellLook {
    QString text;
    TAlignment alignment = taLeftJustify;
    QColor color;
    QColor background;
    QColor topLine;
    bool bold = false;
    bool italic = false;
    bool strikeOut = false;
    bool markup = false; ///< `text` is in the markup of widgets/markup/Markup.h
};

/// How the height of a row follows from one of its cells.
enum class CellHeight { OneLine, WrappedText, RichText };

/// A tree of rows with typed cells, a focused row and a selection, which needs no window.
///
/// Made with `create<T>()`. Every change of a cell passes through `SetNodeText`; the hooks say what may be
/// edited and how a cell looks, and never paint. Pointers to rows and columns stay valid until these are
/// removed. At most one widget shows the list at a time.
class RowList : public QObject, public Creatable {
public:
    using Class = RowListClass;

    explicit RowList(QObject *owner = nullptr);
    ~RowList() override;

    const RowListOptions &Options() const { return options_; }
    void SetOptions(const RowListOptions &options);
    ImageSource Images;

    // Columns, in the order in which they are shown

    const QList<TreeColumn *> &columns() const { return order_; }
    /// Whatever the case; null when there is none.
    TreeColumn *ColumnByName(const QString &name) const;
    TreeColumn *AddColumn(const QString &name, ColumnClass type);
    template <class Column = TreeColumn>
    Column *AddColumn(const QString &name, const QString &caption = {})
    {
        auto *column = static_cast<Column *>(AddColumn(name, columnClass<Column>()));
        column->Caption = caption;
        column->changed();
        return column;
    }
    /// A column like `model`, which belongs to another list.
    TreeColumn *addColumnLike(const TreeColumn &model);
    void DeleteColumn(TreeColumn *column);
    void ClearColumns();

    // Rows

    /// Of the top level.
    int Count() const { return root_.Count(); }
    RowNode *Item(int index) const { return root_.Item(index); }
    /// The top-level rows as they are now, so a loop may add and remove some: `nodes<TVyNodePce>()`.
    template <class Node = RowNode>
    QList<Node *> nodes() const
    {
        QList<Node *> result;
        result.reserve(Count());
        for (const auto &node : root_.children_)
            result << static_cast<Node *>(node.get());
        return result;
    }
    /// In tree order; null for an empty list.
    RowNode *GetLastNode() const;

    /// At the end of the top level, or of the children of `parent`. No new row takes the focus.
    RowNode *Add(RowNode *parent = nullptr);
    /// At the end of the top level when `before` is null.
    RowNode *Insert(RowNode *before);
    /// With its children. The focus goes to the next row, or else to the previous one.
    void Delete(RowNode *node);
    void DeleteChildren(RowNode &parent);
    /// When rows are added again within the same update, the focus returns to the position that it had.
    void Clear();
    /// Puts `node` before `before`; when that is null, last among the children of `parent` or at the top
    /// level.
    void Move(RowNode &node, RowNode *before, RowNode *parent = nullptr);
    /// Orders each level by `CompareRows`; equal rows keep their order.
    void Sort();

    // Focus and selection

    RowNode *FocusedNode() const { return focused_; }
    void SetFocusedNode(RowNode *node);
    TreeColumn *FocusedColumn() const { return focusedColumn_; }
    void SetFocusedColumn(TreeColumn *column);
    /// In tree order. Without `multiSelect` the selection is the focused row.
    QList<RowNode *> selectedNodes() const;
    void ClearSelection();
    /// Expands its parents and scrolls to it.
    void MakeVisible(RowNode &node);

    /// `oldNode` is null when it has been removed meanwhile. Waits for the end of an update.
    std::function<void(RowList &, RowNode *oldNode, RowNode *newNode)> OnChangeNode;
    /// Commits the editor, then tells of the focused row as if it had been left and entered.
    void FireChangeNode();

    /// Can be nested; prefer `updating`.
    void BeginUpdate() { ++updateCount_; }
    void EndUpdate();
    bool isUpdating() const { return updateCount_ > 0; }
    /// Runs `work` as one update, which also ends when it throws.
    void updating(const std::function<void()> &work);

    // The widget

    RowListView *view() const { return view_; }
    void setView(RowListView *view) { view_ = view; }
    bool isEditing() const { return view_ && view_->isEditing(); }
    void cancelEditor();
    void commitEditor();

    // What the widget asks and tells

    /// Stores a cell. `cell` is already of the column's type: come through `RowNode::SetValue` or `SetText`.
    virtual void SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell);
    /// Before an editor opens. After false, the row may have left the list.
    virtual bool CanShowEditor(RowNode &node, TreeColumn &column);
    /// Whether a key that could change something may be handled.
    virtual bool acceptsTyping() { return true; }
    /// Why the cell can't take what somebody has typed in it; empty when it can.
    virtual QString objectionTo(const RowNode &, const TreeColumn &, const QString & /*typed*/) const
    {
        return {};
    }
    /// After the editor's value has been stored.
    virtual void AfterEdit(RowNode &node, TreeColumn &column);
    /// The widget has lost the focus.
    virtual void DoExit() {}
    CellLook look(const RowNode &node, const TreeColumn &column, bool selected = false) const;
    /// Asked only with `rowAutoHeight`; the tallest cell decides.
    virtual CellHeight DoCalcRowLineHeight(const RowNode &, const TreeColumn &) const
    {
        return CellHeight::OneLine;
    }
    /// Negative, 0 or positive; by the first sorted column.
    virtual int CompareRows(const RowNode &a, const RowNode &b) const;

protected:
    void closing() override;

    /// Makes every new row.
    virtual std::unique_ptr<RowNode> CreateNode();
    /// Runs for a row, then for each of its children, while they are still in the list; not when the list
    /// ends.
    virtual void nodeRemoving(RowNode &) {}
    /// Ends a row that has left the list.
    virtual void dispose(std::unique_ptr<RowNode>) {}
    /// False keeps the editor of the cell from opening.
    virtual bool DoEditing(RowNode &, TreeColumn &) { return true; }
    /// `look` arrives with the column's text, alignment and colour.
    virtual void DoCustomDrawCell(const RowNode &, const TreeColumn &, bool /*selected*/, CellLook &) const {}
    virtual bool DoCanExpandCollapse(RowNode &, bool /*expanding*/) { return true; }
    virtual void DoExpandCollapse(RowNode &) {}
    virtual bool CanSelectNode(const RowNode &) const { return true; }
    virtual void DoChangeNode(RowNode *oldNode, RowNode *newNode);

    /// Writes a cell past `SetNodeText`.
    void storeCell(RowNode &node, const TreeColumn &column, const QVariant &cell);

private:
    friend class RowNode;
    friend class TreeColumn;

    TreeColumn *adopt(std::unique_ptr<TreeColumn> column);
    void moveColumn(TreeColumn &column, int index);
    RowNode *insertAt(RowNode &parent, int index);
    void remove(RowNode &parent, int first, int last);
    void forget(RowNode &node);
    static void renumber(RowNode &parent, int from);
    bool isSorted(const RowNode &parent) const;
    void sortChildren(RowNode &parent);
    void expand(RowNode &node, bool expanded);
    void select(RowNode &node, bool selected);
    void nodeChanged(RowNode &node);
    void announce();

    /// Calls the view, if there is one.
    template <class... Parameters, class... Arguments>
    void tell(void (RowListView::*event)(Parameters...), Arguments &&...arguments) const
    {
        if (view_)
            (view_->*event)(std::forward<Arguments>(arguments)...);
    }

    RowListOptions options_;
    RowListView *view_ = nullptr;
    std::vector<std::unique_ptr<TreeColumn>> columns_;
    QList<TreeColumn *> order_;
    size_t nextSlot_ = 0;
    int nextNumber_ = 0;
    RowNode root_{*this};

    RowNode *focused_ = nullptr;
    RowNode *announcedFocus_ = nullptr;
    TreeColumn *focusedColumn_ = nullptr;
    int updateCount_ = 0;
    int placeBeforeClear_ = -1;

    struct Pending {
        bool cells = false;
        bool focus = false;
        bool selection = false;
    } pending_;
};
