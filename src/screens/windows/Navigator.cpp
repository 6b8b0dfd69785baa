// Creation, looks and closing of a navigator. Its keys are in NavigatorKeys.cpp.

#include "screens/windows/Navigator.h"

#include "controls/commands/SpeedButtons.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "screens/windows/NarrowWindow.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/Hints.h"
#include "widgets/Look.h"
#include "widgets/WindowTools.h"
#include "widgets/editing/Refusals.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QDir>
#include <QKeySequence>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScreen>

bool sameKey(const QVariant &a, const QVariant &b)
{
    if (a.typeId() == QMetaType::QVariantList || b.typeId() == QMetaType::QVariantList)
        return std::ranges::equal(a.toList(), b.toList(), sameKey);
    return comparableText(a).compare(comparableText(b), Qt::CaseInsensitive) == 0;
}

bool NavigatorClass::CanOpen() const
{
    return canOpen_ ? canOpen_() : CheckUserRight(RightsType, RightBit::View, false);
}

TfrmNavigator::TfrmNavigator()
{
    watchKeys();
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *to) { followFocus(to); });
}

void TfrmNavigator::CreateEx(const QVariant &key, int, int callerData)
{
    key_ = key;
    CallerData = callerData;
    formProperties_ = createFormProperties();
    formProperties_->ID = GetFormId();
    createTitleBar();
    SetImageIndex(classOf(*this).WindowImage);

    RebuildActions();
    ApplyOptions();
    LoadFormProperties();
    InitData();
    BeforeCreateControls();
    try {
        CreateControls();
        if (creationFlags_ & cfStandardPages)
            CreateStandardPages();
    } catch (...) {
        AfterCreate();
        throw;
    }
    AfterCreate();

    created_ = true;
    UpdateCaption();
    listen();
}

void TfrmNavigator::listen()
{
    const auto republish = [this](auto &) {
        if (active_)
            PublishActions();
    };
    onMessage<WM_OPTIONSCHANGED>([this](auto &) { ApplyOptions(); });
    onMessage<WM_OPTIONSCHANGED>(republish);
    onMessage<WM_UPDATEFORMACTIONS>(republish);
    onMessage<WM_PRINTACTIVE>([this](auto &) { Print(false); });
}

void TfrmNavigator::ApplyOptions()
{
    const TAppOptions &options = GetAppOptions();
    SetCaptionBarVisible(options.ShowTitle());
    if (options.Flat() != flat_)
        SetFlat(options.Flat());
}

// Showing

QMdiSubWindow *TfrmNavigator::childWindow() const
{
    return qobject_cast<QMdiSubWindow *>(parentWidget());
}

void TfrmNavigator::focusFirst()
{
    if (!focusFirstField(*pnlBody))
        focusFirstField(*this);
}

void TfrmNavigator::joinArea(QMdiArea &area)
{
    const bool maximized = GetAppOptions().AlwaysMaximized() || AnyMDIChildMaximized();
    QMdiSubWindow *child = area.addSubWindow(this);
    child->setWindowIcon(windowIcon());
    child->resize(child->sizeHint().boundedTo(area.viewport()->size()));
    QWidget::setVisible(true);
    if (maximized)
        child->showMaximized();
    else
        child->show();
}

void TfrmNavigator::Show()
{
    const bool first = !std::exchange(shown_, true);
    if (first) {
        arrangeTabOrder();
        if (QMdiArea *area = navigatorArea())
            joinArea(*area);
    }
    if (QMdiSubWindow *child = childWindow()) {
        bringForward(*child);
    } else {
        show();
        raise();
        activateWindow();
    }
    if (first)
        focusFirst();
    followActiveNavigator();
}

void TfrmNavigator::ShowModal()
{
    if (!isOpen())
        return;
    setParent(dialogParent(), Qt::Dialog | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint);
    const QRect desktop = screen()->availableGeometry();
    QRect bounds({}, (desktop.size() * 3 / 4).expandedTo(sizeHint()).boundedTo(desktop.size() * 0.95));
    bounds.moveCenter(desktop.center());
    setGeometry(bounds);
    shown_ = true;
    arrangeTabOrder();
    guarded([this] { focusFirst(); });

    setModal(true);
    followActiveNavigator();
    const PlainCursor cursor;
    exec();
    release();
    deleteLater();
}

