#include "business/rows/RowNode.h"

#include "business/rows/RowList.h"
#include "foundation/tools/ValueTools.h"

namespace {

template <class Number>
Number numberOf(const QVariant &cell)
{
    const QVariant clean = varType(cell) == varString ? CleanNumberText(valueAs<QString>(cell)) : cell;
    return convertValue<Number>(clean).value_or(Number());
}

} // namespace

RowNode::RowNode(RowList &list) : list_(list), number_(list.nextNumber_++) {}

RowNode::~RowNode() = default;

RowNode *RowNode::Parent() const
{
    return parent_ == &list_.root_ ? nullptr : parent_;
}

int RowNode::Level() const
{
    return Parent() ? Parent()->Level() + 1 : 0;
}

RowNode *RowNode::Item(int index) const
{
    return index >= 0 && index < Count() ? children_[size_t(index)].get() : nullptr;
}

RowNode *RowNode::GetNextSibling() const
{
    return parent_ ? parent_->Item(index_ + 1) : nullptr;
}

RowNode *RowNode::GetPrevSibling() const
{
    return parent_ ? parent_->Item(index_ - 1) : nullptr;
}

RowNode *RowNode::GetNext() const
{
    if (!children_.empty())
        return Item(0);
    for (const RowNode *node = this; node; node = node->Parent()) {
        if (RowNode *sibling = node->GetNextSibling())
            return sibling;
    }
    return nullptr;
}

RowNode *RowNode::GetPrev() const
{
    RowNode *sibling = GetPrevSibling();
    return sibling ? sibling->lastDescendant() : Parent();
}

RowNode *RowNode::lastDescendant()
{
    return children_.empty() ? this : children_.back()->lastDescendant();
}

bool RowNode::HasAsParent(const RowNode *ancestor) const
{
    return Parent() && (Parent() == ancestor || Parent()->HasAsParent(ancestor));
}

void RowNode::SetHasChildren(bool promised)
{
    promisesChildren_ = promised;
    changed();
}

void RowNode::SetExpanded(bool expanded)
{
    list_.expand(*this, expanded);
}

bool RowNode::Selected() const
{
    return list_.Options().multiSelect ? selected_ : list_.FocusedNode() == this;
}

void RowNode::SetSelected(bool selected)
{
    list_.select(*this, selected);
}

void RowNode::changed()
{
    list_.nodeChanged(*this);
}

const QVariant &RowNode::cell(const TreeColumn *column) const
{
    static const QVariant empty;
    CHECK_INVARIANT(!column || column->list_ == &list_);
    return column && column->slot_ < cells_.size() ? cells_[column->slot_] : empty;
}

QVariant RowNode::GetValue(const TreeColumn *column) const
{
    return column ? column->value(cell(column)) : QVariant();
}

QString RowNode::GetAsString(const TreeColumn *column) const
{
    return column ? column->text(cell(column)) : QString();
}

Currency RowNode::GetAsCurrency(const TreeColumn *column) const
{
    return numberOf<Currency>(cell(column));
}

double RowNode::GetAsFloat(const TreeColumn *column) const
{
    return numberOf<double>(cell(column));
}

int RowNode::GetAsInteger(const TreeColumn *column) const
{
    return numberOf<int>(cell(column));
}

QDate RowNode::GetAsDate(const TreeColumn *column) const
{
    return convertValue<QDate>(cell(column)).value_or(QDate());
}

bool RowNode::GetAsBoolean(const TreeColumn *column) const
{
    return convertValue<bool>(GetValue(column)).value_or(false);
}

void RowNode::setValue(const TreeColumn *column, const QVariant &value)
{
    if (const auto cell = column ? column->toCell(value) : std::nullopt)
        list_.SetNodeText(*this, *column, *cell);
}

void RowNode::SetText(const TreeColumn *column, const QString &text)
{
    if (column)
        list_.SetNodeText(*this, *column, column->parse(text));
}
