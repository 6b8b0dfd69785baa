#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "widgets/cells/BandHeader.h"
#include "widgets/cells/CellFace.h"

#include <QAbstractScrollArea>
#include <QPointer>

class QMenu;
class RowDrag;

/// What grids and tree lists share: lines of cells under movable headers, in three bands, with an indicator,
/// scrolling by lines, and rows that are dragged to another such view.
///
/// The columns fill the view as `fitColumns` says, and scroll sideways when they can't.
///
/// It only ever asks for the lines that it shows, so their number costs nothing. It keeps neither data, focus
/// nor selection. *Lines* and *columns* are those on the screen, counted from 0. What a handler or hook
/// throws is shown to the user.
class CellView : public QAbstractScrollArea {
public:
    ~CellView() override;

    /// The background with and without the focus; invalid for the usual one.
    QColor ColorActive;
    QColor ColorInactive;
    /// The selected rows can be dragged with the mouse.
    bool Draggable = false;
    /// Sees each key first; true when it has dealt with it. Keys that nobody wants go on to the window.
    std::function<bool(QKeyEvent &)> OnKeyDown;

    bool IsFlat() const { return frameShadow() == Plain; }
    void SetFlat(bool flat) { setFrameShadow(flat ? Plain : Sunken); }
    /// The menu stays the caller's.
    void SetPopupMenu(QMenu *menu);

    virtual int lineCount() const = 0;
    int topLine();
    void setTopLine(int line);

    struct Hit {
        int line = -1;   ///< -1 under the last line
        int column = -1; ///< -1 on the indicator and beside the last column
        bool operator==(const Hit &) const = default;
    };
    /// Both in the coordinates of the viewport. The rectangle is null for a line that isn't in sight.
    Hit hitAt(QPoint position);
    QRect cellRect(int line, int column);

    QSize sizeHint() const override;

protected:
    explicit CellView(QWidget *parent);

    struct Frame {
        int headerLines = 1; ///< 0 for no header
        bool indicator = false;
        bool gridLines = true;
    };
    /// `columns` are in the order of their bands.
    void setColumns(const QList<ShownColumn> &columns, const Frame &frame);
    int columnCount() const { return int(wanted_.size()); }
    int columnWidth(int column) const { return placed_.value(column).width; }
    /// Children that stand over the header and under the lines, each with its `sizeHint`, while not hidden.
    void setBars(QWidget *above, QWidget *below);

    /// The number or the heights of the lines have changed. The work waits until it is needed.
    void invalidateLayout();
    void settleLayout();
    /// Scrolls as little as shows the cell; -1 leaves a direction alone.
    void reveal(int line, int column = -1);
    /// Where Up, Down, Page Up and Page Down lead from `line`; nothing for another key.
    std::optional<int> lineAfterKey(int key, int line);
    /// True while the keyboard is in the view or in one of its editors.
    bool hasKeyboard() const;
    int indicatorWidth() const;

    virtual int lineHeight(int line) const = 0;
    virtual int currentLine() const = 0;
    /// `rect` runs from the indicator to the end of the last column.
    virtual void paintLine(QPainter &painter, int line, const QRect &rect) = 0;
    /// Calls `paint` for the columns in sight, each with its clip and within its grid lines.
    void paintCells(QPainter &painter, const QRect &rect,
                    const std::function<void(int column, const QRect &cell)> &paint) const;
    QColor background() const;
    /// A selected row: `strong` reverses it, and otherwise it is tinted and keeps its colours.
    void markSelected(CellLook &look, bool strong) const;

    virtual void columnWidthsChanged() {}
    /// After each layout and scroll.
    virtual void arranged() {}
    virtual void headerPressed() {}
    virtual void columnClicked(int column) = 0;
    virtual void columnResized(int column, int width) = 0;
    virtual void columnMoved(int from, int to) = 0;
    virtual bool columnDropped(int /*column*/, QPoint /*globalPosition*/) { return false; }

    /// True when the key has been used.
    virtual bool keyPressed(QKeyEvent &event) = 0;
    /// False when the press has done all there is to do, so that neither a drag nor a click follows.
    virtual bool pressed(const Hit &hit, const QMouseEvent &event) = 0;
    /// The left button came up where it went down.
    virtual void clicked(const Hit &hit, Qt::KeyboardModifiers modifiers) = 0;
    virtual void doubleClicked(const Hit &hit) = 0;
    /// The held button has reached another line of a view that isn't `Draggable`.
    virtual void swept(int line) = 0;

    // As the source of a drag, and as its target

    virtual bool beginDrag() { return true; }
    virtual void endDrag() {}
    /// The cursor to show over `line`; nothing refuses the drop.
    virtual std::optional<DragCursor> dragOver(CellView & /*source*/, int /*line*/, Qt::KeyboardModifiers)
    {
        return std::nullopt;
    }
    virtual void drop(CellView & /*source*/, int /*line*/, Qt::KeyboardModifiers) {}
    /// Whether what is dropped goes in above its line, rather than into it.
    virtual bool dropsAboveLine() const { return false; }

    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    friend class RowDrag;

    struct Span {
        int left = 0;
        int width = 0;
    };

    void layOutBars();
    void layOutColumns();
    void placeBands();
    void resizeByUser(int column, int width);
    /// The first line of the page that ends with `line`.
    int topLineFor(int line) const;
    QRect lineRect(int line) const;
    Span spanOf(int column) const;
    const Span &bandOf(int column) const { return bands_[size_t(placed_[column].band)]; }
    void paintLines(QPainter &painter, const QRect &area);
    void setDropLine(int line);
    void finishDrag(bool dropped);

    QList<ShownColumn> wanted_;
    QList<ShownColumn> placed_; ///< with the widths and bands that fit the view
    QList<int> offsets_;        ///< of each column within its band
    Frame frame_;
    std::array<Span, 3> bands_;
    std::array<int, 3> bandWidths_{};

    QWidget *headerRow_;
    std::array<BandHeader *, 3> headers_{};
    QWidget *above_ = nullptr;
    QWidget *below_ = nullptr;
    QPointer<QMenu> menu_;

    bool layoutIsStale_ = false;
    bool layingOut_ = false;
    int resized_ = -1; ///< the column whose border is being dragged
    std::optional<Hit> press_;
    QPoint pressPosition_;
    std::unique_ptr<RowDrag> drag_;
    int dropLine_ = -1;
};

/// A widget that is painted by a function.
class PaintedStrip : public QWidget {
public:
    PaintedStrip(QWidget *parent, std::function<void(QPainter &, const QRect &)> paint);
    QSize sizeHint() const override { return {0, rowHeightFor(*this) + 2}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    std::function<void(QPainter &, const QRect &)> paint_;
};
