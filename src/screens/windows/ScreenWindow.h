#pragma once

#include "controls/commands/Actions.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "platform/Create.h"
#include "screens/ScreenIds.h"
#include "screens/WindowMessages.h"
#include "screens/builder/FormBuilder.h"

#include <QDialog>

class QBoxLayout;
class TFormHandles;
class TfrmNavigator;

enum TModalResult { mrNone, mrOk, mrCancel };

/// The kind of model that a print screen offers.
enum TPrintMode { pmNone, pmList, pmRecord };

struct PrintRequest {
    int printId = Screen::None;
    TPrintMode mode = pmNone;
    QStringList paramNames;
    QVariantList paramValues;
    bool modal = false;
};

/// Opens the print screen, and tells whether it did. Print commands are hidden while there is none.
std::function<bool(const PrintRequest &)> &printScreenOpener();

/// How a screen is to be opened.
struct OpenRequest {
    QVariant key = nullValue();
    int filterId = -1;   ///< the tab on which a list opens
    bool append = false; ///< starts a new record, always in a window of its own
    int tag = -1;        ///< tells windows of one screen apart; -1 reuses any
    bool modal = false;
    bool showModal = false; ///< with `modal`: it runs at once; otherwise the caller calls `ShowModal`
    int callerData = -1;
    /// For a list that picks: what was typed of a code or name, and the column of such codes; empty: the key.
    QString typed = {};
    QString codeColumn = {};
    /// Runs when the window holds its record, before it shows. Throwing `EAbort` gives up in silence.
    std::function<void(TfrmNavigator &)> prepare;
};

struct WindowClass : ClassInfo {
    template <class T>
    explicit WindowClass(Type<T> type)
        : ClassInfo(type), RightsType(T::RightsType), CaptionText(T::CaptionText), HelpContext(T::HelpContext)
    {
    }
    int RightsType;
    TextId CaptionText;
    int HelpContext;
};

/// What navigators and dialogs share: a number and messages, declared content, actions, look-ups and the way
/// to other screens. Its layout has three parts: header, body and the row of buttons.
class ScreenWindow : public QDialog, public Creatable {
public:
    using Class = WindowClass;
    // Facts that a subclass hides
    static constexpr int RightsType = Right::None;
    static constexpr TextId CaptionText{};
    static constexpr int HelpContext = 0;

    ScreenWindow();
    ~ScreenWindow() override;

    WindowId Handle() const { return mailbox_.id(); }
    /// False from the moment it has closed for good.
    bool isOpen() const { return Mailbox::isOpen(Handle()); }
    int rightsType() const { return classOf(*this).RightsType; }
    /// Whether the user has one of these `RightBit`s on this screen. Silent and cheap.
    bool userMay(int operations) const;
    virtual QString GetCaption() const;

    /// Fields and look-ups are bound to the object of `FormHandles`, unless another is given.
    QWidget *build(const Form::Item &item, TAppObjData *object = nullptr);
    /// Builds it at the foot of the body, with margins.
    QWidget *addContent(const Form::Item &item);
    /// The control that was declared for a field, or under that name; null when there is none.
    QWidget *controlOf(const QString &name) const { return findChild<QWidget *>(name); }
    /// Gives it the focus, turning to the pages on which it lies.
    void focusControl(QWidget &control);

    TEActionList &ActionList() { return *actionList_; }
    TFormHandles &FormHandles() const { return *formHandles_; }
    /// Links `control` to the field, when one is named, and gives it its look-up buttons.
    virtual void BindLookup(QWidget *control, const QString &fieldName, LookupSpec spec);

    /// `OpenNavigator`, for a window that may itself be modal: the other one then is too, and has closed when
    /// this returns. What must be done to it belongs in `request.prepare`. False when it didn't open.
    bool openScreen(int formId, OpenRequest request = {});
    /// Opens the list in which the user picks for this window, or brings `picker` forward if that is still
    /// open. `picker` holds the list's number before `ReceiveSelection` can be called with it.
    void OpenForSelection(int listId, WindowId &picker, OpenRequest request = {});

protected:
    void opening() override;
    void closing() override;

    template <class M>
    void onMessage(std::function<void(M &)> handler)
    {
        mailbox_.on<M>(std::move(handler));
    }
    void stopMessages() { mailbox_.close(); }

    /// Both hear of every window, not only of those that this one opened.
    virtual void NavigatorClosed(WindowId window);
    virtual void ReceiveSelection(WindowId picker, const TFormSelect &selection);
    /// False for a list that has since been asked by another window.
    bool picksForMe(WindowId picker) const;
    /// A list that was opened for picking, before it shows.
    virtual void PrepareSelector(TfrmNavigator &) {}
    /// A picker that is asked for again.
    virtual void reusePicker(TfrmNavigator &picker, const OpenRequest &request) = 0;

    virtual int GetPrintFormId() const { return Screen::None; }
    virtual QStringList GetPrintParamNames() const { return {}; }
    virtual QVariantList GetPrintParamValues() const { return {}; }
    bool openPrintScreen(TPrintMode mode);

    /// Vertical and without margins, for what can't be declared.
    QBoxLayout &headerLayout() const;
    QBoxLayout &bodyLayout() const;
    /// The row at the foot, which shows from the first call on. It starts with a stretch, so what is added
    /// stands on the right and what is inserted at 0 on the left.
    QBoxLayout &buttonsLayout() const;
    QWidget *build(const Form::Item &item, QBoxLayout &into, int position = -1);
    /// The same for what stands outside any page: in a small window it scrolls.
    QWidget *buildStrip(const Form::Item &item, QBoxLayout &into, int position = -1);
    /// Makes Tab go through header, body and buttons from top to bottom, whichever was built first.
    void arrangeTabOrder();
    /// Makes the focused control hand its value over, as it does when it is left.
    void commitFocusedControl();

    QWidget *const pnlHeader;
    QWidget *const pnlBody;
    QWidget *const pnlButtons;

private:
    Mailbox mailbox_;
    TEActionList *actionList_;
    std::unique_ptr<TFormHandles> formHandles_;
};

/// Null when that window has closed.
ScreenWindow *FindFormByHandle(WindowId handle);
/// In the order of their creation.
QList<ScreenWindow *> openScreenWindows();
/// The window over which a dialog belongs at this moment; it may be null.
QWidget *dialogParent();

/// Focuses the first control of `container` in which something can be entered, passing over tabs and what is
/// on hidden pages. False when there is none.
bool focusFirstField(QWidget &container);

/// Takes the busy cursor away for as long as it lives, since a dialog is waiting for the user.
class PlainCursor {
public:
    PlainCursor();
    ~PlainCursor();
    Q_DISABLE_COPY_MOVE(PlainCursor)

private:
    bool wasBusy_;
};

/// An update handler that only enables: `.update = enabledWhen([this] { return CanEdit(); })`.
TEAction::UpdateHandler enabledWhen(std::function<bool()> condition);
