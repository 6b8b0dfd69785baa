#pragma once

#include <QPointer>
#include <QTimer>

class CellView;

/// Rows on their way from one `CellView` to another, or to another place in the same. While it lives it
/// shows the cursor and the target line, and scrolls the view near whose edge the pointer rests.
///
/// Rows mean nothing outside the program, so the desktop's drag and drop isn't involved.
class RowDrag {
public:
    explicit RowDrag(CellView &source);
    ~RowDrag();
    Q_DISABLE_COPY_MOVE(RowDrag)

    void moveTo(QPoint globalPosition, Qt::KeyboardModifiers modifiers);
    void setModifiers(Qt::KeyboardModifiers modifiers) { moveTo(position_, modifiers); }
    /// What letting go here does; empty where it is refused. It may be called after the drag has ended.
    std::function<void()> dropAction() const;

private:
    CellView *viewUnderPointer() const;
    void scrollAtEdge();

    CellView &source_;
    QPointer<CellView> target_;
    QPoint position_;
    Qt::KeyboardModifiers modifiers_;
    int line_ = -1;
    bool accepted_ = false;
    QTimer scrolling_;
};
