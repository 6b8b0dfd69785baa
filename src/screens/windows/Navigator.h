#pragma once

#include "screens/windows/ScreenWindow.h"

class QMdiArea;
class QMdiSubWindow;
class TEOfficeHeaderBar;
class TESpeedButton;
class TfrmNDForm;

struct NavigatorClass : WindowClass {
    template <class T>
    explicit NavigatorClass(Type<T> type)
        : WindowClass(type), FormId(T::FormId), WindowImage(T::WindowImage),
          isRecordForm(std::is_base_of_v<TfrmNDForm, T>), ShowAccessDenied(&T::ShowAccessDenied), create(type)
    {
        if constexpr (requires { T::CanOpen(); })
            canOpen_ = &T::CanOpen;
    }
    /// The class's own `static bool CanOpen()`, else the right to view it. A refusal is told to the user.
    bool CanOpen() const;

    int FormId;
    int WindowImage;
    bool isRecordForm;
    void (*ShowAccessDenied)();
    Factory<TfrmNavigator> create;

private:
    bool (*canOpen_)() = nullptr;
};

/// Where an action is offered.
struct ActionPlace {
    int group = TNavigatorFormAction::Secondary;
    bool anchoredRight = false;
    bool gapBefore = false;
};

/// The base of every child window of the main frame. The frame and the keyboard drive it through its queries
/// and commands without knowing the screen. It is opened by `OpenNavigator`, and ends by itself once closed.
///
/// A subclass needs no constructor. It hides the facts `FormId`, `RightsType`, `CaptionText`, `WindowImage`
/// and `HelpContext`, and overrides the hooks of `CreateEx`, each calling its base's first. The `Can…`
/// queries run whenever the program is idle, so they never ask the database.
class TfrmNavigator : public ScreenWindow {
public:
    using Class = NavigatorClass;
    static constexpr int FormId = Screen::None;
    static constexpr int WindowImage = -1;
    static void ShowAccessDenied() {}

    enum CreationFlag { cfStandardPages = 1, cfNoMoveToCategory = 2 };

    TfrmNavigator();

    /// Runs the hooks of creation; the opener calls it once.
    virtual void CreateEx(const QVariant &key, int filterId, int callerData);
    /// For a window that was opened as modal. It can still be read when this returns.
    void ShowModal();
    /// Shows it in front, as a child of the main frame where there is one.
    void Show();
    /// Whether it is the one that the main window's commands go to.
    bool IsActive() const { return active_; }
    void setActive(bool active);
    void ToggleMaximized();
    bool wasShown() const { return shown_; }
    /// Null unless it is a child of the main frame.
    QMdiSubWindow *childWindow() const;

    WindowId CallerHandle = WindowId::None; ///< the window for which it picks
    bool SelectOnly = false;                ///< a list that neither appends nor edits
    int CallerData = -1;
    int Tag = -1;

    virtual int GetFormId() const { return classOf(*this).FormId; }
    virtual int GetRecordFormId() const { return Screen::None; }
    int GetPrintFormId() const override { return GetFormId(); }
    virtual QVariant GetKey() const { return key_; }
    /// False when it stays where it is.
    virtual bool SetKey(const QVariant &key);
    /// Goes to that record and shows it: what the opener asks of a window that it reuses.
    virtual bool showRecord(const QVariant &key) { return SetKey(key); }
    virtual int GetFilterId() const { return -1; }
    virtual void SetFilterId(int) {}

    // Queries

    virtual bool CanAppend() const { return false; }
    virtual bool CanCancel() const { return false; }
    virtual bool CanClose() const { return true; }
    virtual bool CanDelete() const { return false; }
    virtual bool CanDuplicate() const { return false; }
    virtual bool CanEdit() const { return false; }
    virtual bool CanFind() const { return false; }
    virtual bool CanFindNext() const { return false; }
    virtual bool CanGoFirst() const { return false; }
    virtual bool CanGoLast() const { return false; }
    virtual bool CanGoNext() const { return false; }
    virtual bool CanGoNextPage() const { return false; }
    virtual bool CanGoPrior() const { return false; }
    virtual bool CanGoPriorPage() const { return false; }
    virtual bool CanInsert() const { return false; }
    virtual bool CanPrint() const;
    virtual bool CanRefresh() const { return false; }
    virtual bool CanShowProperties() const { return false; }
    virtual bool IsEditingInPlace() const { return false; }
    virtual bool IsModified() const { return false; }
    virtual bool IsPicking() const;

    // Commands

    bool Append() { return DoAppend(); }
    bool Delete() { return DoDelete(); }
    bool Duplicate() { return DoDuplicate(); }
    bool Edit() { return DoEdit(); }
    bool Insert() { return DoInsert(); }
    bool Post() { return DoPost(); }
    virtual void CancelEdit() {}
    virtual void Find() {}
    virtual void FindNext() {}
    virtual void GoFirst() {}
    virtual void GoLast() {}
    virtual void GoNext() {}
    virtual void GoNextPage() {}
    virtual void GoPrior() {}
    virtual void GoPriorPage() {}
    virtual void NotifyDataChanged() {}
    /// Without `force`, only while it is active.
    virtual bool Print(bool force);
    virtual void Refresh() {}
    virtual void SelectAndClose();
    /// For a list that opens to pick: `typed` is what the user knows of a code or name.
    virtual void searchTyped(const QString & /*typed*/, const QString & /*codeColumn*/) {}
    virtual void ShowProperties() {}
    virtual bool ValidateData() { return true; }

