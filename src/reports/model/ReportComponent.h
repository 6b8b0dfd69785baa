#pragma once

#include "reports/data/ReportPipeline.h"
#include "reports/model/ReportObject.h"
#include "reports/page/ReportPage.h"

class BandedReport;
class ReportComponent;
struct ReportEnvironment;

/// The field that a data component shows.
struct FieldBinding {
    QString DataPipeline; ///< empty: that of the report or sub-report around it
    QString DataField;
};

/// What a component can ask while it lays itself out. Names that match nothing throw.
class LayoutContext {
public:
    virtual ~LayoutContext() = default;

    /// Adds to the page in the name of the component.
    virtual void draw(const PaperArea &area, Drawing drawing) = 0;
    /// The same, underneath all that the component has drawn so far.
    virtual void drawBehind(const PaperArea &area, Drawing drawing) = 0;
    /// False in a band that has to keep its height.
    virtual bool canGrow() const = 0;

    /// By name; an empty one gives that of the report or sub-report around the component.
    virtual ReportPipeline &pipeline(const QString &name) const = 0;
    BoundField field(const FieldBinding &binding) const
    {
        return pipeline(binding.DataPipeline).field(binding.DataField);
    }
    /// Over the rows that the band stands for: see `TEpDBCalc`.
    virtual QVariant total(const FieldBinding &binding, Printed::Calculation calculation,
                           const QString &group) = 0;
    /// Runs one of the component's handlers. Empty when it returns nothing.
    virtual QVariant run(const char *event, const QString &source) = 0;
    virtual const ReportEnvironment &environment() const = 0;

    // Both return the height that was needed.
    virtual int layOutParts(const ReportObject &container, const PaperArea &area) = 0;
    virtual int layOutReport(BandedReport &report, const PaperArea &area) = 0;
};

/// Something that prints, placed from the top left corner of its band or region.
///
/// When components grow or collapse, those wholly below them follow. `OnPrint` runs each time before it is
/// laid out and may change any of its properties.
class ReportComponent : public ReportObject {
    Q_OBJECT
    Q_PROPERTY(QString UserName MEMBER UserName)
    Q_PROPERTY(int Left MEMBER Left)
    Q_PROPERTY(int Top MEMBER Top)
    Q_PROPERTY(int Width MEMBER Width)
    Q_PROPERTY(int Height MEMBER Height)
    Q_PROPERTY(bool Visible MEMBER Visible)
    Q_PROPERTY(bool ShiftWithParent MEMBER ShiftWithParent)
    Q_PROPERTY(bool StretchWithParent MEMBER StretchWithParent)
    Q_PROPERTY(bool CollapseWhenEmpty MEMBER CollapseWhenEmpty)
    Q_PROPERTY(QString OnPrint MEMBER OnPrint)
    Q_CLASSINFO("default:Visible", "True")
    Q_CLASSINFO("default:ShiftWithParent", "True")
    Q_CLASSINFO("default:StretchWithParent", "False")
    Q_CLASSINFO("default:CollapseWhenEmpty", "False")

public:
    QString UserName; ///< shown in the designer
    int Left = 0;
    int Top = 0;
    int Width = 30'000;
    int Height = 4'500;
    bool Visible = true;
    bool ShiftWithParent = true;    ///< false keeps it in place whatever happens above it
    bool StretchWithParent = false; ///< its bottom follows that of its band or region
    bool CollapseWhenEmpty = false; ///< hidden, or with nothing to show, it takes no room
    QString OnPrint;

    PaperArea area() const { return {Left, Top, Width, Height}; }
    void setArea(const PaperArea &area)
    {
        std::tie(Left, Top, Width, Height) = std::tie(area.left, area.top, area.width, area.height);
    }
    /// Throws when it lies or reaches beyond all reason.
    void checkArea() const;

    /// Draws the component from the top of `area` and returns the height that it takes.
    virtual int layOut(LayoutContext &context, const PaperArea &area) = 0;
};
