#include "screens/windows/ScreenWindow.h"

#include "business/objects/BusinessObject.h"
#include "business/objects/ControlLinks.h"
#include "controls/grids/ControlSetup.h"
#include "foundation/installation/ProgramFacts.h"
#include "screens/windows/LookupHandles.h"
#include "screens/windows/NarrowWindow.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/HelpContext.h"
#include "widgets/tree_list/TreeListView.h"

#include <QApplication>
#include <QBoxLayout>
#include <QMdiArea>
#include <QScrollArea>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>
#include <QToolButton>

namespace {

QList<ScreenWindow *> &allWindows()
{
    static QList<ScreenWindow *> windows;
    return windows;
}

QBoxLayout &boxOf(const QWidget &panel)
{
    return *static_cast<QBoxLayout *>(panel.layout());
}

template <class Column = QVBoxLayout>
QBoxLayout &bareLayout(QWidget &panel)
{
    auto *layout = new Column(&panel);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    return *layout;
}

void appendWidgets(const QLayout &layout, QWidgetList &widgets)
{
    for (int index = 0; index < layout.count(); ++index) {
        QLayoutItem *item = layout.itemAt(index);
        if (const auto *splitter = qobject_cast<const QSplitter *>(item->widget())) {
            for (int part = 0; part < splitter->count(); ++part)
                widgets << splitter->widget(part);
        } else if (item->widget()) {
            widgets << item->widget();
        } else if (item->layout()) {
            appendWidgets(*item->layout(), widgets);
        }
    }
}

} // namespace

std::function<bool(const PrintRequest &)> &printScreenOpener()
{
    static std::function<bool(const PrintRequest &)> opener;
    return opener;
}

ScreenWindow::ScreenWindow()
    : pnlHeader(new QWidget(this)), pnlBody(new QWidget(this)), pnlButtons(new QWidget(this)),
      actionList_(new TEActionList(this)), formHandles_(std::make_unique<TFormHandles>(*this))
{
    QBoxLayout &parts = bareLayout<WindowColumn>(*this);
    parts.addWidget(pnlHeader);
    parts.addWidget(pnlBody, 1);
    parts.addWidget(pnlButtons);
    bareLayout(*pnlHeader);
    bareLayout(*pnlBody);

    QBoxLayout &buttons = *new ButtonRow(pnlButtons);
    const int margin = Form::margin(*this), spacing = Form::spacing(*this);
    buttons.setContentsMargins(margin, spacing, margin, margin * 3 / 4);
    buttons.setSpacing(spacing);
    buttons.addStretch();
    pnlButtons->hide();
    allWindows() << this;
}

ScreenWindow::~ScreenWindow()
{
    allWindows().removeOne(this);
}

void ScreenWindow::opening()
{
    Creatable::opening();
    setObjectName(ClassName());
    if (const int context = classOf(*this).HelpContext)
        setHelpContext(*this, context);
    onMessage<WM_NAVIGATORCLOSED>([this](auto &message) { NavigatorClosed(message.window); });
    onMessage<WM_NAVIGATORSELECT>(
        [this](auto &message) { ReceiveSelection(message.picker, message.selection); });
    onMessage<WM_DATACHANGED>([this](auto &message) { formHandles_->forgetRows(message.dataType); });
}

void ScreenWindow::closing()
{
    stopMessages();
    // Later, the control that is left would tell a window that is half gone.
    if (QWidget *focused = focusWidget())
        focused->clearFocus();
    Creatable::closing();
}

bool ScreenWindow::userMay(int operations) const
{
    return CheckUserRight(rightsType(), operations, true);
}

QString ScreenWindow::GetCaption() const
{
    const TextId caption = classOf(*this).CaptionText;
    return caption == TextId() ? QString() : LoadText(caption);
}

QBoxLayout &ScreenWindow::headerLayout() const
{
    return boxOf(*pnlHeader);
}

