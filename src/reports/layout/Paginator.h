#pragma once

#include "reports/layout/Strip.h"
#include "reports/page/Devices.h"
#include "reports/script/ReportFunctions.h"

class TEpReport;

/// What the paginator asks of the run around it.
class PageMaker {
public:
    virtual ~PageMaker() = default;

    /// The page style, title, header or footer for the present rows; no result when it doesn't print.
    virtual std::optional<Strip> furniture(Printed::BandKind kind) = 0;
    /// Something of the present rows is now on a page.
    virtual void rowsPrinted() = 0;
    /// Runs `printFooter` with the pipelines on the last rows that the page holds.
    virtual void endPage(const std::function<void()> &printFooter) = 0;
    /// A page has been laid out, or one that waited has been handed on. May throw to cancel.
    virtual void progress(int pagesLaidOut) = 0;
};

/// Fills pages with strips and hands each on when it is complete.
///
/// States: between pages, and on a page, which opens only when a band is about to print. Invariants:
/// - nothing of the body reaches into the footer's room, which is kept free on every page;
/// - a strip is cut only when it wouldn't fit on a page of its own;
/// - headers wait for what follows them, and go onto the page together with its beginning;
/// - each new page takes something, or the run fails: so every run ends;
/// - pages that show the page count wait, on disk, for the end of their document; others don't wait.
class Paginator : public StripFlow, public BandMover {
public:
    Paginator(TEpReport &report, PageMaker &maker, ReportDevice &device);

    void needPage() override;
    void place(Strip strip, Tie tie) override;
    void endRow() override;
    void release(const ReportBand &band) override;
    void breakPage(bool newDocument) override;
    bool hasPages() const override { return true; }
    /// Ends the last page; a report without any gets one.
    void finish();

    std::optional<BandSpot> spotOf(const ReportBand &band) const override;
    void moveBand(const ReportBand &band, int top) override;
    int bodyBottom() const override { return bodyBottom_; }
    bool shows(const QString &component) const override;

    /// No band may be drawn higher than this, though it may grow beyond it.
    int highestBand(Printed::BandKind kind) const;

private:
    enum class PageEnd { Full, Break, Document };

    struct Placed {
        BandSpot spot;
        size_t firstCommand = 0;
        size_t endCommand = 0;
    };

    bool isOpen() const { return page_.has_value(); }
    int room() const { return bodyBottom_ - next_; }
    void openPage();
    void closePage(PageEnd end);
    void turnPage();
    void putWaiting(int followingHeight);
    void putCutting(Strip strip);
    void put(Strip strip, int top, int left = 0);
    void putBelow(Strip strip);
    void endDocument();

    TEpReport &report_;
    PageMaker &maker_;
    ReportDevice &device_;
    QSize paper_;
    PaperArea printable_;
    int columns_;
    int columnPitch_;
    int bodyBottom_;

    std::optional<ReportPage> page_;
    QHash<const ReportBand *, Placed> placed_;
    int bodyTop_ = 0; ///< below the headers of this page
    int next_ = 0;    ///< where the next strip goes
    int column_ = 0;  ///< the next free one in the row that begins at `rowTop_`; 0 begins a new row
    int rowTop_ = 0;
    bool hasBody_ = false;
    bool hasRow_ = false;
    bool hasTitle_ = false;
    int pagesOpened_ = 0;
    int pageNumber_ = 0;

    std::vector<std::pair<Strip, Tie>> waiting_;
    std::vector<Strip> repeated_;
    PageStore held_;
};
