#include "platform/files/Files.h"
#include "platform/office_formats/RtfWriter.h"
#include "reports/export/FileDevices.h"
#include "reports/export/PageGrid.h"

namespace {

/// An empty paragraph still has the height of its font.
constexpr auto Tiny = R"(\plain\fs2\sl-1\slmult0)";

QString twips(int units)
{
    return QString::number(qRound(units * 1440 / 25'400.0));
}

class PageWriter {
public:
    RtfWriter rtf;

    QString section(const ReportPage &page)
    {
        const PageGrid grid(page);
        QString text = QString(R"(\sectd\pgwsxn%1\pghsxn%2%3\marglsxn%4\margtsxn%5\margrsxn0\margbsxn0)")
                           .arg(twips(page.paper.width()), twips(page.paper.height()),
                                page.paper.width() > page.paper.height() ? "\\lndscpsxn" : "",
                                twips(grid.left(0)), twips(grid.top(0)));
        text += QString("\\pard") + Tiny + "\\par\r\n";
        for (int row = 0; row < grid.rowCount(); ++row)
            text += rowOf(grid, row);
        return text + "\\pard" + Tiny;
    }

private:
    QString colour(const QColor &colour)
    {
        return QString::number(rtf.colourNumber(colour.rgb() & 0xFFFFFF));
    }

    QString border(const char *word, const ReportPen &pen)
    {
        if (pen.Style == Printed::Stroke::None)
            return {};
        return word + QString(pen.Style == Printed::Stroke::Solid ? "\\brdrs" : "\\brdrdash") + "\\brdrw" +
               QString::number(std::max(qRound(pen.Weight * 20), 1)) + "\\brdrcf" + colour(pen.Color);
    }

    QString rowOf(const PageGrid &grid, int row)
    {
        QString shape = R"(\trowd\trgaph0\trleft0\trrh)" + twips(grid.top(row + 1) - grid.top(row));
        QString content;
        for (const PageGrid::Cell *cell : grid.cellsOf(row)) {
            const bool begins = cell->row == row;
            if (cell->rows > 1)
                shape += begins ? "\\clvmgf" : "\\clvmrg";
            shape += (begins ? border("\\clbrdrt", cell->look.top) : QString()) +
                     border("\\clbrdrl", cell->look.left);
            if (cell->look.fill.isValid())
                shape += "\\clcbpat" + colour(cell->look.fill);
            shape += "\\cellx" + twips(grid.left(cell->column + cell->columns) - grid.left(0));
            content +=
                (begins && !cell->isBlank() ? contentOf(*cell) : QString("\\pard\\intbl") + Tiny) + "\\cell";
        }
        return shape + "\r\n" + content + "\\row\r\n";
    }

    QString contentOf(const PageGrid::Cell &cell)
    {
        QStringList paragraphs;
        if (!cell.picture.isEmpty())
            paragraphs << QString(R"(\pard\intbl\plain\fs2{\pict\pngblip\picwgoal%1\pichgoal%2 %3})")
                              .arg(twips(cell.area.width), twips(cell.area.height), cell.picture.toHex());
        for (const RichParagraph &paragraph : cell.text.paragraphs)
            paragraphs << rtf.paragraph(paragraph, true);
        return paragraphs.join("\\par");
    }
};

} // namespace

void RtfDevice::write(const QString &path, PageStore &pages)
{
    // The head lists the fonts and colours of all pages, so these are written twice rather than kept in
    // memory.
    PageWriter writer;
    for (int i = 0; i < pages.pageCount(); ++i)
        writer.section(pages.page(i));

    AtomicFile file(path);
    file.write(writer.rtf.head().toLatin1());
    for (int i = 0; i < pages.pageCount(); ++i)
        file.write((writer.section(pages.page(i)) + (i + 1 < pages.pageCount() ? "\\sect\r\n" : "\\par}"))
                       .toLatin1());
    file.finish();
}
