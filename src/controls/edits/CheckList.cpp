#include "controls/edits/CheckList.h"

#include "platform/Error.h"
#include "platform/values/Format.h"

#include <QKeyEvent>

TECheckListBox::TECheckListBox(QWidget *parent) : QListWidget(parent)
{
    setUniformItemSizes(true);
    SetFlat(true);
}

void TECheckListBox::rowsInserted(const QModelIndex &parent, int first, int last)
{
    // Qt draws the box; turning it is ours, which alone knows whether the user did it.
    for (int index = first; index <= last; ++index) {
        item(index)->setFlags(item(index)->flags() & ~Qt::ItemIsUserCheckable);
        item(index)->setCheckState(item(index)->checkState());
    }
    QListWidget::rowsInserted(parent, first, last);
}

QListWidgetItem &TECheckListBox::itemOf(int index) const
{
    if (!item(index))
        throw Error(Format(tr("Indice de liste hors limites (%d)"), index));
    return *item(index);
}

int TECheckListBox::AddItem(const QString &text, int data)
{
    addItem(text);
    SetItemData(count() - 1, data);
    return count() - 1;
}

Qt::CheckState TECheckListBox::GetState(int index) const
{
    return itemOf(index).checkState();
}

void TECheckListBox::SetState(int index, Qt::CheckState state)
{
    itemOf(index).setCheckState(state);
}

bool TECheckListBox::GetItemEnabled(int index) const
{
    return itemOf(index).flags().testFlag(Qt::ItemIsEnabled);
}

int TECheckListBox::GetItemData(int index) const
{
    return valueAs<int>(itemOf(index).data(Qt::UserRole));
}

void TECheckListBox::SetItemData(int index, int value)
{
    itemOf(index).setData(Qt::UserRole, value);
}

void TECheckListBox::toggle(int index)
{
    if (!item(index) || !GetItemEnabled(index))
        return;
    const Qt::CheckState state = GetState(index);
    SetState(index, state == Qt::Checked                    ? Qt::Unchecked
                    : state == Qt::Unchecked && AllowGrayed ? Qt::PartiallyChecked
                                                            : Qt::Checked);
    if (OnClickCheck)
        guarded([&] { OnClickCheck(index); });
}

void TECheckListBox::toggleAt(const QMouseEvent &event)
{
    const QPoint position = event.position().toPoint();
    const QModelIndex index = indexAt(position);
    QStyleOptionViewItem option;
    initViewItemOption(&option);
    option.rect = visualRect(index);
    option.features |= QStyleOptionViewItem::HasCheckIndicator;
    const QRect box = style()->subElementRect(QStyle::SE_ItemViewItemCheckIndicator, &option, this);
    if (event.button() == Qt::LeftButton && position.x() >= box.left() - 2 && position.x() <= box.right() + 2)
        toggle(index.row());
}

void TECheckListBox::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Space)
        toggle(currentRow());
    else
        QListWidget::keyPressEvent(event);
}

void TECheckListBox::mousePressEvent(QMouseEvent *event)
{
    QListWidget::mousePressEvent(event);
    toggleAt(*event);
}

void TECheckListBox::mouseDoubleClickEvent(QMouseEvent *event)
{
    // Qt treats a double click on another item than the pressed one as a press, which turns by itself.
    const bool onCurrent = indexAt(event->position().toPoint()) == currentIndex();
    QListWidget::mouseDoubleClickEvent(event);
    if (onCurrent)
        toggleAt(*event);
}
