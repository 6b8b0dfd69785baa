#include "reports/designer/ViewEdits.h"

#include "foundation/dictionary/Dictionary.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "reports/data/ReportData.h"
#include "reports/data/ViewQuery.h"
#include "reports/designer/References.h"
#include "reports/designer/ReportDictionary.h"
#include "reports/model/ModelNames.h"

#include <QRegularExpression>

namespace {

/// Replaces what the first group of `word` matches, but not within quotes.
QString replaceWords(QString expression, const QString &word,
                     const std::function<QString(const QString &)> &replacement)
{
    const QRegularExpression token("'(?:[^']|'')*+'|(" + word + ')');
    qsizetype growth = 0;
    for (const QRegularExpressionMatch &match : token.globalMatch(expression)) {
        if (!match.hasCaptured(1))
            continue;
        const QString replaced = replacement(match.captured());
        expression.replace(match.capturedStart() + growth, match.capturedLength(), replaced);
        growth += replaced.size() - match.capturedLength();
    }
    return expression;
}

bool isOfTable(const ReportDataView &view, const ReportDictionary &dictionary, qsizetype position,
               const QString &table, const QString &column)
{
    return findViewColumn(view, dictionary.source(), table, column).table ==
           view.Tables.constData() + position;
}

} // namespace

bool ViewTerm::isNumber() const
{
    return QList{varSmallint, varInteger, varSingle, varDouble, varCurrency, varByte, varInt64}.contains(
        type);
}

QList<ViewTerm> termsOf(const ReportDataView &view, const ReportDictionary &dictionary)
{
    QList<ViewTerm> terms;
    QStringList captions;
    const auto add = [&](ViewTerm term, QString caption) {
        term.caption = freeName(captions, caption.replace('[', '(').replace(']', ')'), "%1 (%2)");
        terms << term;
    };
    for (const ViewTable &table : view.Tables)
        for (const TPrnFieldItem &field : dictionary.fieldsOf(table.TableName))
            add({table.name(), field.FieldName, field.FieldAlias, {}, field.valueType, field.isLongText},
                &table == view.Tables.constData() ? field.FieldAlias
                                                  : tableCaption(table) + ": " + field.FieldAlias);
    for (const ViewField &field : view.Fields)
        if (!field.Expression.isEmpty())
            add({{}, field.name(), field.shownName(), {}, field.resultType()}, field.shownName());
    return terms;
}

ViewTerm findTerm(const QList<ViewTerm> &terms, const ReportDataView &view, const QString &table,
                  const QString &name)
{
    QString wantedTable = table, wantedName = name;
    for (const ViewField &field : view.Fields)
        if (table.isEmpty() && field.Expression.isEmpty() && sameText(field.name(), name))
            std::tie(wantedTable, wantedName) = std::tie(field.Table, field.FieldName);
    for (const ViewTerm &term : terms)
        if (sameText(term.name, wantedName) && (wantedTable.isEmpty() || sameText(term.table, wantedTable)))
            return term;
    return {table, name, name, name};
}

const ViewField *fieldShowing(const ReportDataView &view, const ViewTerm &column)
{
    // A field without a table means the first that has its column.
    const auto table = std::ranges::find(view.Tables, column.table, &ViewTable::name);
    const bool isFirst = table == view.Tables.end() ||
                         std::ranges::find(view.Tables, table->TableName, &ViewTable::TableName) == table;
    for (const ViewField &field : view.Fields)
        if (sameText(field.FieldName, column.name) &&
            (field.Table.isEmpty() ? isFirst : sameText(field.Table, column.table)))
            return &field;
    return nullptr;
}

QString tableCaption(const ViewTable &table)
{
    const QString alias = table.TableAlias.isEmpty() ? table.TableName : table.TableAlias;
    return table.Name.startsWith(table.TableName) ? alias + table.Name.mid(table.TableName.size())
           : table.Name.isEmpty()                 ? alias
                                                  : table.Name;
}

QString shownExpression(const QString &stored, const QList<ViewTerm> &terms)
{
    return replaceWords(stored, R"([A-Za-z_]\w*(?:\.[A-Za-z_]\w*)?)", [&](const QString &word) {
        for (const ViewTerm &term : terms)
            if (!term.table.isEmpty() &&
                (sameText(word, term.name) || sameText(word, QString(term.table + '.' + term.name))))
                return QString('[' + term.caption + ']');
        return word;
    });
}

