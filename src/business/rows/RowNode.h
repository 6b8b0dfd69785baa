#pragma once

#include "business/rows/RowColumns.h"
#include "platform/values/Value.h"

#include <vector>

/// One row of a `RowList`, which makes, owns and ends it.
///
/// A null column reads as an empty cell and takes nothing, so a rule needn't ask whether its kind of list has
/// that column. Reading never throws: what doesn't convert is 0, false or no date.
class RowNode {
public:
    explicit RowNode(RowList &list);
    virtual ~RowNode();
    Q_DISABLE_COPY_MOVE(RowNode)

    RowList &list() const { return list_; }
    /// Never given twice within a list.
    int number() const { return number_; }

    // Its place. Each gives null where there is no such row.

    /// Null for a top-level row.
    RowNode *Parent() const;
    /// Among its siblings; -1 once it has left the list.
    int Index() const { return index_; }
    int Level() const;
    int Count() const { return int(children_.size()); }
    RowNode *Item(int index) const;
    RowNode *GetNextSibling() const;
    RowNode *GetPrevSibling() const;
    /// In tree order, whether or not rows are expanded.
    RowNode *GetNext() const;
    RowNode *GetPrev() const;
    bool HasAsParent(const RowNode *ancestor) const;

    /// A row without children may promise some, to be added when it is expanded.
    bool HasChildren() const { return promisesChildren_ || !children_.empty(); }
    void SetHasChildren(bool promised);
    bool Expanded() const { return expanded_; }
    /// The list's `DoCanExpandCollapse` may refuse.
    void SetExpanded(bool expanded);
    bool Selected() const;
    void SetSelected(bool selected);

    // Its cells

    const QVariant &cell(const TreeColumn *column) const;
    bool isEmptyCell(const TreeColumn *column) const { return isEmpty(cell(column)); }
    /// As the type of the column; see `TreeColumn::value`.
    QVariant GetValue(const TreeColumn *column) const;
    QString GetAsString(const TreeColumn *column) const;
    Currency GetAsCurrency(const TreeColumn *column) const;
    double GetAsFloat(const TreeColumn *column) const;
    int GetAsInteger(const TreeColumn *column) const;
    QDate GetAsDate(const TreeColumn *column) const;
    bool GetAsBoolean(const TreeColumn *column) const;

    /// Both go through the list's `SetNodeText`. A value that doesn't convert changes nothing; Null empties
    /// the cell. `SetText` takes what a person typed.
    template <class T>
    void SetValue(const TreeColumn *column, const T &value)
    {
        setValue(column, toValue(value));
    }
    void SetText(const TreeColumn *column, const QString &text);

    /// Positions in the list's images; -1 for none. Call `changed()` after altering one that is shown.
    int ImageIndex = -1;
    int SelectedIndex = -1;
    int StateIndex = -1;
    QVariant Data; ///< the owner's
    void changed();

private:
    friend class RowList;

    void setValue(const TreeColumn *column, const QVariant &value);
    RowNode *lastDescendant();

    RowList &list_;
    RowNode *parent_ = nullptr;
    std::vector<std::unique_ptr<RowNode>> children_;
    std::vector<QVariant> cells_;
    int number_;
    int index_ = -1;
    bool promisesChildren_ = false;
    bool expanded_ = false;
    bool selected_ = false;
};
