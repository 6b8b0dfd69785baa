#pragma once

// The functions that scripts can call.

#include "platform/values/Regional.h"
#include "platform/values/Value.h"

#include <functional>

class ReportBand;
class TEpReport;
struct ReportEnvironment;

struct BandSpot {
    int top = 0;
    int height = 0;
};

/// The page that is being filled.
class BandMover {
public:
    virtual ~BandMover() = default;

    /// Where the band was last printed on it.
    virtual std::optional<BandSpot> spotOf(const ReportBand &band) const = 0;
    virtual void moveBand(const ReportBand &band, int top) = 0;
    /// Where the room of the page footer begins.
    virtual int bodyBottom() const = 0;
    /// Whether it already shows something of the component.
    virtual bool shows(const QString &component) const = 0;
};

struct ScriptSurroundings {
    TEpReport &report;
    const ReportEnvironment &environment;
    BandMover &page;
};

struct FunctionCall : ScriptSurroundings {
    /// Numbers are doubles, and an object of the report is a `QObject *`.
    QVariantList arguments;

    /// Empty when the script gave none.
    QVariant value(int position) const { return arguments.value(position); }
    QString text(int position) const { return valueText(value(position), spanishRegional()); }
    /// Null when the argument is no `T`.
    template <class T>
    T *object(int position) const
    {
        return value(position).value<T *>();
    }
};

/// What it throws stops the report.
struct TVelFunction {
    QString Name;
    QString Parameters; ///< as they stand between the parentheses
    std::function<QVariant(const FunctionCall &)> Execute;

    /// For the list of the code editor.
    static QString Category() { return QStringLiteral("VEL"); }
};

/// Each replaces an earlier one of its name.
void registerReportFunctions(const QList<TVelFunction> &functions);
/// In the order of their registration.
const QList<TVelFunction> &reportFunctions();

void registerGeneralReportFunctions();