QBoxLayout &ScreenWindow::bodyLayout() const
{
    return boxOf(*pnlBody);
}

QBoxLayout &ScreenWindow::buttonsLayout() const
{
    pnlButtons->show();
    return boxOf(*pnlButtons);
}

QWidget *ScreenWindow::build(const Form::Item &item, TAppObjData *object)
{
    return Form::build(item, {.object = object ? object : formHandles_->DataObject(), .window = this});
}

QWidget *ScreenWindow::build(const Form::Item &item, QBoxLayout &into, int position)
{
    QWidget *content = build(item.spec().kind == Form::Item::Kind::Page ? item : Form::Stack{item});
    if (QLayout *layout = content->layout()) {
        const int margin = Form::margin(*this);
        layout->setContentsMargins(margin, margin * 3 / 4, margin, Form::spacing(*this));
    }
    into.insertWidget(position, content, content->sizePolicy().verticalStretch());
    return content;
}

QWidget *ScreenWindow::buildStrip(const Form::Item &item, QBoxLayout &into, int position)
{
    QWidget *content = build(item, into, position);
    into.insertWidget(position, new StripBox(content), content->sizePolicy().verticalStretch());
    return content;
}

QWidget *ScreenWindow::addContent(const Form::Item &item)
{
    return build(item, bodyLayout());
}

void ScreenWindow::arrangeTabOrder()
{
    QWidgetList parts, stops, ordered;
    for (const QWidget *panel : {pnlHeader, pnlBody, pnlButtons})
        appendWidgets(*panel->layout(), parts);
    for (QWidget *next = nextInFocusChain(); next != this; next = next->nextInFocusChain()) {
        if (next->focusPolicy() != Qt::NoFocus && !next->focusProxy())
            stops << next;
    }
    for (const QWidget *part : parts) {
        std::ranges::copy_if(stops, std::back_inserter(ordered),
                             [part](const QWidget *stop) { return part->isAncestorOf(stop); });
    }
    for (qsizetype index = 1; index < ordered.size(); ++index)
        setTabOrder(ordered[index - 1], ordered[index]);

    // Tab also stops at a widget that hands the focus to a child: left behind, it would cut the round short.
    // Given its proxy anew, it goes in front of its children.
    for (QWidget *holder : findChildren<QWidget *>()) {
        if (QWidget *proxy = holder->focusProxy(); holder->isAncestorOf(proxy)) {
            holder->setFocusProxy(nullptr);
            holder->setFocusProxy(proxy);
        }
    }
}

void ScreenWindow::commitFocusedControl()
{
    // The editor of a cell stays open when the focus goes nowhere.
    for (QWidget *holder = focusWidget(); holder && holder != this; holder = holder->parentWidget()) {
        if (auto *grid = dynamic_cast<TreeListView *>(holder)) {
            grid->commitEditor();
            break;
        }
    }
    const QPointer<QWidget> focused = focusWidget();
    if (focused)
        focused->clearFocus();
    if (focused && focused->isVisible())
        focused->setFocus();
}

void ScreenWindow::focusControl(QWidget &control)
{
    for (QWidget *page = &control; page && page->parentWidget(); page = page->parentWidget()) {
        auto *tabs = qobject_cast<QTabWidget *>(page->parentWidget()->parentWidget());
        if (const int index = tabs ? tabs->indexOf(page) : -1; index >= 0 && tabs->isTabVisible(index))
            tabs->setCurrentIndex(index);
    }
    control.setFocus();
}

void ScreenWindow::BindLookup(QWidget *control, const QString &fieldName, LookupSpec spec)
{
    TAppObjData *object = formHandles_->DataObject();
    if (object && !fieldName.isEmpty() && !object->GetCtrlLinks().FindLink(control))
        object->GetCtrlLinks().AddLink(control, fieldName);
    if (GetAppVars().NoLookupFormIds.contains(spec.listId))
        HideLookupButtons(control);
    else if (SetLookupButtons(control, spec.listOnly))
        formHandles_->AddHandle(control, spec);
}

