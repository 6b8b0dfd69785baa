#pragma once

#include "controls/grids/EditableTreeList.h"

/// A few rows of texts to look at. Where there is an `OnChooseColumn`, one column is the chosen one: the user
/// moves that with a click on its header or cells, or with the arrows.
class SampleGrid : public TEdxTreeList {
public:
    explicit SampleGrid(QWidget *parent = nullptr);

    std::function<void()> OnChooseColumn;
    /// Lets headers be dragged. The handler fills the grid in the new order.
    std::function<void(int from, int to)> OnMoveColumn;
    std::function<void(int row, int column, CellLook &)> OnLook;
    /// Such a column is greyed, with its header. Headers follow when a column is chosen.
    std::function<bool(int column)> IsIgnored;

    /// Columns that stay keep their width, unless their content needs more.
    void fill(const QStringList &captions, const QList<QStringList> &cells);
    void clear();

    /// -1 when there are no columns.
    int chosenColumn() const;
    void chooseColumn(int column);
    /// For `OnLook`.
    void greyOut(CellLook &look) const { look.color = palette().color(QPalette::Disabled, QPalette::Text); }

protected:
    bool keyPressed(QKeyEvent &event) override;
    bool pressed(const Hit &hit, const QMouseEvent &event) override;
    void columnClicked(int column) override { chooseColumn(column); }
    void columnMoved(int from, int to) override { OnMoveColumn(from, to); }

private:
    class List;

    void fitColumn(TreeColumn &column, const QString &caption, const QList<QStringList> &cells);
    void colorHeaders();

    std::unique_ptr<RowList> list_;
};
