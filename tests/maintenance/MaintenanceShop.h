#pragma once

#include "maintenance/backup/Backup.h"
#include "tests/documents/TradeShop.h"
#include "tests/foundation/Installation.h"

/// A fresh installation with a company that has bought, sold and been paid. As in the program, the
/// administrator is logged in whenever a company opens. A log-in dialog gets `credentials`, in which a test
/// can put somebody else.
class MaintenanceShop : public Installation, public TradeShop {
public:
    using Installation::path;

    MaintenanceShop();
    ~MaintenanceShop();
    /// What a child process needs to work like the program.
    static void registerClasses();
    /// A child process that stays in a company until its input ends: to "work" as BEA, or to "look" without a
    /// log-in. It writes a line once it is in.
    static int visit(const QString &purpose, const QString &fileName);
    /// Kills this process when the n-th statement from now on is about to run.
    static void dieAtStatement(int n);

    void reopen() const { db().Open(fileName()); }
    /// The rows of the open company, without those that note log-ins.
    QStringList content() const;
    /// Bytes that can't be packed.
    static QByteArray noise(qsizetype size);

    QString archive() const { return path("copias/Empresa.zip"); }
    BackupPlan plan(BackupParts parts = BackupPart::Data) const;
    /// Throws when it fails. The company is open again afterwards.
    void backUp(BackupParts parts = BackupPart::Data) const;

    Doc firstInvoice;
    static inline Credentials credentials;
};

/// The names of all files in and below a folder, each with a digest of its content.
QStringList filesIn(const QString &folder);