void TfrmNavigator::setActive(bool active)
{
    if (std::exchange(active_, active) != active)
        guarded([&] { active ? Activate() : Deactivate(); });
}

void TfrmNavigator::followFocus(QWidget *focused)
{
    if (focused == this || !isOpen() || !isAncestorOf(focused))
        return;
    // To restore or maximize a child, Qt hides it for a moment, and tabs to its next control meanwhile.
    if (isVisible()) {
        lastFocused_ = focused;
        scrollIntoView(*focused);
    } else if (lastFocused_ && lastFocused_ != focused) {
        lastFocused_->setFocus();
    }
}

void TfrmNavigator::ToggleMaximized()
{
    QWidget *frame = childWindow() ? static_cast<QWidget *>(childWindow()) : this;
    if (frame->isMaximized())
        frame->showNormal();
    else
        frame->showMaximized();
}

// Closing

void TfrmNavigator::closeEvent(QCloseEvent *event)
{
    bool agreed = !isOpen();
    if (!agreed)
        guarded([&] { agreed = CanClose() && CloseQuery(); });
    event->setAccepted(agreed);
    if (!agreed)
        return;

    release();
    if (QMdiSubWindow *child = childWindow()) {
        child->close();
        // Qt would go on to the window that was opened next.
        if (auto *caller = dynamic_cast<TfrmNavigator *>(FindFormByHandle(CallerHandle));
            caller && caller->childWindow())
            caller->Show();
    } else if (!isModal()) {
        deleteLater();
    }
}

void TfrmNavigator::release()
{
    if (!isOpen())
        return;
    stopMessages();
    if (created_)
        guarded([this] { SaveFormProperties(); });
    setActive(false);
    guarded([this] { Released(); });
    SendMessageToAllForms(WM_NAVIGATORCLOSED{Handle()});
    followActiveNavigator();
}

void TfrmNavigator::closing()
{
    disconnect(qApp, &QApplication::focusChanged, this, nullptr);
    release();
    if (QWidget *focused = focusWidget())
        focused->clearFocus();
    guarded([this] { DoneData(); });
    guarded([this] { DestroyControls(); });
    ScreenWindow::closing();
}

// Caption and title bar

void TfrmNavigator::createTitleBar()
{
    const TAppVars &vars = GetAppVars();
    titleBar_ = new TEOfficeHeaderBar(this);
    titleBar_->SetBackGroundStyle(
        {.FromColor = vars.BandColorFrom, .ToColor = vars.BandColorTo, .Steps = TBackGroundStyle::Smooth});
    titleBar_->setTextColor(vars.BandTextColor);
    titleBar_->OnDblClick = [this](QObject *) { ToggleMaximized(); };

    auto *closeButton = new TESpeedButton(titleBar_);
    closeButton->setObjectName("CloseButton");
    closeButton->SetStyle(bstUltraFlat);
    closeButton->SetImageIndex(Picture::ToolClose);
    closeButton->setFocusPolicy(Qt::NoFocus);
    closeButton->setAccessibleName(tr("Fermer"));
    closeButton->setToolTip(hintWithKey(tr("Fermer"), QKeySequence::Close));
    letPassEntries(*closeButton);
    closeButton->OnClick = [this](QObject *) { close(); };
    auto *layout = new QHBoxLayout(titleBar_);
    layout->setContentsMargins(2, 2, 2, 2);
    layout->addWidget(closeButton, 0, Qt::AlignRight | Qt::AlignVCenter);
    headerLayout().insertWidget(0, titleBar_);
}

void TfrmNavigator::UpdateCaption()
{
    setWindowTitle(GetCaption());
}

void TfrmNavigator::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::WindowTitleChange && showTitle_)
        SetTitleText(windowTitle());
    ScreenWindow::changeEvent(event);
}

void TfrmNavigator::SetImageIndex(int index)
{
    titleBar_->SetImageIndex(index);
    setWindowIcon(index < 0 ? loadResIcon(PictureName::Application) : pictureIcon(index));
    if (QMdiSubWindow *child = childWindow())
        child->setWindowIcon(windowIcon());
}

bool TfrmNavigator::HasCaptionBar() const
{
    return titleBar_->isVisibleTo(this);
}

void TfrmNavigator::SetCaptionBarVisible(bool visible)
{
    titleBar_->setVisible(visible);
}

