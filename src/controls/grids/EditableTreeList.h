#pragma once

#include "widgets/tree_list/TreeListView.h"

class TERichEdit;

/// The product's tree list: a `TreeListView` whose cells are edited with the product's edits.
///
/// `new TEdxTreeList(parent)` has a list of its own, to be filled through `rows()`; the lines of a business
/// object are shown with `setRows(&lines)`.
class TEdxTreeList : public TreeListView {
    Q_OBJECT
public:
    explicit TEdxTreeList(QWidget *parent = nullptr);

    /// The editor of a rich-text cell has appeared, or is gone.
    std::function<void(TERichEdit &)> OnInplaceRichEditShow;
    std::function<void(TERichEdit &)> OnInplaceRichEditHide;

    void FireChangeNode() { rows().FireChangeNode(); }

    /// The order, widths and visibility of the columns, and the height of the header. Both throw.
    void SaveToIniFile(const QString &fileName, const QString &section) const;
    void LoadFromIniFile(const QString &fileName, const QString &section);
    /// Opens the small window in which the user shows and hides columns.
    void ColumnsCustomizing();

protected:
    CellEditor createEditor(const RowNode &node, TreeColumn &column) override;

private:
    CellEditor editorFor(const RowNode &node, TreeColumn &column);
    CellEditor buttonEditor(const QString &text, const TEdxTreeListButtonColumn &column);
    CellEditor pickEditor(const QString &text, const TETreeListPickColumn &column);
    CellEditor imageEditor(const QString &value, const TETreeListImageColumn &column);
    CellEditor richEditor(const QString &rtf);

    QPointer<QWidget> columnChooser_;
};
