#pragma once

#include "reports/model/ReportComponent.h"

/// The edge `Position` of its area.
class TEpLine : public ReportComponent {
    Q_OBJECT
    Q_PROPERTY(ReportPen Pen MEMBER Pen)
    Q_PROPERTY(Printed::Edge Position MEMBER Position)

public:
    ReportPen Pen;
    Printed::Edge Position = Printed::Edge::Top;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// What is drawn with a pen and filled with a brush.
class FilledComponent : public ReportComponent {
    Q_OBJECT
    Q_PROPERTY(ReportPen Pen MEMBER Pen)
    Q_PROPERTY(ReportBrush Brush MEMBER Brush)
    Q_PROPERTY(bool Transparent MEMBER Transparent)

public:
    ReportPen Pen;
    ReportBrush Brush;
    bool Transparent = true;

protected:
    QColor fill() const { return Transparent ? QColor() : Brush.Color; }
};

class TEpShape : public FilledComponent {
    Q_OBJECT
    Q_PROPERTY(Printed::Outline Shape MEMBER Shape)

public:
    Printed::Outline Shape = Printed::Outline::Rectangle;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// Ruled cells of exactly equal size.
class TSimpleGrid : public FilledComponent {
    Q_OBJECT
    Q_PROPERTY(int ColCount READ ColCount WRITE SetColCount)
    Q_PROPERTY(int RowCount READ RowCount WRITE SetRowCount)

public:
    TSimpleGrid() { Width = Height = 26'458; }

    int ColCount() const { return columns_; }
    void SetColCount(int count) { columns_ = std::clamp(count, 1, MostCells); }
    int RowCount() const { return rows_; }
    void SetRowCount(int count) { rows_ = std::clamp(count, 1, MostCells); }

    int layOut(LayoutContext &context, const PaperArea &area) override;

private:
    static constexpr int MostCells = 2000;

    int columns_ = 1;
    int rows_ = 1;
};

/// A picture kept in the model, or else the file `FileName`. A name that isn't absolute is looked for in the
/// company's images folder; a picture that is missing leaves its place empty.
class TEpImage : public ReportComponent {
    Q_OBJECT
    Q_PROPERTY(QByteArray Picture MEMBER Picture)
    Q_PROPERTY(QString FileName MEMBER FileName)
    Q_PROPERTY(bool KeepProportions MEMBER KeepProportions)
    Q_PROPERTY(bool Center MEMBER Center)

public:
    QByteArray Picture; ///< the bytes of a picture file
    QString FileName;
    bool KeepProportions = true;
    bool Center = true;

    int layOut(LayoutContext &context, const PaperArea &area) override;

protected:
    /// The bytes of a picture, or the name of its file.
    virtual QVariant source(LayoutContext &context) const;

private:
    QVariant source_; ///< of which `fitted_` was made
    QSize room_;      ///< and for which area
    QByteArray fitted_;
};

/// The field holds a picture or the name of its file.
class TEpDBImage : public TEpImage, public FieldBinding {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString DataField MEMBER DataField)

protected:
    QVariant source(LayoutContext &context) const override { return context.field(*this).value(); }
};

/// The bytes of the picture that `name` means to a report; empty when it is no picture.
QByteArray loadReportPicture(const QString &name, const QString &imagesFolder);

class TEpCheckBox : public ReportComponent {
    Q_OBJECT
    Q_PROPERTY(bool Checked MEMBER Checked)
    Q_PROPERTY(ReportPen Pen MEMBER Pen)

public:
    TEpCheckBox() { Width = Height = 3'500; }

    bool Checked = false;
    ReportPen Pen;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

class TEpDBCheckBox : public TEpCheckBox, public FieldBinding {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString DataField MEMBER DataField)

public:
    int layOut(LayoutContext &context, const PaperArea &area) override;
};
