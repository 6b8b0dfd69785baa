#include "reports/data/ViewQuery.h"

#include "foundation/dictionary/Dictionary.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "platform/Translation.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "reports/data/ViewExpression.h"

namespace {

constexpr int MostRepeats = 100;

/// Models serve all companies of their user, and each company has own fields. What only shows the field of
/// another one is blank; a condition on it would select something else than was asked.
enum class ForeignField { Refused, Blank };

/// A column or calculated field, ready to stand in a statement.
struct Term {
    QString sql;
    VarType type = varString;
    QString displayFormat;
    bool aggregates = false;
    bool isConstant = false;
};

class QueryWriter {
public:
    QueryWriter(const ReportDataView &view, const TroCustomDictionary &dictionary, QVariantList &values)
        : view_(view), dictionary_(dictionary), values_(values)
    {
    }

    QString select(QList<PipelineField> &fields)
    {
        if (view_.Fields.isEmpty())
            throw Error(tr("la source de données n'a aucun champ."));
        QStringList selected;
        QStringList groups;
        bool grouped = view_.Grouped;
        for (const ViewField &field : view_.Fields) {
            const Term term = termOf(field, ForeignField::Blank);
            fields.append({field.name(), field.FieldAlias, term.displayFormat, term.type});
            selected << term.sql;
            grouped |= term.aggregates;
            // A constant groups nothing, and a bare number there would be taken for a position.
            if (!term.aggregates && !term.isConstant)
                groups << term.sql;
        }
        QString sql = "SELECT " + selected.join(", ") + fromAndWhere();
        if (grouped && !groups.isEmpty())
            sql += " GROUP BY " + groups.join(", ");
        if (selectsGroups())
            sql += " HAVING " + allOf(view_.Criteria);
        return sql + orderBy(grouped, groups);
    }

private:
    QString aliasOf(const ViewTable &table) const
    {
        return SQLQuotedName("T" + QString::number(&table - view_.Tables.constData()));
    }

    Term column(const QString &table, const QString &name, ForeignField foreign = ForeignField::Refused) const
    {
        if (view_.Repeats > 0 && table.isEmpty() && sameText(name, u"Repetition"))
            return {"R.N", varInt64};
        const ViewColumn found = findViewColumn(view_, dictionary_, table, name);
        if (!found.column && foreign == ForeignField::Blank && dictionary_.IsUserColumnName(name))
            return {.sql = "NULL", .isConstant = true};
        if (!found.column)
            throw Error(
                Format(tr("le champ « %s » n'existe pas."), table.isEmpty() ? name : table + '.' + name));
        if (isSecret(*found.column))
            throw Error(
                Format(tr("le champ « %s » est confidentiel et ne peut pas être lu par un modèle."), name));
        return {aliasOf(*found.table) + '.' + SQLQuotedName(found.column->Name()),
                DataTypeToVarType(found.column->DataType()), found.column->DisplayFormat()};
    }

    Term inWords(const ViewField &field, ForeignField foreign) const
    {
        const Term code = column(field.Table, field.FieldName, foreign);
        const TroDicoColumn *known = findViewColumn(view_, dictionary_, field.Table, field.FieldName).column;
        const QStringList captions = ListToStrings(known ? known->DisplayValues() : QString());
        QString cases;
        for (int i = 0; const QString &value : ListToStrings(known ? known->Values() : QString()))
            if (const QString caption = captions.value(i++); !value.isEmpty())
                cases += " WHEN " + SQLTextLiteral(value) + " THEN " + SQLTextLiteral(caption);
        return cases.isEmpty() ? code : Term{"CASE " + code.sql + cases + " END"};
    }

    Term termOf(const ViewField &field, ForeignField foreign = ForeignField::Refused) const
    {
        if (field.Expression.isEmpty())
            return field.InWords ? inWords(field, foreign) : column(field.Table, field.FieldName, foreign);
        const VarType type = field.resultType();
        bool readsColumns = false;
        QString format;
        const SqlExpression expression =
            translateExpression(field.Expression, [&](const QString &table, const QString &name) {
                const Term read = column(table, name, foreign);
                readsColumns |= !read.isConstant;
                if (format.isEmpty() && read.type == type)
                    format = read.displayFormat;
                return read.sql;
            });
        return {expression.sql, type, format, expression.aggregates, !readsColumns};
    }

    /// A field of the view, or else any column of its tables.
    Term term(const QString &table, const QString &name, ForeignField foreign = ForeignField::Refused) const
    {
        for (const ViewField &field : view_.Fields)
            if (table.isEmpty() && sameText(field.name(), name))
                return termOf(field, foreign);
        return column(table, name, foreign);
    }

