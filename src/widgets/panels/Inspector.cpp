#include "widgets/panels/Inspector.h"

#include "platform/Error.h"
#include "widgets/Look.h"
#include "widgets/editing/EditKeys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QStyledItemDelegate>

namespace {

constexpr int CaptionColumn = InspectorRow::CaptionColumn;
constexpr int ValueColumn = InspectorRow::ValueColumn;

/// Rows are as high as an editor, only the caption shows the selection, and only the row toggles its mark.
class RowLook : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &) const override
    {
        return editSize(*option.widget, 10);
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        QStyleOptionViewItem plain = option;
        if (index.column() == ValueColumn && (plain.state & QStyle::State_Selected)) {
            plain.state &= ~QStyle::State_Selected;
            painter->fillRect(plain.rect, plain.palette.base());
        }
        plain.state &= ~QStyle::State_HasFocus;
        QStyledItemDelegate::paint(painter, plain, index);
        if (const QVariant color = index.data(InspectorRow::SwatchRole); color.isValid()) {
            painter->fillRect(option.rect, option.palette.window());
            paintSwatch(*painter, option.rect, color.value<QColor>());
        }
    }
};

} // namespace

void paintSwatch(QPainter &painter, const QRect &cell, const QColor &color)
{
    const QRect swatch = cell.adjusted(5, 3, -5, -3);
    painter.fillRect(swatch, Qt::black);
    painter.fillRect(swatch.adjusted(1, 1, -1, -1), color);
}

Inspector *InspectorRow::inspector() const
{
    return static_cast<Inspector *>(treeWidget());
}

bool InspectorRow::isEditable() const
{
    return !ReadOnly && inspector() && !inspector()->ReadOnly();
}

void InspectorRow::SetText(const QString &value)
{
    value_ = value;
    // `data` answers for that column, but the view repaints only those that the item has been given.
    setText(ValueColumn, value);
    Inspector *owner = inspector();
    if (owner && owner->editor_ && owner->FocusedRow() == this && !owner->syncing_) {
        const QScopedValueRollback syncing(owner->syncing_, true);
        showInEditor(*owner->editor_);
    }
}

void InspectorRow::change(const QString &value)
{
    Inspector *owner = inspector();
    if (value == value_ || !owner || owner->syncing_)
        return;
    SetText(value);
    guarded([&] {
        if (OnChange)
            OnChange();
        if (owner->OnEdited)
            owner->OnEdited(*this);
    });
}

QVariant InspectorRow::data(int column, int role) const
{
    if (column == ValueColumn && role == Qt::DisplayRole)
        return displayText();
    if (column == ValueColumn && role == Qt::DecorationRole && !displayIcon().isNull())
        return displayIcon();
    return QTreeWidgetItem::data(column, role);
}

QVariant InspectorCategory::data(int column, int role) const
{
    if (role == Qt::BackgroundRole)
        return QApplication::palette().midlight();
    if (role == Qt::FontRole) {
        QFont bold;
        bold.setBold(true);
        return bold;
    }
    return InspectorRow::data(column, role);
}

Inspector::Inspector(QWidget *parent) : QTreeWidget(parent)
{
    setColumnCount(2);
    setHeaderHidden(true);
    setRootIsDecorated(false);
    setIndentation(0);
    setItemsExpandable(false);
    setUniformRowHeights(true);
    setEditTriggers(NoEditTriggers);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setItemDelegate(new RowLook(this));
    viewport()->setAttribute(Qt::WA_Hover);
    connect(model(), &QAbstractItemModel::modelAboutToBeReset, this, [this] {
        const QScopedValueRollback syncing(syncing_, true);
        delete editor_;
    });
}

Inspector::~Inspector()
{
    // An editor that loses the focus may still report to its row.
    syncing_ = true;
    delete editor_;
    model()->disconnect(this);
}

void Inspector::adopt(InspectorRow *row, const QString &name, const QString &caption, InspectorRow *category)
{
    row->name_ = name;
    row->setText(CaptionColumn, caption);
    row->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    (category ? category : invisibleRootItem())->addChild(row);
    row->setExpanded(true);
}

InspectorRow &Inspector::addCategory(const QString &caption, const QIcon &icon)
{
    InspectorRow &category = addRow<InspectorCategory>({}, caption);
    category.setIcon(CaptionColumn, icon);
    category.setFirstColumnSpanned(true);
    return category;
}

