#include "main_window/home/BlockList.h"

#include "widgets/editing/EditKeys.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QTimer>

namespace {

/// The rows stand this much closer than those of a grid, having no lines between them.
constexpr int Tighter = 3;

/// A link opens at the first click. To those who are used to two, the second would fall on what has opened in
/// that place, and begin to change it.
class SecondClickStopper : public QObject {
public:
    explicit SecondClickStopper(const QMouseEvent &first)
        : QObject(qApp), place_(first.globalPosition()), time_(first.timestamp())
    {
        qApp->installEventFilter(this);
        // Counted from now, since a second click has had to wait while the window opened.
        QTimer::singleShot(QApplication::doubleClickInterval(), this, &QObject::deleteLater);
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        const QEvent::Type type = event->type();
        if (type != QEvent::MouseButtonPress && type != QEvent::MouseButtonRelease &&
            type != QEvent::MouseButtonDblClick)
            return false;
        const auto &mouse = static_cast<QMouseEvent &>(*event);
        return (mouse.globalPosition() - place_).manhattanLength() < QApplication::startDragDistance() &&
               mouse.timestamp() - time_ < quint64(QApplication::doubleClickInterval());
    }

private:
    const QPointF place_;
    const quint64 time_;
};

} // namespace

TTreeListDBList::TTreeListDBList()
{
    setFrameShape(NoFrame);
    ColorActive = ColorInactive = Qt::white;
    viewport()->setMouseTracking(true);
    rows().SetOptions({.rowSelect = true, .showHeader = false});
    OnClick = [this](const RowNode &node, TreeColumn *) {
        hasOpened_ = node.Data.isValid(); // first, since what opens may refresh this list
        open(&node);
    };
    clear();
}

void TTreeListDBList::clear()
{
    setHotLine(-1);
    yielding_ = nullptr;
    shownColumns_.clear();
    rows().Clear();
    rows().ClearColumns();
    captions_ = rows().AddColumn("Caption");
    captions_->SetVisible(false);
}

void TTreeListDBList::addCaption(const QString &text, int imageIndex)
{
    RowNode &node = *rows().Add();
    node.ImageIndex = imageIndex;
    node.SetValue(captions_, text);
}

void TTreeListDBList::arrange(TreeColumn *yielding)
{
    for (TreeColumn *column : rows().columns()) {
        if (!column->Visible())
            continue;
        int widest = 0;
        for (const RowNode *node : rows().nodes())
            widest = std::max(widest, fontMetrics().horizontalAdvance(rows().look(*node, *column).text));
        column->Sizing = column == yielding;
        column->SetWidth(widest + 2 * CellMargin + 1);
    }
    yielding_ = yielding;
    fitColumns();
    rows().SetFocusedNode(nodeAt(0));
    skipCaptions(1);
}

void TTreeListDBList::fitColumns()
{
    if (!yielding_)
        return;
    int room = viewport()->width();
    for (const TreeColumn *column : rows().columns())
        room -= column->Visible() && column != yielding_ ? column->Width() : 0;
    yielding_->SetVisible(room >= BandHeader::NarrowestColumn);
    shownColumns_.clear();
    std::ranges::copy_if(rows().columns(), std::back_inserter(shownColumns_), &TreeColumn::Visible);
}

void TTreeListDBList::resizeEvent(QResizeEvent *event)
{
    fitColumns();
    TEdxTreeList::resizeEvent(event);
}

bool TTreeListDBList::isDataLine(int line) const
{
    const RowNode *node = nodeAt(line);
    const auto isFilled = [node](const TreeColumn *column) { return !node->isEmptyCell(column); };
    return node && std::ranges::any_of(shownColumns_, isFilled);
}

void TTreeListDBList::open(const RowNode *node) const
{
    if (node && node->Data.isValid() && OnOpenRow)
        OnOpenRow(*node);
}

// Painting

