#pragma once

#include "foundation/lists/FilterTemplate.h"
#include "screens/list_editors/DefinitionEditor.h"

class ConditionPanel;
class RowNode;
class TEdxTreeList;

/// Builds a filter: a tree of conditions and groups, over the details of the one that is focused.
///
/// The filter alone holds the state. Each command changes it, and the tree is then made again from it.
class TfrmDPropFilter : public DefinitionEditor {
public:
    static constexpr int HelpContext = 27;

    explicit TfrmDPropFilter(const DefinitionRequest &request);
    void accept() override;

protected:
    void CreateControls() override;
    bool CanAccept() override;

private:
    class ConditionRows;

    void setUpFields();
    void setUpConditions();
    Form::Item declareButtons();
    void read(const QString &fileName);
    void dropUnofferedFields(TFilterPredicates &predicates);

    /// The root is focused when `focused` is null.
    void rebuild(const TFilterPredicate *focused);
    void addRows(RowNode &parent, const TFilterPredicates &predicates);
    void focusMoved();
    /// Null on the root and on the two rows that add something.
    TFilterPredicate *current() const;
    bool isOnField() const;

    /// What a double click or Space does on the row; false when nothing.
    bool activate(const RowNode *row);
    TFilterPredicates &targetGroup();
    TFilterPredicate *newCondition(TFilterPredicates &group);
    void addCondition();
    void addGroup();
    void changeField();
    void deleteCurrent();
    void deleteAll();
    bool mayDropOn(const RowNode *target) const;
    void dropOn(const RowNode &target);

    TFilterTemplate filter_;
    TEdxTreeListDico *fields_ = nullptr;
    TEdxTreeList *conditions_ = nullptr;
    ConditionPanel *details_ = nullptr;
};

/// `mrOk` when a filter has been saved.
TModalResult EditFilter(const DefinitionRequest &request);
