// The frame of the dialog, and the life of its changes. The pages are in OptionsPages.cpp.

#include "screens/options/OptionsDialog.h"

#include "business/company/Parameters.h"
#include "business/objects/ControlLinks.h"
#include "controls/panels/PlainControls.h"
#include "controls/rich_text/Speller.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/options/Options.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/LookupHandles.h"
#include "screens/windows/RefusedEntries.h"
#include "widgets/HelpContext.h"
#include "widgets/Look.h"
#include "widgets/editing/Refusals.h"

#include <QBoxLayout>
#include <QScopedValueRollback>
#include <QTreeWidget>

namespace {

constexpr TextId SaveChanges{289};
constexpr TextId OthersAreConnected{333};

/// The position of a node's page; a group has none.
constexpr int PageRole = Qt::UserRole;

class PageTree : public QTreeWidget {
public:
    PageTree()
    {
        constexpr int Characters = 30;
        setObjectName("TreeList");
        setHeaderHidden(true);
        setUniformRowHeights(true);
        setItemsExpandable(false);
        setFixedWidth(editSize(*this, Characters).width());
    }

protected:
    /// A group hands the focus to its first page, so Up has to step over it.
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override
    {
        const QModelIndex next = QTreeWidget::moveCursor(action, modifiers);
        return action == MoveUp && next == currentIndex().parent() ? indexAbove(next) : next;
    }
};

} // namespace

QString TfrmDOptions::GetCaption() const
{
    return ::tr("Options");
}

QSize TfrmDOptions::sizeHint() const
{
    constexpr int Characters = 118, Lines = 22;
    const QSize line = editSize(*this, Characters);
    return {line.width(), line.height() * Lines};
}

void TfrmDOptions::opening()
{
    if (AppDatabaseExists() && GetAppDatabase().GetConnected()) {
        params_ = &GetAppParams();
        formerOnFlagsChange_ = std::exchange(params_->OnFlagsChange, [this](TAppObjData &object) {
            if (object.IsModified())
                SetChanged(true);
        });
        if (!params_->Refresh())
            throw Error(params_->GetErrors().text());
        if (const QString others = refusalWhileOthersAreIn(GetAppDatabase()); !others.isEmpty()) {
            for (TAppObjField *parameter : params_->GetFields())
                protect(*parameter);
            showInformation(LoadText(OthersAreConnected) + "\n\n" + others);
        }
        FormHandles().SetDataObject(params_);
    }
    TfrmDialog::opening();
    LoadOptions();
    if (params_)
        LoadParams();
    showPageOf(TreeList->topLevelItem(0));
    showChanged(false);
    filling_ = false;
}

void TfrmDOptions::closing()
{
    filling_ = true;
    if (params_) {
        params_->GetCtrlLinks().Clear();
        params_->OnFlagsChange = formerOnFlagsChange_;
        for (TAppObjField *parameter : std::as_const(protected_))
            parameter->SetReadOnly(false);
        GetAppDatabase().EditingLocalSettings = false;
        CancelParams();
    }
    TfrmDialog::closing();
}

void TfrmDOptions::protect(TAppObjField &parameter)
{
    if (parameter.GetReadOnly())
        return;
    parameter.SetReadOnly(true);
    protected_ << &parameter;
}

// Pages

void TfrmDOptions::CreateControls()
{
    const int margin = Form::margin(*this);
    TreeList = new PageTree;
    lblPage = new TELabel;
    lblPage->setObjectName("lblPage");
    lblPage->setContentsMargins(margin, 0, 0, 0);
    QFont heading = lblPage->font();
    heading.setBold(true);
    heading.setPointSizeF(heading.pointSizeF() * 1.2);
    lblPage->setFont(heading);
    pacMain = new QStackedWidget;

    auto *page = new QVBoxLayout;
    page->addWidget(lblPage);
    page->addWidget(pacMain, 1);
    auto *columns = new QHBoxLayout;
    columns->setContentsMargins(margin, margin, 0, 0);
    columns->addWidget(TreeList);
    columns->addLayout(page, 1);
    bodyLayout().addLayout(columns, 1);

    BuildPages();
    // Queued, since the tree goes on to select the clicked node after this signal.
    connect(
        TreeList, &QTreeWidget::currentItemChanged, this,
        [this] { guarded([this] { showPageOf(TreeList->currentItem()); }); }, Qt::QueuedConnection);

    addOkCancel();
    btnApply = addButton(::tr("Appliquer"), [this] { ApplyChanges(); });
    btnApply->setObjectName("btnApply");
    ActiveControl = TreeList;
}

void TfrmDOptions::BuildPages()
{
    addGeneralPage();
    addBackupDaysPage(nullptr);
    addFoldersPage();
    addLanguagesPage();
}

QTreeWidgetItem *TfrmDOptions::AddGroupNode(const QString &caption)
{
    auto *node = new QTreeWidgetItem(TreeList, QStringList{caption});
    node->setSizeHint(0, editSize(*this, 1));
    return node;
}

