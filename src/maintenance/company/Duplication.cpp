#include "maintenance/company/Duplication.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/company/SoleUse.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/company/CompanyPlaces.h"
#include "pictures/Pictures.h"
#include "platform/files/MisnamedFiles.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QScopeGuard>

namespace {

constexpr TextId ReadingStructure{667};
constexpr TextId Reopening{669};
constexpr TextId SourceIsTarget{1902};
constexpr TextId SourceMissing{1903};
constexpr TextId NoSourceGiven{1904};
constexpr TextId OpeningSource{1910};
constexpr TextId SourceNotOpened{1911};
constexpr TextId OtherVersion{1912};
constexpr TextId CopyingLinkedFiles{1941};

constexpr int RowsBetweenReports = 50;
constexpr std::chrono::milliseconds PauseBetweenReports{50};

} // namespace

void TDBHandler::checkSource(const QString &sourceFile)
{
    const QString target = GetAppDatabase().FileName(), shown = QDir::toNativeSeparators(sourceFile);
    if (sourceFile.isEmpty())
        throw Error(LoadText(NoSourceGiven));
    if (sameText(sourceFile, target))
        throw Error(FormatText(SourceIsTarget, shown));
    if (!FileExistsQuiet(sourceFile))
        throw Error(FormatText(SourceMissing, shown));
    const std::optional<CompanyDatabase> source = GetCompanyFileDatabase(sourceFile);
    if (!source)
        throw EAbort();
    if (isSameDatabase(*source, readCompanyFile(target)))
        throw Error(FormatText(SourceIsTarget, shown));
}

TDBHandler::Outcome TDBHandler::duplicate(const QString &sourceFile)
{
    notCopied_.clear();
    Outcome outcome = Outcome::Failed;
    guarded([&] {
        checkSource(sourceFile);
        outcome = copyAlone(sourceFile);
    });
    if (outcome != Outcome::Copied) {
        steps_.end(false);
        return outcome;
    }

    TAppDatabase &target = GetAppDatabase();
    steps_.begin(LoadText(Reopening));
    guarded([&] { target.Close(), target.Open(); });
    steps_.end(target.GetConnected());
    return outcome;
}

TDBHandler::Outcome TDBHandler::copyAlone(const QString &sourceFile)
{
    const SoleUse alone(GetAppDatabase());
    if (!alone) {
        refusal_ = alone.refusal(Text::OthersAreIn);
        return Outcome::OthersConnected;
    }
    const std::unique_ptr<TAppDatabase> source = GetAppDatabaseClass()();
    if (!openSource(*source, sourceFile))
        return Outcome::SourceRefused;
    const Outcome outcome = copyRows(*source);
    if (outcome == Outcome::Copied)
        copyLinkedFiles(sourceFile);
    return outcome;
}

bool TDBHandler::openSource(TAppDatabase &source, const QString &sourceFile)
{
    const auto refuse = [this](TextId reason) {
        steps_.end(false);
        steps_.add(Picture::ItemBad, LoadText(reason));
        return false;
    };
    const TAppDatabase &target = GetAppDatabase();
    // Connecting turns the builders to the source's dialect; this turns them back.
    const UseSQLDialect ofTarget(GetSQLDialect());

    steps_.begin(FormatText(OpeningSource, QDir::toNativeSeparators(sourceFile)));
    source.CheckVersion = false;
    if (!source.Open(sourceFile))
        return refuse(SourceNotOpened);
    if (!sameText(source.Version, target.Version) || source.Level != target.Level)
        return refuse(OtherVersion);
    // The log-in only proves the user's right to these data.
    if (!source.Login({}, loNoSession))
        return refuse(SourceNotOpened);
    steps_.begin(LoadText(ReadingStructure));
    // Each page is read once, so a cache would only hold memory.
    if (source.GetConnection().engine() == Connection::Engine::File)
        source.execute("PRAGMA cache_size = -1000");
    return true;
}

TDBHandler::Outcome TDBHandler::copyRows(TAppDatabase &source)
{
    bool cancelled = false;
    QDeadlineTimer nextReport;
    const auto onRow = [&](const QString &table, int row, int total) {
        if (row > 1 && row < total && (row % RowsBetweenReports != 0 || !nextReport.hasExpired()))
            return true;
        nextReport.setRemainingTime(PauseBetweenReports);
        const QString text =
            Format("%s %d/%d", source.GetDictionary().FindTable(table)->Description(), row, total);
        row == 1 ? steps_.begin(text) : steps_.reword(text);
        cancelled = !steps_.keepGoing();
        if (row == total && !cancelled)
            steps_.end(true);
        return !cancelled;
    };
    const auto onStep = [this](const QString &text, bool active, bool failed) {
        active ? steps_.begin(text) : steps_.end(!failed);
        steps_.keepGoing(); // a Cancel that it hears acts at the first row
    };
    // Counting the rows of a large table takes its time too.
    source.GetConnection().setCancelCheck([&, nextCheck = QDeadlineTimer()]() mutable {
        if (nextCheck.hasExpired()) {
            nextCheck.setRemainingTime(PauseBetweenReports);
            cancelled = !steps_.keepGoing();
        }
        return cancelled;
    });
    const auto stopChecking = qScopeGuard([&source] { source.GetConnection().setCancelCheck({}); });
    if (GetAppDatabase().CopyDatabase(source, onRow, onStep))
        return Outcome::Copied;
    return cancelled ? Outcome::Cancelled : Outcome::Failed;
}

void TDBHandler::copyLinkedFiles(const QString &sourceFile)
{
    steps_.begin(LoadText(CopyingLinkedFiles));
    const QString from = linkedFolderOf(sourceFile);
    if (!from.isEmpty() && FolderExists(from))
        copyFolder(findIgnoringCase(from), linkedFolderOf(GetAppDatabase().FileName()));
    steps_.end(notCopied_.isEmpty());
}

void TDBHandler::copyFolder(const QString &from, const QString &to)
{
    if (to.isEmpty() || !QFileInfo(from).isReadable() || !ForceFolders(to)) {
        notCopied_ << from;
        return;
    }
    for (const MisnamedFile &file : misnamedIn(from))
        notCopied_ << file.meant;
    for (const QFileInfo &entry :
         QDir(from).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot)) {
        const QString copy = to + '/' + entry.fileName();
        // A link to a folder could lead in a circle.
        if (entry.isDir() && !entry.isSymLink())
            copyFolder(entry.filePath(), copy);
        else if (!QFileInfo(copy).isFile() &&
                 !(entry.isFile() && steps_.keepGoing() && QFile::copy(entry.filePath(), copy)))
            notCopied_ << entry.filePath();
    }
}
