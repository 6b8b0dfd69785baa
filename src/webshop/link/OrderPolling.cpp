#include "webshop/link/OrderPolling.h"

#include "accounting/SharedTexts.h"
#include "business/SharedTexts.h"
#include "business/company/ProductParameters.h"
#include "foundation/options/Options.h"
#include "foundation/tools/ValueTools.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/Prompts.h"
#include "webshop/link/OrderCheck.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

constexpr TextId ImportNewOrders{12401};
constexpr TextId FetchFailed{12402};
constexpr TextId TriedAgain{24913};

constexpr std::chrono::minutes LongestFirstWait = 1h;

/// None for never.
std::optional<std::chrono::minutes> fetchPeriod()
{
    static const QMap<QString, std::chrono::minutes> periods{{"H", 1h}, {"D", 12h}, {"J", 24h}};
    const QString frequency = GetAppParams().text("soFreqRecupComm");
    if (frequency == u"N" || GetAppParams().text("soSiteName").isEmpty())
        return std::nullopt;
    return GetAppOptions().IsDebug() ? 1min : periods.value(frequency, 0min);
}

/// Through an object of its own, since the program's can't be edited while others are connected.
void rememberLastDay(QDate day)
{
    const auto parameters = create<TAppParamsVy>();
    parameters->LockSettings = false;
    if (!parameters->Refresh() || !parameters->Edit())
        return;
    parameters->field(LastDayFetched).SetAsString(DateToStorageText(day));
    if (parameters->Post())
        GetAppParams().Refresh();
}

void showStatus(const QString &text)
{
    SendMessageToMainForm(WM_SHOWSTATUS{text});
}

bool importOrders(TAppObjSiteWeb &link)
{
    const ProgressScope progress;
    const auto idle = qScopeGuard([] { showStatus({}); });
    link.OnProgress = [&] {
        showStatus(link.ProgressText);
        if (!progress.show({.text = link.ProgressText, .canCancel = true}))
            link.SetCancel(true);
    };
    return link.DownloadOrders(false);
}

void tellRefusals(const QMap<QString, QString> &refusals)
{
    TAppErrors errors;
    for (const QString &refusal : refusals)
        errors.AddError(refusal);
    errors.AddError(LoadText(TriedAgain), ekInformation);
    showErrorList(errors, {.okOnly = true});
}

} // namespace

WebOrderPolling::WebOrderPolling() = default;
WebOrderPolling::~WebOrderPolling() = default;

void WebOrderPolling::tick(Tick moment)
{
    if (GetAppParams().IsModified())
        return;
    if (FetchWorker && !FetchWorker->Running())
        return WebOrderFetchEnded();
    const auto period = fetchPeriod();
    if (!period)
        return;
    // Otherwise each day would begin with itself, and nobody would ask for the orders of the evening before.
    if (!std::exchange(knowsFirstDay_, true) && !lastDayFetched().isValid())
        rememberLastDay(today());
    if (moment - LastFetchTick > (hasChecked_ ? *period : std::min(*period, LongestFirstWait))) {
        LastFetchTick = moment;
        hasChecked_ = true;
        StartWebOrderFetch();
    }
}

void WebOrderPolling::cancel()
{
    knowsFirstDay_ = false;
    refusals_.clear();
    if (!FetchWorker)
        return;
    FetchWorker->Link->SetCancel(true);
    FetchWorker.reset();
    showStatus({});
}

bool WebOrderPolling::isChecking() const
{
    return FetchWorker && FetchWorker->Running();
}

void WebOrderPolling::StartWebOrderFetch()
{
    if (FetchWorker)
        return;
    std::unique_ptr<TAppObjSiteWeb> link = FindWebShopLinkClass(ProductSite)();
    const QDate fetched = lastDayFetched();
    link->DateFrom = fetched.isValid() ? fetched : today();
    link->Fetcher->Refusals = refusals_;
    link->OnProgress = [&text = link->ProgressText] { showStatus(text); };
    FetchWorker = std::make_shared<TThreadRecupComm>(std::move(link));
}

void WebOrderPolling::WebOrderFetchEnded()
{
    // The company may be closed while the question shows; that cancels the link, which must outlive it.
    const std::shared_ptr<TThreadRecupComm> check = FetchWorker;
    const auto release = qScopeGuard([this] { FetchWorker.reset(); });
    TAppObjSiteWeb &link = *check->Link;
    showStatus({});

    const Message question{.text = LoadText(ImportNewOrders),
                           .kind = MessageKind::Information,
                           .buttons = Answer::Yes | Answer::No,
                           .title = LoadText(Text::QuestionTitle)};
    if (check->NewOrders() && ask(question) == Answer::Yes) {
        const bool done = importOrders(link);
        refusals_ = link.Fetcher->Refusals;
        if (!refusals_.isEmpty())
            tellRefusals(refusals_);
        else if (done)
            rememberLastDay(link.DateTo);
    }
    if (!link.LastError.isEmpty() && !link.Cancelled())
        showError(FormatText(FetchFailed, link.LastError), LoadText(Text::ErrorBoxTitle));
}
