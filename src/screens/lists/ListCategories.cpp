// The categories of a list window: when their tree shows, and what it does to the rows.

#include "screens/lists/ListWindow.h"

#include "controls/grids/EditableTreeList.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/messages/Prompts.h"
#include "screens/categories/CategoryTree.h"
#include "screens/search/MarkedConditions.h"
#include "screens/windows/ScreenRegistry.h"

namespace {

constexpr TextId RecordsAreHeld{23904};
constexpr TextId HeldBy{23905};
constexpr TextId MoreRecords{23906};

bool mayModifyInEveryScreen()
{
    return std::ranges::all_of(GetNavigatorClassList(), [](const NavigatorClass *screen) {
        return CheckUserRight(screen->RightsType, RightBit::Modify, true);
    });
}

void tellHeldRecords(const QList<HeldRecord> &held)
{
    constexpr int MostNamed = 15;
    QStringList lines;
    for (const HeldRecord &record : held.mid(0, MostNamed))
        lines << FormatText(HeldBy, valueAs<QString>(record.key), record.user);
    if (held.size() > MostNamed)
        lines << FormatText(MoreRecords, int(held.size()) - MostNamed);
    if (!lines.isEmpty())
        showWarning(LoadText(RecordsAreHeld) + "\n\n" + lines.join(u'\n'));
}

} // namespace

bool TfrmNDList::CategoriesAvailable() const
{
    return listTemplate_ && HasDataObject() && !dataObject()->CategoryField.isEmpty();
}

QString TfrmNDList::GetSelectedCategory() const
{
    return categories_ ? categories_->selectedId() : QString();
}

void TfrmNDList::SetShowCategories(bool show)
{
    ListProperties().SetShowCategories(show);
    const QString chosen = GetSelectedCategory();
    arrangeCategories();
    if (chosen != GetSelectedCategory())
        RefreshList();
}

void TfrmNDList::arrangeCategories()
{
    const bool wanted =
        ShowsCategories() && CategoriesAvailable() && GetAppVars().Features.testFlag(Feature::ListCategories);
    dbgrdList->Draggable = wanted;
    if (!wanted)
        return delete std::exchange(categories_, nullptr);

    if (!categories_) {
        categories_ =
            new CategoryTree({.listId = GetFormId(),
                              .recordClass = classOf(*dataObject()),
                              .grid = *dbgrdList,
                              .mayChange = !(CreationFlags() & cfNoMoveToCategory),
                              .showRows = [this] { RefreshList(); },
                              .fileSelectedRows = [this](const QString &id) { fileSelectedRows(id); }});
        categories_->menu().addSeparator();
        categories_->menu().addAction(ActionList().Find("actProperty"));
        categories_->view().SetFlat(Flat());
        splitter_->insertWidget(0, categories_);
        splitter_->setStretchFactor(1, 1);
        arrangeTabOrder();
    }
    categories_->setDescriptionVisible(ListProperties().ShowCategoriesDesc());
    const int width = ListProperties().CategoriesWidth();
    splitter_->setSizes({width, std::max(splitter_->width() - splitter_->handleWidth() - width, 1)});
}

void TfrmNDList::addCategoryCondition()
{
    if (const QString id = GetSelectedCategory(); !id.isEmpty())
        MarkedConditions(listTemplate_->Filter(), "Category")
            .add(dataObject()->CategoryField, ListProperties().ShowSubCategories() ? foBeginWith : foEqual,
                 id);
}

void TfrmNDList::fileSelectedRows(const QString &categoryId)
{
    // The rows of one list may belong to several forms, each with a right of its own.
    std::optional<int> missingRight;
    const auto mayModifyRow = [&] {
        const NavigatorClass *form = FindNavigatorClass(GetRecordFormId());
        const int right = form ? form->RightsType : rightsType();
        const bool allowed = CheckUserRight(right, RightBit::Modify, true);
        if (!allowed)
            missingRight = right;
        return allowed;
    };
    // Asking each row means reading it.
    const QVariantList keys = mayModifyInEveryScreen() ? selectedKeys() : selectedKeysWhere(mayModifyRow);
    if (!keys.isEmpty()) {
        const QList<HeldRecord> held = fileRecords(objectAs(), keys, GetFormId(), categoryId);
        Refresh();
        tellHeldRecords(held);
    }
    if (missingRight)
        CheckUserRight(*missingRight, RightBit::Modify, false);
}
