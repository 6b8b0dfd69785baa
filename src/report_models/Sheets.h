#pragma once

// The models that give each record room of its own: cards, letters and labels.

#include "report_models/Tables.h"

namespace Stationery {

struct Card {
    /// Facts under a heading, two in a line.
    struct Section {
        QString heading;
        QList<Cell> facts;
    };

    Rows rows;
    QString key;  ///< the column of the record's code
    QString name; ///< a script's expression
    QList<Section> sections;
    QString notes;       ///< the column
    QList<Table> tables; ///< of details; with any, each card has its own page
};

void describeCards(TEpReport &report, const QString &title, const Card &card);

/// A side's third parties with their contact and province, which letters and labels need, and `further`
/// tables.
Rows addressees(TEpReport &report, Side side, const QList<ViewTable> &further = {});

/// A letter for each of the `addressees`, with pages numbered by themselves. Its body is written from the top
/// down.
class Letter {
public:
    Letter(TEpReport &report, const QString &title, const Rows &addressees);

    /// A text that the user may change in the designer.
    void say(const QString &name, const QString &text);
    /// `expression` is a script's.
    void compute(const QString &name, const QString &expression, const Style &style = Line);
    void table(const Table &table);
    void sign();
    ReportBand &body() const { return *body_; }

private:
    ReportBand *body_;
};

/// An A4 sheet of 3 × 8 labels of 70 × 37 mm; gives the band of one label, of which a printer reaches
/// `LabelRoom`.
ReportBand &labelSheet(TEpReport &report, const Rows &rows);
inline constexpr Box LabelRoom{5, 4.5, 60, 28};

} // namespace Stationery
