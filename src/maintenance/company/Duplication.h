#pragma once

#include "maintenance/company/Steps.h"

#include <QStringList>

class TAppDatabase;

/// Replaces all data of the open company by those of another, keys included, and adds that one's linked files
/// to its own. Nobody else may be in the open company, nor gets in until the end.
///
/// Unless the outcome is `Copied`, the open company is as it was, its user columns included; so it is after
/// a crash. Of the source nothing changes but its log of sessions.
class TDBHandler {
public:
    enum class Outcome { OthersConnected, SourceRefused, Failed, Cancelled, Copied };

    explicit TDBHandler(Steps &steps) : steps_(steps) {}

    /// Throws what the user is to be told when that file can't be the source.
    static void checkSource(const QString &sourceFile);

    /// Once copied, the company is opened anew, since it has other users now.
    Outcome duplicate(const QString &sourceFile);
    /// Why the last outcome was `OthersConnected`.
    const QString &refusal() const { return refusal_; }
    /// The linked files and folders that the last duplication had to leave out.
    const QStringList &notCopied() const { return notCopied_; }

private:
    Outcome copyAlone(const QString &sourceFile);
    bool openSource(TAppDatabase &source, const QString &sourceFile);
    Outcome copyRows(TAppDatabase &source);
    void copyLinkedFiles(const QString &sourceFile);
    void copyFolder(const QString &from, const QString &to);

    Steps &steps_;
    QString refusal_;
    QStringList notCopied_;
};
