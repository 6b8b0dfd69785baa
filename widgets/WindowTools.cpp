#include "widgets/WindowTools.h"

#include <QApplication>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScrollArea>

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
