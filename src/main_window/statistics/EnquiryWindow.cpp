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

/// Throws `EAbort` when the user cancels.
void readCancellably(const std::function<void()> &work)
{
    constexpr int PatienceInMilliseconds = 500;
    const Uninterrupted nothingElseReads;
    const BusyCursor cursor;
    const ProgressScope progress;
    QElapsedTimer waiting;
    waiting.start();

    Connection &connection = GetAppDatabase().GetConnection();
    const auto forget = qScopeGuard([&] { connection.setCancelCheck({}); });
    connection.setCancelCheck([&] {
        return waiting.hasExpired(PatienceInMilliseconds) &&
               !progress.show({.text = LoadText(Reading), .canCancel = true});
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
