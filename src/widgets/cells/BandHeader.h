#pragma once

#include "business/rows/RowColumns.h"

#include <QHeaderView>

class QStandardItemModel;

/// Only the middle band scrolls sideways.
enum class Band { Left, Middle, Right };

/// A column as its header and the layout know it.
struct ShownColumn {
    QString caption;
    int width = 0;
    Band band = Band::Middle;
    TAlignment alignment = taLeftJustify; ///< of its cells, and so of the caption
    ColumnSort sorted = ColumnSort::None;
    bool longText = false; ///< gives way where there is too little room
    bool main = false;     ///< takes the room that is left; without one, all columns share it
    bool userWidth = false;
    bool sizable = true;
    bool movable = true;
};

/// The captions of the columns of one band. It reports what the user asks for and changes nothing itself;
/// columns are numbered as in the whole view.
class BandHeader : public QHeaderView {
public:
    static constexpr int NarrowestColumn = 16;

    explicit BandHeader(QWidget *parent);

    void setColumns(int first, const QList<ShownColumn> &columns);

    std::function<void()> onPress;
    std::function<void(int column)> onClick;
    /// While the border of a column is being dragged, and when it has been let go.
    std::function<void(int column, int width)> onResize;
    std::function<void()> onResized;
    std::function<void(int from, int to)> onMove;
    /// A caption was let go outside the header; true when that meant something.
    std::function<bool(int column, QPoint globalPosition)> onDropOutside;

protected:
    void paintSection(QPainter *painter, const QRect &rect, int section) const override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    QStandardItemModel *captions_;
    QList<ShownColumn> columns_;
    int first_ = 0;
    int pressed_ = -1;
    int hovered_ = -1;
    QPoint pressPosition_;
    bool arranging_ = false;
    bool resizing_ = false;
};

/// The background of headers, footers and the row indicator, with a line at its right and bottom.
void paintHeaderPlate(QPainter &painter, const QRect &rect, const QPalette &palette);
