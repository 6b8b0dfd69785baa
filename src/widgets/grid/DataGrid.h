#pragma once

#include "widgets/cells/CellView.h"
#include "widgets/grid/GridColumn.h"
#include "widgets/grid/GridLines.h"

class AfterPicture;
class DataSetModel;
class GroupPanel;
class QItemSelectionModel;
class TEADODataSet;

struct GridOptions {
    bool MultiSelect = false;
    bool ShowIndicator = true;
    bool ShowGroupPanel = false;
    bool ShowSummaryFooter = false;
    bool ShowRowFooter = false; ///< the summaries of each group
    int DefaultRowHeight = 0;   ///< never less than the font needs
    QString PreviewFieldName;   ///< shown under each row; empty for none
    int PreviewLines = 2;
    int PreviewMaxLength = 1024;
};

/// Shows a data set, read-only, and fetches only the rows that it paints.
///
/// The data set's current row is the focused one, whoever moves it. *Rows* are those of the data set; lines
/// also count the headings and footers of groups. The grid keeps its columns and its scroll position when the
/// data set is opened again; when its rows move, the selection and the view stay on their records. It doesn't
/// sort: the owner answers `OnColumnClick` with another query.
///
/// Keys: arrows, Page Up and Down, Home and End, with Shift to select and Ctrl to keep the selection;
/// Ctrl+Space, Ctrl+A; on a heading Left, Right and Enter. Letters and Enter on a row go to the window.
class DataGrid : public CellView {
public:
    explicit DataGrid(QWidget *parent = nullptr);

    TEADODataSet *DataSet() const;
    /// It stays the caller's and may end first.
    void SetDataSet(TEADODataSet *dataSet);
    const GridOptions &Options() const { return options_; }
    void SetOptions(const GridOptions &options);

    /// Hidden ones included, band by band, in the order and with the widths that the user has left.
    const QList<GridColumn> &Columns() const { return columns_; }
    void SetColumns(QList<GridColumn> columns);
    /// One for each field, in place of those there were.
    void CreateDefaultColumns();
    /// Whatever the case; null when there is none. Both pointers last until the columns change.
    const GridColumn *ColumnByFieldName(const QString &fieldName) const;
    const GridColumn *FocusedColumn() const;
    void SetFocusedColumn(const QString &fieldName);

    /// Field names, the outermost first. A grouping column is shown in the headings instead of in cells.
    QStringList Grouping() const;
    void SetGrouping(const QStringList &fieldNames);
    /// True while the current row moves only because the rows are being regrouped.
    bool InRegroupList() const { return regrouping_; }
    /// The focus is on the heading of a group, whose first row is current but not selected.
    bool isOnHeading() const { return heading_ >= 0; }

    /// Without `MultiSelect` the selection is the current row. Counting and asking cost nothing per row.
    int SelectedCount() const;
    bool isSelected(int row) const;
    /// In their order.
    QList<int> SelectedRows() const;
    void SelectCurrentRow();
    /// Like any selection of many rows it reads all keys, which the user may cancel.
    void SelectAll();
    void ClearSelection();

    /// What stands under a column; it may ask the database.
    QString footerText(const GridColumn &column) const;

    std::function<void(const GridColumn &)> OnColumnClick;
    /// On the current row.
    std::function<void()> OnDblClick;
    /// `look` arrives with the cell's text, alignment and style.
    std::function<void(int row, const GridColumn &, CellLook &look)> OnCustomDrawCell;
    /// The lines of text of a row; below 1 for the usual one.
    std::function<int(int row)> OnGetRowLineCount;

    int lineCount() const override { return lines_.count(); }

protected:
    void setGroupInvitation(const QString &text);

    int lineHeight(int line) const override;
    int currentLine() const override;
    void paintLine(QPainter &painter, int line, const QRect &rect) override;
    void arranged() override;

    void columnClicked(int column) override;
    void columnResized(int column, int width) override;
    void columnMoved(int from, int to) override;
    bool columnDropped(int column, QPoint globalPosition) override;

    bool keyPressed(QKeyEvent &event) override;
    bool pressed(const Hit &hit, const QMouseEvent &event) override;
    void clicked(const Hit &hit, Qt::KeyboardModifiers modifiers) override;
    void doubleClicked(const Hit &hit) override;
    void swept(int line) override { goTo(line, Qt::ShiftModifier); }
    bool beginDrag() override { return SelectedCount() > 0; }
    void mouseMoveEvent(QMouseEvent *event) override;

private:
    struct Shown {
        int column; ///< in `columns_`
        int field;
    };

    /// The user's place, by keys.
    struct Place {
        QVariantList selected;
        QVariant anchor;
        QVariant top;
    };

    const GridColumn &shownColumn(int column) const { return columns_[shown_[column].column]; }
    void rebuild();
    /// So that the lines go to the end of a long list, of which the first picture needs no more than a page.
    void countRows();
    void followCurrentRow(int row);
    void notePlace();
    void returnToPlace();
    int settleKeysUpTo(int row);
    /// Shift extends the selection and Ctrl leaves it as it is.
    void goTo(int line, Qt::KeyboardModifiers modifiers);
    void select(int firstRow, int lastRow, bool toggle = false);
    void setCollapsed(int group, bool collapsed);
    bool headingKey(int key);
    void moveSideways(int step);
    void moveGrouping(const QString &fieldName, int place);

    // DataGridPainting.cpp
    int previewHeight() const;
    CellFace faceOf(int row, int column) const;
    void paintRow(QPainter &painter, int row, QRect rect);
    void paintHeading(QPainter &painter, int group, const QRect &rect);
    void paintTotals(QPainter &painter, const QRect &rect, const std::function<QString(int column)> &text);
    void paintFooter(QPainter &painter, const QRect &rect);
    void readTotals();

    DataSetModel *model_;
    QItemSelectionModel *selection_;
    GroupPanel *groupPanel_;
    QWidget *footer_;
    AfterPicture *countWhenSeen_;

    GridOptions options_;
    QList<GridColumn> columns_;
    QList<Shown> shown_;
    int previewField_ = -1;
    GridLines lines_;
    std::optional<QStringList> totals_; ///< by shown column; read after the first picture

    Place place_; ///< while the rows move
    int focusedColumn_ = 0;
    int heading_ = -1;
    int anchorRow_ = -1;
    Hit hovered_;
    bool moving_ = false;
    bool regrouping_ = false;
    bool revealCurrent_ = false;
};
