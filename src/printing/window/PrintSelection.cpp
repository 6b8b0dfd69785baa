// How the criteria of a print screen select and order the rows of its model.

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/lists/FilterTemplate.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"
#include "printing/window/PrintScreen.h"

namespace {

struct Operator {
    TFilterOperator filter;
    const char *sql;
};

/// In the order of `ViewCriterion::Test`.
constexpr Operator Operators[] = {
    {foEqual, " = "},         {foNotEqual, " <> "},
    {foLess, " < "},          {foLessOrEqual, " <= "},
    {foGreater, " > "},       {foGreaterOrEqual, " >= "},
    {foLike, " LIKE "},       {foNotLike, " NOT LIKE "},
    {foBetween, " BETWEEN "}, {foNotBetween, " NOT BETWEEN "},
    {foIn, " IN "},           {foNone, " NOT IN "},
    {foNone, " IS NULL"},     {foNone, " IS NOT NULL"},
};

VarType typeOf(const ViewCriterion &criterion)
{
    const TroDicoColumn *column =
        GetAppDatabase().GetDictionary().FindColumn(criterion.Table, criterion.FieldName);
    const bool isPattern =
        criterion.Operator == ViewCriterion::Like || criterion.Operator == ViewCriterion::NotLike;
    return column && !isPattern ? DataTypeToVarType(column->DataType()) : varString;
}

QString literal(const QVariant &given, VarType type, bool isUpperLimit)
{
    std::optional<QVariant> value = convertValue(given, type);
    if (!value)
        throwConvertError(given);
    if (type == varDate && isUpperLimit)
        value = wallTime(valueAs<QDate>(*value), QTime(23, 59, 59));
    return SQLVarToStr(*value);
}

/// Lists, and the two ends of a range, are texts with commas.
QString conditionText(const ViewCriterion &criterion)
{
    using enum ViewCriterion::Test;
    const ViewCriterion::Test test = criterion.Operator;
    const VarType type = typeOf(criterion);
    const QString start = criterion.Table + '.' + criterion.FieldName + Operators[test].sql;
    const QStringList items = valueAs<QString>(criterion.Value).split(',');
    if (test == Blank || test == NotBlank)
        return start;
    if (test == Between || test == NotBetween)
        return start + literal(items.first(), type, false) + " AND " + literal(items.last(), type, true);
    if (test == InList || test == NotInList) {
        QStringList literals;
        for (const QString &item : items)
            literals << literal(item.trimmed(), type, false);
        return start + '(' + literals.join(',') + ')';
    }
    return start + literal(criterion.Value, type, test == LessOrEqual || test == Greater);
}

} // namespace

TFilterPredicates &TfrmNPrint::FilterPredicates()
{
    if (!predicates_)
        predicates_ = std::make_unique<TFilterPredicates>();
    return *predicates_;
}

QList<ReportDataView *> TfrmNPrint::viewsOf(ReportDataView *view) const
{
    return view ? QList{view} : report_.dataViews();
}

void TfrmNPrint::ApplyCriteria(ReportDataView *view)
{
    WhereText.clear();
    predicates_.reset();
    if (const TOptionsParam *period = Criteria.FindCriterion(Criterion::Period)) {
        // The first day is read first: settling it may fill the last.
        const QDate from = DateDu();
        AddRangeValues(*period, toValue(from), toValue(DateAu()), view);
    }
    if (const TOptionsParam *period = Criteria.FindCriterion(Criterion::EndPeriod))
        AddRangeValues(*period, toValue(DateFinDu()), toValue(DateFinAu()), view);
    addBaseFilter(view);
    addSelection(view);
}

QString TfrmNPrint::selectionInWords() const
{
    return onlySelected_->Checked() ? selection_.inWords : QString();
}

void TfrmNPrint::addSelection(ReportDataView *only)
{
    if (!onlySelected_->Checked())
        return;
    bool isLimited = false;
    for (ReportDataView *view : viewsOf(only)) {
        const qsizetype before = view->Restrictions.size();
        if (!view->isDetail())
            view->restrict({selection_.table, selection_.keyColumn, ViewCriterion::InList, selection_.keys});
        isLimited |= view->Restrictions.size() > before;
    }
    if (!isLimited)
        throw Error(
            Format(tr("Le modèle « %s » ne peut pas se limiter à ce qui est sélectionné. Choisissez-en "
                      "un autre, ou décochez « %s »."),
                   modelName(), selection_.inWords));
}

void TfrmNPrint::addBaseFilter(ReportDataView *only)
{
    TAppDatabase &database = GetAppDatabase();
    const TroCustomDictionary &dictionary = database.GetDictionary();
    for (ReportDataView *view : database.MultiBase ? viewsOf(only) : QList<ReportDataView *>()) {
        const ViewTable first = view->Tables.value(0);
        if (dictionary.IsMultiBasesTable(first.TableName))
            view->Restrictions << ViewCriterion{
                first.name(), dictionary.FindTable(first.TableName)->Prefix() + BaseIDSuffix,
                ViewCriterion::Equal, database.CurrentBaseID};
    }
}

void TfrmNPrint::AddRangeValues(const TOptionsParam &criterion, const QVariant &from, const QVariant &to,
                                ReportDataView *view)
{
    AddCriterionValue(criterion.Table, criterion.Field, from, ViewCriterion::GreaterOrEqual, view,
                      criterion.MasterOnly);
    AddCriterionValue(criterion.Table, criterion.Field, to, ViewCriterion::LessOrEqual, view,
                      criterion.MasterOnly);
}

void TfrmNPrint::AddCriterionValue(const QString &table, const QString &field, const QVariant &value,
                                   ViewCriterion::Test test, ReportDataView *only, bool masterOnly)
{
    CHECK_INVARIANT(size_t(test) < std::size(Operators));
    const QString text = valueText(value, spanishRegional()).trimmed();
    if (text.isEmpty() || table.isEmpty() || field.isEmpty())
        return;
    const ViewCriterion criterion{table, field, test, varType(value) == varString ? text : value};
    if (UseFilterPredicates)
        FilterPredicates().AddPredicate('\\' + table + '.' + field, text, Operators[test].filter);
    if (UseWhereText) {
        WhereText += (WhereText.isEmpty() ? "(" : " AND (") + conditionText(criterion) + ')';
        return;
    }
    for (ReportDataView *view : viewsOf(only))
        if (!masterOnly || !view->isDetail())
            view->restrict(criterion);
}

void TfrmNPrint::ApplySortChoice()
{
    const QStringList paths = (sortChoice_ ? sortChoice_->Value() : QString()).split(';', Qt::SkipEmptyParts);
    OrderByText.clear();
    if (paths.isEmpty())
        return;
    const bool descending = sortDescending_->Checked();
    if (UseWhereText) {
        const QString direction = descending ? " DESC" : " ASC";
        OrderByText = paths.join(direction + ',') + direction;
        return;
    }
    QStringList fields;
    for (const QString &path : paths)
        fields << path.section('.', 1);
    for (ReportDataView *view : report_.dataViews())
        view->sortBy(paths.first().section('.', 0, 0), fields, descending);
}
