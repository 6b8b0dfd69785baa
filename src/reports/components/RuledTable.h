#pragma once

#include "reports/components/Graphics.h"

struct ColumnStyle {
    Q_GADGET
    Q_PROPERTY(QColor BackColor MEMBER BackColor)

public:
    QColor BackColor = Qt::white;

    bool operator==(const ColumnStyle &) const = default;
};

struct TEpColumn {
    Q_GADGET
    Q_PROPERTY(int Width MEMBER Width)
    Q_PROPERTY(bool Transparent MEMBER Transparent)
    Q_PROPERTY(ColumnStyle AppStyle MEMBER AppStyle)

public:
    int Width = 0;
    bool Transparent = true;
    ColumnStyle AppStyle;

    bool operator==(const TEpColumn &) const = default;
};
using TEpColumns = QList<TEpColumn>;

struct TEpGroup {
    Q_GADGET
    Q_PROPERTY(QList<TEpColumn> Columns MEMBER Columns)

public:
    TEpColumns Columns;

    bool operator==(const TEpGroup &) const = default;
};
using TEpGroups = QList<TEpGroup>;

/// The ruled frame of a table, drawn from the widths of its columns.
///
/// In a detail band the frames of neighbouring rows become one box, or with `KeepLines` boxes that share
/// their lines. In the page style it reaches from below the headers to just above the footers of each page.
class TEpTableau : public TEpLine {
    Q_OBJECT
    Q_PROPERTY(QList<TEpGroup> Groups MEMBER Groups)
    Q_PROPERTY(bool ShowUpperLine MEMBER ShowUpperLine)
    Q_PROPERTY(bool ShowLowerLine MEMBER ShowLowerLine)
    Q_PROPERTY(bool KeepLines MEMBER KeepLines)

public:
    TEpGroups Groups = TEpGroups(1); ///< only the first is used
    bool ShowUpperLine = true;
    bool ShowLowerLine = true;
    bool KeepLines = false;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// Joins and stretches the table frames of a finished page, whose margins leave `printable`.
void TableFrameAdjustPage(ReportPage &page, const PaperArea &printable);
