#include "platform/network/CurlSession.h"

#include "platform/Translation.h"

#include <QDeadlineTimer>
#include <QRegularExpression>
#include <QScopeGuard>

#include <future>

#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr std::chrono::milliseconds Beat{50};
constexpr int LastPort = 65535;
/// Of a server that never stops talking, no more is kept between two beats.
constexpr qsizetype MostLines = 200;
constexpr char Stars[] = "***********";

CURL *newHandle()
{
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    CURL *handle = started == CURLE_OK ? curl_easy_init() : nullptr;
    CHECK_INVARIANT(handle);
    return handle;
}

} // namespace

QString withoutSecrets(QString text, QStringList secrets)
{
    // One may be a part of another.
    std::ranges::sort(secrets, std::greater(), &QString::size);
    secrets.removeAll(QString());
    for (const QString &secret : std::as_const(secrets))
        text.replace(secret, Stars);
    return text;
}

QString networkLibraryVersion()
{
    return QString("libcurl/") + curl_version_info(CURLVERSION_NOW)->version;
}

// Setting up

CurlSession::CurlSession(const char *protocol, const TransferWatch &watch, const QStringList &passwords)
    : watch_(watch), isFtp_(qstrcmp(protocol, "ftp") == 0), secrets_(watch.secrets + passwords),
      handle_(newHandle())
{
    set(CURLOPT_PROTOCOLS_STR, protocol);
    // Empty texts, since without any the environment would be asked.
    set(CURLOPT_PROXY, "");
    set(CURLOPT_NOPROXY, "");
    set(CURLOPT_NOSIGNAL, 1L);
    // The farewell to the server is watched like the rest, and a name server isn't waited for after a stop.
    set(CURLOPT_FORBID_REUSE, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);

    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &onProgress);
    set(CURLOPT_DEBUGFUNCTION, &onTraffic);
    set(CURLOPT_VERBOSE, 1L);
    set(CURLOPT_SOCKOPTFUNCTION, &onSocketMade);
    set(CURLOPT_CLOSESOCKETFUNCTION, &onSocketClosing);
    for (const CURLoption data :
         {CURLOPT_XFERINFODATA, CURLOPT_DEBUGDATA, CURLOPT_SOCKOPTDATA, CURLOPT_CLOSESOCKETDATA})
        set(data, this);
}

CurlSession::~CurlSession()
{
    curl_easy_cleanup(handle_);
    curl_slist_free_all(lines_);
}

QUrl CurlSession::urlOf(const QString &scheme, const NetworkServer &server)
{
    QUrl url;
    url.setHost(server.host);
    if (!url.isValid() || url.host().isEmpty() || server.port < 1 || server.port > LastPort)
        throw NetworkError(NetworkError::Connecting, EINVAL, tr("L'adresse du serveur n'est pas valide."));
    url.setScheme(scheme);
    url.setPort(server.port);
    return url;
}

QByteArray CurlSession::oneLine(const QString &text)
{
    if (text.contains('\r') || text.contains('\n') || text.contains(QChar::Null))
        throw NetworkError(NetworkError::Connecting, EINVAL,
                           tr("Un paramètre de la connexion contient un saut de ligne."));
    return text.toUtf8();
}

void CurlSession::setLines(CURLoption option, const QStringList &lines)
{
    CHECK_INVARIANT(!lines_);
    for (const QString &line : lines)
        lines_ = curl_slist_append(lines_, oneLine(line));
    set(option, lines_);
}

void CurlSession::useHttpProxy(const NetworkServer &proxy)
{
    setText(CURLOPT_PROXY, urlOf("http", proxy).toEncoded());
    if (proxy.user.isEmpty())
        return;
    setText(CURLOPT_PROXYUSERNAME, proxy.user);
    setText(CURLOPT_PROXYPASSWORD, proxy.password);
    set(CURLOPT_PROXYAUTH, long(CURLAUTH_ANY));
}

// The worker thread

int CurlSession::onProgress(void *self, curl_off_t, curl_off_t received, curl_off_t, curl_off_t sent)
{
    auto &session = *static_cast<CurlSession *>(self);
    session.steps_ += session.sent_.exchange(sent) != sent;
    session.steps_ += session.received_.exchange(received) != received;
    return session.stopped_;
}

int CurlSession::onTraffic(CURL *, curl_infotype type, char *data, size_t size, void *self)
{
    if (type != CURLINFO_HEADER_IN && type != CURLINFO_HEADER_OUT)
        return 0;
    auto &session = *static_cast<CurlSession *>(self);
    for (const QString &line : QString::fromUtf8(data, qsizetype(size)).split('\n')) {
        if (const QString text = line.trimmed(); !text.isEmpty())
            type == CURLINFO_HEADER_OUT ? session.noteSent(text) : session.noteReceived(text);
    }
    return 0;
}

int CurlSession::onSocketMade(void *self, curl_socket_t socket, curlsocktype)
{
    auto &session = *static_cast<CurlSession *>(self);
    ::fcntl(socket, F_SETFD, FD_CLOEXEC);
    const std::lock_guard lock(session.mutex_);
    session.sockets_ << socket;
    return session.stopped_ ? CURL_SOCKOPT_ERROR : CURL_SOCKOPT_OK;
}

