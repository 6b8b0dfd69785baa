#include "foundation/lists/FilterTemplate.h"

#include "foundation/dictionary/DictionaryColumns.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/lists/PathColumns.h"
#include "platform/messages/Prompts.h"

#include <QScopeGuard>

namespace {

constexpr TextId And{40};
constexpr TextId Or{41};
constexpr TextId PredicateDropped{628};
constexpr TextId IsNotMet{630};
constexpr TextId NegatedGroup{631};
constexpr TextId Group{632};

/// From `foEqual` on.
constexpr TextId OperatorCaptions[] = {TextId{581}, TextId{582}, TextId{583}, TextId{584}, TextId{585},
                                       TextId{586}, TextId{587}, TextId{588}, TextId{589}, TextId{590},
                                       TextId{591}, TextId{592}, TextId{593}, TextId{594}, TextId{595},
                                       TextId{596}, TextId{597}, TextId{598}, TextId{1517}};

void setSystem(const TFilterPredicates &predicates, bool system)
{
    for (TFilterPredicate *predicate : predicates) {
        predicate->SetSystem(system);
        setSystem(predicate->GroupPredicates(), system);
    }
}

void removeInvalid(TFilterPredicates &predicates, bool warn)
{
    for (int i = predicates.Count() - 1; i >= 0; --i) {
        TFilterPredicate &predicate = *predicates.GetItem(i);
        if (predicate.IsGroup()) {
            removeInvalid(predicate.GroupPredicates(), warn);
        } else if (const TroDicoColumn *column = findPathColumn(predicate.Expression1());
                   !column || column->Secret()) {
            if (warn)
                showWarning(FormatText(PredicateDropped, predicate.Expression1()));
            predicates.Delete(i);
        }
    }
}

} // namespace

/// What the file of a filter holds.
class TFilterTemplateCpnt : public QObject {
    Q_OBJECT
    Q_PROPERTY(ObjectCollection *Predicates READ predicates)
    Q_PROPERTY(int ListType READ listType WRITE setListType)
    Q_PROPERTY(bool System READ system WRITE setSystem)
    Q_PROPERTY(QString UserID READ userID WRITE setUserID)
    Q_PROPERTY(QString MasterTable READ masterTable WRITE setMasterTable)
    Q_CLASSINFO("default:ListType", "-1")
    Q_CLASSINFO("default:System", "True")

public:
    explicit TFilterTemplateCpnt(TFilterTemplate &filter) : filter_(filter) {}

private:
    ObjectCollection *predicates() { return &filter_.Predicates(); }
    int listType() const { return filter_.ListType(); }
    void setListType(int type) { filter_.SetListType(type); }
    bool system() const { return filter_.System(); }
    void setSystem(bool system) { filter_.SetSystem(system); }
    QString userID() const { return filter_.UserID(); }
    void setUserID(const QString &user) { filter_.SetUserID(user); }
    QString masterTable() const { return filter_.MasterTable(); }
    void setMasterTable(const QString &table) { filter_.SetMasterTable(table); }

    TFilterTemplate &filter_;
};

QString GetFilterOperatorCaption(TFilterOperator op)
{
    return op >= foEqual && op <= foIn ? LoadText(OperatorCaptions[op - foEqual]) : QString();
}

QString GetBooleanOperatorCaption(TFilterBooleanOperator op)
{
    return LoadText(op == boOr ? Or : And);
}

TFilterPredicates::~TFilterPredicates()
{
    Clear();
}

TFilterPredicate *TFilterPredicates::Add()
{
    return items_.emplaceBack(new TFilterPredicate(*this));
}

TFilterPredicate *TFilterPredicates::AddPredicate(const QString &expression1, const QString &expression2,
                                                  TFilterOperator op, const QString &expression3,
                                                  TFilterBooleanOperator booleanOperator, bool negation,
                                                  bool system)
{
    TFilterPredicate *predicate = Add();
    predicate->SetExpression1(expression1);
    predicate->SetExpression2(expression2);
    predicate->SetOperator(op);
    predicate->SetExpression3(expression3);
    predicate->SetBooleanOperator(booleanOperator);
    predicate->SetNegation(negation);
    predicate->SetSystem(system);
    return predicate;
}

TFilterPredicate *TFilterPredicates::addGroup(TFilterBooleanOperator booleanOperator, bool system)
{
    TFilterPredicate *group = Add();
    group->SetIsGroup(true);
    group->SetBooleanOperator(booleanOperator);
    group->SetSystem(system);
    return group;
}

void TFilterPredicates::Delete(int index)
{
    delete GetItem(index);
    items_.removeAt(index);
}

void TFilterPredicates::Clear()
{
    qDeleteAll(std::exchange(items_, {}));
}

void TFilterPredicates::Assign(const TFilterPredicates &source)
{
    if (&source == this)
        return;
    Clear();
    for (const TFilterPredicate *predicate : source)
        Add()->Assign(*predicate);
}

TFilterPredicate *TFilterPredicates::GetItem(int index) const
{
    CHECK_INVARIANT(index >= 0 && index < Count());
    return items_[index];
}

