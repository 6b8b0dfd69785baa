#pragma once

#include "reports/model/ReportObject.h"
#include "reports/page/PageStyle.h"

class BandedReport;
class ReportGroup;

/// A strip across the page that holds components. It grows with them, except as a page footer or page style.
///
/// `OnBeforePrint` may hide it; when `OnAfterPrint` runs, a detail, group footer or summary is on its page.
class ReportBand : public ReportObject {
    Q_OBJECT
    Q_PROPERTY(Printed::BandKind Kind MEMBER Kind)
    Q_PROPERTY(int Height MEMBER Height)
    Q_PROPERTY(bool Visible MEMBER Visible)
    Q_PROPERTY(bool OutOfSpace MEMBER OutOfSpace STORED false)
    Q_PROPERTY(QString OnBeforePrint MEMBER OnBeforePrint)
    Q_PROPERTY(QString OnAfterPrint MEMBER OnAfterPrint)
    Q_CLASSINFO("default:Visible", "True")

public:
    Printed::BandKind Kind = Printed::BandKind::Detail;
    int Height = 0;
    bool Visible = true;
    /// For scripts: the next time that this band prints, it starts a new page.
    bool OutOfSpace = false;
    QString OnBeforePrint;
    QString OnAfterPrint;

    /// What the designer calls it, in the user's language.
    QString Caption() const;
    /// Null unless it is the header or footer of a group.
    ReportGroup *group() const;

    QString place() const override;
    bool canHold(const QObject &object) const override;
};

/// What reports and groups share: at most one band of each kind.
class BandHolder : public ReportObject {
    Q_OBJECT

public:
    /// Null when there is none.
    ReportBand *band(Printed::BandKind kind) const;
    ReportBand &addBand(Printed::BandKind kind, int height, const QString &name = {});
};

/// A run of rows with the same value in `BreakField`, between a header and a footer. Without a field, all
/// rows are one group. The rows must already be in that order.
class ReportGroup : public BandHolder {
    Q_OBJECT
    Q_PROPERTY(QString BreakField MEMBER BreakField)
    Q_PROPERTY(bool NewPage MEMBER NewPage)
    Q_PROPERTY(bool ResetPageNo MEMBER ResetPageNo)
    Q_PROPERTY(bool RepeatHeader MEMBER RepeatHeader)
    Q_PROPERTY(bool FooterKeepsRow MEMBER FooterKeepsRow)

public:
    QString BreakField;
    bool NewPage = false;
    bool ResetPageNo = false; ///< each group is a document of its own, which starts on its page 1
    bool RepeatHeader = true; ///< on every further page of the group
    /// A footer that needs a new page takes the last row with it, also that of a sub-report. It is measured
    /// when the group begins, so the scripts of its components run twice.
    bool FooterKeepsRow = false;

    bool canHold(const QObject &object) const override;
};

/// Bands and groups, the outermost group first, over the rows of one pipeline: a whole report or what a
/// sub-report prints. Without a pipeline the detail prints once.
class BandedReport : public BandHolder {
    Q_OBJECT
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString OnStart MEMBER OnStart)

public:
    QString DataPipeline;
    QString OnStart; ///< a variable that it assigns without declaring is shared by all handlers

    bool canHold(const QObject &object) const override;
};
