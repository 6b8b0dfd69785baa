#include "reports/designer/References.h"

#include "foundation/tools/TextTools.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "reports/components/ChartComponents.h"
#include "reports/components/CrossTab.h"
#include "reports/components/TextComponents.h"
#include "reports/designer/Handlers.h"
#include "reports/designer/ModelEditor.h"
#include "reports/designer/Palette.h"
#include "reports/model/ModelNames.h"

#include <QRegularExpression>

namespace {

/// Fields of one source that an object names.
struct Binding {
    QString *source = nullptr; ///< none: it has no say in which
    QStringList fields;
};

QList<Binding> bindingsOf(ReportObject &object)
{
    QList<Binding> bindings;
    if (auto *table = qobject_cast<TEpCrossTab *>(&object)) {
        bindings.append({&table->DataPipeline, {table->DataField, table->RowField, table->ColumnField}});
    } else if (auto *bound = dynamic_cast<FieldBinding *>(&object)) {
        bindings.append({&bound->DataPipeline, {bound->DataField}});
    } else if (auto *report = qobject_cast<BandedReport *>(&object)) {
        bindings.append(Binding{&report->DataPipeline});
    } else if (auto *group = qobject_cast<ReportGroup *>(&object)) {
        bindings.append({nullptr, {group->BreakField}});
    } else if (auto *chart = qobject_cast<TEpDPChart *>(&object)) {
        for (ReportSeries &series : chart->Series)
            bindings.append(
                {&series.DataPipeline, {series.XValueSource, series.YValueSource, series.XLabelsSource}});
    } else if (auto *view = qobject_cast<ReportDataView *>(&object); view && view->isDetail()) {
        bindings.append(Binding{&view->Master});
        for (const ViewLink &link : std::as_const(view->Links))
            bindings.last().fields << link.MasterField;
    }
    return bindings;
}

QList<ReportObject *> allOf(const ReportObject &outer)
{
    return QList{const_cast<ReportObject *>(&outer)} + outer.findChildren<ReportObject *>();
}

bool isNamed(const ReportDataView &view, const QString &name)
{
    return sameText(name, view.objectName()) || sameText(name, view.shownName());
}

/// The properties of `user` that hold the name of `object`.
QList<QString *> referencesTo(const ReportObject &object, ReportObject &user)
{
    QList<QString *> references;
    if (const auto *view = qobject_cast<const ReportDataView *>(&object))
        for (const Binding &binding : bindingsOf(user))
            if (binding.source && !binding.source->isEmpty() && isNamed(*view, *binding.source))
                references << binding.source;
    if (auto *total = qobject_cast<TEpDBCalc *>(&user); total && qobject_cast<const ReportGroup *>(&object) &&
                                                        !total->ResetGroup.isEmpty() &&
                                                        sameText(total->ResetGroup, object.objectName()))
        references << &total->ResetGroup;
    return references;
}

QString scriptNameOf(const ReportObject &object)
{
    const auto *view = qobject_cast<const ReportDataView *>(&object);
    return view ? view->shownName() : object.objectName();
}

QString codeOf(const ReportObject &user)
{
    return Format(tr("le code de « %s »"), nameForUser(user));
}

QString quoted(const ReportObject &user)
{
    return Format("«%s»", nameForUser(user));
}

bool isTaken(const TEpReport &report, const QString &name, const ReportObject *except = nullptr)
{
    const auto hasIt = [&](const ReportObject *object) {
        return object != except &&
               (sameText(object->objectName(), name) || sameText(scriptNameOf(*object), name));
    };
    return std::ranges::any_of(allOf(report), hasIt) ||
           std::ranges::any_of(report.Pipelines, [&](const CallbackPipeline *pipeline) {
               return sameText(pipeline->Name, name) || sameText(pipeline->UserName, name);
           });
}

bool scriptsRead(const ReportObject &user, const ReportDataView &view, const ViewField &field)
{
    const auto literal = [](QString text) { return QRegularExpression::escape(text.replace('\'', "\\'")); };
    const QRegularExpression reference(
        QString(R"(\b%1\s*\[\s*['"](%2|%3)['"])")
            .arg(literal(view.shownName()), literal(field.name()), literal(field.FieldAlias)),
        QRegularExpression::CaseInsensitiveOption);
    return std::ranges::any_of(handlersOf(user), [&](const QMetaProperty &handler) {
        return valueAs<QString>(handler.read(&user)).contains(reference);
    });
}

} // namespace

QString DataSource::aliasOf(const QString &field) const
{
    for (const PipelineField &known : fields)
        if (sameText(known.Name, field))
            return known.shownName();
    return field;
}

QList<DataSource> dataSourcesOf(const TEpReport &report)
{
    QList<DataSource> sources;
    for (const ReportDataView *view : report.dataViews()) {
        sources.append({view->objectName(), view->shownName(), nameForUser(*view), {}});
        for (const ViewField &field : view->Fields)
            sources.last().fields.append({field.name(), field.FieldAlias});
    }
    for (const CallbackPipeline *pipeline : report.Pipelines)
        sources.append({pipeline->Name, pipeline->UserName, pipeline->UserName, pipeline->Fields});
    return sources;
}

DataSource findSource(const QList<DataSource> &sources, const QString &name, const QObject &user)
{
    QString wanted = name;
    for (const auto *around = enclosing<BandedReport>(&user); around && wanted.isEmpty();
         around = enclosing<BandedReport>(around->parent()))
        wanted = around->DataPipeline;
    for (auto spelling : {&DataSource::name, &DataSource::scriptName})
        for (const DataSource &source : sources)
            if (sameText(source.*spelling, wanted))
                return source;
    return {};
}

QString nameForUser(const ReportObject &object)
{
    if (object.metaObject() == &BandedReport::staticMetaObject)
        return nameForUser(*enclosing<ReportComponent>(&object));
    return object.objectName().isEmpty() || !object.parent() ? kindForUser(object) : object.objectName();
}

QString kindForUser(const ReportObject &object)
{
    if (const auto *band = qobject_cast<const ReportBand *>(&object))
        return band->Caption().section(" (", 0, 0);
    if (qobject_cast<const ReportGroup *>(&object))
        return tr("Groupe");
    if (qobject_cast<const ReportDataView *>(&object))
        return tr("Source de données");
    if (qobject_cast<const BandedReport *>(&object))
        return object.parent() ? tr("Bandes du sous-état") : tr("État imprimé");
    return paletteEntry(object.metaObject()->className()).caption;
}

ReportObject *blamedObject(TEpReport &report, const QString &message)
{
    const QString line = message.section('\n', 1);
    for (ReportObject *object : allOf(report))
        if (line.startsWith(object->place() + ": "))
            return object;
    return nullptr;
}

QString freshName(const TEpReport &report, const QString &wanted)
{
    QString stem;
    for (const QString &word : wanted.split(' '))
        stem += ToPlainAlphaNum(word.left(1).toUpper() + word.mid(1));
    if (stem.isEmpty() || stem[0].isDigit())
        stem.prepend("Campo");
    QSet<QString> taken;
    for (const ReportObject *object : allOf(report))
        for (const QString &name : namesInScripts(*object) + QStringList{object->objectName()})
            taken << name.toUpper();
    QString name = stem;
    for (int number = 2; taken.contains(name.toUpper()) || isTaken(report, name) || isReservedInScripts(name);
         ++number)
        name = stem + QString::number(number);
    return name;
}

bool hasObjectNamed(const TEpReport &report, const QString &name)
{
    return isTaken(report, name);
}

void renameObject(ModelEditor &editor, ReportObject &object, const QString &name)
{
    TEpReport &report = editor.report();
    static const QRegularExpression identifier(R"(\A[A-Za-z_][A-Za-z0-9_]*\z)");
    if (name == object.objectName())
        return;
    if (!name.contains(identifier))
        throw Error(tr("Un nom commence par une lettre et ne contient que des lettres sans accent, des "
                       "chiffres et « _ »."));
    if (isTaken(report, name, &object) || isReservedInScripts(name))
        throw Error(Format(tr("Le nom « %s » est déjà pris. Choisissez-en un autre."), name));

    editor.edit(tr("Changer le nom"), [&] {
        for (ReportObject *user : allOf(report))
            for (QString *reference : referencesTo(object, *user))
                *reference = name;
        renameInScripts(report, {{scriptNameOf(object), name}});
        object.setObjectName(name);
        if (auto *view = qobject_cast<ReportDataView *>(&object))
            view->UserName = name;
    });
}

QStringList usesOf(const TEpReport &report, const QList<ReportObject *> &objects)
{
    QList<ReportObject *> going;
    for (const ReportObject *object : objects)
        going << allOf(*object);
    QStringList places;
    for (ReportObject *user : allOf(report)) {
        if (going.contains(user))
            continue;
        const QStringList names = namesInScripts(*user);
        for (const ReportObject *object : std::as_const(going)) {
            if (!referencesTo(*object, *user).isEmpty())
                places << quoted(*user);
            if (names.contains(scriptNameOf(*object)))
                places << codeOf(*user);
        }
    }
    places.removeDuplicates();
    return places;
}

QStringList usesOfField(const ReportDataView &view, const ViewField &field)
{
    const TEpReport &report = *enclosing<TEpReport>(&view);
    const QList<DataSource> sources = dataSourcesOf(report);
    const auto isIt = [&](const QString &name) {
        return !name.isEmpty() && (sameText(name, field.name()) || sameText(name, field.FieldAlias));
    };
    QStringList places;
    for (ReportObject *user : allOf(report)) {
        for (const Binding &binding : bindingsOf(*user))
            if (std::ranges::any_of(binding.fields, isIt) &&
                findSource(sources, binding.source ? *binding.source : QString(), *user).name ==
                    view.objectName())
                places << quoted(*user);
        if (scriptsRead(*user, view, field))
            places << codeOf(*user);
    }
    if (std::ranges::any_of(view.Links, isIt, &ViewLink::Field))
        places << tr("le lien à la source principale");
    // Criteria and order reach any column, but a calculated field only while it is there.
    if (!field.Expression.isEmpty() && (std::ranges::any_of(view.Criteria, isIt, &ViewCriterion::FieldName) ||
                                        std::ranges::any_of(view.Order, isIt, &ViewOrder::FieldName)))
        places << tr("les critères ou le tri");
    places.removeDuplicates();
    return places;
}
