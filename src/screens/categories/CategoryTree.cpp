#include "screens/categories/CategoryTree.h"

#include "controls/grids/EditableTreeList.h"
#include "controls/panels/PlainControls.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/categories/CategoryDialog.h"

#include <QBoxLayout>
#include <QKeyEvent>

namespace {

constexpr TextId RootName{466};
constexpr TextId RootDescription{467};
constexpr TextId TooDeep{474};
constexpr TextId RootIsNotEdited{476};
constexpr TextId RootIsNotDeleted{477};
constexpr TextId DeleteQuestion{479};

constexpr int DescriptionLines = 4;

RecordCategory categoryOf(const RowNode *node)
{
    return node ? node->Data.value<RecordCategory>() : RecordCategory();
}

} // namespace

class CategoryTree::Folders : public RowList {
public:
    using RowList::RowList;

protected:
    void DoExpandCollapse(RowNode &node) override
    {
        node.ImageIndex = node.Expanded() && node.Count() > 0 ? Picture::FolderOpen : Picture::FolderClose;
        node.changed();
    }
};

CategoryTree::CategoryTree(Owner owner, QWidget *parent)
    : QWidget(parent), owner_(std::move(owner)), tree_(new TEdxTreeList(this)),
      description_(new TELabel(this)), menu_(new TEPopupMenu(this)), actions_(new TEActionList(this))
{
    RowList &rows = *::create<Folders>(tree_).release();
    rows.SetOptions({.rowSelect = true, .showHeader = false});
    rows.Images = pictureIcon;
    rows.AddColumn("Caption");
    rows.OnChangeNode = [this](RowList &, RowNode *, RowNode *) { followFocus(); };
    tree_->setRows(&rows);
    tree_->setObjectName("CategoriesTree");
    tree_->setAccessibleName(::tr("Catégories"));
    tree_->OnDragOver = [this](CellView &source, RowNode *target) {
        return owner_.mayChange && target && &source == &owner_.grid;
    };
    tree_->OnDragDrop = [this](CellView &, RowNode *target) {
        owner_.fileSelectedRows(categoryOf(target).id);
    };

    description_->setObjectName("CategoryDescription");
    description_->setWordWrap(true);
    description_->setAlignment(Qt::AlignTop);
    description_->setMargin(2);
    description_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    description_->setFixedHeight(DescriptionLines * fontMetrics().lineSpacing() + 4);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(tree_, 1);
    layout->addWidget(description_);
    buildMenu();
    guarded([this] { reload({}); });
}

void CategoryTree::buildMenu()
{
    const auto add = [this](const QString &name, const QString &caption, int picture,
                            void (CategoryTree::*run)()) {
        TEAction *action =
            InitAction(*actions_, {name, caption, picture, [this, run] { (this->*run)(); }, {}});
        action->setVisible(owner_.mayChange);
        menu_->addAction(action);
    };
    add("actCatEdit", ::tr("Modifier une catégorie"), Picture::Edit, &CategoryTree::editCategory);
    add("actCatAppend", ::tr("Ajouter une catégorie"), Picture::Append, &CategoryTree::appendCategory);
    add("actCatDelete", ::tr("Supprimer une catégorie"), Picture::Delete, &CategoryTree::deleteCategory);
    menu_->addSeparator();
    menu_->addAction(InitAction(
        *actions_,
        {"actCatRefresh", ::tr("Rafraîchir"), Picture::Refresh, [this] { reload(selectedId_); }, {}}));
    tree_->SetPopupMenu(menu_);
}

void CategoryTree::setDescriptionVisible(bool visible)
{
    description_->setVisible(visible);
}

bool CategoryTree::takeKey(const QKeyEvent &key)
{
    const bool adds = key.key() == Qt::Key_Insert;
    if (!tree_->hasFocus() || !(key.modifiers() & Qt::ControlModifier) ||
        !(adds || key.key() == Qt::Key_Delete))
        return false;
    actions_->Find(adds ? "actCatAppend" : "actCatDelete")->Execute();
    return true;
}

void CategoryTree::reload(const QString &selectedId)
{
    // A multi-hash gives back what came last first.
    QMultiHash<QString, RecordCategory> children;
    const QList<RecordCategory> categories = categoriesOf(owner_.listId);
    for (auto category = categories.rbegin(); category != categories.rend(); ++category) {
        if (!category->id.isEmpty())
            children.insert(category->parentId, *category);
    }

    RowList &rows = tree_->rows();
    QSet<QString> expanded{QString()};
    for (const RowNode *node = rows.Item(0); node; node = node->GetNext()) {
        if (node->Expanded())
            expanded << categoryOf(node).id;
    }
    rows.updating([&] {
        rows.Clear();
        addNode(nullptr, {.name = LoadText(RootName), .description = LoadText(RootDescription)}, children,
                expanded);
        // In tree order, the last one on the way to that id is the nearest to it.
        for (RowNode *node = rows.Item(0); node; node = node->GetNext()) {
            if (selectedId.startsWith(categoryOf(node).id))
                rows.SetFocusedNode(node);
        }
    });
    rows.MakeVisible(*rows.FocusedNode());
}

void CategoryTree::addNode(RowNode *parent, const RecordCategory &category,
                           const QMultiHash<QString, RecordCategory> &children, const QSet<QString> &expanded)
{
    RowNode &node = *tree_->rows().Add(parent);
    node.Data = QVariant::fromValue(category);
    node.ImageIndex = Picture::FolderClose;
    node.SelectedIndex = Picture::FolderOpen;
    node.SetValue(tree_->rows().columns().first(), category.name);
    for (const RecordCategory &child : children.values(category.id))
        addNode(&node, child, children, expanded);
    node.SetExpanded(expanded.contains(category.id));
}

void CategoryTree::followFocus()
{
    const RecordCategory category = categoryOf(tree_->rows().FocusedNode());
    description_->setText(category.description);
    if (std::exchange(selectedId_, category.id) != category.id)
        owner_.showRows();
}

void CategoryTree::appendCategory()
{
    if (!takesSubCategories(selectedId_))
        return showWarning(LoadText(TooDeep));
    RecordCategory category{.parentId = selectedId_};
    if (ShowCategoryDialog(category.name, category.description) == mrOk)
        reload(AppendCategory(owner_.listId, category));
}

void CategoryTree::editCategory()
{
    if (selectedId_.isEmpty())
        return showInformation(LoadText(RootIsNotEdited));
    RecordCategory category = categoryOf(tree_->rows().FocusedNode());
    if (ShowCategoryDialog(category.name, category.description) != mrOk)
        return;
    UpdateCategory(owner_.listId, category);
    reload(category.id);
}

void CategoryTree::deleteCategory()
{
    if (selectedId_.isEmpty())
        return showInformation(LoadText(RootIsNotDeleted));
    const RecordCategory category = categoryOf(tree_->rows().FocusedNode());
    if (const QString refusal = whyCategoryStays(owner_.listId, category.id); !refusal.isEmpty())
        return showInformation(refusal);
    if (ask({.text = FormatText(DeleteQuestion, category.name),
             .kind = MessageKind::Warning,
             .buttons = Answer::Yes | Answer::No}) != Answer::Yes)
        return;
    DeleteCategory(owner_.listId, category.id, owner_.recordClass);
    reload(category.parentId);
}