int CurlSession::onSocketClosing(void *self, curl_socket_t socket)
{
    auto &session = *static_cast<CurlSession *>(self);
    const std::lock_guard lock(session.mutex_);
    session.sockets_.remove(socket);
    return ::close(socket);
}

void CurlSession::noteSent(const QString &line)
{
    ++steps_;
    const QString word = line.section(' ', 0, 0);
    // A refusal counts while nothing but the farewell has followed it.
    if (word != "QUIT" && word != "ABOR")
        refusalCode_ = 0;
    hasBegun_ = hasBegun_ || QStringList{"POST", "CWD", "PASV", "EPSV", "PORT", "EPRT"}.contains(word);
    const bool isSecret = word == "PASS" || word.endsWith("Authorization:");
    keepForTrace("->> " + (isSecret ? word + ' ' + Stars : withoutSecrets(line, secrets_)));
}

void CurlSession::noteReceived(const QString &line)
{
    static const QRegularExpression status(R"(^HTTP/\S+ ([3-9]\d\d)\b ?(.*))"), reply(R"(^([45]\d\d) (.*))");
    QRegularExpressionMatch refusal = status.match(line);
    if (!refusal.hasMatch() && isFtp_)
        refusal = reply.match(line);
    if (refusal.hasMatch() && refusalCode_ == 0) {
        refusalCode_ = refusal.captured(1).toInt();
        refusal_ = withoutSecrets(refusal.captured(2), secrets_);
    }
    keepForTrace("<<- " + withoutSecrets(line, secrets_));
}

void CurlSession::keepForTrace(const QString &line)
{
    const std::lock_guard lock(mutex_);
    if (trace_.size() < MostLines)
        trace_ << line;
}

// The calling thread

void CurlSession::run()
{
    report();
    auto worker = std::async(std::launch::async, curl_easy_perform, handle_);
    // The end of `worker` waits for its thread.
    const auto stopFirst = qScopeGuard([this] { stop(); });

    QDeadlineTimer patience(watch_.patience);
    for (qint64 steps = 0; worker.wait_for(Beat) != std::future_status::ready;) {
        if (const qint64 latest = steps_; std::exchange(steps, latest) != latest)
            patience.setRemainingTime(watch_.patience);
        else if (patience.hasExpired())
            stop();
        report();
    }
    report();

    // A socket that was shut down looks like the end of an HTTP answer. An upload has been confirmed.
    const CURLcode result = worker.get();
    if (result == CURLE_OK && (isFtp_ || !stopped_))
        return;
    requireConsent();
    throw failure(stopped_ ? CURLE_OPERATION_TIMEDOUT : result);
}

void CurlSession::report()
{
    std::unique_lock lock(mutex_);
    const QStringList lines = std::exchange(trace_, {});
    lock.unlock();
    if (watch_.trace)
        std::ranges::for_each(lines, watch_.trace);
    if (watch_.keepGoing && !watch_.keepGoing(sent_))
        throw EAbort();
}

void CurlSession::stop()
{
    const std::lock_guard lock(mutex_);
    stopped_ = true;
    for (const curl_socket_t socket : std::as_const(sockets_))
        ::shutdown(socket, SHUT_RDWR);
}

void CurlSession::requireConsent() const
{
    if (refusalCode_ != 0)
        throw NetworkError(isFtp_ ? phase() : NetworkError::HttpStatus, refusalCode_,
                           tr("Le serveur a répondu : %1 %2").arg(refusalCode_).arg(refusal_).trimmed());
}

NetworkError CurlSession::failure(CURLcode result) const
{
    long systemError = 0;
    curl_easy_getinfo(handle_, CURLINFO_OS_ERRNO, &systemError);
    const auto error = [&](int code, const QString &reason) { return NetworkError(phase(), code, reason); };
    switch (result) {
    case CURLE_COULDNT_RESOLVE_HOST: return error(EHOSTUNREACH, tr("Le nom du serveur est inconnu."));
    case CURLE_COULDNT_RESOLVE_PROXY: return error(EHOSTUNREACH, tr("Le nom du proxy est inconnu."));
    case CURLE_COULDNT_CONNECT:
        return error(systemError ? int(systemError) : ECONNREFUSED,
                     tr("La connexion n'a pas pu être établie."));
    case CURLE_OPERATION_TIMEDOUT:
    case CURLE_FTP_ACCEPT_TIMEOUT: return error(ETIMEDOUT, tr("Le serveur n'a pas répondu à temps."));
    case CURLE_WRITE_ERROR: return error(EMSGSIZE, tr("La réponse du serveur est trop longue."));
    case CURLE_ABORTED_BY_CALLBACK: return error(EIO, tr("Le fichier à envoyer n'a pas pu être lu."));
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_RECV_ERROR:
    case CURLE_SEND_ERROR:
        return error(systemError ? int(systemError) : ECONNRESET, tr("La connexion a été coupée."));
    default:
        return error(EPROTO,
                     tr("Le dialogue avec le serveur a échoué (%1).").arg(curl_easy_strerror(result)));
    }
}

NetworkError::Phase CurlSession::phase() const
{
    return hasBegun_ ? NetworkError::Transferring : NetworkError::Connecting;
}
