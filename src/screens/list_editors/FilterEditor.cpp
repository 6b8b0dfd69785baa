#include "screens/list_editors/FilterEditor.h"

#include "controls/grids/FieldTree.h"
#include "foundation/lists/DefinitionRules.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/list_editors/ButtonColumn.h"
#include "screens/list_editors/ConditionPanel.h"
#include "widgets/editing/EditKeys.h"

#include <QKeyEvent>

namespace {

constexpr TextId DeleteCaption{37};
constexpr TextId OfAnotherList{803};
constexpr TextId RootCaption{804};
constexpr TextId AddConditionCaption{805};
constexpr TextId AddGroupCaption{806};
constexpr TextId FieldNotOffered{810};
constexpr TextId LeaveEmptyFilter{811};
constexpr TextId NewName{813};
constexpr TextId NamePrompt{814};

/// The rows of the top level.
enum TopRow { Root, AddsCondition, AddsGroup };

TFilterPredicate *predicateOf(const RowNode *row)
{
    return row ? row->Data.value<TFilterPredicate *>() : nullptr;
}

bool isPlaceholder(const RowNode &row)
{
    return !row.Parent() && row.Index() != Root;
}

} // namespace

class TfrmDPropFilter::ConditionRows : public RowList {
public:
    using RowList::RowList;

    /// Cut short, a negated condition would read as its opposite.
    CellHeight DoCalcRowLineHeight(const RowNode &, const TreeColumn &) const override
    {
        return CellHeight::WrappedText;
    }

protected:
    void DoCustomDrawCell(const RowNode &row, const TreeColumn &, bool, CellLook &look) const override
    {
        // The focused row stays plain, since no colour would be read on its highlight.
        if (&row == FocusedNode())
            return;
        if (const TFilterPredicate *predicate = predicateOf(&row)) {
            look.text = predicate->GetDisplayText(true);
            look.markup = true;
        } else if (isPlaceholder(row)) {
            look.color = static_cast<QWidget *>(parent())->palette().color(QPalette::PlaceholderText);
        }
    }
};

TfrmDPropFilter::TfrmDPropFilter(const DefinitionRequest &request)
    : DefinitionEditor(DefinitionKind::Filter, request,
                       {::tr("Paramétrage des filtres"), NewName, NamePrompt}),
      filter_(request.masterTable)
{
}

void TfrmDPropFilter::CreateControls()
{
    setUpFields();
    setUpConditions();
    TEAction &change = addCommand(
        "actChangeField", tr("Changer le champs"), Picture::ArrowRight, [this] { changeField(); },
        [this] { return current() && !current()->IsGroup() && isOnField(); });
    details_ = new ConditionPanel(change, isReadOnly(), this);
    details_->OnChange = [this] {
        RowList &rows = conditions_->rows();
        rows.FocusedNode()->SetValue(rows.columns().first(), current()->GetDisplayText());
    };

    using namespace Form;
    addContent(Stack{Row{titled(tr("Liste des champs :"), *fields_).stretch(2),
                         Stack{spacer(), declareButtons(), spacer()}.stretch(0),
                         titled(tr("Conditions :"), *conditions_).stretch(3)}
                         .grow(),
                     control(details_).wide().stretch()}
                   .grow());
    addValidateCancel([this] { return filter_.Predicates().Count() > 0; });
    ActiveControl = fields_;

    load([this](const QString &fileName) { read(fileName); });
    rebuild(nullptr);
}

void TfrmDPropFilter::setUpFields()
{
    fields_ = makeFieldTree();
    // Where no condition is marked, the field begins one.
    const auto take = [this] {
        return ActionList().Find("actChangeField")->Execute() || ActionList().Find("actAjouter")->Execute();
    };
    fields_->OnDblClick = [take](RowNode &, TreeColumn *) { take(); };
    fields_->OnKeyDown = [take](QKeyEvent &key) {
        return (key.key() == Qt::Key_Space || IsPlainEnter(key)) && take();
    };
}

