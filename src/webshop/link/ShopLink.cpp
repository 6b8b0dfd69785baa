#include "webshop/link/ShopLink.h"

#include "business/RecordTypes.h"
#include "business/company/Parameters.h"
#include "business/records/WebShopLog.h"
#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "foundation/tools/ValueTools.h"
#include "maintenance/zip/Zip.h"
#include "platform/messages/Broadcast.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"
#include "screens/ScreenIds.h"
#include "webshop/upload/UploadArchive.h"

#include <QTemporaryDir>

namespace {

constexpr TextId WritingData{3800};
constexpr TextId Connecting{3801};
constexpr TextId Packing{3866};
constexpr TextId Sending{3867};
constexpr TextId FetchingOrders{3868};
constexpr TextId UpdatingLog{3869};
constexpr TextId OrderOfSoMany{3870};
constexpr TextId OthersAreFetching{3871};
constexpr TextId OthersAreSending{3872};
constexpr TextId WasCancelled{24908};
constexpr TextId LineOfSoMany{24912};

constexpr std::chrono::milliseconds Beat{50};

TWebConnect companysConnection()
{
    const TAppOptions &options = GetAppOptions();
    TWebConnect connect{.URL = "http://" + GetAppVars().WebShopHost + "/XMLInterface.asp",
                        .SiteName = GetAppParams().text("soSiteName"),
                        .SitePassword = GetAppParams().text("soSitePassword"),
                        .debugFolder = options.IsDebug() ? QDir::tempPath() : QString()};
    if (options.HTTPUseProxy() && !options.HTTPProxyUsername().isEmpty())
        connect.HttpProxy = {options.HTTPProxyAddress().trimmed(), options.HTTPProxyPort(),
                             options.HTTPProxyUsername(), options.HTTPProxyPassword()};
    connect.watch.secrets = {connect.SitePassword, connect.HttpProxy.password};
    return connect;
}

/// The wizard's periods go back to the same month of last year, and the check perhaps further.
void forgetOldDeletions()
{
    const QDate offered = FirstDayOfMonth(today().addYears(-1)), checked = lastDayFetched();
    forgetDeletedWebOrders(checked.isValid() ? std::min(offered, checked) : offered);
}

void announceImport()
{
    for (const int dataType : {DocType::SalesOrder, Screen::recordOf(Screen::SalesDocuments),
                               RecordType::Customer, RecordType::Article})
        SendMessageToAllForms(WM_DATACHANGED{WindowId::None, dataType});
}

} // namespace

QDate lastDayFetched()
{
    const auto stored = parseDate(GetAppParams().text(LastDayFetched), DateOrder::DayMonthYear, '/');
    return stored && *stored > dayZero() ? *stored : QDate();
}

ExchangeLock::ExchangeLock(Purpose purpose)
    : database_(&GetAppDatabase()),
      id_(TAppDatabase::BuildLockID(purpose == Download ? "GetComm" : "SendData", {"1"}))
{
    if (database_->Lock(id_, {.group = TAppDatabase::newLockGroup()}))
        return;
    throw Error(database_->lastFailed()
                    ? database_->LastErrorText()
                    : LoadText(purpose == Download ? OthersAreFetching : OthersAreSending));
}

ExchangeLock::~ExchangeLock()
{
    // A company that has closed has given it back itself.
    if (database_ && database_->GetConnected())
        database_->Unlock(id_);
}

TAppObjSiteWeb::TAppObjSiteWeb(int site)
    : Connect(companysConnection()), Fetcher(GetOrderFetcherClass()()), site_(site)
{
    Connect.watch.keepGoing = [this](qint64) { return beat([this] { return ProgressText; }), true; };
}

bool TAppObjSiteWeb::accepts(WebLogKind kind) const
{
    return GetAppVars().WeblogSites.IsAuthorised(site_, kind);
}

// Steps and their progress

bool TAppObjSiteWeb::attempt(const std::function<void()> &work)
{
    LastError.clear();
    try {
        work();
        return true;
    } catch (const EAbort &) {
        LastError = LoadText(WasCancelled);
    } catch (const std::exception &) {
        LastError = currentErrorText().left(LongestReason);
    }
    return false;
}

bool TAppObjSiteWeb::step(const QString &text, const std::function<void(const StepProgress &)> &work)
{
    return attempt([&] {
        beginStep(text);
        work([&](qint64 done, qint64 total) {
            beat([&] { return Format("%s: %d %%", text, total > 0 ? 100 * done / total : 0); });
        });
        SetProgress(text);
    });
}

void TAppObjSiteWeb::beginStep(const QString &text)
{
    ProgressText = text;
    if (OnStep)
        OnStep();
    SetProgress(text);
    if (cancelled_)
        throw EAbort();
}

