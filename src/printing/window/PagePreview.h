#pragma once

#include "reports/page/Devices.h"

#include <QAbstractScrollArea>

/// Shows one page at a time of those that its store is given, the first as soon as it is there.
///
/// Page Up, Page Down, Home and End turn the pages, the arrows and the wheel scroll, "+", "-" and Ctrl with
/// the wheel zoom.
class TEpViewer : public QAbstractScrollArea {
    Q_OBJECT
public:
    enum Zoom { WholePage, PageWidth, Percentage };
    static constexpr int ZoomStep = 10;

    explicit TEpViewer(QWidget *parent = nullptr);

    PageStore &pages() { return pages_; }
    void Reset();

    int PageCount() const { return pages_.pageCount(); }
    /// From 1; 0 without pages.
    int PageNumber() const { return number_; }
    /// A number beyond an end goes to that end.
    void GotoPage(int number);

    void SetZoom(Zoom zoom);
    int ZoomPercentage() const;
    void SetZoomPercentage(int percentage);

    /// False for a key that isn't one of its own.
    bool handleKey(const QKeyEvent &key);

signals:
    /// The page, the number of pages or the zoom.
    void changed();

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    QSizeF paperAtFullSize() const;
    double scale() const;
    void arrange();

    PageStore pages_;
    ReportPage page_;
    int turnBeyondEdge_ = 0;
    int number_ = 0;
    Zoom zoom_ = WholePage;
    int percentage_ = 100;
};
