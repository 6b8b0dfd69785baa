#include "widgets/WindowTools.h"

#include "platform/values/Format.h"

#include <QApplication>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScreen>
#include <QScrollArea>
#include <QStyledItemDelegate>
#include <QTreeView>

namespace {

/// Qt writes a file's date in the language of the system; this writes it like every other date of the
/// program.
class FileDateDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        if (const auto *files = qobject_cast<const QFileSystemModel *>(index.model()))
            option->text = formatDateTime(files->lastModified(index), "ddddd hh:nn");
    }
};

} // namespace

bool AnyMDIChildMaximized()
{
    return std::ranges::any_of(QApplication::topLevelWidgets(), [](const QWidget *window) {
        return std::ranges::any_of(window->findChildren<QMdiSubWindow *>(), &QWidget::isMaximized);
    });
}

QRect GetControlsBounds(const QScrollArea &scrollBox)
{
    const QWidget *content = scrollBox.widget() ? scrollBox.widget() : scrollBox.viewport();
    QPoint topLeft;
    QPoint beyond;
    for (const QWidget *control : content->findChildren<QWidget *>(Qt::FindDirectChildrenOnly)) {
        topLeft = {std::min(topLeft.x(), control->x()), std::min(topLeft.y(), control->y())};
        beyond = {std::max(beyond.x(), control->x() + control->width()),
                  std::max(beyond.y(), control->y() + control->height())};
    }
    return {topLeft, beyond - QPoint(1, 1)};
}

QList<QMdiSubWindow *> openChildWindows(const QMdiArea &area)
{
    QList<QMdiSubWindow *> windows = area.subWindowList(QMdiArea::CreationOrder);
    windows.removeIf([](const QMdiSubWindow *window) {
        return window->isHidden() && window->testAttribute(Qt::WA_WState_ExplicitShowHide);
    });
    return windows;
}

void bringForward(QMdiSubWindow &window)
{
    if (window.isMinimized())
        window.showNormal();
    else
        window.show();
    if (QMdiArea *area = window.mdiArea())
        area->setActiveSubWindow(&window);
}

bool holdsFocus(const QWidget &control)
{
    return control.hasFocus() ||
           (QApplication::activePopupWidget() && control.window()->focusWidget() == &control);
}

void widenFileDialog(QFileDialog &dialog)
{
    enum Column { Name, Size, Type, Date };
    auto *files = dialog.findChild<QTreeView *>("treeView");
    auto *places = dialog.findChild<QWidget *>("sidebar");
    if (!files || !places)
        return;
    const int digit = dialog.fontMetrics().horizontalAdvance('0');
    QHeaderView &columns = *files->header();
    columns.setStretchLastSection(false);
    columns.setSectionResizeMode(Name, QHeaderView::Stretch);
    columns.resizeSection(Size, 12 * digit);
    columns.hideSection(Type); // the filter says it, and in Spanish
    columns.resizeSection(Date, 22 * digit);
    files->setItemDelegateForColumn(Date, new FileDateDelegate(files));
    places->setMinimumWidth(16 * digit);
    const QSize wanted(108 * digit, dialog.fontMetrics().lineSpacing() * 28);
    dialog.resize(wanted.boundedTo(dialog.screen()->availableSize() * 0.95));
}
