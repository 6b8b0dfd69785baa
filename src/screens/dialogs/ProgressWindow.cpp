#include "screens/dialogs/ProgressWindow.h"

#include "controls/panels/PlainControls.h"
#include "screens/windows/ScreenWindow.h"
#include "widgets/Look.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QGridLayout>
#include <QProgressBar>

namespace {

constexpr TextId PleaseWait{84};
constexpr TextId CancelCaption{85};

/// While it lives no screen is painted.
class StillScreens {
public:
    StillScreens()
    {
        for (const ScreenWindow *screen : openScreenWindows()) {
            if (screen->window()->updatesEnabled()) {
                windows_ << screen->window();
                screen->window()->setUpdatesEnabled(false);
            }
        }
    }
    ~StillScreens()
    {
        for (QWidget *window : std::as_const(windows_)) {
            if (window)
                window->setUpdatesEnabled(true);
        }
    }
    Q_DISABLE_COPY_MOVE(StillScreens)

private:
    QList<QPointer<QWidget>> windows_;
};

class TfrmProgress : public QDialog {
public:
    explicit TfrmProgress(bool modal)
        : QDialog(dialogParent(), Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint)
    {
        constexpr int Characters = 64;
        setObjectName("TfrmProgress");
        setWindowTitle(LoadText(PleaseWait));
        setModal(modal);
        setMinimumWidth(editSize(*this, Characters).width());
        text_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
        bar_->setTextVisible(false);
        cancel_->OnClick = [this](QObject *) { reject(); };

        auto *layout = new QGridLayout(this);
        layout->addWidget(text_, 0, 0, 1, 2);
        layout->addWidget(bar_, 1, 0);
        layout->addWidget(cancel_, 1, 1);

        mailbox_.on<WM_SHOWSTATUS>([this](const auto &message) {
            text_->setText(message.text);
            breathe();
        });
        mailbox_.on<WM_SHOWPOSITION>([this](const auto &message) {
            setPosition(message.position, message.count);
            breathe();
        });
    }

    WindowId handle() const { return mailbox_.id(); }
    bool cancelled() const { return cancelled_; }

    void present(const Progress &progress)
    {
        text_->setText(progress.text);
        setPosition(progress.position, progress.maximum);
        cancel_->setVisible(progress.canCancel);
        show();
        breathe();
    }

    /// Esc and the button only ask: the window goes when the work has stopped.
    void reject() override
    {
        if (cancel_->isHidden())
            return;
        cancelled_ = true;
        cancel_->setEnabled(false);
    }

private:
    void setPosition(qint64 position, qint64 maximum)
    {
        constexpr int Steps = 1000;
        bar_->setMaximum(maximum > 0 ? Steps : 0);
        bar_->setValue(maximum > 0 ? int(std::clamp<qint64>(position, 0, maximum) * Steps / maximum) : 0);
    }

    void breathe()
    {
        constexpr int PauseInMilliseconds = 100;
        if (sinceEvents_.isValid() && !sinceEvents_.hasExpired(PauseInMilliseconds))
            return;
        sinceEvents_.start();
        // The work may be in the middle of a statement, and a grid fetches the rows that it paints.
        std::optional<StillScreens> still;
        if (Uninterrupted::isActive())
            still.emplace();
        // Unless it is modal, input could start a command in the middle of the work.
        QApplication::processEvents(isModal() ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
    }

    TELabel *text_ = new TELabel(this);
    QProgressBar *bar_ = new QProgressBar(this);
    TEButton *cancel_ = new TEButton(LoadText(CancelCaption), this);
    Mailbox mailbox_;
    QElapsedTimer sinceEvents_;
    bool cancelled_ = false;
};

QPointer<TfrmProgress> &progressWindow()
{
    static QPointer<TfrmProgress> window;
    return window;
}

} // namespace

bool ShowProgress(const Progress &progress, bool disableOthers)
{
    QPointer<TfrmProgress> &window = progressWindow();
    if (!window)
        window = new TfrmProgress(disableOthers || progress.canCancel);
    if (!window->cancelled())
        window->present(progress);
    return !window || !window->cancelled();
}

void HideProgress()
{
    if (TfrmProgress *window = std::exchange(progressWindow(), nullptr)) {
        window->hide();
        if (QWidget *before = window->parentWidget())
            before->activateWindow();
        window->deleteLater();
    }
}

WindowId GetProgressHandle()
{
    return progressWindow() ? progressWindow()->handle() : WindowId::None;
}