    QString source(const ViewTable &table) const
    {
        const TroDicoTable *known = dictionary_.FindTable(table.TableName);
        if (!known)
            throw Error(Format(tr("la table « %s » n'existe pas."), table.TableName));
        return SQLQuotedName(known->Name()) + ' ' + aliasOf(table);
    }

    QString join(const ViewTable &table) const
    {
        const QStringList own = table.Fields.split(',', Qt::SkipEmptyParts);
        const QStringList others = table.JoinFields.split(',', Qt::SkipEmptyParts);
        const auto refuse = [&] {
            throw Error(Format(tr("la table « %s » n'est pas liée aux autres."), table.name()));
        };
        if ((own.isEmpty() && table.Condition.isEmpty()) || own.size() != others.size())
            refuse();
        QStringList pairs;
        for (qsizetype i = 0; i < own.size(); ++i) {
            pairs << column(table.name(), own[i].trimmed()).sql + " = " +
                         column(table.JoinTable, others[i].trimmed()).sql;
            if (findViewColumn(view_, dictionary_, table.JoinTable, others[i].trimmed()).table >= &table)
                refuse();
        }
        if (!table.Condition.isEmpty())
            pairs << termOf({.Expression = table.Condition}).sql;
        return (table.Required ? " INNER JOIN " : " LEFT JOIN ") + source(table) + " ON " +
               pairs.join(" AND ");
    }

    QString repetitions() const
    {
        QStringList numbers;
        for (int i = 0; i < std::min(view_.Repeats, MostRepeats); ++i)
            numbers << QString("SELECT %1 AS N").arg(i);
        return numbers.isEmpty() ? QString() : " CROSS JOIN (" + numbers.join(" UNION ALL ") + ") R";
    }

    bool selectsGroups() const
    {
        return std::ranges::any_of(view_.Criteria, [this](const ViewCriterion &criterion) {
            return criterion.Operator < ViewCriterion::Or &&
                   term(criterion.Table, criterion.FieldName).aggregates;
        });
    }

    QString fromAndWhere()
    {
        if (view_.Tables.isEmpty())
            throw Error(tr("la source de données n'a aucune table."));
        QString sql = " FROM " + source(view_.Tables.first()) + repetitions();
        for (qsizetype i = 1; i < view_.Tables.size(); ++i)
            sql += join(view_.Tables[i]);
        QStringList conditions;
        if (!view_.Criteria.isEmpty() && !selectsGroups())
            conditions << '(' + allOf(view_.Criteria) + ')';
        if (!view_.Restrictions.isEmpty())
            conditions << '(' + allOf(view_.Restrictions) + ')';
        conditions << printedMasters();
        return conditions.isEmpty() ? sql : sql + " WHERE " + conditions.join(" AND ");
    }

    /// Spares the reading of rows whose master isn't printed. The exact match is made in memory.
    QStringList printedMasters()
    {
        const ReportDataView *master = view_.master();
        if (!master || (master->Criteria.isEmpty() && master->Restrictions.isEmpty() && !master->isDetail()))
            return {};
        QStringList conditions;
        for (const ViewLink &link : view_.Links) {
            QueryWriter masters(*master, dictionary_, values_);
            const Term own = term({}, link.Field);
            const Term key = masters.term({}, link.MasterField);
            if (!own.aggregates && !key.aggregates)
                conditions << own.sql + " IN (SELECT " + key.sql + masters.fromAndWhere() + ')';
        }
        return conditions;
    }

    QString allOf(const QList<ViewCriterion> &criteria)
    {
        QString sql;
        int depth = 0;
        bool afterCondition = false;
        bool sound = true;
        for (const ViewCriterion &criterion : criteria) {
            const ViewCriterion::Test test = criterion.Operator;
            if (test == ViewCriterion::Or || test == ViewCriterion::End) {
                sound = sound && afterCondition && (test == ViewCriterion::Or || --depth >= 0);
                sql += test == ViewCriterion::Or ? " OR " : ")";
            } else {
                depth += test == ViewCriterion::Begin;
                sql += afterCondition ? " AND " : "";
                sql += test == ViewCriterion::Begin ? "(" : condition(criterion);
            }
            afterCondition = test != ViewCriterion::Or && test != ViewCriterion::Begin;
        }
        if (!sound || depth != 0 || !afterCondition)
            throw Error(tr("les parenthèses ou les « ou » des critères sont mal placés."));
        return sql;
    }

