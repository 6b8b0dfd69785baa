#include "reports/model/ModelNames.h"

#include "foundation/dictionary/Dictionary.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Collation.h"
#include "reports/Report.h"
#include "reports/components/ChartComponents.h"
#include "reports/data/ViewQuery.h"

#include <QMetaProperty>
#include <QRegularExpression>

namespace {

struct PipelineNames {
    QString name;
    QString shown;
    QString token;
    QList<PipelineField> fields;

    const QString &in(NameForm form) const { return form == NameForm::Shown ? shown : token; }

    std::optional<QString> fieldIn(NameForm form, const QString &written) const
    {
        const auto find = [&](auto spelling) {
            return std::ranges::find_if(
                fields, [&](const PipelineField &f) { return sameText(std::invoke(spelling, f), written); });
        };
        // A name wins over an alias when a script runs, so it does here too.
        auto field = find(&PipelineField::Name);
        if (field == fields.end() && form == NameForm::Stored)
            field = find(&PipelineField::shownName);
        if (field == fields.end())
            return {};
        return form == NameForm::Stored || isAmbiguous(*field) ? field->Name : field->shownName();
    }

    bool isAmbiguous(const PipelineField &field) const
    {
        return std::ranges::any_of(fields, [&](const PipelineField &other) {
            return &other != &field &&
                   (sameText(other.Name, field.Alias) || sameText(other.shownName(), field.shownName()));
        });
    }
};

QList<PipelineNames> pipelinesOf(const TEpReport &report)
{
    QList<PipelineNames> all;
    for (const ReportDataView *view : report.dataViews()) {
        all.append({view->objectName(), view->shownName(), "§T" + QString::number(view->Tag), {}});
        for (const ViewField &field : view->Fields)
            all.last().fields.append({field.name(), field.FieldAlias});
    }
    for (const CallbackPipeline *pipeline : report.Pipelines)
        all.append({pipeline->Name, pipeline->UserName, "§J" + pipeline->Name, pipeline->Fields});
    return all;
}

QString rewriteScript(const QString &source, const QList<PipelineNames> &pipelines, NameForm form)
{
    static const QRegularExpression reference(R"((?<![\w$.§])(§?[\w$]++)(\s*\[\s*')((?:[^'\\\n]|\\.)*+)')",
                                              QRegularExpression::UseUnicodePropertiesOption);
    const NameForm other = form == NameForm::Shown ? NameForm::Stored : NameForm::Shown;
    QString result;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &match : reference.globalMatch(source)) {
        const auto pipeline = std::ranges::find_if(pipelines, [&](const PipelineNames &names) {
            return sameText(names.in(other), match.captured(1));
        });
        if (pipeline == pipelines.end())
            continue;
        auto field =
            pipeline->fieldIn(form, match.captured(3).trimmed().replace("\\'", "'").replace("\\\\", "\\"));
        result += source.mid(copied, match.capturedStart() - copied) + pipeline->in(form) +
                  match.captured(2) +
                  (field ? field->replace('\\', "\\\\").replace('\'', "\\'") : match.captured(3));
        copied = match.capturedEnd(3);
    }
    return result + source.mid(copied);
}

QString pipelineAround(const QObject &component)
{
    for (const QObject *outer = component.parent(); outer; outer = outer->parent())
        if (const auto *report = qobject_cast<const BandedReport *>(outer);
            report && !report->DataPipeline.isEmpty())
            return report->DataPipeline;
    return {};
}

void rewriteSources(TEpDPChart &chart, const QList<PipelineNames> &pipelines, NameForm form)
{
    for (ReportSeries &series : chart.Series) {
        const QString name = series.DataPipeline.isEmpty() ? pipelineAround(chart) : series.DataPipeline;
        for (const PipelineNames &pipeline : pipelines)
            if (sameText(pipeline.name, name))
                for (QString *source : {&series.XValueSource, &series.YValueSource, &series.XLabelsSource})
                    *source = pipeline.fieldIn(form, *source).value_or(*source);
    }
}

/// `pattern` has places for the wanted name and a number.
QString freeName(QStringList &taken, const QString &wanted, const QString &pattern)
{
    QString name = wanted;
    for (int number = 2; taken.contains(name, Qt::CaseInsensitive); ++number)
        name = pattern.arg(wanted, QString::number(number));
    taken << name;
    return name;
}

void giveFieldAliases(ReportDataView &view, const TroCustomDictionary &dictionary)
{
    QStringList taken;
    for (const ViewField &field : std::as_const(view.Fields))
        taken << field.FieldAlias;
    for (ViewField &field : view.Fields) {
        const TroDicoColumn *column = findViewColumn(view, dictionary, field.Table, field.FieldName).column;
        if (field.FieldAlias.isEmpty() && field.Expression.isEmpty() && column)
            field.FieldAlias = freeName(taken, column->GetCaption(), "%1 (%2)");
    }
}

} // namespace

void rewriteNames(TEpReport &report, NameForm form)
{
    const QList<PipelineNames> pipelines = pipelinesOf(report);
    for (QObject *object : report.findChildren<QObject *>() + QObjectList{&report}) {
        for (int i = 0; i < object->metaObject()->propertyCount(); ++i) {
            const QMetaProperty property = object->metaObject()->property(i);
            if (QByteArrayView(property.name()).startsWith("On"))
                property.write(object,
                               rewriteScript(valueAs<QString>(property.read(object)), pipelines, form));
        }
        if (auto *chart = qobject_cast<TEpDPChart *>(object))
            rewriteSources(*chart, pipelines, form);
    }
}

void numberDataViews(TEpReport &report)
{
    int largest = 0;
    for (const ReportDataView *view : report.dataViews())
        largest = std::max(largest, view->Tag);
    for (ReportDataView *view : report.dataViews())
        if (view->Tag == 0)
            view->Tag = ++largest;
}

void giveAliases(TEpReport &report, const TroCustomDictionary &dictionary)
{
    // Scripts may still use display names that are about to change.
    numberDataViews(report);
    rewriteNames(report, NameForm::Stored);

    QStringList taken;
    for (const CallbackPipeline *pipeline : std::as_const(report.Pipelines))
        taken << pipeline->UserName;
    for (ReportDataView *view : report.dataViews()) {
        for (ViewTable &table : view->Tables) {
            if (const TroDicoTable *known = dictionary.FindTable(table.TableName)) {
                const QString alias = ToPlainAlphaNum(known->Description());
                table.TableAlias = alias.isEmpty() ? ToPlainAlphaNum(known->Name()) : alias;
            }
        }
        const QString alias = view->Tables.value(0).TableAlias;
        view->UserName = freeName(taken, alias.isEmpty() ? view->shownName() : alias, "%1%2");
        giveFieldAliases(*view, dictionary);
    }
    rewriteNames(report, NameForm::Shown);
}
