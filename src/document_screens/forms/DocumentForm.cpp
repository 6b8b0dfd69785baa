// The page of a document, its loading and its saving. What is done with the lines is in LineCommands.cpp.

#include "document_screens/forms/DocumentForm.h"

#include "business/company/ProductParameters.h"
#include "controls/commands/BarLists.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "document_screens/forms/ColumnArrangements.h"
#include "document_screens/forms/DocumentFormKinds.h"
#include "documents/base/Document.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Format.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/Look.h"
#include "widgets/cells/CellFace.h"
#include "widgets/editing/Refusals.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QMdiSubWindow>

using namespace Form;

namespace {

/// Gives up room for lines so that the totals stay in sight. Under a header that is folded, the page scrolls
/// in any case, and they get their usual room.
class LinesRoom : public QObject {
public:
    LinesRoom(QWidget &header, TEdxTreeList &lines) : QObject(&header), lines_(lines)
    {
        header.installEventFilter(this);
        adapt(header);
    }

protected:
    bool eventFilter(QObject *header, QEvent *event) override
    {
        if (event->type() == QEvent::Resize)
            adapt(static_cast<QWidget &>(*header));
        return false;
    }

private:
    void adapt(const QWidget &header)
    {
        constexpr int UsualLines = 6;
        const int usual = UsualLines * editSize(lines_, 1).height();
        // The titles, two lines and the scroll bar
        const int least = 4 * rowHeightFor(lines_);
        lines_.setMinimumHeight(header.height() > usual ? usual : least);
    }

    TEdxTreeList &lines_;
};

} // namespace

TfrmNDFPce::TfrmNDFPce() = default;
TfrmNDFPce::~TfrmNDFPce() = default;

TVyPce &TfrmNDFPce::document() const
{
    return objectAs<TVyPce>();
}

TVyTreeListPce &TfrmNDFPce::lines() const
{
    return document().Lines();
}

bool TfrmNDFPce::isLocked() const
{
    return lines().ReadOnly;
}

bool TfrmNDFPce::isReadOnly() const
{
    return document().IsReadOnly();
}

void TfrmNDFPce::OpenPickModal(WindowId caller, WindowId &picker, int recordId, int filterId,
                               const QVariant &key)
{
    const auto pickOnly = [&](TfrmNavigator &list) {
        list.CallerHandle = caller;
        list.SelectOnly = true;
        picker = list.Handle();
    };
    if (const int listId = Screen::listOf(recordId); FindNavigatorClass(listId))
        OpenNavigator(
            listId,
            {.key = key, .filterId = filterId, .modal = true, .showModal = true, .prepare = pickOnly});
}

// The page

TFormProperties *TfrmNDFPce::createFormProperties()
{
    return new TFormPropertiesEx(this);
}

void TfrmNDFPce::CreateControls()
{
    TfrmNDForm::CreateControls();
    const auto &help = documentFormKind(GetFormId()).help;
    tabDetail =
        addPage(Page{tr("Détail"), declareHeader().help(help.header).into(pnlEntete),
                     declareBody().grow().help(help.lines), declareFooter().help(help.footer).into(pnlPied)});
    if (pnlEntete && linesView_)
        new LinesRoom(*pnlEntete, *linesView_);
    document().OnDoubts = [this](Doubts &doubts) { addDoubts(doubts); };
    edtNumDoc = controlOf(document().pe().Numero.name());
    AddLockedFields({document().pe().Numero.name()});
}

Item TfrmNDFPce::declareBody()
{
    linesView_ = new TEdxTreeList(this);
    linesView_->setObjectName("lines");
    linesView_->setAccessibleName(tr("Lignes"));
    RowListOptions options = lines().Options();
    options.editing = options.showGrid = options.showIndicator = options.rowAutoHeight = true;
    options.showLines = options.showButtons = options.showRoot = false;
    lines().SetOptions(options);
    linesView_->setRows(&lines());

    QWidget *panel = listPanel(*linesView_, lineCommands());
    createColumnConfigs(*panel->findChild<TEPopupMenu *>());
    connectLines();
    return control(panel);
}

