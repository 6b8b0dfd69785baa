#include "screens/windows/ScreenRegistry.h"

#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "screens/SharedTexts.h"
#include "screens/lists/ListWindow.h"

#include <QCoreApplication>
#include <QMdiArea>
#include <QMdiSubWindow>

namespace {

constexpr TextId NotAvailable{49};
constexpr TextId NoSuchScreen{80};
constexpr TextId AppendFailed{81};
constexpr TextId OpeningFailed{83};

QList<const NavigatorClass *> &classes()
{
    static QList<const NavigatorClass *> registered;
    return registered;
}

QPointer<QMdiArea> &area()
{
    static QPointer<QMdiArea> given;
    return given;
}

QList<TfrmNavigator *> shownNavigators(bool modal)
{
    QList<TfrmNavigator *> navigators;
    for (ScreenWindow *window : openScreenWindows()) {
        auto *navigator = dynamic_cast<TfrmNavigator *>(window);
        if (navigator && navigator->wasShown() && navigator->isModal() == modal)
            navigators << navigator;
    }
    return navigators;
}

void tellUnknownScreen(int formId)
{
    if (GetAppOptions().IsDebug())
        showError(FormatText(NoSuchScreen, formId));
    else
        showInformation(LoadText(NotAvailable));
}

bool startRecord(TfrmNData &window, bool append)
{
    if (!CheckUserRight(window.rightsType(), append ? RightBit::Create : RightBit::View, false))
        return false;
    if (append ? window.Append() : window.LoadData())
        return true;
    showWarning(LoadText(append ? AppendFailed : Text::LoadFailed));
    return false;
}

TfrmNavigator *reuse(TfrmNavigator &window, const OpenRequest &request)
{
    window.Show();
    if (!isNothing(request.key) && !window.showRecord(request.key))
        return nullptr;
    if (request.prepare)
        request.prepare(window);
    return &window;
}

TfrmNavigator *openNew(const NavigatorClass &type, const OpenRequest &request)
{
    if (!type.CanOpen()) {
        type.ShowAccessDenied();
        return nullptr;
    }

    // It is built and filled before it joins the frame, so nobody sees it half made.
    std::unique_ptr<TfrmNavigator> window = type.create();
    window->setModal(request.modal);
    window->Tag = request.tag;
    {
        const BusyCursor busy;
        window->CreateEx(request.key, request.filterId, request.callerData);
        if (auto *data = dynamic_cast<TfrmNData *>(window.get()); data && !startRecord(*data, request.append))
            return nullptr;
    }
    if (request.prepare)
        request.prepare(*window);
    if (!window->isOpen())
        return nullptr;

    TfrmNavigator *opened = window.release();
    if (!request.modal)
        opened->Show();
    else if (request.showModal)
        std::exchange(opened, nullptr)->ShowModal();
    return opened;
}

TfrmNDList *activeList()
{
    return dynamic_cast<TfrmNDList *>(activeNavigator());
}

void commandActive(void (TfrmNavigator::*command)())
{
    if (TfrmNavigator *active = activeNavigator())
        (active->*command)();
}

bool askActive(bool (TfrmNavigator::*query)() const)
{
    const TfrmNavigator *active = activeNavigator();
    return active && (active->*query)();
}

} // namespace

void RegisterNavigatorClass(const NavigatorClass &type)
{
    if (!classes().contains(&type))
        classes() << &type;
}

void UnregisterNavigatorClass(const NavigatorClass &type)
{
    classes().removeOne(&type);
}

const NavigatorClass *FindNavigatorClass(int formId)
{
    const auto found = std::find_if(classes().crbegin(), classes().crend(),
                                    [formId](const NavigatorClass *type) { return type->FormId == formId; });
    return found == classes().crend() ? nullptr : *found;
}

const QList<const NavigatorClass *> &GetNavigatorClassList()
{
    return classes();
}

