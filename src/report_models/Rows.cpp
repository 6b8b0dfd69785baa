#include "report_models/Rows.h"

#include "documents/DocumentKinds.h"

#include <QRegularExpression>

namespace Stationery {

namespace {

struct Place {
    const char *mark;
    const char *sales;
    const char *purchases;
};

constexpr Place Places[] = {
    {"{payer}", "C", "F"},
    {"{ownDue}", "ehType = 0", "ehType <> 0"}, // `ehIDDoc` alone may be a document of either side
};

/// The types of these kinds of document, as "11,63,12".
constexpr std::pair<const char *, KindTest> TypeLists[] = {
    {"{turnover}", &DocumentKind::isTurnover},
    {"{owed}", &DocumentKind::isOwed},
    {"{deposits}", &DocumentKind::isDeposit},
};

} // namespace

QString Side::named(const QString &text) const
{
    const DocFamily family = either(DocFamily::Sales, DocFamily::Purchases);
    QString result = scriptOnSide(family, text);
    for (const Place &place : Places)
        result.replace(place.mark, either(place.sales, place.purchases));
    for (const auto &[mark, areOfKind] : TypeLists)
        result.replace(mark, typeList(family, areOfKind));
    return result;
}

ViewTable from(const QString &table)
{
    return {.TableName = table};
}

ViewTable maybe(const QString &table, const QString &column, const QString &link, const QString &condition)
{
    return {.TableName = table, .Fields = column, .JoinFields = link, .Condition = condition};
}

ViewTable with(const QString &table, const QString &column, const QString &link, const QString &condition)
{
    ViewTable joined = maybe(table, column, link, condition);
    joined.Required = true;
    return joined;
}

Rows::Rows(TEpReport &report, const QString &name, Side side, QList<ViewTable> tables, const QString &order)
    : view_(&report.add<ReportDataView>(name)), side_(side)
{
    for (ViewTable &table : tables) {
        for (QString *text : {&table.TableName, &table.Fields, &table.JoinFields, &table.Condition})
            *text = side.named(*text);
    }
    view_->Tables = tables;
    for (const QString &column : side.named(order).split(' ', Qt::SkipEmptyParts))
        view_->Order << ViewOrder{column};
}

Rows &Rows::where(const QString &column, ViewCriterion::Test test, const QString &value)
{
    view_->Criteria << ViewCriterion{{}, side_.named(column), test, side_.named(value)};
    return *this;
}

Rows &Rows::whereHolds(const QString &name, const QString &condition)
{
    return where(field("CASE WHEN " + condition + " THEN 1 ELSE 0 END", name, ViewField::Integer),
                 ViewCriterion::Equal, "1");
}

Rows &Rows::per(const QString &column)
{
    field(column);
    return *this;
}

Rows &Rows::inFixedOrder()
{
    view_->FixedOrder = true;
    return *this;
}

Rows &Rows::detailOf(const Rows &master, const QString &column, const QString &masterColumn)
{
    view_->Master = master.name();
    view_->Links << ViewLink{field(column), master.field(masterColumn)};
    return *this;
}

QString Rows::add(const ViewField &field) const
{
    if (!view_->Fields.contains(field)) {
        CHECK_INVARIANT(!field.name().isEmpty() &&
                        !std::ranges::count(view_->Fields, field.name(), &ViewField::name));
        view_->Fields << field;
    }
    return field.name();
}

QString Rows::field(const QString &source, const QString &caption, ViewField::Kind kind) const
{
    static const QRegularExpression column(R"(^[a-z]\w+$)");
    const QString text = side_.named(source);
    return add(column.match(text).hasMatch()
                   ? ViewField{text}
                   : ViewField{.Name = identifier(caption), .Expression = text, .ResultKind = kind});
}

QString Rows::fieldInWords(const QString &column) const
{
    const QString code = side_.named(column);
    return add({.FieldName = code, .Name = code + "Texto", .InWords = true});
}

QString Rows::script(const QString &expression) const
{
    static const QRegularExpression mark(R"(@(\w+))");
    QString text = side_.named(expression);
    for (const QRegularExpressionMatch &match : mark.globalMatch(text))
        field(match.captured(1));
    return text.replace(mark, name() + "['\\1']");
}

QString Rows::hasRow() const
{
    return name() + "['" + field("1", "HayDatos", ViewField::Integer) + "']";
}

QString spaced(const QStringList &texts)
{
    return "LTRIM(RTRIM(CONCAT(COALESCE(" + texts.join(", ''), ' ', COALESCE(") + ", ''))))";
}

} // namespace Stationery
