#include "reports/designer/Handlers.h"

#include "reports/script/BuiltIns.h"
#include "reports/script/ReportFunctions.h"

#include <QJSEngine>

namespace {

std::optional<SyntaxFault> findFault(QJSEngine &engine, const QString &handler)
{
    // All is parsed before anything runs, and the throw ends the run before it reaches what was typed.
    const QJSValue outcome = engine.evaluate("throw 0; (function () {" + handler + "\n})");
    if (!outcome.isError())
        return {};
    return SyntaxFault{std::clamp(outcome.property("lineNumber").toInt(), 1, int(handler.count('\n')) + 1),
                       outcome.property("message").toString()};
}

} // namespace

std::optional<SyntaxFault> findSyntaxFault(const QString &handler)
{
    if (handler.isEmpty())
        return {};
    if (const std::optional<RefusedCode> refused = findStrictCode(handler))
        return SyntaxFault{refused->line, refused->reason};
    QJSEngine engine;
    return findFault(engine, handler);
}

bool isReservedInScripts(const QString &identifier)
{
    QJSEngine engine;
    return identifier == "Report" || engine.globalObject().hasProperty(identifier) ||
           findFault(engine, "'use strict'; var " + identifier + ';') ||
           std::ranges::count(reportFunctions(), identifier, &TVelFunction::Name) > 0;
}

QString fieldInScripts(const QString &pipeline, QString field)
{
    return pipeline + "['" + field.replace('\\', "\\\\").replace('\'', "\\'") + "']";
}
