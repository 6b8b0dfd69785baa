#pragma once

#include "controls/grids/EditableTreeList.h"

class TroCustomDictionary;

/// One table of the dictionary as a tree from which fields are picked: its visible columns, and a branch for
/// each foreign key, which is filled when it is first opened. Secret columns are never offered.
///
/// Every row has a path (foundation/lists/FieldPath.h). Where a row is asked for, null stands for the focused
/// one; without any, answers are empty or false and nothing is written.
class TEdxTreeListDico : public TEdxTreeList {
    Q_OBJECT
public:
    explicit TEdxTreeListDico(QWidget *parent = nullptr);

    // Positions in the shared pictures; set them before the table.
    int ImageIndexTable;
    int ImageIndexChar;
    int ImageIndexLongChar;
    int ImageIndexNumeric;
    int ImageIndexDate;
    int ImageIndexBoolean;

    /// Null once it has ended.
    TroCustomDictionary *Dictionary() const;
    void SetDictionary(TroCustomDictionary *dictionary);
    /// In capitals. Setting another one builds the tree; a failure is shown, not thrown.
    const QString &Table() const { return table_; }
    void SetTable(const QString &name);

    /// Whatever the case, filling branches on the way; null when there is none, and for the root.
    RowNode *FindNode(const QString &path);

    QString GetNodeDesc(const RowNode *node = nullptr) const;
    QString GetNodePath(const RowNode *node = nullptr) const;
    QString GetNodeFieldName(const RowNode *node = nullptr) const;
    QString GetNodeTableName(const RowNode *node = nullptr) const;
    QString GetFocusedPath() const { return GetNodePath(); }
    /// The mark of a field that has been picked, which greys its row.
    bool IsNodeSelected(const RowNode *node = nullptr) const;
    bool IsTableNode(const RowNode *node = nullptr) const;
    bool IsMemoNode(const RowNode *node = nullptr) const;

    void SetNodeDesc(const QString &value, RowNode *node = nullptr);
    void SetNodePath(const QString &value, RowNode *node = nullptr);
    void SetNodeSelected(bool value, RowNode *node = nullptr);
    void SetNodeIsTable(bool value, RowNode *node = nullptr);
    void SetNodeIsMemo(bool value, RowNode *node = nullptr);
    /// On every row that has been loaded.
    void SelectAll(bool value);
    /// The picture of a field of that type; -1 for none.
    int imageOf(TroDicoDataType type) const;

private:
    class Fields;

    void build();
    void loadChildren(RowNode &parent);
    RowNode &addRow(RowNode *parent, const QString &caption, const QString &path, int image);
    QVariant read(const RowNode *node, const TreeColumn *column) const;
    void write(RowNode *node, const TreeColumn *column, const QVariant &value);

    QPointer<TroCustomDictionary> dictionary_;
    QString table_;
    TreeColumn *desc_ = nullptr;
    TreeColumn *path_ = nullptr;
    TreeColumn *isSelected_ = nullptr;
    TreeColumn *isTable_ = nullptr;
    TreeColumn *isMemo_ = nullptr;
};