bool ScreenWindow::openScreen(int formId, OpenRequest request)
{
    request.modal = request.modal || isModal();
    request.showModal = false;
    TfrmNavigator *window = OpenNavigator(formId, request);
    if (window && request.modal)
        window->ShowModal();
    return window != nullptr;
}

void ScreenWindow::OpenForSelection(int listId, WindowId &picker, OpenRequest request)
{
    if (auto *open = dynamic_cast<TfrmNavigator *>(FindFormByHandle(picker))) {
        open->CallerHandle = Handle();
        open->Show();
        reusePicker(*open, request);
        open->searchTyped(request.typed, request.codeColumn);
        return;
    }
    request.prepare = [&, prepare = request.prepare](TfrmNavigator &list) {
        // The opener may have handed over a list that was open for another purpose.
        if (list.isVisible())
            reusePicker(list, request);
        formHandles_->ForgetPicker(list.Handle());
        list.CallerHandle = Handle();
        picker = list.Handle();
        if (list.isModal())
            PrepareSelector(list);
        list.searchTyped(request.typed, request.codeColumn);
        if (prepare)
            prepare(list);
    };
    openScreen(Screen::listOf(listId), request);
}

void ScreenWindow::NavigatorClosed(WindowId window)
{
    formHandles_->ForgetPicker(window);
}

void ScreenWindow::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    if (picksForMe(picker))
        formHandles_->ReceiveSelection(picker, selection);
}

bool ScreenWindow::picksForMe(WindowId picker) const
{
    const auto *source = dynamic_cast<TfrmNavigator *>(FindFormByHandle(picker));
    return !source || source->CallerHandle == Handle();
}

bool ScreenWindow::openPrintScreen(TPrintMode mode)
{
    return printScreenOpener()({.printId = GetPrintFormId(),
                                .mode = mode,
                                .paramNames = GetPrintParamNames(),
                                .paramValues = GetPrintParamValues(),
                                .modal = isModal()});
}

QList<ScreenWindow *> openScreenWindows()
{
    QList<ScreenWindow *> open;
    std::ranges::copy_if(allWindows(), std::back_inserter(open), &ScreenWindow::isOpen);
    return open;
}

ScreenWindow *FindFormByHandle(WindowId handle)
{
    const auto found = std::ranges::find(allWindows(), handle, &ScreenWindow::Handle);
    return found != allWindows().end() && (*found)->isOpen() ? *found : nullptr;
}

QWidget *dialogParent()
{
    if (QWidget *modal = QApplication::activeModalWidget())
        return modal;
    return navigatorArea() ? navigatorArea()->window() : nullptr;
}

bool focusFirstField(QWidget &container)
{
    const QWidget *window = container.window();
    for (QWidget *next = window->nextInFocusChain(); next != window; next = next->nextInFocusChain()) {
        const bool takesInput = (next->focusPolicy() & Qt::TabFocus) && !next->focusProxy() &&
                                !qobject_cast<QTabBar *>(next) && !qobject_cast<QScrollArea *>(next) &&
                                !qobject_cast<QToolButton *>(next);
        if (takesInput && container.isAncestorOf(next) && next->isEnabled() &&
            next->isVisibleTo(&container)) {
            next->setFocus();
            return true;
        }
    }
    return false;
}

PlainCursor::PlainCursor() : wasBusy_(QApplication::overrideCursor() != nullptr)
{
    if (wasBusy_)
        QApplication::setOverrideCursor(Qt::ArrowCursor);
}

PlainCursor::~PlainCursor()
{
    if (wasBusy_)
        QApplication::restoreOverrideCursor();
}

TEAction::UpdateHandler enabledWhen(std::function<bool()> condition)
{
    return [condition = std::move(condition)](TEAction &action) {
        action.setEnabled(IsActionActive(action) && condition());
    };
}
