#pragma once

#include "reports/model/ReportComponent.h"

/// What all components that write have in common.
class TextComponent : public ReportComponent {
    Q_OBJECT
    Q_PROPERTY(ReportFont Font MEMBER Font)
    Q_PROPERTY(Printed::Alignment Alignment MEMBER Alignment)
    Q_PROPERTY(bool Transparent MEMBER Transparent)
    Q_PROPERTY(QColor Color MEMBER Color)
    Q_CLASSINFO("default:Alignment", "Left")
    Q_CLASSINFO("default:Transparent", "True")
    Q_CLASSINFO("default:Color", "16777215")

public:
    ReportFont Font;
    Printed::Alignment Alignment = Printed::Alignment::Left;
    bool Transparent = true;
    QColor Color = Qt::white; ///< of the background

protected:
    void drawBackground(LayoutContext &context, const PaperArea &area) const;
    /// Writes the value on one line and returns the height of `area`.
    int drawValue(LayoutContext &context, const PaperArea &area, const QVariant &value,
                  const QString &format = {}) const;
};

class TEpLabel : public TextComponent {
    Q_OBJECT
    Q_PROPERTY(QString Caption MEMBER Caption)

public:
    QString Caption;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// A label turned anticlockwise by `Angle` degrees.
class TRotatedLabel : public TextComponent {
    Q_OBJECT
    Q_PROPERTY(QString Caption MEMBER Caption)
    Q_PROPERTY(bool AutoSize MEMBER AutoSize)
    Q_PROPERTY(int Angle READ Angle WRITE SetAngle)
    Q_CLASSINFO("default:Caption", "'Caption'")

public:
    QString Caption = QStringLiteral("Caption");
    bool AutoSize = true; ///< it is as large as its turned text

    int Angle() const { return angle_; }
    void SetAngle(int degrees);

    void endReading() override { fitToText(); }
    int layOut(LayoutContext &context, const PaperArea &area) override;

private:
    void fitToText();

    int angle_ = 0;
};

/// The date, the time or the page. Pages are counted for each document of a run.
class TEpSystemVariable : public TextComponent {
    Q_OBJECT
    Q_PROPERTY(Content Shows MEMBER Shows)
    Q_PROPERTY(QString DisplayFormat MEMBER DisplayFormat)

public:
    enum Content {
        Date,
        Time,
        DateTime,
        DocumentName,
        PageNo,     ///< 1
        PageCount,  ///< 3
        PageSet,    ///< 1/3
        PageNoDesc, ///< Page 1
        PageSetDesc ///< Page 1 of 3
    };
    Q_ENUM(Content)

    Content Shows = Date;
    QString DisplayFormat;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// What components that show a value share.
class ValueComponent : public TextComponent {
    Q_OBJECT
    Q_PROPERTY(QString DisplayFormat MEMBER DisplayFormat)
    Q_PROPERTY(bool BlankWhenZero MEMBER BlankWhenZero)
    Q_PROPERTY(QVariant Value MEMBER Value STORED false)
    Q_CLASSINFO("default:BlankWhenZero", "False")

public:
    QString DisplayFormat; ///< empty: that of the field
    bool BlankWhenZero = false;
    QVariant Value; ///< for scripts: what it showed last

protected:
    int show(LayoutContext &context, const PaperArea &area, const QVariant &value,
             const QString &usualFormat = {});
};

/// Shows its `Value`, which scripts set; `OnCalc` may also return it.
class TEpVariable : public ValueComponent {
    Q_OBJECT
    Q_PROPERTY(QString OnCalc MEMBER OnCalc)

public:
    QString OnCalc;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};

class TEpDBText : public ValueComponent, public FieldBinding {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString DataField MEMBER DataField)

public:
    int layOut(LayoutContext &context, const PaperArea &area) override;
};

/// An exact sum, or another calculation, over the rows of `ResetGroup`: by default the group of its band, and
/// outside groups the whole report.
///
/// In a detail it is the running total; in a page header or footer, that of the rows printed so far; anywhere
/// else, also in a header, the complete one. Over a detail pipeline it takes the details of those rows (in a
/// detail band: of that row alone). A count without a field counts rows.
class TEpDBCalc : public TEpDBText {
    Q_OBJECT
    Q_PROPERTY(Printed::Calculation Calculation MEMBER Calculation)
    Q_PROPERTY(QString ResetGroup MEMBER ResetGroup)

public:
    Printed::Calculation Calculation = Printed::Calculation::Sum;
    QString ResetGroup;

    int layOut(LayoutContext &context, const PaperArea &area) override;
};