QWidget *TfrmNDFPce::listPanel(TEdxTreeList &view, const QList<ListCommand> &commands)
{
    auto *panel = new QWidget(this);
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(&view, 1);

    auto *menu = new TEPopupMenu(panel);
    for (const ListCommand &command : commands) {
        if (!command.name) {
            menu->addSeparator();
            continue;
        }
        const auto enabled = [condition = command.enabled] { return !condition || condition(); };
        TEAction *action = InitAction(ActionList(), {command.name, LoadText(command.caption), command.picture,
                                                     command.execute, enabledWhen(enabled)});
        AddActionMenuItem(*menu, *action, {}, QKeySequence(command.shortcut));
    }
    view.SetPopupMenu(menu);
    view.SetFlat(Flat());
    CreateBarDockFromMenu(*panel, *menu, {.showCaptions = &view != linesView_, .manager = &GetBarManager()});
    return panel;
}

void TfrmNDFPce::showColumns(const QList<ShownWidth> &shown)
{
    constexpr int AroundCaption = 2 * CellMargin + 2;
    for (TreeColumn *column : lines().columns()) {
        column->SetVisible(GetAppOptions().IsDebug());
    }
    int position = 0;
    for (const auto &[column, width] : shown) {
        if (!column)
            continue;
        column->SetIndex(position++);
        const int captionWidth = fontMetrics().horizontalAdvance(column->Caption) * 96 / logicalDpiX();
        column->SetWidth(std::max(width, captionWidth + AroundCaption));
        column->SetVisible(true);
    }
}

QSize TfrmNDFPce::sizeHint() const
{
    const QSize edit = editSize(*this, 140);
    return TfrmNDForm::sizeHint().expandedTo({edit.width(), edit.height() * 24});
}

void TfrmNDFPce::SetFlat(bool flat)
{
    TfrmNDForm::SetFlat(flat);
    for (TEdxTreeList *view : findChildren<TEdxTreeList *>())
        view->SetFlat(flat);
}

void TfrmNDFPce::toggleFullScreen()
{
    fullScreen_ = !fullScreen_;
    const bool maximized = childWindow() ? childWindow()->isMaximized() : isMaximized();
    if (fullScreen_) {
        maximizedBefore_ = maximized;
        focusLines();
    }
    if (maximized != (fullScreen_ || maximizedBefore_))
        ToggleMaximized();
    SetCaptionBarVisible(!fullScreen_ && GetAppOptions().ShowTitle());
    for (QWidget *panel : {pnlEntete, pnlPied, pnlButtons}) {
        if (panel)
            panel->setVisible(!fullScreen_);
    }
    ActionList().Find("actFullScreen")->setChecked(fullScreen_);
}

// Keys

bool TfrmNDFPce::IsEditingInPlace() const
{
    return std::ranges::any_of(findChildren<TEdxTreeList *>(), &TEdxTreeList::isEditing);
}

bool TfrmNDFPce::KeyDown(QKeyEvent &key)
{
    if (key.keyCombination() == (Qt::CTRL | Qt::Key_S) && !keepsTyping([this] { commitEditors(); }))
        return true;
    return TfrmNDForm::KeyDown(key);
}

void TfrmNDFPce::commitEditors()
{
    for (TEdxTreeList *view : findChildren<TEdxTreeList *>())
        view->commitEditor();
}

void TfrmNDFPce::focusLines()
{
    if (!linesView_)
        return;
    if (!lines().FocusedNode())
        lines().SetFocusedNode(lines().Item(0));
    focusControl(*linesView_);
}

// Loading and saving

QString TfrmNDFPce::titleOfRecord() const
{
    return HasDataObject() ? document().pe().Numero.text() : QString();
}

