#include "screens/list_editors/FieldPicker.h"

#include "controls/grids/FieldTree.h"
#include "foundation/NamedCollections.h"
#include "foundation/dictionary/DictionaryColumns.h"
#include "foundation/lists/DefinitionRules.h"
#include "foundation/lists/PathColumns.h"
#include "platform/values/Collation.h"
#include "screens/list_editors/ButtonColumn.h"

#include <QKeyEvent>

namespace {

QString pathOf(const RowNode *row)
{
    return row ? row->Data.toString() : QString();
}

} // namespace

class FieldPicker::PickedRows : public RowList {
public:
    explicit PickedRows(FieldPicker *picker) : RowList(picker->list_), picker_(*picker) {}

protected:
    void DoCustomDrawCell(const RowNode &row, const TreeColumn &, bool, CellLook &look) const override
    {
        if (&row != FocusedNode() && picker_.isGreyed(pathOf(&row)))
            look.color = picker_.palette().color(QPalette::PlaceholderText);
    }

private:
    const FieldPicker &picker_;
};

Form::Item FieldPicker::declarePicker(const QList<QAction *> &moreCommands)
{
    setUpTree();
    setUpList();
    TEAction &add = addCommand(
        "actAdd", tr("&Ajouter"), Picture::ArrowRight, [this] { pickAndMoveOn(); },
        [this] { return mayPickFocusedField(); });
    TEAction &remove = addCommand(
        "actDelete", tr("&Supprimer"), Picture::ArrowLeft, [this] { removeRow(list_->rows().FocusedNode()); },
        [this] { return !currentPath().isEmpty(); });
    TEAction &removeAll = addCommand(
        "actDeleteAll", tr("&Tout supprimer"), Picture::Delete,
        [this] {
            removeAllFields();
            refill();
        },
        [this] { return list_->rows().Count() > 0; });
    ActiveControl = tree_;

    using namespace Form;
    return Row{
        titled(tr("Liste des champs :"), *tree_).stretch(1),
        Stack{spacer(), buttonColumn(QList<QAction *>{&add, &remove, &removeAll} + moreCommands), spacer()}
            .stretch(0),
        titled(tr("Champs sélectionnés :"), *list_).stretch(1)}
        .grow();
}

void FieldPicker::setUpTree()
{
    tree_ = makeFieldTree();
    tree_->Draggable = !isReadOnly();
    tree_->OnDblClick = [this](RowNode &, TreeColumn *) { pickFocusedField(); };
    tree_->OnKeyDown = [this](QKeyEvent &key) {
        if (key.key() == Qt::Key_Space)
            toggleFocusedField();
        return key.key() == Qt::Key_Space;
    };
}

void FieldPicker::setUpList()
{
    list_ = new TEdxTreeList(this);
    RowList &rows = *::create<PickedRows>(this).release();
    rows.SetOptions({.rowSelect = true, .showHeader = false, .showLines = false, .showRoot = false});
    rows.Images = pictureIcon;
    rows.AddColumn("Desc");
    rows.OnChangeNode = [this](RowList &, RowNode *, RowNode *) { showProperties(); };
    list_->setRows(&rows);
    list_->setObjectName("tlsColumns");
    list_->SetFlat(tree_->IsFlat());
    list_->Draggable = !isReadOnly();
    list_->OnDragOver = [this](CellView &source, RowNode *) {
        return &source == list_ || (&source == tree_ && mayPickFocusedField());
    };
    list_->OnDragDrop = [this](CellView &source, RowNode *target) { dropOn(source, target); };
    list_->OnKeyDown = [this](QKeyEvent &key) {
        const bool removes = key.key() == Qt::Key_Delete || key.key() == Qt::Key_Backspace;
        if (removes)
            removeRow(list_->rows().FocusedNode());
        return removes;
    };
}

void FieldPicker::refill()
{
    RowList &rows = list_->rows();
    tree_->SelectAll(false);
    rows.updating([&] {
        rows.Clear();
        for (const QString &path : pickedPaths())
            addRow(path, nullptr);
        rows.SetFocusedNode(rows.Item(0));
    });
    showProperties();
}

QString FieldPicker::currentPath() const
{
    return pathOf(list_->rows().FocusedNode());
}

bool FieldPicker::mayPickFocusedField() const
{
    return !isReadOnly() && tree_->rows().FocusedNode() && !tree_->IsTableNode() &&
           !tree_->IsNodeSelected() && (takesMemos() || !tree_->IsMemoNode());
}

RowNode &FieldPicker::addRow(const QString &path, RowNode *before)
{
    RowNode &row = *list_->rows().Insert(before);
    row.Data = path;
    row.ImageIndex = tree_->imageOf(requirePathColumn(path).DataType());
    row.SetValue(list_->rows().columns().first(), describePath(path, request_.masterTable));
    if (RowNode *field = tree_->FindNode(path))
        tree_->SetNodeSelected(true, field);
    return row;
}

void FieldPicker::pickFocusedField(RowNode *before)
{
    if (!mayPickFocusedField())
        return;
    addField(tree_->GetFocusedPath());
    RowNode &row = addRow(tree_->GetFocusedPath(), before);
    renumber();
    list_->rows().SetFocusedNode(&row);
}

void FieldPicker::pickAndMoveOn()
{
    pickFocusedField();
    if (RowNode *next = tree_->nodeAt(tree_->lineOf(tree_->rows().FocusedNode()) + 1))
        tree_->rows().SetFocusedNode(next);
}

void FieldPicker::toggleFocusedField()
{
    if (!tree_->IsNodeSelected())
        return pickFocusedField();
    for (RowNode *row : list_->rows().nodes()) {
        if (sameText(pathOf(row), tree_->GetFocusedPath()))
            return removeRow(row);
    }
}

void FieldPicker::removeRow(RowNode *row)
{
    if (!row || isReadOnly())
        return;
    const QString path = pathOf(row);
    list_->rows().Delete(row);
    removeField(path);
    if (RowNode *field = tree_->FindNode(path))
        tree_->SetNodeSelected(false, field);
    showProperties();
}

void FieldPicker::dropOn(const CellView &source, RowNode *target)
{
    if (&source == tree_)
        return pickFocusedField(target);
    list_->rows().Move(*list_->rows().FocusedNode(), target);
    renumber();
}

void FieldPicker::renumber()
{
    for (const RowNode *row : list_->rows().nodes())
        fields().itemAt(fields().IndexOf(pathOf(row)))->SetIndex(row->Index());
}
