#pragma once

// The look that all shipped models share, and the words in which they are described. Distances are
// millimetres.

#include "reports/Report.h"
#include "reports/components/Containers.h"
#include "reports/components/Memos.h"

namespace Stationery {

using Printed::BandKind;

/// Between the margins of an upright A4.
inline constexpr double PageWidth = 176;
/// The same on its side.
inline constexpr double WidePageWidth = 263;

inline const QColor Ink{0x22, 0x26, 0x2B};
inline const QColor Quiet{0x66, 0x6E, 0x78};
inline const QColor Accent{0x1F, 0x3F, 0x66};
inline const QColor Tint{0xEE, 0xF2, 0xF7};
inline const QColor Rule{0xCF, 0xD6, 0xDF};

struct Style {
    double size = 9;
    QColor colour = Ink;
    bool isBold = false;
    Printed::Alignment alignment = Printed::Alignment::Left;

    Style bold() const { return {size, colour, true, alignment}; }
    Style right() const { return {size, colour, isBold, Printed::Alignment::Right}; }
};

inline const Style Body;
inline const Style Small{8, Quiet};
inline const Style Heading{7.5, Accent, true};
/// As large as the descriptions of articles usually are, which bring their own font.
inline const Style Line{10};

struct Box {
    double left = 0;
    double top = 0;
    double width = 0;
    double height = 4.4;
};

inline int units(double millimetres)
{
    return qRound(millimetres * 1000);
}

/// Its name is one for scripts and for the designer's tree: unique, and an identifier.
template <class Component>
Component &put(ReportObject &holder, const QString &name, const Box &box)
{
    auto &component = holder.add<Component>(name);
    component.setArea({units(box.left), units(box.top), units(box.width), units(box.height)});
    return component;
}

template <class Component>
Component &put(ReportObject &holder, const QString &name, const Box &box, const Style &style)
{
    auto &component = put<Component>(holder, name, box);
    component.Font = {.Size = style.size, .Bold = style.isBold, .Color = style.colour};
    component.Alignment = style.alignment;
    return component;
}

/// "Forma de pago" gives "FormaDePago".
QString identifier(const QString &words);
/// The same, numbered when the model has that name already.
QString freeName(const ReportObject &inModel, const QString &wanted);
/// Between the margins of the model that holds it.
double widthOf(const ReportObject &inModel);
/// Makes the band higher, and gives the new room across its foot.
Box roomBelow(ReportBand &band, double height, double gap = 0);

ReportBand &band(BandHolder &holder, BandKind kind, const QString &name, double height);
TEpLabel &label(ReportObject &holder, const QString &name, const Box &box, const QString &caption,
                const Style &style = Body);
/// `source` is a field of the pipeline around it, or "Pipeline.Field".
TEpDBText &field(ReportObject &holder, const QString &name, const Box &box, const QString &source,
                 const Style &style = Body);
/// One line with the value of a script's expression.
TEpVariable &formula(ReportObject &holder, const QString &name, const Box &box, const QString &expression,
                     const Style &style = Body);
/// The same over as many lines as it needs; empty, it takes no room.
TEpMemo &paragraph(ReportObject &holder, const QString &name, const Box &box, const QString &expression,
                   const Style &style = Body);
/// Along the top of `box`.
TEpLine &rule(ReportObject &holder, const QString &name, const Box &box, const QColor &colour = Rule,
              double weight = 0.4);
/// Prints only while the script's `condition` holds, and otherwise takes no room.
TEpRegion &region(ReportObject &holder, const QString &name, const Box &box, const QString &condition = {});
void fill(FilledComponent &component, const QColor &colour);
BandedReport &subReport(ReportObject &holder, const QString &name, const Box &box, const QString &pipeline);

/// `columns` are separated by blanks.
ReportDataView &view(TEpReport &report, const QString &name, const QList<ViewTable> &tables,
                     const QString &columns);
void calculate(ReportDataView &view, const QString &name, const QString &expression,
               ViewField::Kind kind = ViewField::Money);

/// An A4 with that room between its margins, and for scripts: `unir(separator, texts…)`, `con(prefix, text)`,
/// `fecha(date)`, `periodo()`, `poblacion(post code, town, province)` and the number formats `formatoImporte`
/// and `formatoTotal`.
void preparePaper(TEpReport &report, double width = PageWidth);
/// The company's legal line and the page number, below `room` that is left for the caller.
ReportBand &pageFooter(TEpReport &report, double room = 0);
inline constexpr char NoRows[] = "No hay datos que cumplan los criterios elegidos.";
/// That sentence, for a report whose criteria select nothing; `key` is a script's expression that every row
/// has.
void noRowsNotice(TEpReport &report, const QString &key);

struct Column {
    QString name; ///< of its cell; its heading is "Titulo" followed by this
    QString caption;
    double width = 0; ///< 0: what the others leave
    bool alignsRight = false;
};

/// The headings of a table on a tinted strip; gives the room of each column's cell by its name.
QHash<QString, Box> tableHead(ReportObject &holder, double top, const QList<Column> &columns);

/// The page header, which tells the criteria, and the footer of a list; gives the header, in which the list's
/// own part begins at `ListHeaderHeight`.
ReportBand &listPaper(TEpReport &report, const QString &title, double ownHeight, double width = PageWidth);
inline constexpr double ListHeaderHeight = 19;

} // namespace Stationery
