#pragma once

#include "business/categories/Categories.h"

#include <QHash>
#include <QWidget>

class CellView;
class RowNode;
class TEActionList;
class TEdxTreeList;
class TELabel;
class TEPopupMenu;

/// The categories of one list as a tree, over the description of the one that is chosen. Its menu adds,
/// changes and deletes them; what a choice or a drop means for the rows is left to the list.
///
/// The whole tree is read at once, so moving in it and dragging over it never ask the database.
class CategoryTree : public QWidget {
public:
    struct Owner {
        int listId;
        const ObjDataClass &recordClass;
        /// Only its rows can be dropped.
        CellView &grid;
        /// Without it, neither the categories nor their records change.
        bool mayChange;
        /// Another category has been chosen, or has got other records.
        std::function<void()> showRows;
        std::function<void(const QString &categoryId)> fileSelectedRows;
    };

    explicit CategoryTree(Owner owner, QWidget *parent = nullptr);

    /// Empty for the root.
    const QString &selectedId() const { return selectedId_; }
    void setDescriptionVisible(bool visible);
    TEdxTreeList &view() const { return *tree_; }
    TEPopupMenu &menu() const { return *menu_; }
    /// For the keys that add and delete, which here mean categories and not records. True for one of them.
    bool takeKey(const QKeyEvent &key);

private:
    class Folders;

    void buildMenu();
    /// What was open stays open. Without that category, its nearest ancestor is chosen.
    void reload(const QString &selectedId);
    void addNode(RowNode *parent, const RecordCategory &category,
                 const QMultiHash<QString, RecordCategory> &children, const QSet<QString> &expanded);
    void followFocus();

    void appendCategory();
    void editCategory();
    void deleteCategory();

    const Owner owner_;
    TEdxTreeList *const tree_;
    TELabel *const description_;
    TEPopupMenu *const menu_;
    TEActionList *const actions_;
    QString selectedId_;
};
