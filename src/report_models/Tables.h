#pragma once

// Tables of rows, and the lists that consist of them.

#include "report_models/Rows.h"

namespace Stationery {

/// One value under its caption: a column of a table, or a fact on a card.
struct Cell {
    enum Kind { Text, Line, Words, Date, Money, Quantity, Count, Script, Space };

    Kind kind;
    QString caption;
    QString source;   ///< a column or an expression; for `Script`, a script's expression
    double width = 0; ///< 0: what the others leave
    bool isSummed = false;
    bool hidesZero = false;
    QString format;
    std::optional<Rows> rows; ///< a detail view with at most one row, in place of the table's own

    bool isFigure() const { return kind == Money || kind == Quantity || kind == Count; }

    Cell summed() const;
    Cell sparse() const; ///< blank when it is 0
    Cell as(const QString &displayFormat) const;
    Cell of(const Rows &detail) const;
};

inline constexpr double AmountWidth = 23;

/// Over as many lines as it needs.
inline Cell text(const QString &caption, const QString &source, double width = 0)
{
    return {Cell::Text, caption, source, width};
}
/// On one line, which is quicker; also for what isn't stored as a text.
inline Cell line(const QString &caption, const QString &source, double width = 0)
{
    return {Cell::Line, caption, source, width};
}
/// The caption of a code.
inline Cell words(const QString &caption, const QString &column, double width = 0)
{
    return {Cell::Words, caption, column, width};
}
inline Cell date(const QString &caption, const QString &source, double width = 20)
{
    return {Cell::Date, caption, source, width};
}
inline Cell money(const QString &caption, const QString &source, double width = AmountWidth)
{
    return {Cell::Money, caption, source, width};
}
inline Cell quantity(const QString &caption, const QString &source, double width = 19)
{
    return Cell{Cell::Quantity, caption, source, width}.as("#,##0.####");
}
inline Cell count(const QString &caption, const QString &source, double width = 19)
{
    return Cell{Cell::Count, caption, source, width}.as("#,##0");
}
inline Cell script(const QString &caption, const QString &expression, double width = 0)
{
    return {Cell::Script, caption, expression, width};
}
/// Room to write by hand.
inline Cell space(const QString &caption, double width)
{
    return {Cell::Space, caption, {}, width};
}

// Columns that many tables have.
inline Cell documentNumber()
{
    return line("Número", "veNumero", 23);
}
inline Cell partyCode(const QString &column)
{
    return text("Código", column, 23);
}
inline Cell articleCode(const QString &column)
{
    return text("Código", column, 28);
}
/// The number of one of the company's accounts, as a script's expression.
inline constexpr char BankAccount[] =
    "GetIBAN(@bqIBAN) || unir(' ', @bqAgenceRIB, @bqGuichetRIB, @bqCleRIB, @bqCpteRIB)";

/// Prints the cell's value for the row that `rows` is on.
TextComponent &putCell(ReportObject &holder, const Rows &rows, const Cell &cell, const Box &box,
                       const Style &style);

struct Table {
    /// The rows with one value of `key`, which their order must keep together.
    struct Group {
        QString key;
        QString title; ///< a script's expression
        bool hasSubtotal = true;
    };

    Rows rows;
    QList<Cell> cells;
    QList<Group> groups; ///< the outermost first
    QString heading;
    /// Of the last line, which has the sums, or without any the number of rows; empty: no such line.
    QString total = "Total";
};

/// The table at the foot of a band, from which it flows over the pages; without rows it prints nothing.
void tableBelow(ReportBand &band, const Table &table);
/// A sentence there, which prints only while the script's `condition` holds.
void noticeBelow(ReportBand &band, const QString &condition, const QString &sentence);

/// A whole model: the tables one after the other, under the title and the criteria.
void describeList(TEpReport &report, const QString &title, const QList<Table> &tables,
                  double width = PageWidth);

} // namespace Stationery
