#pragma once

#include <QTemporaryFile>
#include <QVariant>

#include <map>

struct XlsStyle {
    /// As a spreadsheet writes it: `#,##0.00`, `dd/mm/yyyy`. Empty: general, or the usual one for a date.
    QString numberFormat;
    QString fontName = "Arial";
    double fontSize = 10;
    bool bold = false;
    bool italic = false;
    Qt::Alignment alignment; ///< horizontal; none: by the kind of value

    bool operator==(const XlsStyle &) const = default;
};

/// Writes a workbook in the binary XLS format (BIFF8 in a compound file). Cells go to a temporary file as
/// they come, so memory doesn't grow with the rows; the workbook takes its name in `finish`, complete.
/// Failures throw `Error`.
class XlsWriter {
public:
    static constexpr int RowsPerSheet = 65536;
    static constexpr int MostColumns = 256;

    explicit XlsWriter(const QString &path);

    /// In characters; holds for all sheets.
    void setColumnWidth(int column, double width) { widths_[column] = width; }

    /// Rows count from 0 and never go back; after `RowsPerSheet` they go on in a further sheet. Numbers,
    /// dates and Booleans stay what they are, a text is never taken for a formula, Null writes nothing.
    void write(int row, int column, const QVariant &value, const XlsStyle &style = {});
    void finish();

private:
    int indexOf(const XlsStyle &style);
    void writeText(const QByteArray &cell, const QString &text);
    void append(const QByteArray &records);
    QByteArray styleRecords() const;
    QByteArray globals(const QList<qint64> &sheetPositions) const;
    QByteArray sheetHead() const;

    QString path_;
    QTemporaryFile cells_;
    QList<qint64> sheetStarts_{0}; ///< in `cells_`
    QList<XlsStyle> styles_{XlsStyle()};
    QStringList longTexts_; ///< those that don't fit a cell's own record
    std::map<int, double> widths_;
};