void TAppObjSiteWeb::SetProgress(const QString &text)
{
    ProgressText = text;
    if (OnProgress)
        OnProgress();
    nextBeat_.setRemainingTime(Beat);
}

void TAppObjSiteWeb::beat(const std::function<QString()> &describe)
{
    if (nextBeat_.hasExpired())
        SetProgress(describe());
    if (cancelled_)
        throw EAbort();
}

bool TAppObjSiteWeb::RequestHostProperties()
{
    return attempt([this] {
        announceHostRequest();
        HostProperties.Execute(Connect);
    });
}

void TAppObjSiteWeb::announceHostRequest()
{
    beginStep(LoadText(Connecting));
}

// The catalogue goes up

QMap<WebLogKind, int> TAppObjSiteWeb::countChosen() const
{
    QMap<WebLogKind, int> counts;
    for (const WebLogKind kind : {wlArticle, wlCustomer, wlRepresentative})
        counts[kind] = RecordSelection(kind, site_, Choices).count();
    return counts;
}

bool TAppObjSiteWeb::Send()
{
    return attempt([this] {
        // Held from the first read on, so that older data never overtake newer ones.
        const ExchangeLock lock(ExchangeLock::Upload);
        // Only its owner can enter it: the files hold the customers' passwords.
        const QTemporaryDir folder;
        if (!folder.isValid())
            throw writeFailure(QDir::tempPath(), folder.errorString());
        if (!(ExportData(folder.path()) && BuildZip(folder.path()) && RequestHostProperties() &&
              SendZipFile() && UpdateWebLogs()))
            throw Error(LastError);
    });
}

bool TAppObjSiteWeb::ExportData(const QString &folder)
{
    return step(LoadText(WritingData), [&](const StepProgress &progress) {
        pictures_.clear();
        records_ = writeDataFile(JoinPath(folder, DataFileName), dataSections(), site_, Choices, progress);
        if (Choices.SendPictures && accepts(wlPicture) && records_.contains(wlArticle)) {
            RescanPictures(progress);
            pictures_ = pendingPictures(site_, progress);
        }
    });
}

bool TAppObjSiteWeb::BuildZip(const QString &folder)
{
    return step(LoadText(Packing), [&](const StepProgress &progress) {
        const QDateTime moment = now().addMSecs(QTime::currentTime().msec());
        ZipFileName = JoinPath(folder, uploadArchiveName(GetSiteName(), moment));
        writeUploadArchive(ZipFileName, JoinPath(folder, DataFileName), pictures_, progress);
    });
}

bool TAppObjSiteWeb::SendZipFile()
{
    return step(LoadText(Sending), [this](const StepProgress &progress) {
        SendTime = now();
        TWebServerSendZipFile{HostProperties, ZipFileName, GetAppParams().text("soSiteMail")}.Upload(
            Connect, progress);
    });
}

bool TAppObjSiteWeb::UpdateWebLogs()
{
    return step(LoadText(UpdatingLog), [this](const StepProgress &progress) {
        GetAppDatabase().transaction([&] {
            markTransferred(site_, pictures_, SendTime, progress);
            for (const auto &[kind, records] : std::as_const(records_).asKeyValueRange())
                markTransferred(kind, site_, records, SendTime, progress);
        });
    });
}

// The orders come in

QList<QDate> TAppObjSiteWeb::daysToFetch() const
{
    QList<QDate> days;
    const QDate last = std::min(DateTo, today());
    for (QDate day = DateFrom; day.isValid() && day <= last; day = day.addDays(1))
        days << day;
    return days;
}

bool TAppObjSiteWeb::DownloadOrders(bool checkOnly)
{
    const qsizetype createdBefore = Fetcher->CreatedOrders.size();
    if (!checkOnly)
        Fetcher->Refusals.clear();
    const bool done = step(LoadText(FetchingOrders), [&](const StepProgress &) {
        const ExchangeLock lock(ExchangeLock::Download);
        Fetcher->CheckOnly = checkOnly;
        for (const QDate day : daysToFetch()) {
            announceDay(day);
            Fetcher->request(Connect, day);
            takeOrders();
            if (checkOnly && Fetcher->NewOrdersFound)
                break;
        }
        if (!checkOnly)
            forgetOldDeletions();
    });
    if (Fetcher->CreatedOrders.size() > createdBefore)
        announceImport();
    return done;
}

void TAppObjSiteWeb::announceDay(QDate day)
{
    SetProgress(LoadText(FetchingOrders) + ": " + formatDate(day));
}

void TAppObjSiteWeb::takeOrders()
{
    Fetcher->takeOrders([this](const OrderProgress &reached) {
        beat([&] {
            const QString order = FormatText(OrderOfSoMany, reached.order, reached.orders);
            return reached.line == 0 ? order
                                     : order + ' ' + FormatText(LineOfSoMany, reached.line, reached.lines);
        });
    });
}
