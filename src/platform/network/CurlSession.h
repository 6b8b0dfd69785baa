#pragma once

#include "platform/network/Transfer.h"

#include <QSet>
#include <QUrl>

#include <curl/curl.h>

#include <atomic>
#include <mutex>

/// One transfer of libcurl, for Http.cpp and Ftp.cpp alone: they set its options, and `run` keeps the
/// promises of Transfer.h.
///
/// libcurl waits for some FTP replies without looking up. So a transfer is stopped by shutting its sockets
/// down, which ends every wait at once.
class CurlSession {
public:
    /// `protocol` is "http" or "ftp".
    CurlSession(const char *protocol, const TransferWatch &watch, const QStringList &passwords);
    ~CurlSession();
    Q_DISABLE_COPY_MOVE(CurlSession)

    /// These refuse what is more than a host, or more than one line.
    static QUrl urlOf(const QString &scheme, const NetworkServer &server);
    static QByteArray oneLine(const QString &text);

    template <class Value>
    requires std::is_pointer_v<Value> || std::is_same_v<Value, long>
    void set(CURLoption option, Value value)
    {
        CHECK_INVARIANT(curl_easy_setopt(handle_, option, value) == CURLE_OK);
    }
    void setText(CURLoption option, const QString &text) { set(option, oneLine(text).constData()); }
    /// For one option at most.
    void setLines(CURLoption option, const QStringList &lines);
    void useHttpProxy(const NetworkServer &proxy);

    /// Throws unless libcurl succeeded, which it does whatever the status of an HTTP answer.
    void run();
    /// Throws when the server's last word was an HTTP status other than 2xx, or a refusal of FTP.
    void requireConsent() const;

private:
    // In the worker thread
    static int onProgress(void *self, curl_off_t, curl_off_t received, curl_off_t, curl_off_t sent);
    static int onTraffic(CURL *, curl_infotype type, char *data, size_t size, void *self);
    static int onSocketMade(void *self, curl_socket_t socket, curlsocktype);
    static int onSocketClosing(void *self, curl_socket_t socket);
    void noteSent(const QString &line);
    void noteReceived(const QString &line);
    void keepForTrace(const QString &line);

    // In the calling thread
    void report();
    void stop();
    NetworkError failure(CURLcode result) const;
    NetworkError::Phase phase() const;

    const TransferWatch &watch_;
    const bool isFtp_;
    const QStringList secrets_;
    CURL *handle_;
    curl_slist *lines_ = nullptr;

    std::atomic<bool> stopped_ = false;
    std::atomic<qint64> sent_ = 0;
    std::atomic<qint64> received_ = 0;
    std::atomic<qint64> steps_ = 0; ///< grows whenever the transfer gets further
    std::mutex mutex_;              ///< for the next two
    QSet<curl_socket_t> sockets_;
    QStringList trace_;

    // The worker's own, until it has ended
    bool hasBegun_ = false; ///< the request is sent, or the log-in is over
    int refusalCode_ = 0;
    QString refusal_;
};
