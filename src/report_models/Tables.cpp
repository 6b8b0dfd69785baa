#include "report_models/Tables.h"

namespace Stationery {

namespace {

const Style CellStyle{8.5};
const Style GroupStyle{9, Accent, true};
constexpr double RowHeight = 5.8;
constexpr double LineHeight = 3.6;
constexpr double HandwritingHeight = 8.5;

QString fieldOf(const Rows &rows, const Cell &cell)
{
    switch (cell.kind) {
    case Cell::Words: return rows.fieldInWords(cell.source);
    case Cell::Date: return rows.field(cell.source, cell.caption, ViewField::Date);
    case Cell::Money: return rows.field(cell.source, cell.caption, ViewField::Money);
    case Cell::Quantity: return rows.field(cell.source, cell.caption, ViewField::Real);
    case Cell::Count: return rows.field(cell.source, cell.caption, ViewField::Integer);
    default: return rows.field(cell.source, cell.caption);
    }
}

template <class Component>
Component &putBound(ReportObject &holder, const QString &name, const Rows &rows, const Cell &cell,
                    const Box &box, const Style &style)
{
    auto &component = put<Component>(holder, freeName(holder, name + ' ' + cell.caption), box, style);
    component.DataPipeline = cell.rows ? cell.rows->name() : QString();
    component.DataField = fieldOf(cell.rows.value_or(rows), cell);
    if constexpr (std::derived_from<Component, ValueComponent>) {
        component.DisplayFormat = cell.kind == Cell::Date ? "ddddd" : cell.format;
        component.BlankWhenZero = cell.hidesZero;
    }
    return component;
}

/// Gives a report or sub-report the bands of one table.
class TableWriter {
public:
    TableWriter(BandedReport &report, const Table &table) : report_(report), table_(table) {}

    void write()
    {
        report_.DataPipeline = table_.rows.name();
        // One group of all rows, so that its headings end with the table and not with the report.
        ReportGroup &whole = report_.add<ReportGroup>(name("Tabla"));
        addHeadings(whole);
        if (!table_.total.isEmpty())
            addTotals(whole, table_.total, true);
        for (const Table::Group &group : table_.groups)
            addGroup(group, &group == &table_.groups.first());
        addRow();
    }

private:
    QString name(const QString &part) const { return freeName(report_, part + ' ' + table_.rows.name()); }
    bool hasSums() const { return std::ranges::any_of(table_.cells, &Cell::isSummed); }

    void addHeadings(ReportGroup &whole)
    {
        ReportBand &head = band(whole, BandKind::GroupHeader, name("Titulos"), 0);
        if (!table_.heading.isEmpty())
            label(head, name("Encabezado"), roomBelow(head, 6.5, 4), table_.heading, {11, Accent, true});
        QList<Column> columns;
        for (const Cell &cell : table_.cells)
            columns << Column{table_.rows.name() + identifier(cell.caption), cell.caption, cell.width,
                              cell.isFigure()};
        const QHash<QString, Box> boxes = tableHead(head, roomBelow(head, 7).top, columns);
        CHECK_INVARIANT(boxes.size() == columns.size());
        for (const Column &column : columns)
            boxes_ << boxes[column.name];
    }

    void addGroup(const Table::Group &described, bool isOutermost)
    {
        auto &group = report_.add<ReportGroup>(name("Grupo"));
        group.BreakField = table_.rows.field(described.key, "Grupo", ViewField::Integer);
        ReportBand &head = band(group, BandKind::GroupHeader, name("Cabecera"), 0);
        const Box room = roomBelow(head, 5, isOutermost ? 4 : 2);
        paragraph(head, name("Nombre del grupo"), {1.5, room.top, room.width - 3},
                  table_.rows.script(described.title), isOutermost ? GroupStyle : Style{8.5, Quiet, true})
            .CollapseWhenEmpty = false;
        rule(head, name("Raya del grupo"), roomBelow(head, 0));
        if (described.hasSubtotal && hasSums())
            addTotals(group, "Subtotal", false);
    }