QList<InspectorRow *> Inspector::Rows() const
{
    QList<InspectorRow *> rows;
    for (QTreeWidgetItem *row = topLevelItem(0); row; row = itemBelow(row))
        rows << static_cast<InspectorRow *>(row);
    return rows;
}

InspectorRow *Inspector::RowByName(const QString &name) const
{
    const QList<InspectorRow *> rows = Rows();
    const auto found = std::ranges::find(rows, name, &InspectorRow::Name);
    return found == rows.end() ? nullptr : *found;
}

void Inspector::SetReadOnly(bool readOnly)
{
    readOnly_ = readOnly;
    replaceEditor();
}

void Inspector::setDivider(double share)
{
    divider_ = share;
    setColumnWidth(CaptionColumn, qRound(viewport()->width() * divider_));
}

void Inspector::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    QTreeWidget::currentChanged(current, previous);
    if (current.siblingAtColumn(0) == previous.siblingAtColumn(0))
        return;
    replaceEditor();
    if (OnChangeNode)
        guarded([this] { OnChangeNode(FocusedRow()); });
}

void Inspector::replaceEditor()
{
    const bool focused = hasFocus() || (editor_ && editor_->hasFocus());
    if (QWidget *former = std::exchange(editor_, nullptr)) {
        const QScopedValueRollback syncing(syncing_, true);
        if (focused)
            setFocus();
        former->hide();
        former->deleteLater(); // the key that moved the row is still passing through it
    }
    InspectorRow *row = FocusedRow();
    editor_ = row && row->isEditable() ? row->createEditor() : nullptr;
    if (!editor_)
        return;
    editor_->setParent(viewport());
    editor_->setFocusPolicy(Qt::ClickFocus);
    placeInCell(*editor_);
    row->SetText(row->Text());
    placeEditor();
    editor_->show();
    if (focused)
        editor_->setFocus(Qt::TabFocusReason);
}

void Inspector::placeEditor()
{
    if (editor_)
        editor_->setGeometry(visualRect(currentIndex().siblingAtColumn(ValueColumn)).adjusted(1, 0, 0, -1));
}

void Inspector::updateGeometries()
{
    QTreeWidget::updateGeometries();
    placeEditor();
}

void Inspector::resizeEvent(QResizeEvent *event)
{
    setDivider(divider_);
    QTreeWidget::resizeEvent(event);
}

void Inspector::drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    QTreeWidget::drawRow(painter, option, index);
    const QRect &row = option.rect;
    painter->fillRect(0, row.bottom(), viewport()->width(), 1, palette().midlight());
    if (!isFirstColumnSpanned(index.row(), index.parent()))
        painter->fillRect(columnViewportPosition(ValueColumn), row.top(), 1, row.height(),
                          palette().midlight());
}

void Inspector::focusInEvent(QFocusEvent *event)
{
    QTreeWidget::focusInEvent(event);
    if (editor_ && !leaving_)
        editor_->setFocus(Qt::TabFocusReason);
}

bool Inspector::focusNextPrevChild(bool next)
{
    // The editor has no place of its own in the tab order.
    const QScopedValueRollback leaving(leaving_, true);
    setFocus();
    return QTreeWidget::focusNextPrevChild(next);
}

void Inspector::keyPressEvent(QKeyEvent *event)
{
    InspectorRow *row = FocusedRow();
    if (row && event->key() == Qt::Key_Space) {
        if (row->isEditable())
            row->activate();
    } else if (row && IsPlainEnter(*event)) {
        if (QTreeWidgetItem *below = itemBelow(row))
            setCurrentItem(below);
        else
            focusNextPrevChild(true);
    } else {
        return QTreeWidget::keyPressEvent(event);
    }
    event->accept();
}

void Inspector::activateAt(const QMouseEvent &event, bool anywhere)
{
    auto *row = static_cast<InspectorRow *>(itemAt(event.pos()));
    const bool hit = anywhere || columnAt(event.pos().x()) == ValueColumn;
    if (row && row->isEditable() && hit && event.button() == Qt::LeftButton)
        row->activate();
}

void Inspector::mousePressEvent(QMouseEvent *event)
{
    QTreeWidget::mousePressEvent(event);
    activateAt(*event, false);
}

void Inspector::mouseDoubleClickEvent(QMouseEvent *event)
{
    activateAt(*event, true);
}
