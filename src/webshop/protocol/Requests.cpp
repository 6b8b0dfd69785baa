#include "webshop/protocol/Requests.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "platform/files/Files.h"
#include "platform/network/Ftp.h"
#include "platform/network/Http.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QXmlStreamWriter>

namespace {

constexpr TextId OtherError{3799};
constexpr TextId UploadFailed{12562};

constexpr std::pair<int, TextId> ErrorTexts[] = {
    {0, TextId{3786}},  {1, TextId{3787}},  {2, TextId{3788}},  {3, TextId{3789}},  {4, TextId{3790}},
    {5, TextId{3791}},  {6, TextId{3792}},  {7, TextId{3793}},  {10, TextId{3794}}, {11, TextId{3795}},
    {20, TextId{3796}}, {21, TextId{3797}}, {22, TextId{3798}},
};
constexpr int UsualFtpPort = 21;

QByteArray envelope(const TWebConnect &connect, RequestCode code,
                    const std::function<void(QXmlStreamWriter &)> &writeContent)
{
    QByteArray request;
    QXmlStreamWriter xml(&request);
    xml.writeStartDocument();
    xml.writeStartElement("request");
    xml.writeAttribute("version", "1");
    xml.writeStartElement("task");
    xml.writeAttribute("sitename", connect.SiteName);
    xml.writeAttribute("sitepw", connect.SitePassword);
    xml.writeAttribute("code", QString::number(int(code)));
    xml.writeAttribute("lang", "ES");
    if (writeContent)
        writeContent(xml);
    xml.writeEndDocument();
    return request;
}

/// An answer may hold passwords that we don't know: those of the shop's customers.
void keepForDebugging(const TWebConnect &connect, const QString &name, const QByteArray &document)
{
    const QString secret = R"(\w*(?:pw|password))";
    const auto anyCase = QRegularExpression::CaseInsensitiveOption;
    QString text = QString::fromUtf8(document);
    text.replace(QRegularExpression(R"((\s)" + secret + R"(\s*=\s*)("[^"]*"|'[^']*'))", anyCase), R"(\1"")");
    text.replace(QRegularExpression("(<(" + secret + R"()>)[\s\S]*?(</\2>))", anyCase), R"(\1\3)");
    writeFile(JoinPath(connect.debugFolder, name), withoutSecrets(text, connect.watch.secrets).toUtf8(),
              {.ownerOnly = true});
}

} // namespace

XmlElement PostXmlRequest(const TWebConnect &connect, RequestCode code,
                          const std::function<void(QXmlStreamWriter &)> &writeContent)
{
    const bool keepsCopies = code == RequestCode::Orders && !connect.debugFolder.isEmpty();
    const QByteArray request = envelope(connect, code, writeContent);
    if (keepsCopies)
        keepForDebugging(connect, "Request.xml", request);
    const QByteArray answer =
        httpPost({.url = connect.URL, .body = request, .proxy = connect.HttpProxy}, connect.watch);
    if (keepsCopies)
        keepForDebugging(connect, "response.xml", answer);
    return parseXml(answer, [&] { return !connect.watch.keepGoing || connect.watch.keepGoing(0); });
}

void requireSuccess(const TWebConnect &connect, const XmlElement &answer)
{
    if (FindXmlIntAttribute(answer, u"task", u"status", 0) != 0)
        return;
    const QString message = withoutSecrets(FindXmlAttribute(answer, u"error", u"msg"), connect.watch.secrets);
    throw Error(WebErrorText(FindXmlIntAttribute(answer, u"error", u"code", -1), message));
}

QString WebErrorText(int code, const QString &message)
{
    const auto known = std::ranges::find(ErrorTexts, code, &std::pair<int, TextId>::first);
    return known == std::end(ErrorTexts) ? FormatText(OtherError, code, message) : LoadText(known->second);
}

void TWebServerGetPropInit::Execute(const TWebConnect &connect)
{
    const XmlElement answer = PostXmlRequest(connect, RequestCode::HostProperties);
    requireSuccess(connect, answer);
    const XmlFilter ftp{u"protocol", u"ftp"};
    Ftp = {.host = FindXmlAttribute(answer, u"host", u"address", ftp),
           .port = FindXmlIntAttribute(answer, u"host", u"port", UsualFtpPort, ftp),
           .user = FindXmlAttribute(answer, u"host", u"userid", ftp),
           .password = FindXmlAttribute(answer, u"host", u"pw", ftp)};
    FtpHostId = FindXmlIntAttribute(answer, u"host", u"id", 0, ftp);
}

void TWebServerSendZipFile::Upload(TWebConnect connect, const StepProgress &progress) const
{
    const QFileInfo archive(ZipFileName);
    const qint64 size = archive.size();
    connect.watch.secrets << HostProperties.Ftp.password;
    TransferWatch storing = connect.watch;
    storing.keepGoing = [&](qint64 sent) { return progress(sent, size), true; };

    XmlElement answer;
    try {
        ftpUpload({.server = HostProperties.Ftp, .file = ZipFileName, .remoteName = archive.fileName()},
                  storing);
        answer = PostXmlRequest(connect, RequestCode::Announcement, [&](QXmlStreamWriter &xml) {
            xml.writeEmptyElement("file");
            xml.writeAttribute("hostid", QString::number(HostProperties.FtpHostId));
            xml.writeAttribute("name", archive.fileName());
            xml.writeAttribute("size", QString::number(size));
            xml.writeEmptyElement("report");
            xml.writeAttribute("email", ReportMail);
        });
    } catch (const EAbort &) {
        throw;
    } catch (const Error &error) {
        throw Error(FormatText(UploadFailed, error.message()));
    }
    requireSuccess(connect, answer);
}
