#include "foundation/installation/SystemProxy.h"

#include <QUrl>

namespace {

constexpr int UsualFtpPort = 21, UsualHttpPort = 80, UsualGopherPort = 70;

QString variable(const QByteArray &name)
{
    return qEnvironmentVariable(name, qEnvironmentVariable(name.toUpper())).trimmed();
}

/// Without a host when the variable is unset or unreadable, or names a kind of proxy that we can't use.
QUrl proxyIn(const QByteArray &name)
{
    const QString text = variable(name);
    const QUrl url(text.contains("://") ? text : "http://" + text);
    return url.isValid() && !url.scheme().startsWith("socks") ? url : QUrl();
}

} // namespace

TObxProxySettingsObject::TObxProxySettingsObject(bool readFromSystem)
{
    if (readFromSystem) {
        ReadSystemSettings();
        return;
    }
    FtpPort = UsualFtpPort;
    HttpPort = HttpsPort = GopherPort = UsualHttpPort;
    AccessType = Unknown;
}

bool TObxProxySettingsObject::ReadSystemSettings()
{
    AccessType = Direct;
    const QUrl forAll = proxyIn("all_proxy");
    const auto read = [&](const char *name, QString &host, int &port, int usualPort) {
        const QUrl own = proxyIn(name);
        const bool hasOwn = !own.host().isEmpty();
        if (!hasOwn && forAll.host().isEmpty())
            return;
        AccessType = ThroughProxy;
        host = (hasOwn ? own : forAll).host();
        // The port of a proxy for all protocols is that of the web.
        port = hasOwn || usualPort == UsualHttpPort ? (hasOwn ? own : forAll).port(usualPort) : usualPort;
    };
    read("ftp_proxy", FtpHost, FtpPort, UsualFtpPort);
    read("http_proxy", HttpHost, HttpPort, UsualHttpPort);
    read("https_proxy", HttpsHost, HttpsPort, UsualHttpPort);
    read("gopher_proxy", GopherHost, GopherPort, UsualGopherPort);
    if (QString hosts = variable("no_proxy"); !hosts.isEmpty())
        Bypass = hosts.replace(',', ' ').simplified().replace(' ', ';');
    return true;
}
