#pragma once

#include "reports/model/ReportComponent.h"

/// A table with a row for each value of `RowField`, a column for each value of `ColumnField`, and in each
/// cell a calculation over `DataField`. Columns that don't fit its width continue in a further table below.
class TEpCrossTab : public ReportComponent, public FieldBinding {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString DataField MEMBER DataField)
    Q_PROPERTY(QString RowField MEMBER RowField)
    Q_PROPERTY(QString ColumnField MEMBER ColumnField)
    Q_PROPERTY(Printed::Calculation Calculation MEMBER Calculation)
    Q_PROPERTY(QString DisplayFormat MEMBER DisplayFormat)
    Q_PROPERTY(bool ShowTotals MEMBER ShowTotals)
    Q_PROPERTY(int CaptionWidth MEMBER CaptionWidth)
    Q_PROPERTY(int ColumnWidth MEMBER ColumnWidth)
    Q_PROPERTY(ReportFont Font MEMBER Font)
    Q_PROPERTY(ReportPen Pen MEMBER Pen)
    Q_PROPERTY(QColor HeaderColor MEMBER HeaderColor)

public:
    QString RowField;
    QString ColumnField;
    Printed::Calculation Calculation = Printed::Calculation::Sum;
    QString DisplayFormat;
    bool ShowTotals = true;
    int CaptionWidth = 40'000; ///< of the first column
    int ColumnWidth = 22'000;
    ReportFont Font{.Size = 8};
    ReportPen Pen{.Weight = 0.3, .Color = QColor(160, 160, 160)};
    QColor HeaderColor{236, 236, 236};

    int layOut(LayoutContext &context, const PaperArea &area) override;

private:
    void drawCell(LayoutContext &context, const PaperArea &cell, DrawText text, bool isHeader) const;
};
