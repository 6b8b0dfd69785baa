#include "controls/grids/FieldTree.h"

#include "foundation/dictionary/Dictionary.h"
#include "foundation/dictionary/ValueKinds.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/FieldPath.h"
#include "foundation/lists/WithheldColumns.h"
#include "platform/Error.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId RootTableMissing{5088};
constexpr TextId TreeIncomplete{5089};
constexpr TextId FailureTitle{5090};
constexpr TextId DescriptionCaption{5091};
constexpr TextId NoDictionary{5092};
constexpr TextId TableMissing{5093};
constexpr TextId LinkedBy{5094};

/// A table that the user may not view is still the way to those that it refers to.
bool offersFields(const TroDicoTable &linked)
{
    return mayViewBehindLinks(linked.Name()) || std::ranges::any_of(linked.Keys(), [](const TroDicoKey *key) {
               return mayViewBehindLinks(key->RelatedTableName());
           });
}

} // namespace

class TEdxTreeListDico::Fields : public RowList {
public:
    explicit Fields(QObject *tree) : RowList(tree) {}

protected:
    bool DoCanExpandCollapse(RowNode &node, bool expanding) override
    {
        if (expanding)
            tree().loadChildren(node);
        return true;
    }

    void DoCustomDrawCell(const RowNode &node, const TreeColumn &, bool, CellLook &look) const override
    {
        if (tree().IsNodeSelected(&node) && &node != FocusedNode())
            look.color = tree().palette().color(QPalette::PlaceholderText);
    }

private:
    TEdxTreeListDico &tree() const { return *static_cast<TEdxTreeListDico *>(parent()); }
};

TEdxTreeListDico::TEdxTreeListDico(QWidget *parent)
    : TEdxTreeList(parent), ImageIndexTable(Picture::Table), ImageIndexChar(Picture::FieldChar),
      ImageIndexLongChar(Picture::FieldLongChar), ImageIndexNumeric(Picture::FieldNumeric),
      ImageIndexDate(Picture::FieldDate), ImageIndexBoolean(Picture::FieldBool)
{
    RowList &list = *::create<Fields>(this).release();
    list.SetOptions({.showHeader = false});
    list.Images = pictureIcon;
    desc_ = list.AddColumn("Desc", LoadText(DescriptionCaption));
    path_ = list.AddColumn("Path");
    isSelected_ = list.AddColumn<TECheckColumn>("IsSelected");
    isTable_ = list.AddColumn<TECheckColumn>("IsTable");
    isMemo_ = list.AddColumn<TECheckColumn>("IsMemo");
    for (TreeColumn *column : list.columns())
        column->SetVisible(column == desc_);
    setRows(&list);
}

TroCustomDictionary *TEdxTreeListDico::Dictionary() const
{
    return dictionary_;
}

void TEdxTreeListDico::SetDictionary(TroCustomDictionary *dictionary)
{
    dictionary_ = dictionary;
}

void TEdxTreeListDico::SetTable(const QString &name)
{
    if (std::exchange(table_, name.toUpper()) == name.toUpper())
        return;
    try {
        rows().updating([this] { build(); });
    } catch (const Error &error) {
        showError(error.message() + u'\n' + LoadText(TreeIncomplete), LoadText(FailureTitle));
    }
    rows().SetFocusedNode(rows().Item(0));
}

void TEdxTreeListDico::build()
{
    rows().Clear();
    if (!dictionary_)
        throw Error(LoadText(NoDictionary));
    const TroDicoTable *table = dictionary_->FindTable(table_);
    if (!table)
        throw Error(FormatText(RootTableMissing, table_));
    RowNode &root = addRow(nullptr, table->GetCaption(), u'\\' + table_, ImageIndexTable);
    SetNodeIsTable(true, &root);
    root.SetExpanded(true);
}

