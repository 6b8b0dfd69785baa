#pragma once

#include "platform/network/Transfer.h"

#include <QUrl>

struct HttpRequest {
    QUrl url; ///< "http://…"
    QByteArray body;
    QString contentType = "text/xml";
    QString userAgent;
    NetworkServer proxy;

    // An answer that doesn't end fails at the first of these.
    qint64 longestAnswer = 64 << 20;
    std::chrono::milliseconds timeLimit = std::chrono::minutes(10);
};

/// Gives the whole body of an answer whose status is 2xx. See Transfer.h for the rest.
QByteArray httpPost(const HttpRequest &request, const TransferWatch &watch = {});
