#include "controls/panels/WindowTabs.h"

#include "platform/Error.h"
#include "widgets/WindowTools.h"
#include "widgets/bars/Bars.h"

#include <QContextMenuEvent>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QScopedValueRollback>

namespace {

constexpr int UsualWidth = 150;

/// "Factura FA000012" of "Factura FA000012 (modificación)".
QString withoutState(const QString &title)
{
    return title.endsWith(')') ? title.left(title.lastIndexOf(" (")) : title;
}

} // namespace

TMDITabControl::TMDITabControl(QWidget *parent) : TETabControl(parent)
{
    setShape(RoundedSouth);
    setFocusPolicy(Qt::NoFocus);
    setElideMode(Qt::ElideMiddle); // a document ends with its number
    setUsesScrollButtons(true);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    setFixedHeight(std::max(22, fontMetrics().height() + 10));
    connect(this, &QTabBar::currentChanged, this, [this](int tab) {
        if (QMdiSubWindow *window = WindowAt(tab); window && !following_)
            bringForward(*window);
    });
}

void TMDITabControl::SetMDIForm(QWidget *form)
{
    QMdiArea *area = form ? form->findChild<QMdiArea *>() : nullptr;
    if (form && !area)
        throw Error(tr("Seules les fenêtres MDI peuvent être associées"));
    if (area == area_)
        return;
    if (area_) {
        area_->disconnect(this);
        area_->viewport()->removeEventFilter(this);
    }
    area_ = area;
    if (area) {
        area->viewport()->installEventFilter(this);
        connect(area, &QMdiArea::subWindowActivated, this, &TMDITabControl::selectActiveTab);
        connect(area, &QObject::destroyed, this, &TMDITabControl::rebuildSoon);
    }
    rebuild();
}

bool TMDITabControl::IsAttached() const
{
    return !area_.isNull();
}

QMdiSubWindow *TMDITabControl::WindowAt(int tab) const
{
    return windows_.value(tab);
}

int TMDITabControl::tabOf(const QObject *window) const
{
    const auto found = std::ranges::find_if(windows_, [&](const auto &own) { return own.data() == window; });
    return !window || found == windows_.end() ? -1 : int(found - windows_.begin());
}

/// As far as all tabs are in view together, or else a twentieth of the strip.
int TMDITabControl::widestTab() const
{
    constexpr int Spare = 35;
    constexpr int MostInView = 20;

    const int share = (width() - Spare) / std::max(count(), 1);
    const int narrowest = width() / MostInView;
    return share < narrowest ? narrowest : std::min(share, 2 * UsualWidth);
}

QSize TMDITabControl::tabSizeHint(int tab) const
{
    // Many captions differ only in their last word, so they are shown whole while there is room.
    const int wanted = std::max(TETabControl::tabSizeHint(tab).width(), UsualWidth);
    return {std::min(wanted, widestTab()), height()};
}

bool TMDITabControl::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::ChildAdded:
    case QEvent::ChildRemoved:
    case QEvent::ShowToParent:
    case QEvent::HideToParent: rebuildSoon(); break;
    case QEvent::WindowIconChange: describe(tabOf(watched)); break;
    case QEvent::WindowTitleChange:
        if (const int tab = tabOf(watched); tab >= 0 && !WindowAt(tab)->isHidden())
            describe(tab);
        break;
    default: break;
    }
    return false;
}

void TMDITabControl::rebuildSoon()
{
    if (!std::exchange(rebuildPending_, true))
        QMetaObject::invokeMethod(this, &TMDITabControl::rebuild, Qt::QueuedConnection);
}

void TMDITabControl::rebuild()
{
    const QScopedValueRollback following(following_, true);
    rebuildPending_ = false;
    windows_.clear();
    if (area_) {
        for (QMdiSubWindow *window : area_->subWindowList())
            window->installEventFilter(this);
        for (QMdiSubWindow *window : openChildWindows(*area_))
            windows_ << window;
    }
    while (count() > windows_.size())
        removeTab(count() - 1);
    while (count() < windows_.size())
        addTab({});
    for (int tab = 0; tab < count(); ++tab)
        describe(tab);
    selectActiveTab();
}

void TMDITabControl::describe(int tab)
{
    if (const QMdiSubWindow *window = WindowAt(tab)) {
        const QWidget *content = window->widget();
        setTabIcon(tab, content ? content->windowIcon() : window->windowIcon());
        const QString title = window->windowTitle();
        const QString record = content ? content->property(RecordInTitle).toString() : QString();
        for (const QString &text : {title, withoutState(title), record}) {
            if (text.isEmpty())
                break;
            setTabText(tab, withLiteralAmpersands(text));
            if (TETabControl::tabSizeHint(tab).width() <= widestTab())
                break;
        }
        setTabToolTip(tab, "<nobr>" + window->windowTitle().toHtmlEscaped());
    }
}

void TMDITabControl::selectActiveTab()
{
    const QScopedValueRollback following(following_, true);
    if (area_)
        setCurrentIndex(tabOf(area_->currentSubWindow()));
}

void TMDITabControl::resizeEvent(QResizeEvent *event)
{
    TETabControl::resizeEvent(event);
    for (int tab = 0; tab < count(); ++tab)
        describe(tab);
}

void TMDITabControl::mousePressEvent(QMouseEvent *event)
{
    const QPointer<QMdiSubWindow> window = WindowAt(tabAt(event->pos()));
    TETabControl::mousePressEvent(event);
    if (!window || event->button() != Qt::LeftButton)
        return;
    bringForward(*window); // its tab may have been the current one while it was minimized
    if (OnWindowClicked)
        guarded([&] { OnWindowClicked(*window); });
}

void TMDITabControl::contextMenuEvent(QContextMenuEvent *event)
{
    const QMdiSubWindow *window = WindowAt(tabAt(event->pos()));
    if (QMenu *menu = window ? window->systemMenu() : nullptr)
        menu->popup(event->globalPos() - QPoint(0, menu->sizeHint().height()));
}
