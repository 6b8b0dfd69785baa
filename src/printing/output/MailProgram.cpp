#include "printing/output/MailProgram.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/messages/Prompts.h"

#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>

namespace {

constexpr TextId LogonFailed{5152};
constexpr TextId SendingFailed{5153};
constexpr TextId MailErrorTitle{5154};

constexpr auto MailHelper = "xdg-email";

/// Only what looks like an address reaches the helper, so no text of a customer's record can become one of
/// its options or another field of the message.
QStringList addressesIn(const QStringList &texts)
{
    static const QRegularExpression address(R"([\w+][\w.+'-]*@[\w.-]+)",
                                            QRegularExpression::UseUnicodePropertiesOption);
    QStringList found;
    for (const QRegularExpressionMatch &match : address.globalMatch(texts.join(' ')))
        found << match.captured();
    return found;
}

QStringList argumentsOf(const MailMessage &message)
{
    QStringList arguments{"--utf8"};
    const auto option = [&](const char *name, const QStringList &values) {
        for (const QString &value : values)
            if (!value.isEmpty())
                arguments << name << value;
    };
    option("--cc", addressesIn(message.cc));
    option("--bcc", addressesIn(message.bcc));
    option("--subject", {message.subject});
    option("--body", {message.body});
    option("--attach", message.attachments);
    return arguments + addressesIn(message.to);
}

} // namespace

bool TEMapi::Logon()
{
    if (!QStandardPaths::findExecutable(MailHelper).isEmpty())
        return true;
    showError(FormatText(LogonFailed, tr("Le programme xdg-email n'est pas installé.")),
              LoadText(MailErrorTitle));
    return false;
}

void TEMapi::SendMail(const MailMessage &message)
{
    if (!Logon())
        return;
    // The helper may last as long as the mail program, so nobody waits for it, and it outlives this object.
    auto *helper = new QProcess;
    const auto fail = [this](const QString &reason) {
        whenFree(this, [reason] { showError(FormatText(SendingFailed, reason), LoadText(MailErrorTitle)); });
    };
    connect(helper, &QProcess::errorOccurred, this, [=](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart) {
            fail(helper->errorString());
            helper->deleteLater();
        }
    });
    connect(helper, &QProcess::finished, this, [=](int code, QProcess::ExitStatus status) {
        if (code != 0 || status != QProcess::NormalExit)
            fail(tr("Vérifiez qu'un logiciel de messagerie est installé et choisi par défaut."));
    });
    connect(helper, &QProcess::finished, helper, &QObject::deleteLater);
    helper->setStandardOutputFile(QProcess::nullDevice());
    helper->setStandardErrorFile(QProcess::nullDevice());
    helper->start(MailHelper, argumentsOf(message));
}

QString TEMapi::newAttachmentFolder()
{
    const QTemporaryDir &folder = folders_.emplace_back();
    if (!folder.isValid())
        throw Error(FormatText(SendingFailed, folder.errorString()));
    return folder.path();
}