void TfrmNDFPce::DataChanged()
{
    TfrmNDForm::DataChanged();
    TVyPce &shown = document();
    if (!shown.OperationEnded(bfLoading) && !shown.OperationEnded(bfAppending))
        return;
    shown.DisableControls();
    guarded([this] { SetupAfterLoad(); });
    shown.EnableControls();
}

void TfrmNDFPce::SetupAfterLoad()
{
    edtNumDoc->setEnabled(state() == osInsert && GetAppParamsVy().isOn("soEdtNumDoc"));
    // A reload that an edit, its cancelling or a save causes leaves the user where he is.
    if (document().isBusy(bfCancelling | bfEditing | bfPosting))
        return;
    if (columnConfigs_)
        columnConfigs_->apply(static_cast<TFormPropertiesEx &>(FormProperties()).GridParam());
    pacForm->SetActivePage(tabDetail);
}

bool TfrmNDFPce::DoPost()
{
    if (!keepsTyping([this] { commitEditors(); }))
        return false;
    lines().FireChangeNode();
    return TfrmNDForm::DoPost();
}

void TfrmNDFPce::addDoubts(Doubts &doubts)
{
    if (!linesView_)
        return;
    const LineColumns &pl = document().pl();
    const auto descriptionOf = [&pl](const TVyNodePce *line) {
        return RtfToPlainText(line->GetAsString(pl.LibCom)).trimmed();
    };
    const QList<TVyNodePce *> all = lines().lines(), articles = lines().articleLines();
    const auto doubtLine = [&](TVyNodePce *line, const QString &text) {
        if (doubts.add(text, [this] { oddLine_ = nullptr; }) && !oddLine_)
            oddLine_ = line;
    };
    const auto odd = std::ranges::find_if(articles, [&](const TVyNodePce *line) {
        return line->GetAsFloat(pl.Qte) != 0 && line->GetAsCurrency(pl.MontHT).isZero() &&
               descriptionOf(line).isEmpty();
    });
    if (odd != articles.end())
        doubtLine(*odd, Format(tr("La ligne %d a une quantité, mais ni désignation ni montant."),
                               all.indexOf(*odd) + 1));
    // With one Enter too few after an article's code, the quantity replaces the description.
    for (TVyNodePce *line : articles) {
        if (!line->IsDescribedByHand || line->isEmptyCell(pl.arID))
            continue;
        if (const QString typed = descriptionOf(line); convertValue<double>(typed))
            doubtLine(line, Format(tr("La désignation de la ligne %d n'est qu'un nombre, « %s », et sa "
                                      "quantité est %g."),
                                   all.indexOf(line) + 1, typed, line->GetAsFloat(pl.Qte)));
    }
    const bool hasLines =
        std::ranges::any_of(all, [](const TVyNodePce *line) { return line->Type() != LineType::Blank; });
    if (!hasLines && document().pe().MontTTC.money().isZero())
        doubts.add(tr("La pièce n'a ni lignes ni montants."));
}

bool TfrmNDFPce::PostData()
{
    if (!linesView_)
        return TfrmNDForm::PostData();
    oddLine_ = nullptr;
    const int focused = linesView_->lineOf(lines().FocusedNode()), top = linesView_->topLine();
    TreeColumn *column = lines().FocusedColumn();
    const bool saved = TfrmNDForm::PostData();

    const int last = lines().Count() - 1;
    lines().SetFocusedNode(lines().Item(std::min(focused, last)));
    lines().SetFocusedColumn(column);
    linesView_->setTopLine(std::min(top, last));
    if (oddLine_) {
        focusControl(*linesView_);
        lines().SetFocusedNode(oddLine_);
    }
    return saved;
}

QVariantList TfrmNDFPce::GetPrintParamValues() const
{
    constexpr int NoDateBound = -700000;
    const QString number = document().pe().Numero.text();
    return {number, number, NoDateBound, NoDateBound};
}