int TTreeListDBList::underlinedLine() const
{
    const int line = hotLine_ < 0 && hasKeyboard() ? currentLine() : hotLine_;
    return isDataLine(line) ? line : -1;
}

CellFace TTreeListDBList::faceOfCaption(const RowNode &node) const
{
    CellFace face;
    face.look.text = node.GetAsString(captions_);
    face.look.color = Qt::black;
    face.look.bold = true;
    face.wrap = true;
    if (node.ImageIndex >= 0)
        face.pictures << pictureIcon(node.ImageIndex);
    return face;
}

int TTreeListDBList::lineHeight(int line) const
{
    if (isDataLine(line) || !nodeAt(line))
        return rowHeightFor(*this) - Tighter;
    const CellFace caption = faceOfCaption(*nodeAt(line));
    return caption.look.text.isEmpty() ? rowHeightFor(*this) / 3
                                       : heightOfCell(*this, caption, viewport()->width()) - Tighter;
}

void TTreeListDBList::paintLine(QPainter &painter, int line, const QRect &rect)
{
    // Half a row looks as if the page were broken; the bar tells that there are more.
    if (rect.bottom() > viewport()->height() && line > topLine())
        return;
    const RowNode &node = *nodeAt(line);
    const auto paint = [&](const QRect &cell, const CellFace &face) {
        paintCell(painter, *this, cell.adjusted(0, -Tighter / 2, 0, Tighter / 2 + 1), face);
    };
    if (!isDataLine(line))
        return paint({0, rect.top(), viewport()->width(), rect.height()}, faceOfCaption(node));

    paintCells(painter, rect, [&](int column, const QRect &cell) {
        CellFace face;
        face.look = rows().look(node, *shownColumns_[column]);
        face.look.color = Qt::black;
        paint(cell, face);
    });
    if (line == underlinedLine())
        painter.fillRect(rect.left() + CellMargin, rect.bottom(), rect.width() - 2 * CellMargin, 1,
                         Qt::black);
}

void TTreeListDBList::paintEvent(QPaintEvent *event)
{
    // Without rows it hasn't been read, and mustn't say that there are no data.
    if (lineCount() == 0)
        QPainter(viewport()).fillRect(event->rect(), background());
    else
        TEdxTreeList::paintEvent(event);
}

// Keyboard and mouse

bool TTreeListDBList::keyPressed(QKeyEvent &event)
{
    if (IsPlainEnter(event)) {
        open(nodeAt(underlinedLine()));
        return true;
    }
    const int from = currentLine();
    if (!TEdxTreeList::keyPressed(event))
        return false;
    setHotLine(-1);
    skipCaptions(currentLine() < from ? -1 : 1);
    return true;
}

void TTreeListDBList::skipCaptions(int direction)
{
    for (const int step : {direction, -direction}) {
        for (int line = currentLine(); nodeAt(line); line += step) {
            if (isDataLine(line))
                return rows().SetFocusedNode(nodeAt(line));
        }
    }
}

bool TTreeListDBList::viewportEvent(QEvent *event)
{
    const bool handled = TEdxTreeList::viewportEvent(event);
    if (event->type() == QEvent::MouseButtonRelease && std::exchange(hasOpened_, false))
        new SecondClickStopper(*static_cast<QMouseEvent *>(event));
    if (event->type() == QEvent::MouseMove)
        setHotLine(hitAt(static_cast<QMouseEvent *>(event)->position().toPoint()).line);
    else if (event->type() == QEvent::Leave || event->type() == QEvent::Wheel)
        setHotLine(-1);
    return handled;
}

void TTreeListDBList::setHotLine(int line)
{
    if (std::exchange(hotLine_, line) == line)
        return;
    viewport()->setCursor(nodeAt(line) && nodeAt(line)->Data.isValid() ? Qt::PointingHandCursor
                                                                       : Qt::ArrowCursor);
    viewport()->update();
}