    // Looks

    virtual void UpdateCaption();
    void SetImageIndex(int index);
    void SetCaptionBarVisible(bool visible);
    void SetTitleText(const QString &text);
    bool Flat() const { return flat_; }
    /// Builds it under the title bar.
    QWidget *addToHeader(const Form::Item &item) { return buildStrip(item, headerLayout()); }
    /// Tells the status bar; -1 and -1 clear it.
    static void ShowPosition(int position, int count);

    // Actions

    const TNavigatorFormActions &Actions() const { return actions_; }
    void RebuildActions();
    /// Hands them to the main window, or takes them back.
    void PublishActions(bool hide = false);

    // The saved layout

    TFormProperties &FormProperties() const { return *formProperties_; }
    QString GetFormPropertiesFile() const { return formProperties_->GetFileName(); }
    virtual void LoadFormProperties();
    virtual void SaveFormProperties();

    void BindLookup(QWidget *control, const QString &fieldName, LookupSpec spec) override;
    /// Sees each key before the focused control; true keeps it from that.
    virtual bool KeyDown(QKeyEvent &key);
    void reject() override { close(); }

    // The rest of the interface, which nothing in the program calls.

    bool HasCaptionBar() const;
    /// Whether the title bar repeats the caption.
    void SetShowTitle(bool show);

protected:
    // Of `CreateEx`, in this order. `BuildActions` and `ApplyOptions` run again later; the first time, the
    // controls of `CreateControls` don't exist yet.
    virtual TFormProperties *createFormProperties() { return new TFormProperties(this); }
    virtual void BuildActions() {}
    virtual void ApplyOptions();
    virtual void InitData() {}
    virtual void BeforeCreateControls() {}
    virtual void CreateControls() {}
    virtual void CreateStandardPages() {}
    /// Also when one of the two before it has thrown.
    virtual void AfterCreate() {}
    /// Whether all of these have run.
    bool isCreated() const { return created_; }

    /// Just before it first shows, with its record loaded.
    virtual void focusFirst();
    virtual void Activate() { PublishActions(); }
    virtual void Deactivate() { PublishActions(true); }

    // Of closing, in this order
    /// May ask the user; false keeps it open.
    virtual bool CloseQuery() { return true; }
    /// It has closed and will end once the event loop runs: the moment to give back locks.
    virtual void Released() {}
    /// Both also run after a creation that failed half-way.
    virtual void DoneData() {}
    virtual void DestroyControls() {}

    virtual bool DoAppend() { return false; }
    virtual bool DoDelete() { return false; }
    virtual bool DoDuplicate() { return false; }
    virtual bool DoEdit() { return false; }
    virtual bool DoInsert() { return false; }
    virtual bool DoPost() { return false; }

    /// What Enter does; false when it can do neither.
    bool pickOrEdit();
    virtual void GetSelection(TFormSelect &selection) { selection.Values = {GetKey()}; }
    virtual void BeforeSelect(TFormSelect &) {}
    virtual void AfterSelect(TFormSelect &) {}

    /// For `BuildActions`: makes or updates the action of that name, and offers it.
    TEAction *AddAction(ActionSpec spec, ActionPlace place = {});
    /// The same for actions that exist.
    void offerActions(const QList<TNavigatorFormAction> &entries) { actions_ << entries; }
    /// A button in the look of this window, for a layout to take.
    TESpeedButton *makeButton(QAction &action);
    /// The update handler of a print command.
    void updatePrintAction(TEAction &action) const;

    virtual void SetFlat(bool flat);
    virtual void SetPrintMode(TPrintMode mode) { printMode_ = mode; }
    TPrintMode PrintMode() const { return printMode_; }
    int CreationFlags() const { return creationFlags_; }
    void SetCreateFlags(int flags) { creationFlags_ = flags; }

    void NavigatorClosed(WindowId window) override;
    void reusePicker(TfrmNavigator &picker, const OpenRequest &request) override;

    void closing() override;
    void changeEvent(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override { QWidget::keyPressEvent(event); }

private:
    /// Lets every navigator see the keys of its controls first.
    static void watchKeys();
    void createTitleBar();
    void joinArea(QMdiArea &area);
    void listen();
    void followFocus(QWidget *focused);
    void release();

    QVariant key_ = nullValue();
    TFormProperties *formProperties_ = nullptr;
    TNavigatorFormActions actions_;
    TEOfficeHeaderBar *titleBar_ = nullptr;
    QPointer<QWidget> lastFocused_;
    TPrintMode printMode_ = pmNone;
    int creationFlags_ = cfStandardPages;
    bool showTitle_ = true;
    bool flat_ = false;
    bool created_ = false;
    bool shown_ = false;
    bool active_ = false;
};

/// Whether two keys name one record: whatever the case of a code or the type of a number.
bool sameKey(const QVariant &a, const QVariant &b);
