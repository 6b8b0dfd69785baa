#pragma once

// What lets a page fit a narrow window without scrolling sideways. First blocks that stand side by side go
// one under the other, then the captioned cells of a line do.

#include <QGridLayout>
#include <QLabel>

/// Lines of cells, each a caption and a layout in two columns. Folded, each cell has a line of its own, for
/// which rows are left free below.
class FoldingGrid : public QGridLayout {
public:
    explicit FoldingGrid(QWidget *panel) : QGridLayout(panel) {}

    /// The item added last belongs to a line of several cells; folded, it lies in `row`.
    void letMove(int row);
    /// Between blocks that still stand side by side it keeps its width.
    void setMayFold(bool mayFold);

    int widthUnfolded() const;
    int widthFolded() const;
    QSize minimumSize() const override;
    void invalidate() override;
    void setGeometry(const QRect &bounds) override;

private:
    struct Place {
        int row, column, rows, columns;
    };
    struct Movable {
        QLayoutItem *item;
        Place usual;
        int foldedRow;
        int indent; ///< of a caption behind another cell
    };

    void put(QLayoutItem &item, const Place &place);
    void fold(bool folded);

    QList<Movable> movable_;
    int unfoldedWidth_ = 0; ///< from when it was folded
    int reserve_ = 0;
    mutable int foldedWidth_ = -1;
    bool mayFold_ = true;
    bool folded_ = false;
};

/// Blocks side by side, or one under the other.
class FoldingRow : public QBoxLayout {
public:
    FoldingRow() : QBoxLayout(LeftToRight) {}

    /// A block with those of its captions that line up with the other blocks' while they are folded.
    void addBlock(QWidget &block, int stretch, const QList<QLabel *> &captions);

    QSize minimumSize() const override;
    void setGeometry(const QRect &bounds) override;

private:
    bool isFolded() const { return direction() == TopToBottom; }
    int widthUnfolded() const;
    void fold(bool folded);

    int unfoldedWidth_ = 0;
    int reserve_ = 0;
    QList<std::pair<QLabel *, int>> captions_; ///< each with its usual width
};
