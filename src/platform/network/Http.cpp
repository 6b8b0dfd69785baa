#include "platform/network/Http.h"

#include "platform/network/CurlSession.h"

namespace {

struct AnswerBuffer {
    QByteArray bytes;
    qint64 limit;

    static size_t append(char *data, size_t, size_t size, void *self)
    {
        auto &buffer = *static_cast<AnswerBuffer *>(self);
        if (buffer.bytes.size() + qint64(size) > buffer.limit)
            return CURL_WRITEFUNC_ERROR;
        buffer.bytes.append(data, qsizetype(size));
        return size;
    }
};

} // namespace

QByteArray httpPost(const HttpRequest &request, const TransferWatch &watch)
{
    constexpr int UsualPort = 80;
    // Refuses an address without a host.
    CurlSession::urlOf("http", {request.url.host(), request.url.port(UsualPort)});

    AnswerBuffer answer{.limit = request.longestAnswer};
    CurlSession session("http", watch, {request.proxy.password});
    session.setText(CURLOPT_URL, request.url.toEncoded());
    if (!request.proxy.host.isEmpty())
        session.useHttpProxy(request.proxy);
    session.setText(CURLOPT_USERAGENT, request.userAgent);
    // Without the empty header, a long body would wait for the server's leave.
    session.setLines(CURLOPT_HTTPHEADER, {"Content-Type: " + request.contentType, "Expect:"});
    session.set(CURLOPT_POSTFIELDSIZE, long(request.body.size()));
    session.set(CURLOPT_POSTFIELDS, request.body.constData());
    session.set(CURLOPT_TIMEOUT_MS, long(request.timeLimit.count()));
    session.set(CURLOPT_WRITEFUNCTION, &AnswerBuffer::append);
    session.set(CURLOPT_WRITEDATA, &answer);
    session.run();
    session.requireConsent();
    return answer.bytes;
}
