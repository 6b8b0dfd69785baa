#include "reports/layout/Paginator.h"

#include "platform/Translation.h"
#include "reports/Report.h"
#include "reports/components/RuledTable.h"

using Printed::BandKind;

namespace {

/// A strip that must be cut anyway begins on this page if it has this much room left.
constexpr int SmallestBeginning = 15'000;
constexpr int MostColumns = 100;

PaperArea printableArea(const TEpReport &report)
{
    const auto isSound = [](int distance) { return distance >= 0 && distance <= Printed::LargestDistance; };
    if (std::ranges::all_of(std::array{report.PaperWidth, report.PaperHeight, report.MarginLeft,
                                       report.MarginTop, report.MarginRight, report.MarginBottom,
                                       report.ColumnPitch},
                            isSound)) {
        const PaperArea area{report.MarginLeft, report.MarginTop,
                             report.PaperWidth - report.MarginLeft - report.MarginRight,
                             report.PaperHeight - report.MarginTop - report.MarginBottom};
        if (area.width > 0 && area.height > 0)
            return area;
    }
    throw ModelError(report, tr("le papier et les marges ne laissent pas de place pour imprimer."));
}

[[noreturn]] void throwTooHigh(const ReportBand &band)
{
    throw ModelError(band, tr("la bande ne tient pas sur la page."));
}

bool showsPageCount(const ReportPage &page)
{
    return std::ranges::any_of(page.commands, [](const DrawCommand &command) {
        return command.as<DrawText>() && command.as<DrawText>()->text.contains(DrawText::PageCountMark);
    });
}

ReportPage numbered(ReportPage page, int pageCount)
{
    const QString number = QString::number(page.number);
    const QString count = QString::number(pageCount);
    for (DrawCommand &command : page.commands)
        if (auto *text = std::get_if<DrawText>(&command.drawing))
            text->text.replace(DrawText::PageNumberMark, number).replace(DrawText::PageCountMark, count);
    return page;
}

} // namespace

Paginator::Paginator(TEpReport &report, PageMaker &maker, ReportDevice &device)
    : report_(report), maker_(maker), device_(device), paper_(report.PaperWidth, report.PaperHeight),
      printable_(printableArea(report)), columns_(std::clamp(report.Columns, 1, MostColumns)),
      columnPitch_(report.ColumnPitch > 0 ? report.ColumnPitch : printable_.width / columns_),
      bodyBottom_(printable_.bottom())
{
    if (const ReportBand *footer = report.band(BandKind::Footer)) {
        if (footer->Height > printable_.height)
            throwTooHigh(*footer);
        bodyBottom_ -= std::max(footer->Height, 0);
    }
}

int Paginator::highestBand(BandKind kind) const
{
    if (kind == BandKind::PageStyle)
        return paper_.height();
    return kind == BandKind::Footer ? printable_.bottom() - bodyBottom_ : bodyBottom_ - printable_.top;
}

void Paginator::needPage()
{
    if (!isOpen())
        openPage();
}

void Paginator::endRow()
{
    needPage();
    hasRow_ = true;
    if (waiting_.empty())
        maker_.rowsPrinted();
}

void Paginator::place(Strip strip, Tie tie)
{
    if (tie == WithNext || tie == Repeated) {
        waiting_.emplace_back(std::move(strip), tie);
        return;
    }
    needPage();
    if (tie == Column && column_ > 0 && waiting_.empty() && rowTop_ + strip.height <= bodyBottom_) {
        next_ = std::max(next_, rowTop_ + strip.height);
        put(std::move(strip), rowTop_, column_ * columnPitch_);
        maker_.rowsPrinted();
        column_ = (column_ + 1) % columns_;
        return;
    }
    if (strip.isBlank() && tie != Column)
        strip.height = std::clamp(room(), 0, strip.height); // blank paper is no reason for a new page
    const int height = strip.height;
    const int body = bodyBottom_ - bodyTop_;
    putWaiting(height > body                     ? SmallestBeginning
               : strip.keptBelow > body - height ? height
                                                 : height + strip.keptBelow);
    putCutting(std::move(strip));
    rowTop_ = next_ - height;
    column_ = tie == Column && rowTop_ >= bodyTop_ ? 1 % columns_ : 0;
}

void Paginator::release(const ReportBand &band)
{
    if (std::ranges::any_of(waiting_, [&](const auto &entry) { return entry.first.band == &band; }))
        putWaiting(0);
    std::erase_if(repeated_, [&](const Strip &strip) { return strip.band == &band; });
}

