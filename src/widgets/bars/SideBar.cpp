#include "widgets/bars/SideBar.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

namespace {

constexpr int GroupGap = 8;
constexpr int Border = 2;
constexpr int Padding = 4;

QString captionOf(const SideBarItem &item)
{
    // An action gives any caption without its "&" and its dots.
    return QAction(item.caption.isEmpty() && item.action ? item.action->text() : item.caption).iconText();
}

constexpr QColor ActiveFrom{0x80, 0x1c, 0x24};
constexpr QColor ActiveTo{0xb8, 0x42, 0x42};

QIcon inWhite(const QIcon &icon, QSize size, qreal pixelRatio)
{
    QPixmap picture = icon.pixmap(size, pixelRatio);
    if (!picture.isNull()) {
        QPainter painter(&picture);
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(picture.rect(), Qt::white);
    }
    return picture;
}

bool isEnabled(const SideBarItem &item)
{
    return item.action && item.action->isEnabled();
}

QLinearGradient diagonal(const QRect &rect, const QColor &from, const QColor &to)
{
    QLinearGradient gradient(rect.bottomLeft(), rect.topRight());
    gradient.setStops({{0, from}, {1, to}});
    return gradient;
}

} // namespace

/// Measures and paints the rows.
class SideBar::Look : public QStyledItemDelegate {
public:
    explicit Look(SideBar &bar) : QStyledItemDelegate(&bar), bar_(bar) {}

    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &index) const override
    {
        const Row row = bar_.rows_.value(index.row());
        if (!row.group)
            return index.data(Qt::SizeHintRole).toSize();
        const QRect room = textBox(row, QRect(0, 0, bar_.viewport()->width(), 1000));
        const int text =
            QFontMetrics(fontOf(row)).boundingRect(room, Qt::TextWordWrap, index.data().toString()).height();
        const int content = std::max(text, iconSize(row));
        return {1, content + (row.item ? 2 * Padding - 1 : 2 * Padding + GroupGap)};
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const Row row = bar_.rows_.value(index.row());
        if (!row.group)
            return;
        const QRect box = option.rect.adjusted(Border, row.item ? 0 : GroupGap, -Border, 0);
        painter->save();
        painter->setFont(fontOf(row));
        if (row.item)
            paintLink(*painter, row, box);
        else
            paintHeader(*painter, *row.group, box);
        painter->drawText(
            textBox(row, QRect(option.rect.left(), box.top(), option.rect.width(), box.height())),
            Qt::AlignVCenter | Qt::TextWordWrap, index.data().toString());
        if (option.state & QStyle::State_HasFocus) {
            painter->setPen(QPen(bar_.palette().highlight(), 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
            painter->drawRect(box.adjusted(1, 1, -1, -1));
        }
        painter->restore();
    }

private:
    static constexpr int ArrowRoom = 16;

    static int iconSize(const Row &row)
    {
        if (!row.item && row.group->icon.isNull())
            return 0;
        return row.group->largeImages && (!row.item || !row.item->largeIcon.isNull()) ? 24 : 16;
    }

    static QRect iconBox(const Row &row, const QRect &box)
    {
        const int size = iconSize(row);
        return {box.left() + Padding, box.top() + (box.height() - size) / 2, size, size};
    }

    static QRect textBox(const Row &row, const QRect &rect)
    {
        return rect.adjusted(Border + iconSize(row) + 2 * Padding, 0, -Border - (row.item ? 0 : ArrowRoom),
                             0);
    }

    QFont fontOf(const Row &row) const
    {
        QFont font = bar_.font();
        font.setPointSizeF(font.pointSizeF() * 0.9);
        font.setBold(!row.item);
        return font;
    }

    void paintHeader(QPainter &painter, SideBarGroup &group, const QRect &box) const
    {
        const QPalette &palette = bar_.palette();
        const bool active = &group == bar_.activeGroup_;
        painter.fillRect(box, active ? diagonal(box, ActiveFrom, ActiveTo)
                                     : diagonal(box, palette.mid().color(), palette.window().color()));
        const QRect place = iconBox({&group}, box);
        (active ? inWhite(group.icon, place.size(), bar_.devicePixelRatioF()) : group.icon)
            .paint(&painter, place);

        painter.setPen(QPen(active ? QColor(Qt::white) : palette.windowText().color(), 1.5));
        const QPointF centre(box.right() - ArrowRoom / 2.0, box.center().y() + 1);
        const double tip = group.expanded ? -2 : 2;
        painter.setRenderHint(QPainter::Antialiasing);
        painter.drawPolyline(
            QPolygonF({centre + QPointF(-4, -tip), centre + QPointF(0, tip), centre + QPointF(4, -tip)}));
        painter.setRenderHint(QPainter::Antialiasing, false);
    }

    void paintLink(QPainter &painter, const Row &row, const QRect &box) const
    {
        const SideBarItem &item = *row.item;
        const QPalette &palette = bar_.palette();
        const bool enabled = ::isEnabled(item);
        const bool hot = enabled && row == bar_.hot_;
        painter.fillRect(box, hot ? palette.midlight() : palette.base());

        QIcon icon = row.group->largeImages && !item.largeIcon.isNull() ? item.largeIcon : item.smallIcon;
        if (icon.isNull() && item.action)
            icon = item.action->icon();
        icon.paint(&painter, iconBox(row, box), Qt::AlignCenter, enabled ? QIcon::Normal : QIcon::Disabled);
        painter.setPen(!enabled ? palette.color(QPalette::Disabled, QPalette::ButtonText)
                                : palette.color(hot ? QPalette::Link : QPalette::Text));
    }

    SideBar &bar_;
};

SideBar::SideBar(QWidget *parent) : QListWidget(parent)
{
    setItemDelegate(new Look(*this));
    setSelectionMode(NoSelection);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollMode(ScrollPerPixel);
    setResizeMode(Adjust);
    setWordWrap(true);
    setMouseTracking(true);
    // A click leaves the focus in the window whose commands the bar shows.
    setFocusPolicy(Qt::TabFocus);
}

SideBar::~SideBar() = default;

SideBarGroup &SideBar::addGroup(SideBarGroup group)
{
    SideBarGroup &added = *groups_.emplace_back(std::make_unique<SideBarGroup>(std::move(group)));
    refresh();
    return added;
}

QList<SideBarGroup *> SideBar::groups() const
{
    QList<SideBarGroup *> groups;
    for (const auto &group : groups_)
        groups << group.get();
    return groups;
}

SideBarGroup *SideBar::findGroup(const QString &name) const
{
    const auto found = std::ranges::find(groups_, name, &SideBarGroup::name);
    return found == groups_.end() ? nullptr : found->get();
}

void SideBar::moveGroup(SideBarGroup &group, int position)
{
    const auto from = groups_.begin() + groups().indexOf(&group);
    auto moved = std::move(*from);
    groups_.erase(from);
    groups_.insert(groups_.begin() + std::clamp(position, 0, int(groups_.size())), std::move(moved));
    refresh();
}

void SideBar::setActiveGroup(const SideBarGroup *group)
{
    activeGroup_ = group;
    viewport()->update();
}

SideBarItem &SideBar::addItem(SideBarGroup &group, SideBarItem item)
{
    SideBarItem &added = *items_.emplace_back(std::make_unique<SideBarItem>(std::move(item)));
    group.links << &added;
    if (added.action) {
        connect(added.action, &QAction::enabledChanged, viewport(), qOverload<>(&QWidget::update),
                Qt::UniqueConnection);
        connect(added.action, &QAction::visibleChanged, this, &SideBar::refresh, Qt::UniqueConnection);
    }
    refresh();
    return added;
}

QList<SideBarItem *> SideBar::items() const
{
    QList<SideBarItem *> items;
    for (const auto &item : items_)
        items << item.get();
    return items;
}

SideBarItem *SideBar::findItem(const QString &name) const
{
    const auto found = std::ranges::find(items_, name, &SideBarItem::name);
    return found == items_.end() ? nullptr : found->get();
}

void SideBar::unlink(const SideBarItem &item)
{
    for (const auto &group : groups_)
        group->links.removeAll(&item);
}

void SideBar::deleteItems(SideBarGroup &group)
{
    const QList<SideBarItem *> doomed = group.links;
    for (const SideBarItem *item : doomed)
        unlink(*item);
    refresh();
    std::erase_if(items_, [&](const auto &item) { return doomed.contains(item.get()); });
}

void SideBar::clear()
{
    rows_.clear();
    activeGroup_ = nullptr;
    groups_.clear();
    items_.clear();
    refresh();
}

void SideBar::refresh()
{
    rows_.clear();
    for (const auto &group : groups_) {
        if (!group->visible)
            continue;
        rows_.append({group.get()});
        for (int link = 0; group->expanded && link < group->links.size(); ++link) {
            SideBarItem *linked = group->links[link];
            if (!linked->action || linked->action->isVisible())
                rows_.append({group.get(), link, linked});
        }
        if (group->roomForLinks > 0 && group->expanded)
            rows_.append(Row());
    }
    if (!rows_.contains(pressed_))
        pressed_ = {};

    // The view's own items are kept, and with them the scroll position.
    while (count() > rows_.size())
        delete takeItem(count() - 1);
    while (count() < rows_.size())
        QListWidget::addItem(QString());
    for (int position = 0; const Row &row : std::as_const(rows_)) {
        QListWidgetItem &shown = *item(position++);
        shown.setFlags(row.group ? Qt::ItemIsSelectable | Qt::ItemIsEnabled : Qt::NoItemFlags);
        shown.setText(row.item ? captionOf(*row.item) : row.group ? row.group->caption : QString());
        shown.setStatusTip(row.item && row.item->action ? row.item->action->statusTip() : QString());
    }
    for (int position = 1; position < rows_.size(); ++position) {
        if (!rows_[position].group)
            keepRoom(*rows_[position - 1].group, position);
    }
    scheduleDelayedItemsLayout();
}

void SideBar::keepRoom(SideBarGroup &group, int rowBelow)
{
    int taken = 0;
    for (int row = rowBelow - 1; rows_[row].item; --row) {
        const int height = sizeHintForIndex(indexFromItem(item(row))).height();
        taken += height;
        group.mostRoom = std::max(group.mostRoom, height * group.roomForLinks);
    }
    group.mostRoom = std::max(group.mostRoom, taken);
    item(rowBelow)->setSizeHint({1, group.mostRoom - taken});
}

QRect SideBar::rectOf(const SideBarGroup &group, int link) const
{
    for (int position = 0; position < rows_.size(); ++position) {
        if (rows_[position].group == &group && rows_[position].link == link)
            return visualItemRect(item(position));
    }
    return {};
}

SideBar::Row SideBar::rowAt(QPoint position) const
{
    return rows_.value(indexAt(position).row());
}

void SideBar::activate(Row row)
{
    if (row.item && ::isEnabled(*row.item)) {
        giveFocusBack();
        QMetaObject::invokeMethod(row.item->action, &QAction::trigger, Qt::QueuedConnection);
    } else if (row.group && !row.item) {
        row.group->expanded = !row.group->expanded;
        refresh();
    }
}

bool SideBar::canDrop(const Row &dragged, const Row &target) const
{
    if (!dragged.group || !target.group || dragged.group->locked || target.group->locked)
        return false;
    return dragged.group != target.group || (dragged.item && target.item);
}

void SideBar::drop(const Row &dragged, const Row &target, bool below)
{
    if (!dragged.item)
        return moveGroup(*dragged.group, int(groups().indexOf(target.group)));

    qsizetype position = target.item ? target.link + below : target.group->links.size();
    if (dragged.group == target.group && dragged.link < position)
        --position;
    dragged.group->links.removeAt(dragged.link);
    target.group->links.insert(position, dragged.item);
    refresh();
}

void SideBar::paintEvent(QPaintEvent *event)
{
    const QRect all = viewport()->rect();
    QPainter(viewport()).fillRect(all, diagonal(all, palette().window().color(), palette().base().color()));
    QListWidget::paintEvent(event);
    QPainter(viewport()).fillRect(dropMark_, palette().highlight());
}

void SideBar::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Space: return activate(rows_.value(currentRow()));
    case Qt::Key_Escape: return giveFocusBack();
    default: QListWidget::keyPressEvent(event);
    }
}

