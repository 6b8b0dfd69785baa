#include "widgets/cells/RowDrag.h"

#include "platform/Error.h"
#include "widgets/cells/CellView.h"

#include <QApplication>

RowDrag::RowDrag(CellView &source) : source_(source)
{
    QApplication::setOverrideCursor(Qt::ForbiddenCursor);
    QObject::connect(&scrolling_, &QTimer::timeout, [this] { guarded([this] { scrollAtEdge(); }); });
    scrolling_.start(80);
}

RowDrag::~RowDrag()
{
    QApplication::restoreOverrideCursor();
    if (target_)
        target_->setDropLine(-1);
}

CellView *RowDrag::viewUnderPointer() const
{
    QWidget *window = source_.window();
    QWidget *widget = window->childAt(window->mapFromGlobal(position_));
    if (!widget)
        widget = QApplication::widgetAt(position_);
    auto *view = widget ? dynamic_cast<CellView *>(widget->parentWidget()) : nullptr;
    return view && view->viewport() == widget && view->isEnabled() ? view : nullptr;
}

void RowDrag::moveTo(QPoint globalPosition, Qt::KeyboardModifiers modifiers)
{
    position_ = globalPosition;
    modifiers_ = modifiers;
    accepted_ = false;
    CellView *view = viewUnderPointer();
    if (target_ && target_ != view)
        target_->setDropLine(-1);
    target_ = view;

    std::optional<DragCursor> cursor;
    if (view) {
        line_ = view->hitAt(view->viewport()->mapFromGlobal(position_)).line;
        cursor = view->dragOver(source_, line_, modifiers);
        accepted_ = cursor.has_value();
        view->setDropLine(accepted_ ? line_ : -1);
    }
    QApplication::changeOverrideCursor(cursor ? dragCursor(*cursor) : Qt::ForbiddenCursor);
}

void RowDrag::scrollAtEdge()
{
    constexpr int Edge = 10;
    if (!target_)
        return;
    const int y = target_->viewport()->mapFromGlobal(position_).y();
    const int step = y < Edge ? -1 : y >= target_->viewport()->height() - Edge ? 1 : 0;
    if (step != 0) {
        target_->setTopLine(target_->topLine() + step);
        moveTo(position_, modifiers_);
    }
}

std::function<void()> RowDrag::dropAction() const
{
    if (!target_ || !accepted_)
        return {};
    return [target = target_.data(), source = &source_, line = line_, modifiers = modifiers_] {
        target->drop(*source, line, modifiers);
    };
}
