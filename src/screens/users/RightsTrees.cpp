#include "screens/users/RightsTrees.h"

#include "business/records/UserRecords.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/Error.h"
#include "platform/values/Collation.h"
#include "screens/builder/FormBuilder.h"

#include <QBoxLayout>
#include <QScopedValueRollback>
#include <QStyledItemDelegate>
#include <QTreeWidget>

namespace {

constexpr TextId RightsCaption{24};
constexpr TextId OperationsCaption{25};

constexpr int OperationRole = Qt::UserRole;

/// Leaves air between the check boxes.
class RoomyRows : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        return QStyledItemDelegate::sizeHint(option, index) + QSize(0, option.fontMetrics.height() / 3);
    }
};

QTreeWidget *newTree(const QString &name, TextId caption)
{
    auto *tree = new QTreeWidget;
    tree->setObjectName(name);
    tree->setHeaderLabel(LoadText(caption));
    tree->setUniformRowHeights(true);
    tree->setItemDelegate(new RoomyRows(tree));
    return tree;
}

QList<const TAppUserRight *> byCaption(const TAppUserRights &rights)
{
    QList<const TAppUserRight *> sorted;
    for (const auto &right : rights)
        sorted << right.get();
    std::ranges::stable_sort(sorted,
                             [](auto *a, auto *b) { return compareForPeople(a->Caption, b->Caption) < 0; });
    return sorted;
}

} // namespace

TUserComTreeLists::TUserComTreeLists(TUserCom &object)
    : object_(object), catalogue_(newTree("treeRights", RightsCaption)),
      operations_(newTree("treeOperations", OperationsCaption))
{
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(Form::spacing(*this));
    layout->addWidget(catalogue_, 3);
    layout->addWidget(operations_, 2);
    operations_->setRootIsDecorated(false);

    for (const TAppUserRight *right : byCaption(object.Rights->Rights()))
        addNodes(*catalogue_->invisibleRootItem(), *right);
    catalogue_->expandAll();
    catalogue_->setCurrentItem(catalogue_->topLevelItem(0));

    connect(catalogue_, &QTreeWidget::currentItemChanged, this,
            [this] { guarded([this] { listOperations(); }); });
    connect(catalogue_, &QTreeWidget::itemChanged, this, [this](const QTreeWidgetItem *node) {
        const bool ticked = node->checkState(0) == Qt::Checked;
        tick([&] { grantAll(*rights_[node], ticked); });
    });
    connect(operations_, &QTreeWidget::itemChanged, this, [this](const QTreeWidgetItem *node) {
        const bool ticked = node->checkState(0) == Qt::Checked;
        tick([&] {
            const TAppUserRight &right = *rights_[catalogue_->currentItem()];
            const int operation = node->data(0, OperationRole).toInt();
            grant(right, ticked ? right.Value | operation : right.Value & ~operation);
        });
    });
}

void TUserComTreeLists::addNodes(QTreeWidgetItem &parent, const TAppUserRight &right)
{
    auto *node = new QTreeWidgetItem(&parent, QStringList{right.Caption});
    node->setCheckState(0, Qt::Unchecked);
    rights_[node] = &right;
    for (const TAppUserRight *child : byCaption(right.SubRights))
        addNodes(*node, *child);
}

// Showing

int TUserComTreeLists::granted(const TAppUserRight &right) const
{
    return isAdministrator_ ? right.DefaultValue : right.Value & right.DefaultValue;
}

void TUserComTreeLists::listOperations()
{
    const QScopedValueRollback showing(showing_, true);
    operations_->clear();
    const TAppUserRight *right = rights_.value(catalogue_->currentItem());
    for (int index = 31; right && index >= 0; --index) {
        const int operation = int(1U << index);
        if (!(right->DefaultValue & operation))
            continue;
        auto *node = new QTreeWidgetItem(operations_, QStringList{object_.Rights->RightNames[size_t(index)]});
        node->setData(0, OperationRole, operation);
        node->setCheckState(0, granted(*right) & operation ? Qt::Checked : Qt::Unchecked);
    }
}

Qt::CheckState TUserComTreeLists::showMark(QTreeWidgetItem &node)
{
    const TAppUserRight &right = *rights_[&node];
    bool some = granted(right) != 0, all = granted(right) == right.DefaultValue;
    for (int index = 0; index < node.childCount(); ++index) {
        const Qt::CheckState child = showMark(*node.child(index));
        some = some || child != Qt::Unchecked;
        all = all && child == Qt::Checked;
    }
    node.setCheckState(0, all ? Qt::Checked : some ? Qt::PartiallyChecked : Qt::Unchecked);
    return node.checkState(0);
}

void TUserComTreeLists::RefreshMarks()
{
    const QScopedValueRollback showing(showing_, true);
    isAdministrator_ = object_.IsAdministrator();
    for (int index = 0; index < catalogue_->topLevelItemCount(); ++index)
        showMark(*catalogue_->topLevelItem(index));
    // The nodes stay: this may run inside the signal of one of them.
    for (int index = 0; index < operations_->topLevelItemCount(); ++index) {
        QTreeWidgetItem &node = *operations_->topLevelItem(index);
        const bool held = granted(*rights_[catalogue_->currentItem()]) & node.data(0, OperationRole).toInt();
        node.setCheckState(0, held ? Qt::Checked : Qt::Unchecked);
    }
}

// Changing

void TUserComTreeLists::tick(const std::function<void()> &change)
{
    if (showing_)
        return;
    guarded([&] {
        if (CanEditRights() && !object_.IsReadOnly() && object_.EnsureEditing(false))
            change();
    });
    guarded([this] { RefreshMarks(); });
}

void TUserComTreeLists::grantAll(const TAppUserRight &right, bool all)
{
    if (right.ID != Right::None)
        grant(right, all ? right.DefaultValue : 0);
    for (const auto &child : right.SubRights)
        grantAll(*child, all);
}

void TUserComTreeLists::grant(const TAppUserRight &right, int operations)
{
    object_.Rights->Rights().FindByID(right.ID)->Value = operations;
    object_.Rights->ApplyImpliedRights(right.ID, true);
}

bool TUtilisatTreeList::CanEditRights() const
{
    return object().field("utugID").IsNull() && !object().IsAdministrator();
}

bool TUserGroupTreeList::CanEditRights() const
{
    return !object().field("ugAdminist").GetAsBoolean();
}
