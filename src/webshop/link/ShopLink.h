#pragma once

#include "webshop/orders/OrderFetcher.h"
#include "webshop/upload/DataFile.h"
#include "webshop/upload/Pictures.h"

#include <QDeadlineTimer>
#include <QPointer>

#include <atomic>

class TAppDatabase;

/// One of the two locks that keep workstations from exchanging at once, held for as long as this lives.
class ExchangeLock {
public:
    enum Purpose { Download, Upload };

    /// Throws when somebody else has it.
    explicit ExchangeLock(Purpose purpose);
    ~ExchangeLock();
    Q_DISABLE_COPY_MOVE(ExchangeLock)

private:
    QPointer<TAppDatabase> database_;
    QString id_;
};

/// The company's parameter with the day from which the check for new orders starts.
inline constexpr char LastDayFetched[] = "soLastRecupComm";
/// Invalid as long as none is stored.
QDate lastDayFetched();

/// One exchange with the web shop of the open company, whose settings it takes when it is made. It belongs to
/// the main thread and shows nothing itself.
///
/// An operation that answers false has left its reason in `LastError`, and holds no lock. A cancel is such a
/// failure. An upload marks its records only after the platform has accepted them.
class TAppObjSiteWeb {
public:
    /// A subclass hides it.
    static constexpr int SiteId = -1;

    explicit TAppObjSiteWeb(int site);
    virtual ~TAppObjSiteWeb() = default;
    Q_DISABLE_COPY_MOVE(TAppObjSiteWeb)

    const QString &GetSiteName() const { return Connect.SiteName; }
    bool accepts(WebLogKind kind) const;

    TWebConnect Connect;
    TWebServerGetPropInit HostProperties;
    QString LastError;

    /// A step begins; `ProgressText` names it.
    std::function<void()> OnStep;
    /// Called about twenty times a second during every step, and at its end. It may handle events.
    std::function<void()> OnProgress;
    QString ProgressText;

    /// Only asks: the running operation ends as soon as it can.
    void SetCancel(bool cancel) { cancelled_ = cancel; }
    /// Any thread may ask.
    bool Cancelled() const { return cancelled_; }

    bool RequestHostProperties();

    // The catalogue goes up

    UploadChoices Choices;
    /// How many records of each kind the choices take at present.
    QMap<WebLogKind, int> countChosen() const;
    /// All the steps below, with the request for the host. Their files lie in a private folder meanwhile.
    bool Send();

    bool ExportData(const QString &folder);
    bool BuildZip(const QString &folder);
    bool SendZipFile();
    /// All or nothing.
    bool UpdateWebLogs();

    // The orders come in

    QDate DateFrom = today();
    QDate DateTo = today();
    const std::unique_ptr<TWebServerGetCommande> Fetcher;
    /// Those of the period that have begun.
    QList<QDate> daysToFetch() const;
    /// Other windows hear of what it has created, also after a failure. Orders that were refused are no
    /// failure of the download: the fetcher names them.
    bool DownloadOrders(bool checkOnly);

    // For whoever runs the requests on a thread of his own

    /// Turns what `work` throws into `LastError`.
    bool attempt(const std::function<void()> &work);
    void announceHostRequest();
    void announceDay(QDate day);
    void takeOrders();

protected:
    /// In the order of the data file.
    virtual QList<DataSection> dataSections() const = 0;

private:
    bool step(const QString &text, const std::function<void(const StepProgress &)> &work);
    void beginStep(const QString &text);
    void SetProgress(const QString &text);
    /// Tells of the progress if that is due, with the text that `describe` gives. Throws after a cancel.
    void beat(const std::function<QString()> &describe);

    const int site_;
    std::atomic<bool> cancelled_ = false;
    QDeadlineTimer nextBeat_;

    QMap<WebLogKind, SentRecords> records_;
    QList<ShopPicture> pictures_;
    QString ZipFileName;
    QDateTime SendTime = now();
};

template <class T>
void RegisterWebShopLinkClass()
{
    siteClasses<TAppObjSiteWeb>()[T::SiteId] = [] { return std::make_unique<T>(); };
}

/// Empty when none is registered for the site.
inline SiteClass<TAppObjSiteWeb> FindWebShopLinkClass(int site)
{
    return siteClasses<TAppObjSiteWeb>().value(site);
}
