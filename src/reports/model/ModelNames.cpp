#include "reports/model/ModelNames.h"

#include "foundation/dictionary/Dictionary.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Collation.h"
#include "reports/Report.h"
#include "reports/components/ChartComponents.h"
#include "reports/data/ViewQuery.h"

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
        // The beginning of a name that the script puts together is no field.
        if (!QStringView(source).mid(match.capturedEnd()).trimmed().startsWith(']'))
            field.reset();
        result += source.mid(copied, match.capturedStart() - copied) + pipeline->in(form) +
                  match.captured(2) +
                  (field ? field->replace('\\', "\\\\").replace('\'', "\\'") : match.captured(3));
        copied = match.capturedEnd(3);
    }
    return result + source.mid(copied);
}

QList<QRegularExpressionMatch> identifiersIn(const QString &source)
{
    static const QRegularExpression token(
        R"(//.*|/\*[\s\S]*?\*/|'(?:[^'\\\n]|\\.)*+'|"(?:[^"\\\n]|\\.)*+"|\.\.\.|[.§][\w$]+|([\w$]+))",
        QRegularExpression::UseUnicodePropertiesOption);
    QList<QRegularExpressionMatch> found;
    for (const QRegularExpressionMatch &match : token.globalMatch(source))
        if (match.hasCaptured(1))
            found << match;
    return found;
}

void rewriteHandlers(TEpReport &report, const std::function<QString(QString)> &rewrite)
{
    for (QObject *object : report.findChildren<QObject *>() + QObjectList{&report})
        for (const QMetaProperty &handler : handlersOf(*object))
            handler.write(object, rewrite(valueAs<QString>(handler.read(object))));
}

/// What the display name of a view would hide from the scripts.
QStringList namesBesideViews(const TEpReport &report)
{
    QStringList names = namesInScripts(report);
    for (const QObject *object : report.findChildren<QObject *>())
        if (!qobject_cast<const ReportDataView *>(object))
            names << object->objectName() << namesInScripts(*object);
    for (const ReportDataView *view : report.dataViews())
        names.removeAll(view->shownName());
    for (const CallbackPipeline *pipeline : report.Pipelines)
        names << pipeline->UserName;
    return names;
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
    rewriteHandlers(report, [&](const QString &source) { return rewriteScript(source, pipelines, form); });
    for (TEpDPChart *chart : report.findChildren<TEpDPChart *>())
        rewriteSources(*chart, pipelines, form);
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

    const auto namedByUser = [](const ReportDataView *view) { return view->UserName == view->objectName(); };
    QStringList taken = namesBesideViews(report);
    for (const ReportDataView *view : report.dataViews())
        if (namedByUser(view))
            taken << view->UserName;
    QHash<QString, QString> newNames;
    for (ReportDataView *view : report.dataViews()) {
        for (ViewTable &table : view->Tables)
            if (const TroDicoTable *known = dictionary.FindTable(table.TableName))
                table.TableAlias = tableAlias(*known);
        const QString former = view->shownName(), alias = view->Tables.value(0).TableAlias;
        if (!namedByUser(view))
            newNames[former] = view->UserName = freeName(taken, alias.isEmpty() ? former : alias, "%1%2");
        giveFieldAliases(*view, dictionary);
    }
    renameInScripts(report, newNames);
    rewriteNames(report, NameForm::Shown);
}

QString freeName(QStringList &taken, const QString &wanted, const QString &pattern)
{
    QString name = wanted;
    for (int number = 2; taken.contains(name, Qt::CaseInsensitive); ++number)
        name = pattern.arg(wanted, QString::number(number));
    taken << name;
    return name;
}

QString tableAlias(const TroDicoTable &table)
{
    const QString alias = ToPlainAlphaNum(table.Description());
    return alias.isEmpty() ? ToPlainAlphaNum(table.Name()) : alias;
}

QList<QMetaProperty> handlersOf(const QObject &object)
{
    QList<QMetaProperty> handlers;
    for (int i = 0; i < object.metaObject()->propertyCount(); ++i)
        if (const QMetaProperty property = object.metaObject()->property(i);
            QByteArrayView(property.name()).startsWith("On"))
            handlers << property;
    return handlers;
}

QStringList namesInScripts(const QObject &object)
{
    QStringList names;
    for (const QMetaProperty &handler : handlersOf(object))
        for (const QRegularExpressionMatch &name : identifiersIn(valueAs<QString>(handler.read(&object))))
            names << name.captured();
    return names;
}

void renameInScripts(TEpReport &report, const QHash<QString, QString> &newNames)
{
    rewriteHandlers(report, [&](QString source) {
        const QList<QRegularExpressionMatch> names = identifiersIn(source);
        for (auto name = names.crbegin(); name != names.crend(); ++name)
            if (newNames.contains(name->captured()))
                source.replace(name->capturedStart(), name->capturedLength(), newNames[name->captured()]);
        return source;
    });
}