void TfrmDPropFilter::setUpConditions()
{
    conditions_ = new TEdxTreeList(this);
    RowList &rows = *::create<ConditionRows>(conditions_).release();
    rows.SetOptions({.rowSelect = true, .rowAutoHeight = true, .showHeader = false, .showRoot = false});
    rows.AddColumn("Condition");
    rows.OnChangeNode = [this](RowList &, RowNode *, RowNode *) { focusMoved(); };
    conditions_->setRows(&rows);
    conditions_->setObjectName("dxtFilters");
    conditions_->SetFlat(fields_->IsFlat());
    conditions_->Draggable = !isReadOnly();
    conditions_->OnDragOver = [this](CellView &source, RowNode *target) {
        return &source == conditions_ && mayDropOn(target);
    };
    conditions_->OnDragDrop = [this](CellView &, RowNode *target) { dropOn(*target); };
    conditions_->OnDblClick = [this](RowNode &row, TreeColumn *) { activate(&row); };
    conditions_->OnKeyDown = [this](QKeyEvent &key) {
        return key.key() == Qt::Key_Space && activate(conditions_->rows().FocusedNode());
    };

    auto *menu = new TEPopupMenu(this);
    AddActionMenuItem(*menu,
                      addCommand("actAddCondition", LoadText(AddConditionCaption), Picture::Append,
                                 [this] { addCondition(); }),
                      {}, Qt::CTRL | Qt::Key_Insert);
    AddActionMenuItem(*menu, addCommand("actAddGroup", LoadText(AddGroupCaption), -1, [this] { addGroup(); }),
                      {}, Qt::CTRL | Qt::SHIFT | Qt::Key_Insert);
    AddActionMenuItem(*menu,
                      addCommand(
                          "actDeleteRow", LoadText(DeleteCaption), Picture::Delete,
                          [this] { deleteCurrent(); }, [this] { return current() != nullptr; }),
                      {}, Qt::CTRL | Qt::Key_Delete);
    conditions_->SetPopupMenu(menu);
}

Form::Item TfrmDPropFilter::declareButtons()
{
    return buttonColumn({&addCommand(
                             "actAjouter", tr("&Ajouter"), Picture::ArrowRight, [this] { addCondition(); },
                             [this] { return isOnField(); }),
                         &addCommand(
                             "actSupprimer", tr("&Supprimer"), Picture::ArrowLeft,
                             [this] { deleteCurrent(); }, [this] { return current() != nullptr; }),
                         &addCommand(
                             "actToutSupprimer", tr("&Tout supprimer"), Picture::Delete,
                             [this] { deleteAll(); }, [this] { return filter_.Predicates().Count() > 0; })});
}

void TfrmDPropFilter::read(const QString &fileName)
{
    loadDefinition(filter_, fileName);
    if (filter_.ListType() != request_.listId) {
        filter_.Clear();
        throw Error(LoadText(OfAnotherList));
    }
    // In one filter, conditions of the program and of the user would not combine as the tree shows them.
    filter_.SetPredicatesSystem(false);
    dropUnofferedFields(filter_.Predicates());
}

void TfrmDPropFilter::dropUnofferedFields(TFilterPredicates &predicates)
{
    for (int index = predicates.Count() - 1; index >= 0; --index) {
        TFilterPredicate &predicate = *predicates.GetItem(index);
        if (predicate.IsGroup()) {
            dropUnofferedFields(predicate.GroupPredicates());
        } else if (!fields_->FindNode(predicate.Expression1())) {
            showWarning(FormatText(FieldNotOffered, predicate.Expression1()));
            predicates.Delete(index);
        }
    }
}

// The tree

void TfrmDPropFilter::rebuild(const TFilterPredicate *focused)
{
    RowList &rows = conditions_->rows();
    rows.updating([&] {
        rows.Clear();
        for (const QString &caption :
             {LoadText(RootCaption), QString("< " + LoadText(AddConditionCaption) + " >"),
              QString("< " + LoadText(AddGroupCaption) + " >")})
            rows.Add()->SetValue(rows.columns().first(), caption);
        addRows(*rows.Item(Root), filter_.Predicates());

        RowNode *row = rows.Item(Root);
        while (predicateOf(row) != focused)
            row = row->GetNext();
        rows.SetFocusedNode(row);
    });
}

void TfrmDPropFilter::addRows(RowNode &parent, const TFilterPredicates &predicates)
{
    RowList &rows = conditions_->rows();
    for (TFilterPredicate *predicate : predicates) {
        RowNode &row = *rows.Add(&parent);
        row.Data = QVariant::fromValue(predicate);
        row.SetValue(rows.columns().first(), predicate->GetDisplayText());
        if (predicate->IsGroup())
            addRows(row, predicate->GroupPredicates());
    }
    parent.SetExpanded(true);
}