QString storedExpression(const QString &shown, const QList<ViewTerm> &terms)
{
    return replaceWords(shown, R"(\[[^\]]*\])", [&](const QString &word) {
        const QString caption = word.mid(1).chopped(1).trimmed();
        for (const ViewTerm &term : terms)
            if (!term.table.isEmpty() && sameText(term.caption, caption))
                return QString(term.table + '.' + term.name);
        throw Error(
            Format(tr("Le champ « %s » n'est dans aucune table de cette source de données."), caption));
    });
}

QList<ViewTable> proposedJoins(const ReportDataView &view, const ReportDictionary &dictionary)
{
    QList<ViewTable> outward, inward;
    for (const ViewTable &present : view.Tables) {
        const auto propose = [&](QList<ViewTable> &list, const QString &table, const QString &own,
                                 const QString &other) {
            const ViewTable join{.TableName = table,
                                 .TableAlias = dictionary.aliasOf(table),
                                 .Fields = own,
                                 .JoinTable = present.name(),
                                 .JoinFields = other};
            const auto isThatJoin = [&](const ViewTable &known) {
                return sameText(known.TableName, table) &&
                       ((sameText(known.Fields, own) && sameText(known.JoinFields, other)) ||
                        (sameText(present.Fields, other) && sameText(present.JoinFields, own)));
            };
            if (std::ranges::none_of(view.Tables, isThatJoin))
                list << join;
        };
        for (const TPrnJoinItem &key : dictionary.Joins()) {
            if (sameText(key.TableName1, present.TableName))
                propose(outward, key.TableName2, key.FieldNames2, key.FieldNames1);
            if (sameText(key.TableName2, present.TableName))
                propose(inward, key.TableName1, key.FieldNames1, key.FieldNames2);
        }
    }
    return outward + inward;
}

ReportDataView *findView(const TEpReport &report, const QString &name)
{
    for (ReportDataView *view : report.dataViews())
        if (sameText(view->objectName(), name))
            return view;
    return nullptr;
}

bool isGrouped(const ReportDataView &view)
{
    static const QRegularExpression aggregate(R"(\b(SUM|COUNT|MIN|MAX|AVG)\s*\()",
                                              QRegularExpression::CaseInsensitiveOption);
    return view.Grouped || std::ranges::any_of(view.Fields, [](const ViewField &field) {
               return field.Expression.contains(aggregate);
           });
}

QString faultOf(const ReportDataView &view, const ReportDictionary &dictionary)
{
    try {
        buildViewQuery(view, dictionary.source());
    } catch (const Error &error) {
        return error.message();
    }
    if (view.isDetail() && view.Links.isEmpty())
        return view.place() + ": " +
               tr("la source de données n'est liée à sa source principale par aucun champ.");
    return {};
}

void checkCalculatedField(const ReportDataView &view, const ViewField &field,
                          const ReportEnvironment &company)
{
    TEpReport trial;
    auto &noRows = trial.add<ReportDataView>(field.shownName());
    noRows.Tables = view.Tables;
    noRows.Repeats = view.Repeats;
    noRows.Fields = {field};
    if (const TroDicoTable *table = company.dictionary->FindTable(view.Tables.value(0).TableName))
        for (auto test : {ViewCriterion::Blank, ViewCriterion::NotBlank})
            noRows.Restrictions.append({{}, (*table->Columns().begin())->Name(), test});
    const ReportData read(trial, company);
}

ReportDataView &addView(ModelEditor &editor, const QString &table)
{
    editor.edit(tr("Ajouter une source de données"), [&] {
        TEpReport &report = editor.report();
        auto &view = report.add<ReportDataView>(freshName(report, editor.dictionary().aliasOf(table)));
        view.UserName = view.objectName();
        joinTable(view, {.TableName = table}, editor.dictionary());
        if (report.DataPipeline.isEmpty())
            report.DataPipeline = view.objectName();
    });
    return *editor.report().dataViews().last();
}

void removeView(ModelEditor &editor, ReportDataView &view)
{
    editor.edit(tr("Supprimer"), [&] {
        TEpReport &report = editor.report();
        for (BandedReport *user : allReportsOf(report))
            if (sameText(user->DataPipeline, view.objectName()))
                user->DataPipeline.clear();
        delete &view;
    });
}

void editView(ModelEditor &editor, ReportDataView &view, const std::function<void()> &change)
{
    editor.edit(Format(tr("Modifier « %s »"), nameForUser(view)), [&] {
        rewriteNames(editor.report(), NameForm::Stored);
        change();
        rewriteNames(editor.report(), NameForm::Shown);
    });
}

void joinTable(ReportDataView &view, ViewTable table, const ReportDictionary &dictionary)
{
    QStringList taken;
    for (const ViewTable &present : std::as_const(view.Tables))
        taken << present.name();
    table.TableAlias = dictionary.aliasOf(table.TableName);
    if (const QString name = freeName(taken, table.TableName, "%1%2"); name != table.TableName) {
        table.Name = name;
        // The criteria of a print mean the first of the two.
        table.Unrestricted = true;
    }
    view.Tables << table;
}

