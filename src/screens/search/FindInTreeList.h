#pragma once

#include "screens/search/FindDialog.h"

class RowList;
class RowNode;
class TreeListView;

/// Searches the rows of a tree list in tree order, collapsed ones too, without the database and without
/// wrapping around. The field of its criteria is the name of a column.
class TSearchTreeList : public QObject {
public:
    /// It is made on first use, and keeps its criteria for as long as the view lives.
    static TSearchTreeList &of(TreeListView &view);

    FindCriteria Criteria;
    bool Silent = false; ///< finding nothing isn't told
    bool FocusesMatch = true;

    RowList &rows() const;
    void ShowDialog();
    /// `Next` and `Prior` start beside the focused row. Null when nothing is found.
    RowNode *Search(FindStep step);
    bool Matches(const RowNode &node) const;

private:
    explicit TSearchTreeList(TreeListView &view);
    RowNode *startOf(FindStep step) const;

    TreeListView &view_;
};

class TfrmDFindTreeList : public FindDialog {
public:
    static constexpr TextId CaptionText{1025};

    explicit TfrmDFindTreeList(TSearchTreeList &search);

protected:
    void search(const FindCriteria &criteria, FindStep step) override;

private:
    TSearchTreeList &search_;
};

/// Gives Ctrl+F and F3 to all lists of detail rows.
void registerTreeListSearch();
