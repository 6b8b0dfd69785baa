#pragma once

#include <QAbstractScrollArea>
#include <QTimer>

/// The field that ends at a marker, in characters from 1.
struct TEMarker {
    int Start = 1;
    int Finish = 0;
    int Length() const { return Finish - Start + 1; }
};

/// Lines of a fixed-width file under a ruler, between whose characters the user sets markers. A marker stands
/// on the last column of its field; the text after the last one is a further field.
///
/// The left button adds or drags a marker and the right one removes it. The arrows move a cursor, at which
/// Insert adds, Delete removes and Space does either.
class TEFixedFileImport : public QAbstractScrollArea {
public:
    static constexpr int AtCursor = -1;

    explicit TEFixedFileImport(QWidget *parent = nullptr);

    std::function<void()> OnMarkerChange;

    /// The longest becomes `MaxLength`.
    void SetLines(const QStringList &lines);
    int MaxLength() const { return maxLength_; }
    void SetMaxLength(int length);

    /// The columns of the markers, ascending.
    const QList<int> &positions() const { return positions_; }
    std::optional<TEMarker> FindMarker(int position) const;
    /// Refused outside 1 to `MaxLength`, and where there is one.
    bool AddMarker(int position = AtCursor);
    void RemoveMarker(int position = AtCursor);
    void ToggleMarker();
    /// Also takes the cursor and the view back to the beginning.
    void ClearMarkers();

    int CursorColumn() const { return cursor_; }
    /// Ignored outside 1 to `MaxLength` - 1. Scrolls to it.
    void SetCursorColumn(int column);
    /// Both from 0.
    int LeftColumn() const;
    int TopLine() const;
    /// Where the boundary behind that column lies in the viewport.
    int edgeOf(int column) const;

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    int rulerHeight() const;
    int linesTop() const;
    int linesLeft() const;
    int lastColumnInSight() const;
    int columnAt(int x) const;
    bool isOverColumns(QPoint position) const;

    void dragTo(int x);
    void showHint(int column);
    void markersChanged();
    void updateScrollBars();

    void PaintHeader(QPainter &painter) const;
    void PaintLines(QPainter &painter) const;
    void PaintMarkerBar(QPainter &painter) const;
    void PaintRowHeader(QPainter &painter) const;

    QFont bodyFont_;
    QSize character_;
    QStringList lines_;
    QList<int> positions_;
    int maxLength_ = 1024;
    int cursor_ = 1;
    bool dragging_ = false; ///< the marker at the cursor
    bool cursorLit_ = false;
    QTimer blink_;
};