QTreeWidgetItem *TfrmDOptions::AddPage(const PageFacts &facts, const Form::Item &content,
                                       QTreeWidgetItem *group)
{
    QWidget *page = build(Form::Page{facts.caption, content});
    setHelpContext(*page, facts.helpContext);
    auto *node = group ? new QTreeWidgetItem(group, QStringList{facts.caption}) : AddGroupNode(facts.caption);
    node->setData(0, PageRole, pacMain->addWidget(page));
    facts_ << facts;
    return node;
}

void TfrmDOptions::SelectOptionsPage(int pageNumber)
{
    for (QTreeWidgetItemIterator node(TreeList); *node && pageNumber >= 0; ++node) {
        const QVariant page = (*node)->data(0, PageRole);
        if (page.isValid() && facts_[page.toInt()].number == pageNumber)
            return showPageOf(*node);
    }
}

void TfrmDOptions::showPageOf(QTreeWidgetItem *node)
{
    if (!node)
        return;
    QTreeWidgetItem *top = node->parent() ? node->parent() : node;
    if (node->childCount() > 0)
        node = node->child(0);
    for (int index = 0; index < TreeList->topLevelItemCount(); ++index)
        TreeList->topLevelItem(index)->setExpanded(TreeList->topLevelItem(index) == top);
    if (top->childCount() > 0)
        TreeList->scrollToItem(top->child(top->childCount() - 1));
    TreeList->setCurrentItem(node);
    TreeList->scrollToItem(node);

    const int position = node->data(0, PageRole).toInt();
    const PageFacts &facts = facts_[position];
    pacMain->setCurrentIndex(position);
    lblPage->setText(node == top ? facts.caption : top->text(0) + " › " + facts.caption);
    setHelpContext(*TreeList, facts.helpContext);
    if (params_)
        GetAppDatabase().EditingLocalSettings = facts.local;
    const QScopedValueRollback filling(filling_, true);
    PageShown();
}

// Changes

void TfrmDOptions::LoadOptions()
{
    const QScopedValueRollback filling(filling_, true);
    for (const OptionLink &link : std::as_const(links_))
        link.show();
}

void TfrmDOptions::SetChanged(bool changed)
{
    if (filling_ || changed == changed_)
        return;
    if (changed && params_ && !params_->Edit())
        return LoadOptions();
    showChanged(changed);
}

void TfrmDOptions::showChanged(bool changed)
{
    changed_ = changed;
    setWindowTitle(GetCaption() + (changed ? " *" : ""));
    if (!changed && btnApply->hasFocus())
        btnOk->setFocus();
    btnApply->setEnabled(changed);
    btnCancel->setEnabled(changed);
}

bool TfrmDOptions::SaveOptions()
{
    for (const OptionLink &link : std::as_const(links_))
        link.store();
    return GetAppOptions().SaveToFile();
}

bool TfrmDOptions::PostParams()
{
    if (!params_ || !params_->inEditOrInsert())
        return true;
    params_->SetModified(true);
    return params_->Post();
}

void TfrmDOptions::CancelParams()
{
    if (params_)
        params_->Cancel();
}

bool TfrmDOptions::ApplyChanges()
{
    if (!keepsTyping([this] { commitFocusedControl(); }) ||
        !confirmRefusals(*this, ::tr("Enregistrer ainsi ?")))
        return false;
    if (!changed_)
        return true;
    if (!SaveOptions() || !PostParams())
        return false;

    LoadOptions();
    SetChanged(false);
    ReloadLanguageSpellers();
    SendMessageToMainForm(WM_OPTIONSCHANGED{.rebuildFrame = true});
    SendMessageToAllForms(WM_OPTIONSCHANGED{});
    return true;
}

void TfrmDOptions::reject()
{
    if (changed_)
        TfrmDialog::reject();
    else
        accept();
}

bool TfrmDOptions::CanReject()
{
    const Answer answer = ask({.text = LoadText(SaveChanges),
                               .kind = MessageKind::Warning,
                               .buttons = Answer::Yes | Answer::No | Answer::Cancel});
    return answer == Answer::No || (answer == Answer::Yes && ApplyChanges());
}

std::function<std::unique_ptr<TfrmDOptions>()> &optionsDialogClass()
{
    static std::function<std::unique_ptr<TfrmDOptions>()> make = [] { return create<TfrmDOptions>(); };
    return make;
}

TModalResult ShowOptionsDialog(int pageNumber)
{
    for (ScreenWindow *window : openScreenWindows()) {
        if (auto *open = dynamic_cast<TfrmDOptions *>(window)) {
            open->SelectOptionsPage(pageNumber);
            return mrNone;
        }
    }
    // Asked before the dialog is made, which may already have something to say.
    if (!CheckUserRight(TfrmDOptions::RightsType, RightBit::Access, false))
        return mrNone;
    const auto dialog = optionsDialogClass()();
    dialog->SelectOptionsPage(pageNumber);
    return dialog->ShowModal();
}