void SideBar::toggleFocus()
{
    if (hasFocus())
        return giveFocusBack();
    cameFrom_ = window()->focusWidget();
    const auto first =
        std::ranges::find_if(rows_, [](const Row &row) { return row.item && ::isEnabled(*row.item); });
    setCurrentRow(first == rows_.end() ? 0 : int(first - rows_.begin()));
    setFocus(Qt::ShortcutFocusReason);
}

void SideBar::giveFocusBack()
{
    if (QWidget *before = std::exchange(cameFrom_, nullptr); before && hasFocus())
        before->setFocus();
}

void SideBar::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton) {
        pressedAt_ = event->pos();
        pressed_ = rowAt(pressedAt_);
    }
}

void SideBar::mouseMoveEvent(QMouseEvent *event)
{
    const Row under = rowAt(event->pos());
    const bool movedFar = (event->pos() - pressedAt_).manhattanLength() >= QApplication::startDragDistance();
    dragging_ = pressed_.group && (dragging_ || (movedFar && under != pressed_));
    hot_ = dragging_ ? Row() : under;
    dropMark_ = {};

    if (!dragging_) {
        QListWidget::mouseMoveEvent(event); // shows the status tip
        const bool live = under.group && (!under.item || ::isEnabled(*under.item));
        viewport()->setCursor(live ? Qt::PointingHandCursor : Qt::ArrowCursor);
    } else if (canDrop(pressed_, under)) {
        const QRect box = rectOf(*under.group, pressed_.item ? under.link : -1);
        const bool below = !under.item || !pressed_.item || event->pos().y() > box.center().y();
        dropMark_ = QRect(Border, (below ? box.bottom() : box.top()) - 1, box.width() - 2 * Border, 2);
        viewport()->setCursor(Qt::DragMoveCursor);
    } else {
        viewport()->setCursor(Qt::ForbiddenCursor);
    }
    viewport()->update();
}

void SideBar::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    const Row pressed = std::exchange(pressed_, {});
    const Row under = rowAt(event->pos());
    dragging_ = false;
    dropMark_ = {};
    viewport()->unsetCursor();
    viewport()->update();
    if (under == pressed)
        activate(under);
    else if (canDrop(pressed, under))
        drop(pressed, under, event->pos().y() > rectOf(*under.group, under.link).center().y());
}

bool SideBar::viewportEvent(QEvent *event)
{
    if (event->type() == QEvent::Leave) {
        hot_ = {};
        viewport()->update();
    }
    return QListWidget::viewportEvent(event);
}
