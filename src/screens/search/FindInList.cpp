#include "screens/search/FindInList.h"

#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/tools/TextTools.h"
#include "platform/messages/Prompts.h"
#include "screens/search/MarkedConditions.h"

namespace {

constexpr TextId MatchCount{560};
constexpr TextId NothingFound{561};
constexpr TextId FieldMissing{562};
constexpr TextId OperatorMissing{563};
constexpr TextId ValueMissing{564};

QList<SearchField> searchFieldsOf(const TListTemplate &list)
{
    QList<SearchField> fields;
    for (const TListColumn *column : list.Columns()) {
        if (const SearchField field = SearchField::of(*column); !field.caption.isEmpty())
            fields << field;
    }
    return fields;
}

FindCriteria proposalFor(const TFindObject &finder, const QString &fieldName)
{
    const TListColumn *column = finder.Template().FindColumnByFieldName(fieldName);
    if (!column || column->Name() == finder.criteria().field)
        return finder.criteria();
    return {.field = column->Name(), .comparison = finder.criteria().comparison};
}

} // namespace

TFindObject::TFindObject(const TListTemplate &list, std::function<bool(const QVariant &)> onFound)
    : list_(list), OnFound(std::move(onFound)), matches_(GetAppDatabase().CreateDataSet())
{
}

TFindObject::~TFindObject() = default;

void TFindObject::setCriteria(const FindCriteria &criteria)
{
    modified_ = modified_ || criteria != criteria_;
    hasFound_ = hasFound_ && criteria == criteria_;
    criteria_ = criteria;
}

bool TFindObject::Validate()
{
    const auto &[field, comparison, value, value2] = criteria_;
    if (field.isEmpty())
        lastError_ = LoadText(FieldMissing);
    else if (comparison == foNone)
        lastError_ = LoadText(OperatorMissing);
    else if ((takesValue(comparison) && isNothing(value)) || (takesRange(comparison) && isNothing(value2)))
        lastError_ = LoadText(ValueMissing);
    else
        lastError_.clear();
    return lastError_.isEmpty();
}

bool TFindObject::Prepare()
{
    if (!modified_)
        return true;
    TListTemplate keys(list_.MasterTable());
    keys.followRightsOf(list_);
    for (const QString &name : ListToStrings(list_.GetKeyFields()))
        keys.Columns().Add(list_.FindColumnByFieldName(name)->Name());
    keys.Columns().SetDistinct(list_.Columns().Distinct());
    keys.Order().Assign(list_.Order());
    // The program's conditions stay apart from the user's, so that no OR of his widens them.
    keys.Filter().Assign(list_.Filter());
    keys.Filter()
        .Predicates()
        .AddPredicate(criteria_.field, filterText(criteria_.value), criteria_.comparison,
                      filterText(criteria_.value2))
        ->SetSystem(true);

    const BusyCursor busy;
    keyFields_ = keys.GetKeyFields();
    onMatch_ = false;
    matches_->close();
    modified_ = !keyFields_.isEmpty() && !GetAppDatabase().OpenListDataSet(*matches_, keys);
    return !modified_;
}

bool TFindObject::move(FindStep step)
{
    const bool isNew = !std::exchange(onMatch_, true);
    if (step == FindStep::First || (isNew && step == FindStep::Next))
        matches_->setCurrentRow(-1); // as `first`, without reading all keys
    else if (step == FindStep::Last || isNew)
        matches_->last();
    else if (step == FindStep::Next ? matches_->atEnd() : matches_->atBeginning())
        return false;
    else if (step == FindStep::Next)
        matches_->next();
    else
        matches_->prior();
    return true;
}

bool TFindObject::go(FindStep step)
{
    if (!Prepare() || (!matches_->isEmpty() && !move(step)))
        return false;
    const QVariantList key = matches_->isEmpty() ? QVariantList() : matches_->values(matches_->currentRow());
    hasFound_ = !key.isEmpty() && OnFound(key.size() == 1 ? key.first() : QVariant(key));
    if (!hasFound_)
        showInformation(LoadText(NothingFound));
    return hasFound_;
}

bool TFindObject::SyncTo(const QVariant &key)
{
    const bool found = Prepare() && !matches_->isEmpty() && matches_->locate(keyFields_, key);
    onMatch_ = onMatch_ || found;
    return found;
}

int TFindObject::matchCount() const
{
    return matches_->rowCount();
}

TfrmDFind::TfrmDFind(TFindObject &finder, const QString &fieldName)
    : FindDialog(searchFieldsOf(finder.Template()), proposalFor(finder, fieldName)), finder_(finder)
{
}

QString TfrmDFind::GetCaption() const
{
    return tr("Rechercher");
}

void TfrmDFind::search(const FindCriteria &criteria, FindStep step)
{
    finder_.setCriteria(criteria);
    if (!finder_.Validate())
        showWarning(finder_.LastError());
    else if (finder_.go(step))
        setWindowTitle(GetCaption() + " - " + FormatText(MatchCount, finder_.matchCount()));
}

TModalResult ShowFindDialog(TFindObject &finder, const QString &fieldName)
{
    return create<TfrmDFind>(finder, fieldName)->ShowModal();
}
