#pragma once

#include "reports/page/ReportPage.h"

/// A page as a table, for formats that can't place things freely.
///
/// The edges of all that is drawn become the lines of the grid. No text is lost: of two that begin at one
/// spot, the second follows the first in its cell.
class PageGrid {
public:
    struct Look {
        QColor fill; ///< none: the paper
        ReportPen top = ReportPen::none();
        ReportPen left = ReportPen::none();

        bool operator==(const Look &) const = default;
    };

    struct Cell {
        int row = 0;
        int column = 0;
        int rows = 1;
        int columns = 1;
        Look look;
        RichText text;      ///< every run has its whole style
        QByteArray picture; ///< a PNG file of `area`: also for bar codes and charts
        PaperArea area;

        bool isBlank() const { return text.paragraphs.isEmpty() && picture.isEmpty(); }
    };

    explicit PageGrid(const ReportPage &page);

    int rowCount() const { return int(ys_.size()) - 1; }
    int columnCount() const { return int(xs_.size()) - 1; }
    /// Where a row or column begins on the paper; one more than there are gives the end of the last.
    int top(int row) const { return ys_[row]; }
    int left(int column) const { return xs_[column]; }
    /// From left to right, with those that began in a row above.
    QList<const Cell *> cellsOf(int row) const;

private:
    static constexpr int Free = -1;

    void findLines(const ReportPage &page);
    void paintLook(const DrawCommand &command);
    void anchor(const DrawCommand &command);
    void spread(int cell);
    void fillGaps();
    qsizetype spot(int row, int column) const { return qsizetype(row) * columnCount() + column; }

    QList<int> xs_;
    QList<int> ys_;
    QList<Look> looks_; ///< of each spot
    QList<int> owners_; ///< the cell that covers each spot
    QList<Cell> cells_;
};

/// What a command writes, each run with its whole style; no paragraphs when it writes nothing.
RichText writtenText(const DrawCommand &command);
