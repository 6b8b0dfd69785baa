#include "accounting/transfer/Delivery.h"

#include "foundation/company/Database.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"

#include <QCryptographicHash>
#include <QDir>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QUrl>

namespace accounting {

namespace {

constexpr TextId CannotCreateFile{3026};
constexpr TextId CannotCreateFolder{3027};
constexpr TextId NoTarget{24500};
constexpr TextId TargetIsOtherFile{24501};
constexpr TextId TargetIsCompany{24502};
constexpr TextId NotRenamed{24503};
constexpr TextId FinishedLate{24504};
constexpr TextId FilesAreGone{24505};
constexpr TextId NoteStays{24506};

QString shown(const QString &path)
{
    return QDir::toNativeSeparators(path);
}

QString shown(const QStringList &paths)
{
    return shown(paths.join('\n'));
}

QStringList placesOf(const TComptaFileFormat &format, const QString &target)
{
    QStringList places{target};
    for (const QString &name : format.otherFileNames())
        places << folderOf(target) + name;
    return places;
}

/// How the tokens of this company on this computer begin. Other companies may export to the same place.
QString ownTokens()
{
    const QString owner = GetComputerNameText() + QFileInfo(GetAppDatabase().FileName()).canonicalFilePath();
    return QCryptographicHash::hash(owner.toUtf8(), QCryptographicHash::Sha256).first(4).toHex();
}

QString temporaryName(const QString &place, const QString &token)
{
    return place + '.' + token + ".tmp";
}

/// What a file keeps when it is renamed.
QString stampOf(const QString &path)
{
    const QFileInfo file(path);
    return QString("%1-%2").arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch());
}

/// What the company knows of the files that this computer owes. It is kept beside the parameters, in as many
/// rows as its length needs.
struct Note {
    int formatId = 0;
    QString token;
    QStringList stamps; ///< they tell a file that has its name already from one of the previous export
    QString target;

    void save() const
    {
        constexpr int RowLength = 200;
        const QString text = QStringList{QString::number(formatId), token, stamps.join(','),
                                         QUrl::toPercentEncoding(target, "/")}
                                 .join(';');
        for (int row = 0; row * RowLength < text.size(); ++row)
            GetAppDatabase().execute("INSERT INTO Societe (soField,soValue,soUser,soWks) VALUES (?,?,'',?)",
                                     {QString(Field + QString::number(100 + row)),
                                      text.mid(row * RowLength, RowLength), computer()});
    }

    static std::optional<Note> load()
    {
        QString text;
        for (const QVariantList &row :
             GetAppDatabase().rows("SELECT soValue" + Rows + " ORDER BY soField", {computer()}))
            text += valueAs<QString>(row.first());
        if (text.isEmpty())
            return std::nullopt;
        const QStringList parts = text.split(';');
        return Note{parts.value(0).toInt(), parts.value(1), parts.value(2).split(','),
                    QUrl::fromPercentEncoding(parts.value(3).toLatin1())};
    }

    static void remove() { GetAppDatabase().execute("DELETE" + Rows, {computer()}); }

private:
    static QString computer() { return GetComputerNameText().left(50); }

    static inline const QString Field = "cpLivraison";
    static inline const QString Rows = " FROM Societe WHERE soField LIKE '" + Field + "%' AND soWks=?";
};

/// Renames those that still have their temporary names.
void giveNames(const QStringList &places, const QString &token)
{
    QStringList waiting = places;
    waiting.removeIf([&](const QString &place) { return !QFile::exists(temporaryName(place, token)); });
    try {
        for (; !waiting.isEmpty(); waiting.removeLast())
            renameOver(temporaryName(waiting.last(), token), waiting.last());
    } catch (const Error &error) {
        for (QString &place : waiting)
            place = temporaryName(place, token);
        throw Error(FormatText(NotRenamed, error.message(), shown(waiting)));
    }
}

void removeNote()
{
    try {
        Note::remove();
    } catch (const Error &error) {
        throw Error(FormatText(NoteStays, error.message()));
    }
}

/// The files of a note that are neither waiting nor in their places.
QStringList missingFiles(const Note &note, const QStringList &places)
{
    QStringList missing;
    for (qsizetype index = 0; index < places.size(); ++index) {
        const QString &place = places[index];
        if (!QFile::exists(temporaryName(place, note.token)) &&
            (!QFile::exists(place) || stampOf(place) != note.stamps.value(index)))
            missing << place;
    }
    return missing;
}

/// Gives the files their names and removes the note; returns those that are missing.
QStringList deliver(const Note &note)
{
    // A note is read from the company, which may come from anywhere.
    static const QRegularExpression token("^[0-9a-f]+$");
    const TComptaFileFormat *format = FindComptaFileFormat(note.formatId);
    QStringList missing{note.target};
    if (format && token.match(note.token).hasMatch()) {
        const QStringList places = placesOf(*format, note.target);
        missing = missingFiles(note, places);
        giveNames(places, note.token);
    }
    removeNote();
    return missing;
}

/// Those of a run that was killed before its commit. No note is pending when this is called.
void removeAbandonedFiles(const QDir &folder)
{
    const QStringList names =
        folder.entryList({"*." + ownTokens() + "????????.tmp*"}, QDir::Files | QDir::Hidden);
    for (const QString &name : names)
        QFile::remove(folder.filePath(name));
}

/// Tells of the place instead of the temporary name.
void writing(const QString &place, const std::function<void()> &work)
{
    try {
        work();
    } catch (const Error &error) {
        throw Error(FormatText(CannotCreateFile, shown(place)) + "\n\n" + error.message());
    }
}

} // namespace

