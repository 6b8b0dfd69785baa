#include "screens/search/FindInTreeList.h"

#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "widgets/tree_list/RowSearch.h"
#include "widgets/tree_list/TreeListView.h"

namespace {

constexpr TextId NothingFound{1024};

ValueKind valueKindOf(const TreeColumn &column)
{
    switch (column.kind()) {
    case ColumnKind::Date: return ValueKind::Date;
    case ColumnKind::Money:
    case ColumnKind::Double:
    case ColumnKind::Integer: return ValueKind::Number;
    case ColumnKind::Check: return ValueKind::Boolean;
    case ColumnKind::Memo:
    case ColumnKind::Rtf: return ValueKind::Memo;
    default: return ValueKind::Text;
    }
}

int boundOf(double limit)
{
    return int(std::clamp<double>(limit, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

SearchField searchFieldOf(const TreeColumn &column)
{
    SearchField field{.name = column.Name(),
                      .caption = column.Caption,
                      .kind = valueKindOf(column),
                      .operators = {foEqual, foNotEqual, foGreater, foGreaterOrEqual, foLess, foLessOrEqual}};
    if (const auto *numbers = dynamic_cast<const TECurrencyColumn *>(&column)) {
        field.format.displayFormat = numbers->DisplayFormat();
        field.format.decimals = numbers->Decimals();
        field.format.minValue = boundOf(numbers->MinValue);
        field.format.maxValue = boundOf(numbers->MaxValue);
    } else if (const auto *picks = dynamic_cast<const TETreeListPickColumn *>(&column)) {
        for (const QString &item : picks->Items)
            field.choices.append({item, item});
    } else if (const auto *list = dynamic_cast<const TETreeListImageColumn *>(&column)) {
        for (qsizetype index = 0; index < list->Values.size(); ++index)
            field.choices.append({list->Values[index], list->Descriptions.value(index)});
    } else if (field.kind == ValueKind::Boolean) {
        field.operators = {foIsTrue, foIsFalse};
    } else if (field.kind != ValueKind::Date) {
        field.operators << foLike << foNotLike << foBeginWith << foNotBeginWith;
    }
    field.usualOperator = field.operators.first();
    return field;
}

QList<SearchField> searchFieldsOf(const RowList &list)
{
    QList<SearchField> fields;
    for (const TreeColumn *column : list.columns()) {
        if (!column->DisableCustomizing)
            fields << searchFieldOf(*column);
    }
    return fields;
}

QString plainText(const RowNode &node, const TreeColumn &column)
{
    const QVariant &cell = node.cell(&column);
    return column.kind() == ColumnKind::Rtf ? column.displayText(cell) : column.text(cell);
}

template <class T>
int order(const T &a, const T &b)
{
    return a < b ? -1 : b < a ? 1 : 0;
}

/// Of the cell against the value. No date comes before every date.
int compareCell(const RowNode &node, const TreeColumn &column, const QVariant &value)
{
    switch (valueKindOf(column)) {
    case ValueKind::Date: return order(node.GetAsDate(&column), valueAs<QDate>(value));
    case ValueKind::Number: return order(node.GetAsCurrency(&column), valueAs<Currency>(value));
    default: return order(plainText(node, column).toUpper(), valueAs<QString>(value).toUpper());
    }
}

} // namespace

TSearchTreeList::TSearchTreeList(TreeListView &view) : QObject(&view), view_(view) {}

TSearchTreeList &TSearchTreeList::of(TreeListView &view)
{
    for (QObject *child : view.children()) {
        if (auto *search = dynamic_cast<TSearchTreeList *>(child))
            return *search;
    }
    return *new TSearchTreeList(view);
}

RowList &TSearchTreeList::rows() const
{
    return view_.rows();
}

void TSearchTreeList::ShowDialog()
{
    view_.commitEditor();
    create<TfrmDFindTreeList>(*this)->ShowModal();
}

bool TSearchTreeList::Matches(const RowNode &node) const
{
    const TreeColumn *column = rows().ColumnByName(Criteria.field);
    if (!column)
        return false;
    const auto compared = [&] { return compareCell(node, *column, Criteria.value); };
    const QString text = plainText(node, *column), wanted = valueAs<QString>(Criteria.value);
    const auto *check = dynamic_cast<const TECheckColumn *>(column);
    const bool checked = check && sameText(text, check->ValueChecked);

    switch (Criteria.comparison) {
    case foEqual: return compared() == 0;
    case foNotEqual: return compared() != 0;
    case foGreater: return compared() > 0;
    case foGreaterOrEqual: return compared() >= 0;
    case foLess: return compared() < 0;
    case foLessOrEqual: return compared() <= 0;
    case foLike: return text.contains(wanted, Qt::CaseInsensitive);
    case foNotLike: return !text.contains(wanted, Qt::CaseInsensitive);
    case foBeginWith: return text.startsWith(wanted, Qt::CaseInsensitive);
    case foNotBeginWith: return !text.startsWith(wanted, Qt::CaseInsensitive);
    case foIsTrue: return checked;
    case foIsFalse: return check && !checked;
    default: return false;
    }
}

RowNode *TSearchTreeList::startOf(FindStep step) const
{
    const RowNode *focused = rows().FocusedNode();
    switch (step) {
    case FindStep::First: return rows().Item(0);
    case FindStep::Last: return rows().GetLastNode();
    case FindStep::Next: return focused ? focused->GetNext() : nullptr;
    case FindStep::Prior: return focused ? focused->GetPrev() : nullptr;
    }
    return nullptr;
}

RowNode *TSearchTreeList::Search(FindStep step)
{
    view_.commitEditor();
    if (rows().Count() == 0)
        return nullptr;
    const bool forward = step == FindStep::First || step == FindStep::Next;
    RowNode *node = startOf(step);
    while (node && !Matches(*node))
        node = forward ? node->GetNext() : node->GetPrev();

    if (node && FocusesMatch) {
        rows().MakeVisible(*node);
        rows().SetFocusedNode(node);
    } else if (!node && !Silent) {
        showInformation(LoadText(NothingFound));
    }
    return node;
}

TfrmDFindTreeList::TfrmDFindTreeList(TSearchTreeList &search)
    : FindDialog(searchFieldsOf(search.rows()), search.Criteria), search_(search)
{
}

void TfrmDFindTreeList::search(const FindCriteria &criteria, FindStep step)
{
    search_.Criteria = criteria;
    search_.Search(step);
}

void registerTreeListSearch()
{
    rowSearch().find = [](TreeListView &view) { TSearchTreeList::of(view).ShowDialog(); };
    rowSearch().findNext = [](TreeListView &view) {
        TSearchTreeList &search = TSearchTreeList::of(view);
        if (search.Criteria.comparison == foNone)
            search.ShowDialog();
        else
            search.Search(FindStep::Next);
    };
}