TfrmNavigator *FindOpenNavigator(const NavigatorClass &type, int formId, int tag)
{
    for (TfrmNavigator *window : childNavigators()) {
        if (&classOf(*window) == &type && (formId < 0 || window->GetFormId() == formId) &&
            (tag < 0 || window->Tag == tag))
            return window;
    }
    return nullptr;
}

TfrmNavigator *OpenNavigator(int formId, const OpenRequest &request)
{
    const NavigatorClass *type = FindNavigatorClass(formId);
    if (!type) {
        tellUnknownScreen(formId);
        return nullptr;
    }
    try {
        const bool mayReuse = !GetAppOptions().RealMDI() && !request.modal && !request.append;
        TfrmNavigator *existing = mayReuse ? FindOpenNavigator(*type, formId, request.tag) : nullptr;
        return existing ? reuse(*existing, request) : openNew(*type, request);
    } catch (const EAbort &) {
        // The user has given up, or has been told.
    } catch (...) {
        showError(FormatText(OpeningFailed, type->name) + "\n\n" + currentErrorText());
    }
    return nullptr;
}

void setNavigatorArea(QMdiArea *newArea)
{
    area() = newArea;
    if (!newArea)
        return;
    newArea->setActivationOrder(QMdiArea::ActivationHistoryOrder);
    QObject::connect(newArea, &QMdiArea::subWindowActivated, &followActiveNavigator);
}

QMdiArea *navigatorArea()
{
    return area();
}

QList<TfrmNavigator *> childNavigators()
{
    return shownNavigators(false);
}

TfrmNavigator *activeNavigator()
{
    const QList<TfrmNavigator *> children = childNavigators();
    if (children.isEmpty() || !area())
        return children.isEmpty() ? nullptr : children.last();
    const auto found = std::ranges::find(children, area()->currentSubWindow(), &TfrmNavigator::childWindow);
    return found == children.end() ? nullptr : *found;
}

void followActiveNavigator()
{
    const QList<TfrmNavigator *> modal = shownNavigators(true);
    TfrmNavigator *front = modal.isEmpty() ? activeNavigator() : modal.last();
    for (TfrmNavigator *window : childNavigators() + modal) {
        if (window != front)
            window->setActive(false);
    }
    if (front)
        front->setActive(true);
}

bool closeNavigators(WindowId except)
{
    QList<QPointer<TfrmNavigator>> windows;
    for (TfrmNavigator *window : childNavigators()) {
        if (window->Handle() != except)
            windows.prepend(window);
    }
    for (const QPointer<TfrmNavigator> &window : windows) {
        if (!window)
            continue;
        if (window->IsModified())
            window->Show();
        if (!window->close())
            return false;
        // The caller may be about to close the company that the window's object belongs to.
        QCoreApplication::sendPostedEvents(
            window->childWindow() ? static_cast<QObject *>(window->childWindow()) : window.data(),
            QEvent::DeferredDelete);
    }
    return true;
}

void FindInActiveNavigator()
{
    commandActive(&TfrmNavigator::Find);
}

void FindNextInActiveNavigator()
{
    commandActive(&TfrmNavigator::FindNext);
}

void RefreshActiveNavigator()
{
    commandActive(&TfrmNavigator::Refresh);
}

void ShowActiveNavigatorProperties()
{
    commandActive(&TfrmNavigator::ShowProperties);
}

bool ActiveNavigatorCanFind()
{
    return askActive(&TfrmNavigator::CanFind);
}

bool ActiveNavigatorCanFindNext()
{
    return askActive(&TfrmNavigator::CanFindNext);
}

bool ActiveNavigatorCanRefresh()
{
    return askActive(&TfrmNavigator::CanRefresh);
}

bool ActiveNavigatorCanShowProperties()
{
    return askActive(&TfrmNavigator::CanShowProperties);
}

bool ActiveNavigatorIsList()
{
    return activeList() != nullptr;
}

bool ActiveListShowsGroupPanel()
{
    return activeList() && activeList()->ShowsGroupPanel();
}

void SetActiveListGroupPanel(bool show)
{
    if (TfrmNDList *list = activeList())
        list->SetShowsGroupPanel(show);
}
