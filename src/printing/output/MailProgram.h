#pragma once

#include "foundation/ProcessWide.h"

#include <QStringList>
#include <QTemporaryDir>

#include <list>

struct MailMessage {
    QStringList to;
    QStringList cc;
    QStringList bcc;
    QString subject;
    QString body;
    QStringList attachments;
};

/// Hands messages to the desktop's mail program, where the user completes and sends them. Failures are shown.
class TEMapi : public QObject {
public:
    /// Whether there is a mail program to hand them to.
    virtual bool Logon();
    virtual void SendMail(const MailMessage &message);

    /// A new folder that only the user can read. It stays until the program ends, since the mail program
    /// reads an attachment whenever it pleases.
    QString newAttachmentFolder();

private:
    std::list<QTemporaryDir> folders_;
};

inline TEMapi &GetMapiSender()
{
    return ProcessWide<TEMapi>::get();
}
