#include "printing/designer/ChoiceTree.h"

#include "foundation/installation/PictureLibrary.h"
#include "foundation/tools/TextTools.h"
#include "printing/designer/DesignerPage.h"
#include "widgets/editing/EditKeys.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QTreeWidget>

namespace {

constexpr auto MimeType = "application/x-tarvos-designer-choice";

QStringList valueOf(const QTreeWidgetItem &item)
{
    return item.data(0, Qt::UserRole).toStringList();
}

class DraggableTree : public QTreeWidget {
protected:
    QStringList mimeTypes() const override { return {MimeType}; }

    QMimeData *mimeData(const QList<QTreeWidgetItem *> &items) const override
    {
        auto *data = new QMimeData;
        data->setData(MimeType, valueOf(*items.first()).join('\n').toUtf8());
        return data;
    }
};

void fill(QTreeWidgetItem &parent, const TreeChoices &choices, const QHash<QString, bool> &wasOpen)
{
    for (const TreeChoice &choice : choices) {
        auto *item = new QTreeWidgetItem(&parent, {choice.caption});
        item->setData(0, Qt::UserRole, choice.value);
        item->setToolTip(0, choice.caption);
        if (!choice.picture.isEmpty())
            item->setIcon(0, loadResIcon(choice.picture));
        if (choice.value.isEmpty()) {
            QFont bold;
            bold.setBold(!item->parent());
            item->setFont(0, bold);
            item->setFlags(Qt::ItemIsEnabled);
            fill(*item, choice.children, wasOpen);
            item->setExpanded(wasOpen.value(choice.caption, choice.isOpen));
        }
    }
}

/// Whether anything is left.
bool narrowTo(const QString &wanted, QTreeWidgetItem &item)
{
    bool matches =
        wanted.isEmpty() ||
        (item.childCount() == 0 && FoldAccentsNoSpaces(item.text(0)).contains(wanted, Qt::CaseInsensitive));
    for (int i = 0; i < item.childCount(); ++i)
        matches |= narrowTo(wanted, *item.child(i));
    item.setHidden(!matches);
    if (matches && !wanted.isEmpty())
        item.setExpanded(true);
    return matches;
}

} // namespace

ChoiceTree::ChoiceTree(const QString &name) : search_(new QLineEdit), tree_(new DraggableTree)
{
    search_->setObjectName(name + "Search");
    search_->setPlaceholderText(tr("Chercher…"));
    search_->setClearButtonEnabled(true);
    tree_->setObjectName(name);
    tree_->setHeaderHidden(true);
    tree_->setUniformRowHeights(true);
    tree_->setIndentation(fontMetrics().height() * 3 / 4);
    QBoxLayout &column = plainColumn(*this);
    column.setSpacing(2);
    column.addWidget(search_);
    column.addWidget(tree_);
    setFocusProxy(search_);

    connect(search_, &QLineEdit::textChanged, this, [this] { narrow(); });
    const auto tell = [](const std::function<void(const QStringList &)> &handler) {
        return guardedSlot([&handler](QTreeWidgetItem *item) {
            if (handler && !valueOf(*item).isEmpty())
                handler(valueOf(*item));
        });
    };
    connect(tree_, &QTreeWidget::itemClicked, this, tell(OnClick));
    // Queued, since the handler may fill the tree anew.
    connect(tree_, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem *item) {
        if (OnChoose && !valueOf(*item).isEmpty())
            QMetaObject::invokeMethod(
                this, [this, value = valueOf(*item)] { guarded([&] { OnChoose(value); }); },
                Qt::QueuedConnection);
    });
}

void ChoiceTree::setChoices(const TreeChoices &choices)
{
    if (choices == std::exchange(choices_, choices))
        return;
    QHash<QString, bool> wasOpen;
    for (QTreeWidgetItemIterator item(tree_, QTreeWidgetItemIterator::HasChildren); *item; ++item)
        wasOpen[(*item)->text(0)] = (*item)->isExpanded();
    tree_->clear();
    fill(*tree_->invisibleRootItem(), choices, wasOpen);
    if (!search_->text().isEmpty())
        narrow();
}

QList<QStringList> ChoiceTree::selectedValues() const
{
    QList<QStringList> values;
    for (QTreeWidgetItemIterator item(tree_, QTreeWidgetItemIterator::Selected); *item; ++item)
        values << valueOf(**item);
    return values;
}

QStringList ChoiceTree::draggedValue(const QMimeData &data)
{
    return data.hasFormat(MimeType) ? QString::fromUtf8(data.data(MimeType)).split('\n') : QStringList();
}

void ChoiceTree::keyPressEvent(QKeyEvent *event)
{
    if (!search_->hasFocus() || (event->key() != Qt::Key_Down && !IsPlainEnter(*event))) {
        // An Enter that has chosen something is not for the dialog's OK too.
        return event->setAccepted(OnChoose && IsPlainEnter(*event));
    }
    tree_->setFocus();
    QTreeWidgetItemIterator first(tree_,
                                  QTreeWidgetItemIterator::NotHidden | QTreeWidgetItemIterator::Selectable);
    if (*first)
        tree_->setCurrentItem(*first);
}

void ChoiceTree::narrow()
{
    for (int i = 0; i < tree_->topLevelItemCount(); ++i)
        narrowTo(FoldAccentsNoSpaces(search_->text()), *tree_->topLevelItem(i));
}