    void addRow()
    {
        const bool isWrittenOn = std::ranges::count(table_.cells, Cell::Space, &Cell::kind) > 0;
        ReportBand &row =
            band(report_, BandKind::Detail, name("Fila"), isWrittenOn ? HandwritingHeight : RowHeight);
        for (qsizetype i = 0; i < boxes_.size(); ++i) {
            const Cell &cell = table_.cells[i];
            Box box = boxes_[i];
            if (cell.kind == Cell::Space) {
                put<TEpShape>(row, name("Casilla"), {box.left, 1, box.width, HandwritingHeight - 2}).Pen = {
                    .Weight = 0.4, .Color = Quiet};
                continue;
            }
            box.top += isWrittenOn ? (HandwritingHeight - RowHeight) / 2 : 0;
            box.height = LineHeight; // so that a cell of more lines keeps its distance from the rule
            putCell(row, table_.rows, cell, box, cell.isFigure() ? CellStyle.right() : CellStyle);
        }
        rule(row, name("Raya"), roomBelow(row, 0), Rule, 0.3);
    }

    void addTotals(ReportGroup &group, const QString &caption, bool isLast)
    {
        group.FooterKeepsRow = true;
        ReportBand &foot = band(group, BandKind::GroupFooter, name("Pie"), 0);
        const Box room = roomBelow(foot, isLast ? 7 : 6, isLast && !table_.groups.isEmpty() ? 3 : 0);
        const double top = room.top + (isLast ? 1.7 : 1.2);
        const Style style = CellStyle.bold();
        if (isLast)
            rule(foot, name("Raya del total"), room, Accent, 0.9);
        if (!hasSums()) {
            label(foot, name("Titulo del total"), {1.5, top, 17}, "Registros:", style);
            put<TEpDBCalc>(foot, name("Registros"), {19, top, 18}, style).Calculation =
                Printed::Calculation::Count;
            return;
        }
        const auto firstSum = std::ranges::find_if(table_.cells, &Cell::isSummed) - table_.cells.begin();
        label(foot, name("Titulo del total"), {1.5, top, boxes_[firstSum].left - 4.5}, caption, style);
        for (qsizetype i = firstSum; i < boxes_.size(); ++i)
            if (table_.cells[i].isSummed)
                putBound<TEpDBCalc>(foot, "Suma", table_.rows, table_.cells[i],
                                    {boxes_[i].left, top, boxes_[i].width}, style.right())
                    .BlankWhenZero = false;
    }

    BandedReport &report_;
    const Table &table_;
    QList<Box> boxes_; ///< of the cells
};

} // namespace

Cell Cell::summed() const
{
    Cell cell = *this;
    cell.isSummed = true;
    return cell;
}

Cell Cell::sparse() const
{
    Cell cell = *this;
    cell.hidesZero = true;
    return cell;
}

Cell Cell::as(const QString &displayFormat) const
{
    Cell cell = *this;
    cell.format = displayFormat;
    return cell;
}

Cell Cell::of(const Rows &detail) const
{
    Cell cell = *this;
    cell.rows = detail;
    return cell;
}

TextComponent &putCell(ReportObject &holder, const Rows &rows, const Cell &cell, const Box &box,
                       const Style &style)
{
    if (cell.kind == Cell::Text || cell.kind == Cell::Words)
        return putBound<TEpDBMemo>(holder, "Campo", rows, cell, box, style);
    if (cell.kind != Cell::Script)
        return putBound<TEpDBText>(holder, "Campo", rows, cell, box, style);
    TEpMemo &memo =
        paragraph(holder, freeName(holder, "Campo " + cell.caption), box, rows.script(cell.source), style);
    memo.CollapseWhenEmpty = false;
    return memo;
}

void tableBelow(ReportBand &band, const Table &table)
{
    BandedReport &inner =
        subReport(band, freeName(band, "Subinforme " + table.rows.name()), roomBelow(band, 14), {});
    TableWriter(inner, table).write();
}

void noticeBelow(ReportBand &band, const QString &condition, const QString &sentence)
{
    TEpRegion &notice = region(band, freeName(band, "Aviso"), roomBelow(band, 12), condition);
    label(notice, freeName(band, "Texto del aviso"), {0, 4, PageWidth}, sentence, {10, Quiet});
}

void describeList(TEpReport &report, const QString &title, const QList<Table> &tables, double width)
{
    listPaper(report, title, 0, width);
    TableWriter(report, tables.first()).write();

    ReportBand &end = band(report, BandKind::Summary, "Final", 0);
    QStringList haveRows;
    for (const Table &table : tables)
        haveRows << table.rows.hasRow();
    noticeBelow(end, "!(" + haveRows.join(" || ") + ')', NoRows);
    for (const Table &table : tables.sliced(1))
        tableBelow(end, table);
}

} // namespace Stationery
