#include "reports/script/ReportFunctions.h"

#include "foundation/dictionary/Dictionary.h"
#include "foundation/dictionary/ValueCaption.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "reports/Report.h"
#include "reports/data/ViewQuery.h"
#include "reports/model/ReportComponent.h"

namespace {

QList<TVelFunction> &functions()
{
    static QList<TVelFunction> all;
    return all;
}

QVariant stringReplace(const FunctionCall &call)
{
    QString text = call.text(0);
    return call.text(1).isEmpty() ? text : text.replace(call.text(1), call.text(2), Qt::CaseInsensitive);
}

QVariant getFormatedDate(const FunctionCall &call)
{
    bool isInteger = false;
    const int day = call.text(1).toInt(&isInteger);
    return isInteger ? formatDateTime(fromDayNumber(day), call.text(0), spanishRegional()) : QString();
}

void endBandAt(const FunctionCall &call, int bottom)
{
    const auto *band = call.object<ReportBand>(0);
    if (const auto spot = band ? call.page.spotOf(*band) : std::nullopt)
        call.page.moveBand(*band, bottom - spot->height);
}

QVariant alignGroupFooter(const FunctionCall &call)
{
    endBandAt(call, call.page.bodyBottom());
    return {};
}

QVariant alignGroupFooterOn(const FunctionCall &call)
{
    const auto *following = call.object<ReportBand>(1);
    if (const auto spot = following ? call.page.spotOf(*following) : std::nullopt)
        endBandAt(call, spot->top);
    return {};
}

QVariant isOnPage(const FunctionCall &call)
{
    const auto *component = call.object<ReportComponent>(0);
    return component && call.page.shows(component->objectName());
}

/// Tables and fields are found by their names too, since those are what a model knows before the designer has
/// given it aliases.
const TroDicoColumn *findShownColumn(const TEpReport &report, const TroCustomDictionary &dictionary,
                                     const QString &table, const QString &alias)
{
    for (const ReportDataView *view : report.dataViews()) {
        for (const ViewField &field : view->Fields) {
            if (!sameText(field.FieldAlias, alias) && !sameText(field.name(), alias))
                continue;
            const ViewColumn found = findViewColumn(*view, dictionary, field.Table, field.FieldName);
            if (found.table &&
                (sameText(found.table->TableAlias, table) || sameText(found.table->name(), table)))
                return found.column;
        }
    }
    return nullptr;
}

QVariant getDisplayValue(const FunctionCall &call)
{
    const auto *report = call.object<TEpReport>(0);
    const TroCustomDictionary *dictionary = call.environment.dictionary;
    const TroDicoColumn *column =
        report && dictionary ? findShownColumn(*report, *dictionary, call.text(1), call.text(2)) : nullptr;
    return column ? valueCaption(column, call.text(3), call.text(3)) : QString();
}

QVariant varAsInt(const FunctionCall &call)
{
    constexpr int NotANumber = -2;
    return isNothing(call.value(0)) ? 0 : convertValue<int>(call.value(0)).value_or(NotANumber);
}

} // namespace

void registerReportFunctions(const QList<TVelFunction> &added)
{
    for (const TVelFunction &function : added) {
        functions().removeIf([&](const TVelFunction &known) { return known.Name == function.Name; });
        functions() << function;
    }
}

const QList<TVelFunction> &reportFunctions()
{
    return functions();
}

void registerGeneralReportFunctions()
{
    registerReportFunctions({
        {"StringReplace", "strText, strOldText, strNewText", stringReplace},
        {"GetFormatedDate", "strFormat, strDate", getFormatedDate},
        {"AlignGroupFooter", "GroupFooter", alignGroupFooter},
        {"AlignGroupFooterOn", "GroupFooter, BeforeGroupFooter", alignGroupFooterOn},
        {"IsOnPage", "AComponent", isOnPage},
        {"GetDisplayValue", "AReport, ATable, AField, AValue", getDisplayValue},
        {"VarAsInt", "AValue", varAsInt},
    });
}
