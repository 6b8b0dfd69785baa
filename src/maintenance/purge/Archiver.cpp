#include "maintenance/purge/Archiver.h"

#include "business/company/ParameterTable.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/backup/RunLog.h"
#include "maintenance/purge/ArchiveFormat.h"
#include "maintenance/zip/StagedFile.h"
#include "maintenance/zip/Zip.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId ArchiveName{2022};
constexpr TextId OthersConnected{2024};
constexpr TextId AskToReplace{2026};
constexpr TextId NotReplaced{2027};

constexpr qsizetype PieceSize = 256 * 1024;

struct Selection {
    QString sql;
    QVariantList values;
};

/// Null stands in the place of every password.
Selection selectionOf(const TroDicoTable &table)
{
    QStringList expressions;
    QVariantList secretParameters;
    for (const TroDicoColumn *column : archivedColumns(table)) {
        if (column->Name() != "soValue") {
            expressions << (column->Secret() ? "NULL" : SQLQuotedName(column->Name()));
            continue;
        }
        for (const Parameter &parameter : productParameters()) {
            if (parameter.flag == Parameter::Secret)
                secretParameters << parameter.name;
        }
        expressions << "CASE WHEN soField IN (" + QStringList(secretParameters.size(), "?").join(',') +
                           ") THEN NULL ELSE soValue END";
    }
    return {"SELECT " + expressions.join(',') + " FROM " + SQLQuotedName(table.Name()), secretParameters};
}

QList<const TroDicoTable *> tablesOfCompany()
{
    return archivedTables(GetAppDatabase().GetDictionary());
}

void writeOut(QFile &file, QByteArray &pending)
{
    if (file.write(pending) != pending.size() || !file.flush())
        throw writeFailure(file.fileName(), file.errorString());
    pending.resize(0);
}

} // namespace

bool TArchiver::Execute()
{
    return Finish(attempt([this] {
        Start();
        // What starts by itself waits, so that all tables are of one moment.
        const Uninterrupted quiet;
        WriteDescription();
        writeTables();
    }));
}

bool TArchiver::attempt(const std::function<void()> &step)
{
    try {
        step();
        return true;
    } catch (const EAbort &) {
        // The user has said no.
    } catch (const std::exception &) {
        Errors.AddError(currentErrorText());
    }
    return false;
}

// Names

QString TArchiver::GetZipName() const
{
    return Format("%s_%s_%s.zip", LoadText(ArchiveName),
                  withExtension(fileNameOf(GetAppDatabase().FileName()), {}), formatDate(today(), "ddmmyy"));
}

QString TArchiver::archiveFile() const
{
    return JoinPath(Destination, GetZipName());
}

QString TArchiver::GetComment() const
{
    return QStringList{"Product=" + GetAppVars().ProductName, "Date=" + RunLog::dateNow(),
                       "Time=" + RunLog::timeNow(), "ComputerName=" + GetComputerNameText(),
                       "UserName=" + GetUserNameText()}
        .join("\r\n");
}

QString TArchiver::GetWorkFolder()
{
    if (!workFolder_)
        workFolder_.emplace(JoinPath(GetTempFolder(), RemoveFileNameChars(GetAppVars().ProductName)));
    if (!workFolder_->isValid())
        throw writeFailure(GetTempFolder(), workFolder_->errorString());
    return workFolder_->path();
}

/// Its place in the work folder.
QString TArchiver::newFile(const QString &name)
{
    const QString file = JoinPath(GetWorkFolder(), name);
    ForceFolders(folderOf(file));
    WrittenFiles << name;
    return file;
}

// Beginning and end

void TArchiver::Start()
{
    const bool replaces = FileExistsQuiet(archiveFile());
    const QString shown = QDir::toNativeSeparators(archiveFile());
    // Nobody is kept waiting for the answer.
    if (replaces &&
        ask({FormatText(AskToReplace, shown), MessageKind::Warning, Answer::Yes | Answer::No}) != Answer::Yes)
        throw EAbort();
    alone_.emplace(GetAppDatabase());
    if (!*alone_)
        throw Error(alone_->refusal(OthersConnected));
    if (!ForceFolders(Destination))
        throw Error(FormatText(Text::FolderNotCreated, QDir::toNativeSeparators(Destination)));
    if (replaces && (!QFileInfo(archiveFile()).isWritable() || !QFileInfo(Destination).isWritable()))
        throw Error(FormatText(NotReplaced, shown));
}

bool TArchiver::Finish(bool written)
{
    CurrentTableFile.close();
    pending_.clear();
    alone_.reset();
    const bool packed = written && attempt([this] { pack(); });
    WrittenFiles.clear();
    workFolder_.reset();
    return packed;
}

void TArchiver::pack()
{
    QList<ZipItem> items;
    for (const QString &name : std::as_const(WrittenFiles))
        items << ZipItem{JoinPath(GetWorkFolder(), name), name};
    const auto meanwhile = [this](qsizetype, qint64) {
        if (OnPacking)
            OnPacking();
    };

    StagedFile::removeAbandoned({archiveFile()});
    StagedFile archive(archiveFile());
    archive.writeByName([&] { writeZip(archive.name(), items, GetComment(), meanwhile); });
    const ZipReader reader(archive.name());
    CHECK_INVARIANT(reader.entries().size() == items.size());
    for (const ZipEntry &entry : reader.entries())
        reader.extract(entry, nullptr, meanwhile);
    archive.place();
}

// The files

void TArchiver::WriteDescription()
{
    writeFile(newFile(descriptionFileName()), descriptionOf(tablesOfCompany()));
    writeFile(newFile(styleFileName(".xsl")), LoadResData("FILE_ARCHIVAGEXSL"));
    writeFile(newFile(styleFileName(".css")), LoadResData("FILE_ARCHIVAGECSS"));
}

void TArchiver::writeTables()
{
    TAppDatabase &database = GetAppDatabase();
    const QList<const TroDicoTable *> tables = tablesOfCompany();
    ArchiveProgress progress{.tableCount = int(tables.size())};
    for (const TroDicoTable *table : tables) {
        BeginTable(*table);
        progress.caption = table->GetCaption();
        progress.row = 0;
        progress.rowCount =
            valueAs<qint64>(database.value("SELECT COUNT(*) FROM " + SQLQuotedName(table->Name())));
        // The read may stay open while the window paints, since nobody else is there to wait for it.
        const auto [sql, values] = selectionOf(*table);
        for (Rows rows = database.query(sql, values); rows.next(); ++progress.row) {
            WriteRow(rows.values());
            if (OnProgress)
                OnProgress(progress);
        }
        endTable();
        ++progress.tablesFinished;
    }
}

void TArchiver::BeginTable(const TroDicoTable &table)
{
    CurrentTableFile.setFileName(newFile(tableFileName(table)));
    if (!CurrentTableFile.open(QIODevice::WriteOnly))
        throw writeFailure(CurrentTableFile.fileName(), CurrentTableFile.errorString());
    QVariantList names;
    for (const TroDicoColumn *column : archivedColumns(table))
        names << column->Name();
    appendTableLine(pending_, names);
}

void TArchiver::WriteRow(const QVariantList &values)
{
    appendTableLine(pending_, values);
    if (pending_.size() >= PieceSize)
        writeOut(CurrentTableFile, pending_);
}

void TArchiver::endTable()
{
    writeOut(CurrentTableFile, pending_);
    CurrentTableFile.close();
}

TArchiver &GetArchiver()
{
    return ProcessWide<TArchiver>::get();
}
