#include "controls/panels/PagesAndStatusBar.h"

#include "controls/DataControl.h"
#include "controls/commands/BarLists.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Error.h"
#include "widgets/HelpContext.h"
#include "widgets/editing/EditKeys.h"

#include <QHeaderView>
#include <QPainter>
#include <QToolTip>

namespace {

/// The page controls around `control`, innermost first, each with the page that holds it.
QList<std::pair<TEPageControl *, QWidget *>> pagesAround(QWidget &control)
{
    QList<std::pair<TEPageControl *, QWidget *>> pages;
    for (QWidget *widget = &control; !widget->isWindow(); widget = widget->parentWidget()) {
        auto *owner = qobject_cast<TEPageControl *>(widget->parentWidget()->parentWidget());
        if (owner && owner->indexOf(widget) >= 0)
            pages.append({owner, widget});
    }
    return pages;
}

bool isOnShownPage(QWidget &control)
{
    return std::ranges::all_of(
        pagesAround(control), [](const auto &around) { return around.first->ActivePage() == around.second; });
}

} // namespace

int tabStepOf(const QKeyEvent &key)
{
    if (!key.modifiers().testFlag(Qt::ControlModifier))
        return 0;
    return int(key.key() == Qt::Key_PageDown) - int(key.key() == Qt::Key_PageUp);
}

TEPageControl::TEPageControl(QWidget *parent) : QTabWidget(parent)
{
    // The tabs alone are a stop of the Tab key; a second one here would cut a form's round short.
    setFocusProxy(nullptr);
    setFocusPolicy(Qt::NoFocus);
    tabBar()->installEventFilter(this);
    connect(this, &QTabWidget::currentChanged, this, &TEPageControl::pageChanged);
}

TEPageControl::~TEPageControl()
{
    disconnect(this); // the pages go after this part of the object
}

bool TEPageControl::mayChange()
{
    bool allowed = !OnChanging;
    if (!allowed)
        guarded([&] { allowed = OnChanging(); });
    return allowed;
}

void TEPageControl::SetActivePage(QWidget *page)
{
    if (page != ActivePage() && mayChange())
        setCurrentWidget(page);
}

QWidget *TEPageControl::PageBeside(int step) const
{
    int index = currentIndex();
    do
        index = (index + step + count()) % count();
    while (index != currentIndex() && !(isTabVisible(index) && isTabEnabled(index)));
    return widget(index);
}

void TEPageControl::pageChanged()
{
    setHelpContext(*this, -1); // or a page without a context would inherit that of the former page
    setHelpContext(*this, ActivePage() ? helpContextOf(ActivePage()) : -1);
    SuspendHiddenPageActions();
    fireEvent(OnChange, this);
}

void TEPageControl::SuspendHiddenPageActions()
{
    const auto docks = window()->findChildren<TEdxBarDockControl *>();
    for (TEdxBarDockControl *dock : docks)
        dock->SuspendActions();
    for (TEdxBarDockControl *dock : docks) {
        if (isOnShownPage(*dock))
            dock->ResumeActions();
    }
}

void TEPageControl::ShowControl(QWidget &control)
{
    for (const auto &[owner, page] : pagesAround(control)) {
        if (owner->isTabVisible(owner->indexOf(page)))
            owner->SetActivePage(page);
    }
}

void TEPageControl::FocusControl(QWidget &control)
{
    ShowControl(control);
    if (control.isEnabled() && control.isVisibleTo(this) && control.focusPolicy() != Qt::NoFocus)
        control.setFocus();
}

bool TEPageControl::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != tabBar())
        return QTabWidget::eventFilter(watched, event);
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick: {
        const auto &click = static_cast<QMouseEvent &>(*event);
        const int tab = tabBar()->tabAt(click.pos());
        return click.button() == Qt::LeftButton && tab >= 0 && tab != currentIndex() && !mayChange();
    }
    case QEvent::Wheel:
    case QEvent::Shortcut: return !mayChange();
    case QEvent::KeyPress: return filterTabKey(static_cast<QKeyEvent &>(*event));
    default: return false;
    }
}

bool TEPageControl::filterTabKey(QKeyEvent &event)
{
    if (event.key() == Qt::Key_Left || event.key() == Qt::Key_Right)
        return !mayChange();
    return HandleEditNavigationKeys(*tabBar(), event);
}

