#pragma once

#include <QIcon>
#include <QWidget>

#include <array>

class QHBoxLayout;
class QLabel;
class QPushButton;
class QStackedWidget;

enum class WizardButton { Start = 1, Last = 2, Back = 4, Next = 8, Finish = 16, Cancel = 32, Help = 64 };
Q_DECLARE_FLAGS(WizardButtons, WizardButton)
Q_DECLARE_OPERATORS_FOR_FLAGS(WizardButtons)

/// One step. Its controls go into a layout of its own; its help context is set with widgets/HelpContext.h.
/// After changing the members of the active page, call the wizard's `UpdateButtons`.
class WizardPage : public QWidget {
public:
    using QWidget::QWidget;

    QString title;
    QString subtitle;
    QIcon picture;
    WizardButtons visibleButtons =
        WizardButton::Back | WizardButton::Next | WizardButton::Finish | WizardButton::Cancel;
    /// A button outside this set is off here even where the page's position would allow it.
    WizardButtons enabledButtons = ~WizardButtons();

    std::function<void()> OnEnter;
    /// False stops Finish before anything has happened.
    std::function<bool()> OnFinish;
};

/// Pages under a header, and the buttons that lead through them. It fills a dialog, and closes it.
///
/// States: navigating; running (`OnFinish`, or the work given to `run`, is under way); closing (after
/// `ShowFinishOnly`). While running only Cancel lives, unless it was disabled. Cancel, Escape and closing
/// the window then only ask the work to stop; the dialog closes when the work has returned.
/// What a handler throws is shown to the user, and the wizard stays usable.
class Wizard : public QWidget {
    Q_OBJECT
public:
    /// Gives the page to go to: `proposed`, another, or null (or the active one) to stay.
    using SelectPage = std::function<WizardPage *(WizardPage *proposed)>;

    explicit Wizard(QWidget *parent = nullptr);

    /// Before anything else that leads forward; false stays.
    std::function<bool()> MayGoOn;
    SelectPage OnSelectNextPage;
    SelectPage OnSelectPriorPage;
    std::function<void()> OnAfterNext;
    std::function<void()> OnAfterBack;
    /// The wizard's work. It usually ends with `ShowFinishOnly`; otherwise the user can go on.
    std::function<void()> OnFinish;
    /// False refuses: the user thought better of it.
    std::function<bool()> OnCancel;

    /// When false, the last page is a closing page to which only Finish leads.
    bool FinishAnywhere = true;
    /// Finish is offered from this page on; without one, on the last page.
    WizardPage *FinishPage = nullptr;
    /// Help stands at the right end, not at the left.
    bool AutoPlaceHelp = true;

    /// At the end, or right behind `after`. The first page becomes the active one.
    WizardPage &addPage(const QString &name, const WizardPage *after = nullptr);
    QList<WizardPage *> pages() const;
    WizardPage *ActivePage() const;
    /// Asks no handler but the page's `OnEnter`.
    void SetActivePage(WizardPage *page);

    QPushButton &button(WizardButton kind) const;
    /// Holds until the page changes or the running work ends.
    void disableButtons(WizardButtons kinds);
    /// Brings header and buttons in line with the active page.
    void UpdateButtons();

    /// Enters the closing state, in which Finish alone is left, and accepts the dialog.
    virtual void ShowFinishOnly();

    /// Runs `work` in the running state, as Finish does. Nothing happens when it is running already.
    void run(const std::function<void()> &work);
    bool isRunning() const { return running_; }
    bool cancelRequested() const { return cancelRequested_; }
    /// Long work calls it now and then: it lets the window paint and Cancel be pressed. False when it was.
    bool keepGoing();

    // The rest of the interface, which nothing in the program calls.

    /// On `page` and all later ones; on all when it is null.
    void ShowButtonFrom(WizardButton kind, const WizardPage *page);
    bool Closing() const { return closing_; }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    QWidget *makeHeader();
    QLayout *makeButtons();
    void showHeader(const WizardPage &page);
    WizardButtons allowedByPosition() const;
    void focusPage();

    void clicked(WizardButton kind);
    void step(int proposed, const SelectPage &select, const std::function<void()> &after);
    void finish();
    bool requestCancel();
    void closeWindow(bool accepted);
    void whileBusy(const std::function<void()> &work);

    QLabel *title_;
    QLabel *subtitle_;
    QLabel *picture_;
    QStackedWidget *stack_;
    QHBoxLayout *buttonRow_ = nullptr;
    std::array<QPushButton *, 7> buttons_{};
    WizardButtons disabled_;
    bool busy_ = false; ///< a handler is under way, so the dialog must stay
    bool running_ = false;
    bool closing_ = false;
    bool cancelRequested_ = false;
    bool leaving_ = false;
};