void removeTable(ReportDataView &view, qsizetype position, const ReportDictionary &dictionary)
{
    const auto isOfIt = [&](const auto &item) {
        return isOfTable(view, dictionary, position, item.Table, item.FieldName);
    };
    view.Fields.removeIf(isOfIt);
    view.Criteria.removeIf(isOfIt);
    view.Order.removeIf(isOfIt);
    view.Tables.removeAt(position);
}

QString includeColumn(ReportDataView &view, const ViewTerm &column)
{
    if (const ViewField *field = fieldShowing(view, column))
        return field->name();
    storeField(view, {.FieldName = column.name, .Table = column.table, .FieldAlias = column.alias});
    return view.Fields.last().name();
}

void storeField(ReportDataView &view, ViewField field, std::optional<qsizetype> position)
{
    QStringList taken;
    for (qsizetype i = 0; i < view.Fields.size(); ++i)
        if (i != position)
            taken << view.Fields[i].name() << view.Fields[i].FieldAlias;
    QStringList aliases = taken;
    field.FieldAlias = freeName(aliases, field.FieldAlias, "%1 (%2)");
    if (position) {
        view.Fields[*position] = field;
        return;
    }
    const QString name = freeName(taken, field.Expression.isEmpty() ? field.FieldName : "Calculo", "%1_%2");
    if (name != field.FieldName)
        field.Name = name;
    view.Fields << field;
}

void linkToMaster(ReportDataView &view, const QString &master, const ReportDictionary &dictionary)
{
    view.Master = master;
    view.Links.clear();
    ReportDataView *other = findView(*enclosing<TEpReport>(&view), master);
    if (!view.master() || view.Tables.isEmpty() || isGrouped(*other))
        return;
    ReportDataView first;
    first.Tables = other->Tables.mid(0, 1);
    const QList<ViewTable> joins = proposedJoins(first, dictionary);
    const ViewTable own = view.Tables.first();
    const auto key = std::ranges::find(joins, own.TableName, &ViewTable::TableName);
    if (key == joins.end())
        return;
    const auto include = [&](ReportDataView &into, const QString &table, const QString &column) {
        return includeColumn(into, findTerm(termsOf(into, dictionary), into, table, column));
    };
    const QStringList columns = key->Fields.split(','), partners = key->JoinFields.split(',');
    for (qsizetype i = 0; i < columns.size(); ++i)
        view.Links.append(
            {include(view, own.name(), columns[i]), include(*other, key->JoinTable, partners[i])});
}

void sortForGroup(ReportDataView &view, const QString &field, qsizetype outerGroups)
{
    if (field.isEmpty())
        return;
    // The sort choice of a print would tear the group apart.
    view.FixedOrder = true;
    const auto known = std::ranges::find(std::as_const(view.Order), field, &ViewOrder::FieldName);
    const qsizetype position = known - view.Order.cbegin();
    if (position < view.Order.size() && position <= outerGroups)
        return;
    const ViewOrder key = position < view.Order.size() ? view.Order.takeAt(position) : ViewOrder{field};
    view.Order.insert(std::min(outerGroups, view.Order.size()), key);
}

QStringList usesOfTable(const ReportDataView &view, qsizetype position, const ReportDictionary &dictionary)
{
    if (position == 0)
        throw Error(
            tr("La première table donne ses lignes à la source de données et ne peut pas être retirée."));
    for (const ViewTable &other : view.Tables)
        if (isOfTable(view, dictionary, position, other.JoinTable, other.JoinFields.section(',', 0, 0)))
            throw Error(
                Format(tr("La table « %s » est liée à celle-ci. Retirez-la d'abord."), tableCaption(other)));

    QStringList places;
    const auto isOfIt = [&](const auto &item) {
        return isOfTable(view, dictionary, position, item.Table, item.FieldName);
    };
    for (const ViewField &field : view.Fields) {
        if (isOfIt(field))
            places << usesOfField(view, field);
        replaceWords(field.Expression, R"([A-Za-z_][\w.]*)", [&](const QString &word) {
            if (isOfTable(view, dictionary, position, word.section('.', -2, -2), word.section('.', -1)))
                places << Format("«%s»", field.shownName());
            return word;
        });
    }
    if (std::ranges::any_of(view.Criteria, isOfIt) || std::ranges::any_of(view.Order, isOfIt))
        places << tr("les critères ou le tri");
    places.removeDuplicates();
    return places;
}
