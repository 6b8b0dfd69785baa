#pragma once

#include "foundation/ProcessWide.h"
#include "foundation/company/SoleUse.h"
#include "platform/messages/ErrorList.h"

#include <QFile>
#include <QTemporaryDir>

class TroDicoTable;

struct ArchiveProgress {
    QString caption; ///< of the table
    qint64 row = 0;  ///< from 0
    qint64 rowCount = 0;
    int tablesFinished = 0;
    int tableCount = 0;
};

/// Writes the open company into a zip file that can be read without the program: a text file for each table,
/// and a description of their columns that a browser shows. Passwords are left out.
///
/// It works only while nobody else is in the company, and changes no row. The archive takes its name after it
/// has been read back; until then the previous one stays. Its files wait in a private folder that goes with
/// the run.
class TArchiver : public Creatable {
public:
    QString Destination; ///< the folder of the archive
    /// Why runs have failed; whoever shows them clears them.
    TAppErrors Errors;
    /// After every row.
    std::function<void(const ArchiveProgress &)> OnProgress;
    /// Again and again while the files are packed and read back.
    std::function<void()> OnPacking;

    /// False without an error when the user keeps the archive that is there.
    bool Execute();

    virtual QString GetZipName() const;
    virtual QString GetComment() const;

protected:
    // The steps throw when they fail.
    virtual void Start();
    virtual void WriteDescription();
    virtual void BeginTable(const TroDicoTable &table);
    virtual void WriteRow(const QVariantList &values);
    /// Ends every run, and packs one that has got through.
    virtual bool Finish(bool written);
    virtual QString GetWorkFolder();

private:
    bool attempt(const std::function<void()> &step);
    void writeTables();
    void endTable();
    QString newFile(const QString &name);
    QString archiveFile() const;
    void pack();

    std::optional<QTemporaryDir> workFolder_;
    QStringList WrittenFiles; ///< by their names in the archive
    QFile CurrentTableFile;
    QByteArray pending_; ///< lines that are still to go into that file
    std::optional<SoleUse> alone_;
};

TArchiver &GetArchiver();

// The rest of the interface, which nothing in the program calls.

template <class T>
void RegisterArchiverClass()
{
    ProcessWide<TArchiver>::setClass<T>();
}