void TfrmNavigator::SetTitleText(const QString &text)
{
    if (titleBar_)
        titleBar_->setTitle(text);
}

void TfrmNavigator::SetShowTitle(bool show)
{
    showTitle_ = show;
    UpdateCaption();
    if (show)
        SetTitleText(windowTitle());
}

void TfrmNavigator::SetFlat(bool flat)
{
    flat_ = flat;
    for (TESpeedButton *button : findChildren<TESpeedButton *>()) {
        if (button->Style() == bstNormal || button->Style() == bstFlat)
            button->SetFlat(flat);
    }
}

void TfrmNavigator::ShowPosition(int position, int count)
{
    SendMessageToMainForm(WM_SHOWPOSITION{position, count});
}

// Actions

void TfrmNavigator::RebuildActions()
{
    actions_.clear();
    BuildActions();
}

TEAction *TfrmNavigator::AddAction(ActionSpec spec, ActionPlace place)
{
    TEAction *action = InitAction(ActionList(), std::move(spec));
    actions_.AddAction(action, place.group, place.anchoredRight, place.gapBefore);
    return action;
}

void TfrmNavigator::PublishActions(bool hide)
{
    if (hide)
        SendMessageToMainForm(WM_CLEARFORMACTIONS{});
    else
        SendMessageToMainForm(WM_SHOWFORMACTIONS{actions_});
}

TESpeedButton *TfrmNavigator::makeButton(QAction &action)
{
    constexpr int LeastCharacters = 11;
    auto *button = new TESpeedButton(action, this);
    button->SetFlat(flat_);
    button->setMinimumWidth(std::max(button->sizeHint().width(), editSize(*this, LeastCharacters).width()));
    return button;
}

bool TfrmNavigator::CanPrint() const
{
    return GetPrintFormId() != Screen::None && userMay(RightBit::Print);
}

void TfrmNavigator::updatePrintAction(TEAction &action) const
{
    action.setVisible(GetPrintFormId() != Screen::None);
    action.setEnabled(CanPrint());
}

bool TfrmNavigator::Print(bool force)
{
    return CanPrint() && (force || active_) && openPrintScreen(printMode_);
}

// The saved layout

void TfrmNavigator::LoadFormProperties()
{
    formProperties_->Clear();
    const QString file = findIgnoringCase(GetFormPropertiesFile());
    try {
        if (FileExistsQuiet(file))
            formProperties_->LoadFromFile(file);
        formProperties_->Modified = false;
    } catch (const Error &) {
        showWarning(
            Format(tr("Les réglages enregistrés de cette fenêtre sont illisibles ; elle s'ouvre avec les "
                      "réglages habituels.\n%s"),
                   QDir::toNativeSeparators(file)));
        formProperties_->Clear();
        // So the damaged file is replaced when the screen closes.
        formProperties_->Modified = true;
    }
}

void TfrmNavigator::SaveFormProperties()
{
    if (formProperties_->Modified)
        formProperties_->SaveToFile();
}

// Picking

bool TfrmNavigator::SetKey(const QVariant &key)
{
    key_ = key;
    return true;
}

bool TfrmNavigator::IsPicking() const
{
    return CallerHandle != WindowId::None && !isNothing(GetKey()) && !IsModified();
}

void TfrmNavigator::SelectAndClose()
{
    TFormSelect selection;
    GetSelection(selection);
    if (isNothing(selection.Values.value(0)))
        return;
    BeforeSelect(selection);
    SendMessageToAllForms(WM_NAVIGATORSELECT{Handle(), selection});
    AfterSelect(selection);
    close();
}

void TfrmNavigator::BindLookup(QWidget *control, const QString &fieldName, LookupSpec spec)
{
    if (spec.targetField.isEmpty())
        spec.targetField = fieldName;
    ScreenWindow::BindLookup(control, fieldName, std::move(spec));
}

void TfrmNavigator::NavigatorClosed(WindowId window)
{
    ScreenWindow::NavigatorClosed(window);
    if (window == CallerHandle)
        CallerHandle = WindowId::None;
}

void TfrmNavigator::reusePicker(TfrmNavigator &picker, const OpenRequest &request)
{
    if (request.filterId < 0)
        return;
    picker.CallerData = request.callerData;
    picker.SetFilterId(request.filterId);
}