    QString condition(const ViewCriterion &criterion)
    {
        const Term field = term(criterion.Table, criterion.FieldName);
        switch (criterion.Operator) {
        case ViewCriterion::Like:
        case ViewCriterion::NotLike:
            values_ << valueAs<QString>(criterion.Value);
            return field.sql + (criterion.Operator == ViewCriterion::Like ? " LIKE ?" : " NOT LIKE ?");
        case ViewCriterion::Between: return between(field, criterion);
        case ViewCriterion::NotBetween: return "NOT " + between(field, criterion);
        case ViewCriterion::InList: return inList(field, criterion.Value);
        case ViewCriterion::NotInList: return "NOT " + inList(field, criterion.Value);
        case ViewCriterion::Blank: return blank(field);
        case ViewCriterion::NotBlank: return "NOT " + blank(field);
        default: return comparison(field, criterion.Operator, criterion.Value);
        }
    }

    static QVariant typed(const Term &field, const QVariant &value)
    {
        const std::optional<QVariant> converted = convertValue(value, field.type);
        if (!converted)
            throwConvertError(value);
        return *converted;
    }

    QString comparison(const Term &field, ViewCriterion::Test test, const QVariant &given)
    {
        QVariant value = typed(field, given);
        const bool equality = test == ViewCriterion::Equal || test == ViewCriterion::NotEqual;
        // The engines store true as different numbers, and what has no value is false.
        if (field.type == varBoolean && equality)
            return "COALESCE(" + field.sql + ", 0)" +
                   (valueAs<bool>(value) == (test == ViewCriterion::Equal) ? " <> 0" : " = 0");
        if (field.type == varDate && (test == ViewCriterion::LessOrEqual || test == ViewCriterion::Greater)) {
            if (const auto moment = valueAs<QDateTime>(value); moment.time() == QTime(0, 0))
                value = wallTime(moment.date(), QTime(23, 59, 59));
        }
        constexpr const char *signs[] = {" = ?", " <> ?", " < ?", " <= ?", " > ?", " >= ?"};
        values_ << value;
        return field.sql + signs[test];
    }

    QString between(const Term &field, const ViewCriterion &criterion)
    {
        const QString from = comparison(field, ViewCriterion::GreaterOrEqual, criterion.Value);
        return '(' + from + " AND " + comparison(field, ViewCriterion::LessOrEqual, criterion.Value2) + ')';
    }

    /// Its items are literals: the engines bind a few thousand values at most, and a list may be longer.
    static QString inList(const Term &field, const QVariant &list)
    {
        QVariantList items;
        if (list.typeId() == QMetaType::QVariantList)
            items = list.toList();
        else
            for (const QString &item : valueAs<QString>(list).split(','))
                items << item.trimmed();
        QStringList literals;
        for (const QVariant &item : std::as_const(items)) {
            const QVariant value = typed(field, item);
            literals << (varType(value) == varString ? SQLTextLiteral(valueAs<QString>(value))
                                                     : SQLVarToStr(value));
        }
        return '(' + field.sql + " IN (" + literals.join(", ") + "))";
    }

    static QString blank(const Term &field)
    {
        return '(' + field.sql + " IS NULL" + (field.type == varString ? " OR " + field.sql + " = '')" : ")");
    }

    QString orderBy(bool grouped, const QStringList &groups) const
    {
        QStringList used;
        QStringList keys;
        for (const ViewOrder &order : view_.Order) {
            Term key = term(order.Table, order.FieldName, ForeignField::Blank);
            if (key.isConstant || used.contains(key.sql))
                continue;
            used << key.sql;
            if (grouped && !key.aggregates && !groups.contains(key.sql))
                key.sql = "MIN(" + key.sql + ')';
            keys << (key.type == varString ? SQLCollated(key.sql) : key.sql) +
                        (order.Descending ? " DESC" : "");
        }
        return keys.isEmpty() ? QString() : " ORDER BY " + keys.join(", ");
    }

    const ReportDataView &view_;
    const TroCustomDictionary &dictionary_;
    QVariantList &values_;
};

} // namespace

bool isSecret(const TroDicoColumn &column)
{
    return column.Secret() || sameText(column.Name(), u"soValue");
}

ViewQuery buildViewQuery(const ReportDataView &view, const TroCustomDictionary &dictionary)
{
    ViewQuery query;
    query.sql =
        blaming(view, [&] { return QueryWriter(view, dictionary, query.values).select(query.fields); });
    return query;
}

ViewColumn findViewColumn(const ReportDataView &view, const TroCustomDictionary &dictionary,
                          const QString &table, const QString &column)
{
    for (const ViewTable &candidate : view.Tables) {
        if (!table.isEmpty() && !sameText(candidate.name(), table))
            continue;
        if (const TroDicoColumn *found = dictionary.FindColumn(candidate.TableName, column))
            return {&candidate, found};
    }
    return {};
}