Delivery::Delivery(const TComptaFileFormat &format, const QString &target) : format_(format)
{
    const QString typed = withForwardSlashes(target.trimmed());
    if (fileNameOf(typed).isEmpty())
        throw Error(LoadText(NoTarget));
    places_ =
        placesOf(format, QDir::cleanPath(QDir(GetAppOptions().GetPathExport()).absoluteFilePath(typed)));
    token_ = ownTokens() + QString("%1").arg(QRandomGenerator::system()->generate(), 8, 16, QChar('0'));

    if (format.otherFileNames().contains(fileNameOf(places_.first()), Qt::CaseInsensitive))
        throw Error(FormatText(TargetIsOtherFile, fileNameOf(places_.first())));
    TAppDatabase &database = GetAppDatabase();
    const QStringList company{QFileInfo(findIgnoringCase(database.FileName())).canonicalFilePath(),
                              QFileInfo(database.GetConnection().fileName()).canonicalFilePath()};
    for (const QString &place : std::as_const(places_)) {
        const QFileInfo existing(findIgnoringCase(place));
        if (existing.exists() && company.contains(existing.canonicalFilePath()))
            throw Error(FormatText(TargetIsCompany, shown(place)));
        if (QFileInfo(place).isDir())
            throw Error(FormatText(CannotCreateFile, shown(place)));
    }
}

Delivery::~Delivery()
{
    for (const QString &place : owed_ ? QStringList() : places_)
        QFile::remove(temporaryName(place, token_));
}

void Delivery::write(const TComptaInfo &ledger, const std::function<void(const QString &)> &wrote)
{
    const QString folder = folderOf(places_.first());
    if (!ForceFolders(folder))
        throw Error(FormatText(CannotCreateFolder, shown(folder)));
    removeAbandonedFiles(folder);

    std::deque<AtomicFile> files;
    QList<FileSink> sinks;
    for (const QString &place : std::as_const(places_)) {
        writing(place, [&] { files.emplace_back(temporaryName(place, token_)); });
        sinks << [&, &file = files.back()](QByteArrayView bytes) {
            // A failed write is remembered, and `finish` tells its reason.
            if (file.write(bytes.data(), bytes.size()) != bytes.size())
                writing(place, [&] { file.finish(); });
            wrote(place);
        };
    }
    format_.WriteFiles(ledger, sinks);
    for (qsizetype index = 0; index < places_.size(); ++index) {
        writing(places_[index], [&] { files[size_t(index)].finish(); });
        stamps_ << stampOf(temporaryName(places_[index], token_));
        wrote(places_[index]);
    }
}

void Delivery::note()
{
    Connection &connection = GetAppDatabase().GetConnection();
    CHECK_INVARIANT(connection.inTransaction());
    Note{format_.GetFormatId(), token_, stamps_, places_.first()}.save();
    connection.afterCommit([this] { owed_ = true; });
}

void Delivery::finish() const
{
    CHECK_INVARIANT(owed_);
    const QStringList missing = deliver({format_.GetFormatId(), token_, stamps_, places_.first()});
    if (!missing.isEmpty())
        throw Error(FormatText(FilesAreGone, shown(missing)));
}

void finishPendingDelivery()
{
    const std::optional<Note> note = Note::load();
    if (!note)
        return;
    if (const QStringList missing = deliver(*note); missing.isEmpty())
        showInformation(FormatText(FinishedLate, shown(note->target)));
    else
        showWarning(FormatText(FilesAreGone, shown(missing)));
}

} // namespace accounting
