#include "printing/designer/ItemList.h"

#include "controls/commands/SpeedButtons.h"
#include "foundation/installation/PictureLibrary.h"
#include "screens/windows/ScreenWindow.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QTreeWidget>

namespace {

bool isRow(int row)
{
    return row >= 0;
}

} // namespace

ItemList::ItemList(const QString &name, const QStringList &headings, Qt::Edge buttons)
    : tree_(new QTreeWidget), buttons_(new QVBoxLayout), actions_(new TEActionList(tree_))
{
    tree_->setObjectName(name);
    tree_->setHeaderLabels(headings);
    tree_->setRootIsDecorated(false);
    tree_->setUniformRowHeights(true);
    tree_->setAllColumnsShowFocus(true);
    tree_->header()->setSectionResizeMode(QHeaderView::Stretch);
    auto *box =
        new QBoxLayout(buttons == Qt::RightEdge ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom, this);
    box->setContentsMargins({});
    box->addWidget(tree_, 1);
    box->addLayout(buttons_);
    buttons_->setAlignment(Qt::AlignTop);
    setFocusProxy(tree_);
    connect(tree_, &QTreeWidget::currentItemChanged, this, guardedSlot([this] {
                if (OnSelect)
                    OnSelect();
            }));
}

void ItemList::setRows(const QList<QStringList> &rows, std::optional<qsizetype> current)
{
    const QSignalBlocker quietly(tree_);
    const qsizetype row = current.value_or(currentRow());
    if (rows != std::exchange(rows_, rows)) {
        tree_->clear();
        for (const QStringList &cells : rows)
            tree_->addTopLevelItem(new QTreeWidgetItem(cells));
    }
    setCurrentRow(row);
}

int ItemList::currentRow() const
{
    return tree_->currentIndex().row();
}

void ItemList::setCurrentRow(qsizetype row)
{
    tree_->setCurrentItem(tree_->topLevelItem(int(std::min(std::max<qsizetype>(row, 0), rows_.size() - 1))));
}

void ItemList::addAppend(const QString &name, const QString &caption, std::function<void()> execute)
{
    addCommand(
        name, caption, Picture::Append, [execute](int) { execute(); }, [](int) { return true; });
}

void ItemList::addChange(const QString &caption, RowCommand execute)
{
    TEAction &action = addCommand("actChange", caption, Picture::Edit, std::move(execute), isRow);
    action.setShortcuts({Qt::Key_Return, Qt::Key_Enter});
    // Queued, since the command gives the rows anew.
    connect(tree_, &QTreeWidget::itemDoubleClicked, &action,
            [&action] { QMetaObject::invokeMethod(&action, &QAction::trigger, Qt::QueuedConnection); });
}

void ItemList::addRemove(RowCommand execute)
{
    addCommand("actRemove", tr("Retirer"), Picture::Delete, std::move(execute), isRow)
        .setShortcut(Qt::Key_Delete);
}

void ItemList::addMoves(const std::function<void(int, int)> &move)
{
    const auto add = [&](const QString &name, const QString &caption, int picture, int step) {
        addCommand(
            name, caption, picture,
            [this, move, step](int row) {
                move(row, row + step);
                setCurrentRow(row + step);
            },
            [this, step](int row) { return isRow(row) && isRow(row + step) && row + step < rows_.size(); });
    };
    add("actUp", tr("Monter"), Picture::ArrowUp, -1);
    add("actDown", tr("Descendre"), Picture::ArrowDown, 1);
}

TEAction &ItemList::addCommand(const QString &name, const QString &caption, int picture, RowCommand execute,
                               std::function<bool(int)> offered)
{
    TEAction &action =
        *InitAction(*actions_, {name + '_' + tree_->objectName(), caption, picture,
                                [this, execute] { execute(currentRow()); },
                                enabledWhen([this, offered] { return offered(currentRow()); })});
    action.setShortcutContext(Qt::WidgetShortcut);
    auto *button = new TESpeedButton(action);
    button->SetMargin(Form::spacing(*this));
    button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    buttons_->addWidget(button);
    return action;
}