void Paginator::breakPage(bool newDocument)
{
    if (isOpen() && (hasBody_ || hasRow_)) {
        closePage(newDocument ? PageEnd::Document : PageEnd::Break);
    } else if (newDocument && isOpen()) {
        --pageNumber_;
        endDocument();
        report_.PageNo = page_->number = pageNumber_ = 1;
    } else if (newDocument) {
        endDocument();
    }
}

void Paginator::finish()
{
    if (!waiting_.empty())
        putWaiting(0);
    if (pagesOpened_ == 0)
        openPage();
    if (isOpen())
        closePage(PageEnd::Document);
    else
        endDocument();
}

void Paginator::putWaiting(int followingHeight)
{
    needPage();
    qint64 needed = followingHeight;
    for (const auto &entry : waiting_)
        needed += entry.first.height;
    if (needed > room() && hasBody_)
        turnPage();
    for (auto &[strip, tie] : std::exchange(waiting_, {})) {
        const bool repeats = tie == Repeated && strip.height <= (bodyBottom_ - bodyTop_) / 2;
        putCutting(strip);
        if (repeats)
            repeated_.push_back(std::move(strip));
    }
}

void Paginator::putCutting(Strip strip)
{
    column_ = 0;
    while (strip.height > room()) {
        if (auto head = cutStrip(strip, room()))
            putBelow(*std::move(head));
        else if (!hasBody_ && !hasTitle_)
            throwTooHigh(*strip.band);
        turnPage();
    }
    putBelow(std::move(strip));
}

void Paginator::putBelow(Strip strip)
{
    const int top = std::exchange(next_, next_ + strip.height);
    put(std::move(strip), top);
    hasBody_ |= next_ > top;
    maker_.rowsPrinted();
}

void Paginator::put(Strip strip, int top, int left)
{
    std::vector<DrawCommand> &commands = page_->commands;
    placed_[strip.band] = {{top, strip.height}, commands.size(), commands.size() + strip.commands.size()};
    appendMoved(commands, std::move(strip), printable_.left + left, top);
}

void Paginator::openPage()
{
    report_.PageNo = ++pageNumber_;
    report_.Continues = false;
    page_ = {paper_, pageNumber_, {}};
    next_ = printable_.top;
    column_ = 0;
    hasBody_ = hasRow_ = hasTitle_ = false;
    const auto putOnTop = [this](std::optional<Strip> strip) {
        if (!strip)
            return false;
        if (strip->height > room())
            throwTooHigh(*strip->band);
        const int top = std::exchange(next_, next_ + strip->height);
        put(*std::move(strip), top);
        return true;
    };
    if (auto style = maker_.furniture(BandKind::PageStyle))
        put(*std::move(style), printable_.top);
    if (++pagesOpened_ == 1)
        hasTitle_ = putOnTop(maker_.furniture(BandKind::Title));
    putOnTop(maker_.furniture(BandKind::Header));
    for (const Strip &header : repeated_)
        putOnTop(header);
    bodyTop_ = next_;
}

void Paginator::turnPage()
{
    closePage(PageEnd::Full);
    openPage();
}

void Paginator::closePage(PageEnd end)
{
    report_.Continues = end == PageEnd::Full;
    maker_.endPage([this] {
        if (auto footer = maker_.furniture(BandKind::Footer))
            put(*std::move(footer), bodyBottom_);
    });
    ReportPage page = *std::exchange(page_, {});
    placed_.clear();
    TableFrameAdjustPage(page, printable_);

    if (end == PageEnd::Document) {
        const int pageCount = pageNumber_;
        endDocument();
        device_.addPage(numbered(std::move(page), pageCount));
    } else if (held_.pageCount() > 0 || showsPageCount(page)) {
        held_.addPage(page);
    } else {
        device_.addPage(numbered(std::move(page), 0));
    }
    maker_.progress(pagesOpened_);
}

void Paginator::endDocument()
{
    for (int i = 0; i < held_.pageCount(); ++i) {
        device_.addPage(numbered(held_.page(i), pageNumber_));
        maker_.progress(pagesOpened_);
    }
    held_.clear();
    pageNumber_ = 0;
}

std::optional<BandSpot> Paginator::spotOf(const ReportBand &band) const
{
    const auto placed = placed_.constFind(&band);
    return placed == placed_.cend() ? std::nullopt : std::optional(placed->spot);
}

void Paginator::moveBand(const ReportBand &band, int top)
{
    const auto placed = placed_.find(&band);
    if (placed == placed_.end())
        return;
    for (size_t i = placed->firstCommand; i < placed->endCommand; ++i)
        page_->commands[i].area.top += top - placed->spot.top;
    placed->spot.top = top;
    next_ = std::max(next_, top + placed->spot.height);
}

bool Paginator::shows(const QString &component) const
{
    return isOpen() && std::ranges::count(page_->commands, component, &DrawCommand::component) > 0;
}