TFilterPredicate *TFilterPredicates::FindByTag(int tag) const
{
    const auto found = std::ranges::find(items_, tag, &TFilterPredicate::Tag);
    return found == items_.end() ? nullptr : *found;
}

TFilterTemplate *TFilterPredicates::GetFilterTemplate() const
{
    return group_ ? group_->GetPredicates().GetFilterTemplate() : filter_;
}

QObject *TFilterPredicates::itemAt(int index) const
{
    return GetItem(index);
}

QObject *TFilterPredicates::addItem()
{
    return Add();
}

void TFilterPredicate::SetExpression1(const QString &path)
{
    const TFilterTemplate *filter = holder_->GetFilterTemplate();
    const QString table = filter ? filter->MasterTable() : QString();
    expression1_ = (table.isEmpty() ? path : QualifyFieldPath(path, table)).toUpper();
}

void TFilterPredicate::Assign(const TFilterPredicate &source)
{
    SetBooleanOperator(source.BooleanOperator());
    SetExpression1(source.expression1_);
    SetExpression2(source.Expression2());
    SetExpression3(source.Expression3());
    SetNegation(source.Negation());
    SetOperator(source.Operator());
    SetSystem(source.System());
    SetIsGroup(source.IsGroup());
    members_.Assign(source.members_);
}

int TFilterPredicate::Index() const
{
    return int(holder_->items_.indexOf(this));
}

bool TFilterPredicate::moveTo(TFilterPredicates &target, int index)
{
    for (const TFilterPredicate *group = target.group_; group; group = group->holder_->group_) {
        if (group == this)
            return false;
    }
    holder_->items_.removeAt(Index());
    holder_ = &target;
    target.items_.insert(index < 0 ? target.Count() : std::min(index, target.Count()), this);
    return true;
}

QString TFilterPredicate::GetColumnCaption() const
{
    return requirePathColumn(expression1_).GetCaption();
}

QString TFilterPredicate::GetDisplayText(bool html) const
{
    const auto plain = [html](const QString &text) { return html ? text.toHtmlEscaped() : text; };
    const auto coloured = [&](const char *colour, const QString &text) {
        return html ? "<FONT Color=\"" + QString(colour) + "\">" + plain(text) + "</FONT>" : text;
    };

    QString text = Index() > 0 ? coloured("clBlue", GetBooleanOperatorCaption()) + u' ' : QString();
    if (IsGroup()) {
        return text + (Negation() ? coloured("clBlack", LoadText(NegatedGroup)) + u' ' +
                                        coloured("clRed", LoadText(IsNotMet))
                                  : plain(LoadText(Group)));
    }

    text += plain(GetColumnCaption()) + u' ' + coloured("clBlue", GetOperatorCaption());
    if (Operator() < foIsNull || Operator() > foIsFalse)
        text += u' ' + plain(Expression2());
    if (Operator() == foBetween || Operator() == foNotBetween)
        text += coloured("clBlue", u' ' + LoadText(And) + u' ') + plain(Expression3());
    if (Negation())
        text += coloured("clRed", ", " + LoadText(IsNotMet));
    return text;
}

QString TFilterTemplate::MasterTable() const
{
    return masterTable_.isEmpty() && owner_ ? owner_->MasterTable() : masterTable_;
}

void TFilterTemplate::Assign(const TFilterTemplate &source)
{
    predicates_.Assign(source.predicates_);
    listType_ = source.listType_;
    system_ = source.system_;
    userID_ = source.userID_;
}

void TFilterTemplate::assignKind(const TFilterTemplate &source, bool system, bool clearFirst)
{
    CHECK_INVARIANT(&source != this);
    if (clearFirst)
        clearKind(system);
    for (const TFilterPredicate *predicate : source.predicates_) {
        if (predicate->System() == system)
            predicates_.Add()->Assign(*predicate);
    }
}

void TFilterTemplate::clearKind(bool system)
{
    for (int i = predicates_.Count() - 1; i >= 0; --i) {
        if (predicates_.GetItem(i)->System() == system)
            predicates_.Delete(i);
    }
}

void TFilterTemplate::SetPredicatesSystem(bool system)
{
    setSystem(predicates_, system);
}

void TFilterTemplate::RemoveInvalidPredicates(bool warn)
{
    removeInvalid(predicates_, warn);
}

void TFilterTemplate::LoadFromFile(const QString &fileName, bool keepSystem)
{
    TFilterTemplate kept;
    if (keepSystem)
        kept.AssignSystemPredicates(*this, true);
    const auto restore = qScopeGuard([&] { AssignSystemPredicates(kept, false); });

    Clear();
    TFilterTemplateCpnt stored(*this);
    try {
        loadObjectFile(fileName, stored);
    } catch (...) {
        // Half a filter would show other rows than its name promises.
        Clear();
        throw;
    }
}

void TFilterTemplate::SaveToFile(const QString &fileName) const
{
    // Writing only reads the wrapper's properties.
    saveObjectFile(fileName, TFilterTemplateCpnt(const_cast<TFilterTemplate &>(*this)));
}

#include "FilterTemplate.moc"
