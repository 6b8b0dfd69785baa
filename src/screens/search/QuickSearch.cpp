#include "screens/search/QuickSearch.h"

#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/builder/FormBuilder.h"
#include "screens/search/MarkedConditions.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/grid/DataGrid.h"

#include <QApplication>
#include <QBoxLayout>
#include <QScopedValueRollback>

namespace {

constexpr TextId Yes{464};
constexpr TextId No{465};
constexpr char Mark[] = "#!";
constexpr int LongestText = 100;

} // namespace

QuickSearch::QuickSearch(TListTemplate &list, std::function<void()> reopen)
    : list_(list), reopen_(std::move(reopen)), SearchColumnEdit(new TEImageEdit),
      SearchOperatorEdit(new TEImageEdit), value_(new SearchValueEdit("searchValue"))
{
    for (const TFilterOperator comparison : {foLike, foBeginWith, foEqual})
        SearchOperatorEdit->AddIntItem(comparison, GetFilterOperatorCaption(comparison));
    SearchOperatorEdit->setAccessibleName(::tr("Opérateur"));

    using namespace Form;
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(build(Row{control(::tr("Rechercher"), SearchColumnEdit).named("searchColumn").width(22),
                                control(SearchOperatorEdit).named("searchOperator").width(16),
                                control(value_).stretch(0), spacer()}));

    pause_.setSingleShot(true);
    pause_.setInterval(PauseMilliseconds);
    connect(&pause_, &QTimer::timeout, this, [this] { whenFree(this, [this] { ApplyQuickSearch(); }); });
    value_->OnChange = [this] { pause_.start(); };
    SearchColumnEdit->OnChange = [this](QObject *) { RebuildSearchEditor(); };
    SearchOperatorEdit->OnChange = [this](QObject *) { ApplyQuickSearch(); };
}

void QuickSearch::FillSearchColumns(const DataGrid &grid)
{
    {
        const QScopedValueRollback busy(SearchBusy, true);
        SearchColumnEdit->Clear();
        for (const GridColumn &column : grid.Columns())
            SearchColumnEdit->AddItem(column.FieldName, column.Caption);
        if (const TListColumn *preview = list_.FindColumnByFieldName(grid.Options().PreviewFieldName))
            SearchColumnEdit->AddItem(preview->FieldAlias(), SearchField::of(*preview).caption);
        SearchColumnEdit->SetItemIndex(0);
    }
    RebuildSearchEditor();
}

void QuickSearch::RebuildSearchEditor()
{
    if (SearchBusy)
        return;
    showEditorOfColumn();
    ApplyQuickSearch();
}

void QuickSearch::showEditorOfColumn()
{
    const QScopedValueRollback busy(SearchBusy, true);
    const TListColumn *column = list_.FindColumnByFieldName(SearchColumnEdit->Value());
    // A user's own statement takes no condition.
    field_ = column && column->Visible() && !list_.UserQuery() ? SearchField::of(*column) : SearchField();
    isYesOrNo_ = field_.kind == ValueKind::Boolean && field_.choices.isEmpty();
    if (isYesOrNo_)
        field_.choices = {{"1", LoadText(Yes)}, {"0", LoadText(No)}};
    value_->setField(field_);

    const bool isText = value_->textEdit() != nullptr;
    SearchOperatorEdit->setEnabled(isText);
    SearchOperatorEdit->SetValueInt(isText ? foBeginWith : foEqual);
}

bool QuickSearch::setSearch(const QString &column, TFilterOperator comparison, const QString &text)
{
    if (!SearchColumnEdit->Values().contains(column))
        return false;
    const QScopedValueRollback busy(SearchBusy, true);
    SearchColumnEdit->SetValue(column);
    showEditorOfColumn();
    if (value_->textEdit()) {
        SearchOperatorEdit->SetValueInt(comparison);
        value_->setValue(text);
    }
    pause_.stop();
    return value_->textEdit() != nullptr;
}

QString QuickSearch::SearchText() const
{
    const QVariant value = value_->value();
    const bool isZero = value.typeId() == QMetaType::Double && value.toDouble() == 0;
    return isZero ? QString() : filterText(value);
}

QuickSearch::Condition QuickSearch::typedCondition() const
{
    const QString text = SearchText();
    if (text.isEmpty())
        return {};
    if (isYesOrNo_)
        return {field_.name, text == "0" ? foIsFalse : foIsTrue, {}};
    return {field_.name, TFilterOperator(SearchOperatorEdit->ValueInt()), text};
}

void QuickSearch::ApplyQuickSearch()
{
    pause_.stop();
    if (SearchBusy || typedCondition() == applied_)
        return;
    AddQuickSearchPredicate();
    reopen_();
}

void QuickSearch::AddQuickSearchPredicate()
{
    MarkedConditions conditions(list_.Filter(), Mark);
    conditions.clear();
    applied_ = typedCondition();
    if (applied_.comparison != foNone)
        conditions.add(applied_.column, applied_.comparison, applied_.text);
}

bool QuickSearch::typeFromGrid(QKeyEvent &key)
{
    const bool erases = key.key() == Qt::Key_Backspace;
    const bool types = typesText(key) && (key.key() != Qt::Key_Space || !SearchText().isEmpty());
    if (!value_->editor().isEnabled() || !(erases || types))
        return false;

    if (TEEdit *edit = value_->textEdit()) {
        const QString text = edit->text().left(LongestText);
        edit->SetValue(erases ? text.left(text.size() - 1) : text + key.text());
    } else {
        // Half a number or date has no value yet: these edits must see all their keys themselves.
        value_->editor().setFocus(Qt::ShortcutFocusReason);
        QKeyEvent again(key.type(), key.key(), key.modifiers(), key.text());
        QApplication::sendEvent(&value_->editor(), &again);
    }
    return true;
}

bool QuickSearch::isTyping() const
{
    return value_->editor().hasFocus();
}
