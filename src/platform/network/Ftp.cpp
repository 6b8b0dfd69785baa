#include "platform/network/Ftp.h"

#include "platform/Translation.h"
#include "platform/network/CurlSession.h"

#include <QFile>

namespace {

constexpr int UsualPort = 21;

/// libcurl always begins with a log-in. What a proxy needs beyond it follows as commands.
struct Dialogue {
    NetworkServer first;
    QStringList commands;
};

Dialogue dialogueOf(const NetworkServer &server, const NetworkServer &proxy, FtpProxyType type)
{
    const QUrl url = CurlSession::urlOf("ftp", server);
    const QString host =
        server.port == UsualPort ? url.host(QUrl::FullyEncoded) : url.authority(QUrl::FullyEncoded);
    const auto logIn = [&](const QString &user) {
        return QStringList{"USER " + user, "PASS " + server.password};
    };
    const auto logInThroughProxy = [&](const QString &user) {
        return proxy.user.isEmpty() ? Dialogue{{proxy.host, proxy.port, user, server.password}}
                                    : Dialogue{proxy, logIn(user)};
    };
    switch (type) {
    case FtpProxyType::UserAtHost: return logInThroughProxy(server.user + '@' + host);
    case FtpProxyType::Site: return {proxy, QStringList{"SITE " + host} + logIn(server.user)};
    case FtpProxyType::Open: return {proxy, QStringList{"OPEN " + host} + logIn(server.user)};
    case FtpProxyType::JoinedLogin:
        return {{proxy.host, proxy.port, server.user + '@' + proxy.user + '@' + host,
                 server.password + '@' + proxy.password}};
    case FtpProxyType::Transparent: return logInThroughProxy(server.user);
    default: return {server};
    }
}

size_t readPiece(char *data, size_t size, size_t count, void *file)
{
    const qint64 read = static_cast<QFile *>(file)->read(data, qint64(size) * qint64(count));
    return read < 0 ? CURL_READFUNC_ABORT : size_t(read);
}

} // namespace

void ftpUpload(const FtpUpload &upload, const TransferWatch &watch)
{
    QFile file(upload.file);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        throw NetworkError(NetworkError::Transferring, EIO,
                           tr("Le fichier à envoyer n'a pas pu être lu.") + ' ' + file.errorString());

    const FtpProxyType proxyType = upload.proxy.host.isEmpty() ? FtpProxyType::None : upload.proxyType;
    auto [first, commands] = dialogueOf(upload.server, upload.proxy, proxyType);
    if (!upload.remoteFolder.isEmpty())
        commands << "CWD " + upload.remoteFolder;

    CurlSession session("ftp", watch, {upload.server.password, upload.proxy.password});
    session.setText(CURLOPT_URL, CurlSession::urlOf("ftp", first).toEncoded() + '/' +
                                     CurlSession::oneLine(upload.remoteName).toPercentEncoding());
    if (!first.user.isEmpty()) {
        session.setText(CURLOPT_USERNAME, first.user);
        session.setText(CURLOPT_PASSWORD, first.password);
    }
    session.setLines(CURLOPT_QUOTE, commands);
    if (proxyType == FtpProxyType::HttpTunnel) {
        session.useHttpProxy(upload.proxy);
        session.set(CURLOPT_HTTPPROXYTUNNEL, 1L);
    } else if (!upload.passive) {
        session.set(CURLOPT_FTPPORT, "-");
    }
    // PASV and PORT, which every proxy and router understands.
    session.set(CURLOPT_FTP_USE_EPSV, 0L);
    session.set(CURLOPT_FTP_USE_EPRT, 0L);

    session.set(CURLOPT_UPLOAD, 1L);
    session.set(CURLOPT_INFILESIZE_LARGE, curl_off_t(file.size()));
    session.set(CURLOPT_READFUNCTION, &readPiece);
    session.set(CURLOPT_READDATA, &file);
    session.run();
}
