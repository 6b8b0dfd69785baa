#pragma once

// The edits of bands, groups and components. Each that takes the editor is one step that can be undone, and
// leaves selected what it made or moved. A holder is a band or a region.

#include "reports/designer/ModelEditor.h"

#include <QPoint>

struct ViewTerm;

/// A field that can be placed: one that a source has, or a column that a data view is to get for it.
struct OfferedField {
    QString source;
    QString table; ///< empty for a field that the source has
    QString field;
};

/// Makes what a field becomes when it is put on a band.
struct TEpLayoutFactory {
    /// As large as its caption in that font.
    static ReportComponent &CreateLabel(ReportObject &holder, const QString &caption, const ReportFont &font);
    static QString DataComponentClass(const ViewTerm &field);
};

// Bands and groups

/// Outside any step: with the usual height of its kind and a name of its own.
ReportBand &makeBand(BandHolder &holder, Printed::BandKind kind);
/// From top to bottom as they print; the page style comes last.
QList<ReportBand *> bandsInOrder(const BandedReport &report);
/// The height that its components need.
int contentHeight(const ReportObject &holder);
/// The width of a region or sub-report, or that between the margins of the page.
int roomAcross(const ReportObject &holder);

/// Where a band of that kind can still be added for the present selection; null when nowhere.
BandHolder *placeForBand(const ModelEditor &editor, Printed::BandKind kind);
void addBand(ModelEditor &editor, Printed::BandKind kind);
/// The innermost group of the scope, with header and footer. Its data view is sorted to suit.
void addGroup(ModelEditor &editor, const QString &breakField);
void setBandHeight(ModelEditor &editor, ReportBand &band, int height);

// Components

/// Where something goes that is added without the mouse; null when the scope has no band.
ReportObject *currentHolder(const ModelEditor &editor);
/// `size` is invalid for the usual one.
void placeComponent(ModelEditor &editor, const QString &className, ReportObject &holder, QPoint at,
                    QSize size = {});
void placeField(ModelEditor &editor, const OfferedField &field, ReportObject &holder, QPoint at);

/// As much of `by` as takes none of them over the left or top edge, so they keep their places among each
/// other.
QPoint stoppedAtEdges(const QList<ReportComponent *> &components, QPoint by);
/// With `into`, the components go to that holder, and `by` leads from their old positions to those in it.
void moveSelection(ModelEditor &editor, QPoint by, ReportObject *into = nullptr, const QString &series = {});
PaperArea withEdgesMoved(PaperArea area, Qt::Edges edges, QPoint by);
void resizeSelection(ModelEditor &editor, Qt::Edges edges, QPoint by, const QString &series = {});
/// With the component that was selected first; up and down only those in its band.
void alignSelection(ModelEditor &editor, Qt::AlignmentFlag alignment);
void bringSelectionToFront(ModelEditor &editor);
void sendSelectionToBack(ModelEditor &editor);

/// The selected components, bands, groups and data views.
QList<ReportObject *> deletableSelection(const ModelEditor &editor);
void deleteSelection(ModelEditor &editor);

QString copySelection(const ModelEditor &editor);
/// Into the current holder. Throws for a text that `copySelection` didn't give.
void pasteComponents(ModelEditor &editor, const QString &text);
