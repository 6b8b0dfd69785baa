#pragma once

#include "reports/script/ReportFunctions.h"

#include <memory>

class ReportObject;
class ReportPipeline;

/// Runs the event handlers of one run of a report.
///
/// A script sees `Report`, the named bands and components with their properties (`Total.Font.Bold = true`,
/// colours as "#rrggbb"), the pipelines (`Facturas['Número']`; a text field that is Null reads as "") and the
/// registered functions. It never holds a real object of the program, and has no files and no network.
/// Of the language's built-ins it has those that `restrictBuiltIns` leaves.
class ScriptHost {
public:
    ScriptHost(const ScriptSurroundings &surroundings, const QList<ReportPipeline *> &pipelines);
    ~ScriptHost();

    /// What the handler returns; Empty when nothing. When it fails, doesn't end in time or fills the memory,
    /// throws a `ModelError` that names object, event and line.
    QVariant run(ReportObject &object, const char *event, const QString &source);

private:
    class Engine;

    ScriptSurroundings surroundings_;
    QList<ReportPipeline *> pipelines_;
    std::unique_ptr<Engine> engine_; ///< only a report with scripts pays for one
};
