#pragma once

// The requests to the shops' platform: one XML document posted, one answered. They touch neither the company
// nor the options, so a worker thread may run them. A failure throws `Error`, whose text holds no password;
// a cancel throws `EAbort`.

#include "platform/network/Transfer.h"
#include "webshop/Sites.h"
#include "webshop/protocol/XmlTree.h"

#include <QUrl>

class QXmlStreamWriter;

enum class RequestCode { HostProperties = 1, Announcement = 100, Orders = 200 };

/// Where the requests of one exchange go, and in whose name.
struct TWebConnect {
    QUrl URL;
    QString SiteName;
    QString SitePassword;
    NetworkServer HttpProxy;
    /// Where the last request for orders and its answer are left, without passwords; empty: nowhere.
    QString debugFolder;
    /// Its `secrets` are kept out of every text.
    TransferWatch watch;
};

/// Posts the envelope, whose task `writeContent` may fill, and gives the root of the answer.
XmlElement PostXmlRequest(const TWebConnect &connect, RequestCode code,
                          const std::function<void(QXmlStreamWriter &)> &writeContent = {});
/// Throws the platform's reason unless the answer has a status other than 0.
void requireSuccess(const TWebConnect &connect, const XmlElement &answer);
QString WebErrorText(int code, const QString &message);

/// The first request of every exchange: it proves the password, and tells where files go.
struct TWebServerGetPropInit {
    NetworkServer Ftp;
    int FtpHostId = 0;

    void Execute(const TWebConnect &connect);
};

/// Stores an archive on the platform's FTP server, then announces it.
struct TWebServerSendZipFile {
    const TWebServerGetPropInit &HostProperties;
    QString ZipFileName;
    QString ReportMail;

    void Upload(TWebConnect connect, const StepProgress &progress) const;
};
