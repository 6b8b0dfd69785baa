#include "reports/export/PageGrid.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>

namespace {

/// Edges that lie closer than this are one line of the grid.
constexpr int Snap = 700;
constexpr int PictureDotsPerInch = 200;

QList<int> snapped(QList<int> edges, int limit)
{
    std::ranges::sort(edges);
    QList<int> lines;
    for (int edge : edges)
        if (edge = std::clamp(edge, 0, limit); lines.isEmpty() || edge - lines.last() >= Snap)
            lines << edge;
    // A last thin row and column carry the rules along the bottom and the right edge.
    lines << lines.value(lines.size() - 1) + Snap;
    return lines.size() > 1 ? lines : QList<int>{0, Snap};
}

/// The row or column that begins at `edge`.
int indexAt(const QList<int> &lines, int edge)
{
    return std::clamp(int(std::ranges::upper_bound(lines, edge) - lines.begin()) - 1, 0,
                      int(lines.size()) - 2);
}

bool isPicture(const DrawCommand &command)
{
    return command.as<DrawPicture>() || command.as<DrawFigure>() || command.as<DrawChart>();
}

QByteArray pngOf(DrawCommand command)
{
    const QSize size(command.area.width, command.area.height);
    command.area.left = command.area.top = 0;
    QBuffer png;
    if (!size.isEmpty())
        pageImage({size, 1, {std::move(command)}}, PictureDotsPerInch).save(&png, "PNG");
    return png.data();
}

RichText styled(RichText text, const ReportFont &font)
{
    for (RichParagraph &paragraph : text.paragraphs) {
        for (RichRun &run : paragraph.runs) {
            RichStyle &style = run.style;
            style = {style.font.isEmpty() ? font.Name : style.font,
                     style.size > 0 ? style.size : font.Size,
                     style.bold || font.Bold,
                     style.italic || font.Italic,
                     style.underline || font.Underline,
                     style.strikeOut || font.StrikeOut,
                     style.colour.value_or(font.Color.rgb() & 0xFFFFFF)};
        }
    }
    return text;
}

} // namespace

RichText writtenText(const DrawCommand &command)
{
    if (const auto *rich = command.as<DrawRichText>())
        return styled(rich->text, rich->font);
    if (const auto *turned = command.as<DrawRotatedText>())
        return styled(RichText::fromPlainText(turned->text), turned->font);
    if (const auto *line = command.as<DrawText>())
        return styled({{{{.alignment = RichLayout::Alignment(line->alignment)}, {{line->text, {}}}}}},
                      line->font);
    return {};
}

PageGrid::PageGrid(const ReportPage &page)
{
    findLines(page);
    looks_.resize(spot(rowCount(), 0));
    owners_.fill(Free, looks_.size());
    for (const DrawCommand &command : page.commands)
        paintLook(command);
    for (const DrawCommand &command : page.commands)
        anchor(command);
    for (int cell = 0; cell < cells_.size(); ++cell)
        spread(cell);
    fillGaps();
}

QList<const PageGrid::Cell *> PageGrid::cellsOf(int row) const
{
    QList<const Cell *> cells;
    for (int column = 0; column < columnCount(); column += cells.last()->columns)
        cells << &cells_[owners_[spot(row, column)]];
    return cells;
}

void PageGrid::findLines(const ReportPage &page)
{
    for (const DrawCommand &command : page.commands) {
        if (command.isBlankField())
            continue;
        xs_ << command.area.left << command.area.right();
        ys_ << command.area.top << command.area.bottom();
    }
    xs_ = snapped(xs_, page.paper.width());
    ys_ = snapped(ys_, page.paper.height());
}

void PageGrid::paintLook(const DrawCommand &command)
{
    const int top = indexAt(ys_, command.area.top);
    const int bottom = indexAt(ys_, command.area.bottom());
    const int left = indexAt(xs_, command.area.left);
    const int right = indexAt(xs_, command.area.right());
    const auto rule = [&](Printed::Edge edge, const ReportPen &pen) {
        using enum Printed::Edge;
        if (pen.Style == Printed::Stroke::None)
            return;
        for (int column = left; column < right && (edge == Top || edge == Bottom); ++column)
            looks_[spot(edge == Top ? top : bottom, column)].top = pen;
        for (int row = top; row < bottom && (edge == Left || edge == Right); ++row)
            looks_[spot(row, edge == Left ? left : right)].left = pen;
    };

    if (const auto *line = command.as<DrawLine>())
        rule(line->edge, line->pen);
    if (const auto *shape = command.as<DrawShape>()) {
        for (int row = top; row < bottom && shape->fill.isValid(); ++row)
            for (int column = left; column < right; ++column)
                looks_[spot(row, column)].fill = shape->fill;
        for (auto edge :
             {Printed::Edge::Top, Printed::Edge::Bottom, Printed::Edge::Left, Printed::Edge::Right})
            rule(edge, shape->pen);
    }
}

void PageGrid::anchor(const DrawCommand &command)
{
    Cell cell{.row = indexAt(ys_, command.area.top),
              .column = indexAt(xs_, command.area.left),
              .text = writtenText(command),
              .picture = isPicture(command) ? pngOf(command) : QByteArray(),
              .area = command.area};
    if (cell.isBlank() || command.isBlankField())
        return;
    int &owner = owners_[spot(cell.row, cell.column)];
    if (owner == Free) {
        owner = int(cells_.size());
        cell.look = looks_[spot(cell.row, cell.column)];
        cells_ << cell;
        return;
    }
    Cell &first = cells_[owner];
    first.text.paragraphs += cell.text.paragraphs;
    if (first.picture.isEmpty() && !cell.picture.isEmpty())
        std::tie(first.picture, first.area) = std::tie(cell.picture, cell.area);
}

void PageGrid::spread(int index)
{
    Cell &cell = cells_[index];
    const auto take = [&](int row, int column, int columns) {
        const auto first = owners_.begin() + spot(row, column);
        if (std::count(first, first + columns, Free) < columns)
            return false;
        std::fill_n(first, columns, index);
        return true;
    };
    while (cell.column + cell.columns < indexAt(xs_, cell.area.right()) &&
           take(cell.row, cell.column + cell.columns, 1))
        ++cell.columns;
    while (cell.row + cell.rows < indexAt(ys_, cell.area.bottom()) &&
           take(cell.row + cell.rows, cell.column, cell.columns))
        ++cell.rows;
}

void PageGrid::fillGaps()
{
    for (int row = 0; row < rowCount(); ++row) {
        bool afterGap = false;
        for (int column = 0; column < columnCount(); ++column) {
            int &owner = owners_[spot(row, column)];
            const Look &look = looks_[spot(row, column)];
            const bool joins = std::exchange(afterGap, owner == Free) &&
                               look == Look{cells_.last().look.fill, cells_.last().look.top};
            if (owner != Free)
                continue;
            if (joins)
                ++cells_.last().columns;
            else
                cells_ << Cell{.row = row, .column = column, .look = look};
            owner = int(cells_.size()) - 1;
        }
    }
}