void TEdxTreeListDico::loadChildren(RowNode &parent)
{
    if (!IsTableNode(&parent) || parent.Count() > 0)
        return;
    if (!dictionary_)
        throw Error(LoadText(NoDictionary));
    const TroDicoTable *table = dictionary_->FindTable(GetNodeTableName(&parent));
    if (!table)
        throw Error(LoadText(TableMissing));

    const QString prefix = GetNodePath(&parent) + u'.';
    for (const TroDicoColumn *column : table->Columns()) {
        if (!column->Visible() || column->Secret() || isWithheldPath(prefix + column->Name()))
            continue;
        RowNode &row =
            addRow(&parent, column->GetCaption(), prefix + column->Name(), imageOf(column->DataType()));
        SetNodeIsMemo(column->DataType() == dtLongVarChar, &row);
    }
    for (const TroDicoKey *key : table->Keys()) {
        const TroDicoTable *related = dictionary_->FindTable(key->RelatedTableName());
        QStringList names, captions;
        for (const TroDicoKeyColumn *link : key->Columns()) {
            const TroDicoColumn *column = table->Columns().Find(link->Name());
            names << link->Name();
            captions << (column ? column->GetCaption() : link->Name());
        }
        if (!related || !related->Enabled() || names.isEmpty() || !offersFields(*related))
            continue;
        RowNode &branch = addRow(
            &parent, related->GetCaption() + " (" + LoadText(LinkedBy) + u' ' + captions.join(" + ") + u')',
            prefix + names.first() + u'\\' + related->Name(), ImageIndexTable);
        SetNodeIsTable(true, &branch);
        branch.SetHasChildren(true);
    }
}

RowNode &TEdxTreeListDico::addRow(RowNode *parent, const QString &caption, const QString &path, int image)
{
    RowNode &row = *rows().Add(parent);
    row.ImageIndex = row.SelectedIndex = image;
    SetNodeDesc(caption, &row);
    SetNodePath(path, &row);
    return row;
}

int TEdxTreeListDico::imageOf(TroDicoDataType type) const
{
    switch (valueKindOf(type)) {
    case ValueKind::Number: return ImageIndexNumeric;
    case ValueKind::Date: return ImageIndexDate;
    case ValueKind::Text: return ImageIndexChar;
    case ValueKind::Memo: return ImageIndexLongChar;
    case ValueKind::Boolean: return ImageIndexBoolean;
    case ValueKind::Binary: break;
    }
    return -1;
}

RowNode *TEdxTreeListDico::FindNode(const QString &path)
{
    RowNode *node = rows().Count() > 0 ? rows().Item(0)->Item(0) : nullptr;
    while (node && !sameText(GetNodePath(node), path)) {
        if (IsTableNode(node) && path.startsWith(GetNodePath(node) + u'.', Qt::CaseInsensitive)) {
            loadChildren(*node);
            node = node->Item(0);
        } else {
            node = node->GetNextSibling();
        }
    }
    return node;
}

QVariant TEdxTreeListDico::read(const RowNode *node, const TreeColumn *column) const
{
    const RowNode *row = node ? node : rows().FocusedNode();
    return row ? row->GetValue(column) : QVariant();
}

void TEdxTreeListDico::write(RowNode *node, const TreeColumn *column, const QVariant &value)
{
    if (RowNode *row = node ? node : rows().FocusedNode())
        row->SetValue(column, value);
}

QString TEdxTreeListDico::GetNodeDesc(const RowNode *node) const
{
    return valueAs<QString>(read(node, desc_));
}

QString TEdxTreeListDico::GetNodePath(const RowNode *node) const
{
    return valueAs<QString>(read(node, path_));
}

QString TEdxTreeListDico::GetNodeFieldName(const RowNode *node) const
{
    return PathFieldName(GetNodePath(node));
}

QString TEdxTreeListDico::GetNodeTableName(const RowNode *node) const
{
    return PathTableName(GetNodePath(node));
}

bool TEdxTreeListDico::IsNodeSelected(const RowNode *node) const
{
    return valueAs<bool>(read(node, isSelected_));
}

bool TEdxTreeListDico::IsTableNode(const RowNode *node) const
{
    return valueAs<bool>(read(node, isTable_));
}

bool TEdxTreeListDico::IsMemoNode(const RowNode *node) const
{
    return valueAs<bool>(read(node, isMemo_));
}

void TEdxTreeListDico::SetNodeDesc(const QString &value, RowNode *node)
{
    write(node, desc_, value);
}

void TEdxTreeListDico::SetNodePath(const QString &value, RowNode *node)
{
    write(node, path_, value);
}

void TEdxTreeListDico::SetNodeSelected(bool value, RowNode *node)
{
    write(node, isSelected_, value);
}

void TEdxTreeListDico::SetNodeIsTable(bool value, RowNode *node)
{
    write(node, isTable_, value);
}

void TEdxTreeListDico::SetNodeIsMemo(bool value, RowNode *node)
{
    write(node, isMemo_, value);
}

void TEdxTreeListDico::SelectAll(bool value)
{
    for (RowNode *node = rows().Item(0); node; node = node->GetNext())
        SetNodeSelected(value, node);
}
