#include "main_window/statistics/EnquiryWindow.h"

#include "controls/commands/SpeedButtons.h"
#include "controls/pickers/PeriodPicker.h"
#include "foundation/SharedTexts.h"
#include "foundation/company/Database.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/messages/Prompts.h"

#include <QBoxLayout>
#include <QElapsedTimer>
#include <QScopeGuard>
#include <QTimer>

namespace {

constexpr TextId Reading{23602};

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

/// Throws `EAbort` when the user cancels.
void readCancellably(const std::function<void()> &work)
{
    constexpr int PatienceInMilliseconds = 500;
    const Uninterrupted nothingElseReads;
    const BusyCursor cursor;
    const ProgressScope progress;
    std::optional<StillScreens> still;
    QElapsedTimer waiting;
    waiting.start();

    Connection &connection = GetAppDatabase().GetConnection();
    const auto forget = qScopeGuard([&] { connection.setCancelCheck({}); });
    connection.setCancelCheck([&] {
        if (!waiting.hasExpired(PatienceInMilliseconds))
            return false;
        // Progress lets events run in the middle of a statement, and a grid fetches the rows that it paints.
        if (!still)
            still.emplace();
        return !progress.show({.text = LoadText(Reading), .canCancel = true});
    });
    try {
        work();
    } catch (const DatabaseError &error) {
        if (error.kind() == DatabaseError::Cancelled)
            throw EAbort();
        throw Error(FormatText(Text::DataSetFailed, error.message(), GetAppDatabase().LastSQL()));
    }
}

} // namespace

Form::Items EnquiryWindow::periodControls()
{
    using namespace Form;
    return {make(tr("Période"), F_PickDateFilters).named("F_PickDateFilters").stretch(),
            Row{make(tr("Du"), dteDateStart).named("dteDateStart"),
                make(tr("Au"), dteDateEnd).named("dteDateEnd")}};
}

void EnquiryWindow::CreateControls()
{
    F_PickDateFilters->linkDates(*dteDateStart, *dteDateEnd);
    F_PickDateFilters->SelectPeriod(Period::LastTwelveMonths);
    for (const TEDateEdit *edit : {dteDateStart, dteDateEnd})
        connect(edit, &TEDateEdit::dateChanged, this, [this] { periodChanged(); });

    buttonsLayout().addWidget(makeButton(
        *InitAction(ActionList(), {"actClose", tr("&Fermer"), Picture::Close, [this] { close(); }})));

    onMessage<WM_DATACHANGED>([this](const WM_DATACHANGED &message) {
        if (!IsWatchedType(message.dataType) || std::exchange(followingIsDue_, true))
            return;
        const auto follow = [this] {
            followingIsDue_ = false;
            if (isOpen())
                followData();
        };
        QTimer::singleShot(0, this, [this, follow] { whenFree(this, follow); });
    });
}

DatePeriod EnquiryWindow::chosenPeriod() const
{
    const QDate start = dteDateStart->Date();
    const QDate end = dteDateEnd->Date();
    if (!end.isValid() || start <= end)
        return {start, end};
    dteDateStart->SetDate(end);
    dteDateEnd->SetDate(start);
    return {end, start};
}

bool EnquiryWindow::readCompany(const std::function<void()> &work)
{
    return guarded([&] { readCancellably(work); });
}