void TfrmDPropFilter::focusMoved()
{
    TFilterPredicate *predicate = current();
    details_->showPredicate(predicate);
    if (RowNode *field = predicate ? fields_->FindNode(predicate->Expression1()) : nullptr) {
        fields_->rows().MakeVisible(*field);
        fields_->rows().SetFocusedNode(field);
    }
}

TFilterPredicate *TfrmDPropFilter::current() const
{
    return predicateOf(conditions_->rows().FocusedNode());
}

bool TfrmDPropFilter::isOnField() const
{
    return fields_->rows().FocusedNode() && !fields_->IsTableNode();
}

// Commands

bool TfrmDPropFilter::activate(const RowNode *row)
{
    if (!row || row->Parent() || isReadOnly())
        return false;
    row->Index() == AddsGroup ? addGroup() : addCondition();
    return true;
}

TFilterPredicates &TfrmDPropFilter::targetGroup()
{
    TFilterPredicate *predicate = current();
    if (!predicate)
        return filter_.Predicates();
    return predicate->IsGroup() ? predicate->GroupPredicates() : predicate->GetPredicates();
}

TFilterPredicate *TfrmDPropFilter::newCondition(TFilterPredicates &group)
{
    const RowNode *table = fields_->rows().Item(0);
    CHECK_INVARIANT(table && table->Count() > 0);
    TFilterPredicate *condition = group.Add();
    setConditionField(*condition, fields_->GetNodePath(isOnField() ? nullptr : table->Item(0)));
    return condition;
}

void TfrmDPropFilter::addCondition()
{
    if (details_->commit())
        rebuild(newCondition(targetGroup()));
}

void TfrmDPropFilter::addGroup()
{
    if (!details_->commit())
        return;
    TFilterPredicates &members = targetGroup().addGroup()->GroupPredicates();
    const TFilterPredicate *first = newCondition(members);
    newCondition(members);
    rebuild(first);
}

void TfrmDPropFilter::changeField()
{
    if (!details_->commit())
        return;
    setConditionField(*current(), fields_->GetFocusedPath());
    rebuild(current());
}

void TfrmDPropFilter::deleteCurrent()
{
    const RowNode &row = *conditions_->rows().FocusedNode();
    const TFilterPredicate *neighbour = predicateOf(row.GetNextSibling()   ? row.GetNextSibling()
                                                    : row.GetPrevSibling() ? row.GetPrevSibling()
                                                                           : row.Parent());
    // It ends only once no row shows it any more.
    TFilterPredicates deleted;
    current()->moveTo(deleted);
    rebuild(neighbour);
}

void TfrmDPropFilter::deleteAll()
{
    conditions_->rows().Clear();
    details_->showPredicate(nullptr);
    filter_.Clear();
    rebuild(nullptr);
}

bool TfrmDPropFilter::mayDropOn(const RowNode *target) const
{
    const RowNode *dragged = conditions_->rows().FocusedNode();
    return current() && target && !isPlaceholder(*target) && target != dragged &&
           !target->HasAsParent(dragged);
}

void TfrmDPropFilter::dropOn(const RowNode &target)
{
    TFilterPredicate *moved = current(), *other = predicateOf(&target);
    if (!other) {
        moved->moveTo(filter_.Predicates());
    } else if (other->IsGroup()) {
        moved->moveTo(other->GroupPredicates());
    } else {
        // First to the end, where it no longer counts in the index of the other.
        moved->moveTo(other->GetPredicates());
        moved->moveTo(other->GetPredicates(), other->Index());
    }
    rebuild(moved);
}

// Saving

void TfrmDPropFilter::accept()
{
    guarded([this] {
        if (details_->commit())
            DefinitionEditor::accept();
    });
}

bool TfrmDPropFilter::CanAccept()
{
    TFilterTemplate saved(request_.masterTable);
    saved.Predicates().Assign(filter_.Predicates());
    saved.SetListType(request_.listId);
    removeEmptyGroups(saved.Predicates());
    if (saved.Predicates().Count() > 0)
        return save([&](const QString &fileName) { saved.SaveToFile(fileName); });

    if (ask({.text = LoadText(LeaveEmptyFilter),
             .kind = MessageKind::Warning,
             .buttons = Answer::Yes | Answer::No}) == Answer::Yes)
        reject();
    return false;
}

TModalResult EditFilter(const DefinitionRequest &request)
{
    return create<TfrmDPropFilter>(request)->ShowModal();
}