void TEPageControl::keyPressEvent(QKeyEvent *event)
{
    const bool turnsPage = (event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab) &&
                           event->modifiers().testFlag(Qt::ControlModifier);
    if (!turnsPage || mayChange())
        QTabWidget::keyPressEvent(event);
}

void TEPageControl::showEvent(QShowEvent *event)
{
    QTabWidget::showEvent(event);
    if (std::exchange(wasShown_, true))
        return;
    if (widget(StartUpPageIndex))
        setCurrentIndex(StartUpPageIndex);
    SuspendHiddenPageActions();
}

TETabControl::TETabControl(QWidget *parent) : QTabBar(parent)
{
    setExpanding(false);
    connect(this, &QTabBar::currentChanged, this, [this] { fireEvent(OnChange, this); });
}

TEStatusBar::TEStatusBar(QWidget *parent) : QStatusBar(parent)
{
    setSizeGripEnabled(false);
}

void TEStatusBar::AddPanel(StatusPanel panel)
{
    panels_ << std::move(panel);
    if (isVisible())
        fitFirstPanel();
    update();
}

void TEStatusBar::SetPanelText(int index, const QString &text)
{
    if (index >= 0 && index < panels_.size()) {
        panels_[index].text = text;
        update(PanelRect(index));
    }
}

void TEStatusBar::SetPanelIcon(int index, const QIcon &icon)
{
    if (index >= 0 && index < panels_.size()) {
        panels_[index].icon = icon;
        update(PanelRect(index));
    }
}

QRect TEStatusBar::PanelRect(int index) const
{
    int left = 0;
    for (int before = 0; before < index; ++before)
        left += panels_[before].width;
    return {left, 0, panels_[index].width, height()};
}

void TEStatusBar::fitFirstPanel()
{
    constexpr int Spare = 5;

    if (!AutoSizeFirstPanel || panels_.size() < 2)
        return;
    const int others = PanelRect(int(panels_.size()) - 1).right() + 1 - panels_.first().width;
    if (const int room = width() - others - Spare; room >= 1)
        panels_.first().width = room;
}

void TEStatusBar::resizeEvent(QResizeEvent *event)
{
    QStatusBar::resizeEvent(event);
    fitFirstPanel();
}

bool TEStatusBar::event(QEvent *event)
{
    if (event->type() != QEvent::ToolTip)
        return QStatusBar::event(event);
    const auto &request = static_cast<QHelpEvent &>(*event);
    for (int index = 0; index < panels_.size(); ++index) {
        if (PanelRect(index).contains(request.pos()))
            QToolTip::showText(request.globalPos(), panels_[index].hint, this,
                               PanelRect(index).adjusted(-3, -3, 3, 3));
    }
    return true;
}

void TEStatusBar::paintEvent(QPaintEvent *event)
{
    constexpr int Margin = 5;
    constexpr int IconSize = 16;

    if (panels_.isEmpty())
        return QStatusBar::paintEvent(event);
    QPainter painter(this);
    painter.fillRect(0, 0, width(), 1, palette().mid());
    for (int index = 0; index < panels_.size(); ++index) {
        const StatusPanel &panel = panels_[index];
        const QRect box = PanelRect(index);
        if (index > 0)
            painter.fillRect(box.left(), Margin, 1, height() - 2 * Margin + 1, palette().mid());
        QRect iconBox(0, 0, IconSize, IconSize);
        iconBox.moveCenter(box.center() + QPoint(1, 1));
        panel.icon.paint(&painter, iconBox);

        const QString text = index == 0 && !currentMessage().isEmpty() ? currentMessage() : panel.text;
        const QRect textBox = box.adjusted(Margin, 1, -Margin, 0);
        painter.drawText(textBox, int(panel.alignment | Qt::AlignVCenter) | Qt::TextSingleLine,
                         fontMetrics().elidedText(text, Qt::ElideRight, textBox.width()));
    }
}

TEListView::TEListView(QWidget *parent) : QTreeWidget(parent)
{
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setHeaderHidden(true);
}

void TEListView::AddColumn(const QString &caption, int width)
{
    setColumnCount(columns_ + 1);
    headerItem()->setText(columns_, caption);
    if (width > 0)
        setColumnWidth(columns_, width);
    ++columns_;
    setHeaderHidden(false);
}

QTreeWidgetItem *TEListView::AddItem(const QString &text, int imageIndex)
{
    auto *item = new QTreeWidgetItem(this, {text});
    item->setIcon(0, pictureIcon(imageIndex));
    scrollToItem(item);
    return item;
}
