#include "controls/rich_text/Speller.h"

#include "business/company/Parameters.h"
#include "foundation/company/Database.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/Error.h"
#include "platform/files/Files.h"

#include <QDir>
#include <QLocale>
#include <QRegularExpression>
#include <QStandardPaths>

#include <hunspell.hxx>

namespace {

const QString MainBaseName = "Dico", MainDictionary = "es_ES";
constexpr char OwnWords[] = ".adu";
constexpr char Corrections[] = ".adl";

QStringList dictionaryFolders(const QString &dataFolder)
{
    return QStringList(dataFolder) + QStandardPaths::locateAll(QStandardPaths::GenericDataLocation,
                                                               "hunspell", QStandardPaths::LocateDirectory);
}

bool isDictionary(const QString &stem)
{
    return QFile::exists(stem + ".aff") && QFile::exists(stem + ".dic");
}

/// Its path without the extension; empty when there is none.
QString findDictionary(const QString &baseName, const QString &dataFolder)
{
    for (const QString &folder : dictionaryFolders(dataFolder)) {
        const QString stem = JoinPath(folder, baseName == MainBaseName ? MainDictionary : baseName);
        if (isDictionary(stem))
            return stem;
    }
    return {};
}

QStringList linesOf(const QString &path)
{
    static const QRegularExpression lineBreak("[\r\n]");
    return QFile::exists(path) ? QString::fromUtf8(readFile(path)).split(lineBreak, Qt::SkipEmptyParts)
                               : QStringList();
}

void writeLines(const QString &path, const QStringList &lines)
{
    ForceFolders(folderOf(path));
    writeFile(path, (lines.join('\n') + '\n').toUtf8());
}

std::array<Speller, 4> &allSpellers()
{
    static std::array<Speller, 4> spellers;
    return spellers;
}

/// The parameter is a file name, of which only the middle counts.
QString baseNameOf(QString fileName)
{
    return QFileInfo(fileName.replace('\\', '/')).completeBaseName();
}

} // namespace

Speller::Speller() = default;

Speller::~Speller() = default;

void Speller::configure(const QString &baseName, const QString &dataFolder)
{
    if (baseName == baseName_ && dataFolder == dataFolder_)
        return;
    baseName_ = baseName;
    dataFolder_ = dataFolder;
    loaded_ = false;
    dictionary_.reset();
    accepted_.clear();
    emit changed();
}

QString Speller::userFile(const char *extension) const
{
    return JoinPath(dataFolder_, baseName_ + extension);
}

void Speller::load()
{
    if (std::exchange(loaded_, true) || baseName_.isEmpty())
        return;
    if (const QString stem = findDictionary(baseName_, dataFolder_); !stem.isEmpty()) {
        dictionary_ = std::make_unique<Hunspell>(QFile::encodeName(stem + ".aff").constData(),
                                                 QFile::encodeName(stem + ".dic").constData());
        utf8_ = dictionary_->get_dict_encoding() == "UTF-8";
    }
    try {
        for (const QString &word : linesOf(userFile(OwnWords)))
            accepted_ << word.trimmed();
    } catch (const Error &error) {
        // This runs while a text is painted; the worst outcome is a few more underlined words.
        qWarning("%s", error.what());
    }
}

bool Speller::hasDictionary()
{
    load();
    return dictionary_ != nullptr;
}

std::string Speller::encoded(const QString &word) const
{
    return (utf8_ ? word.toUtf8() : word.toLatin1()).toStdString();
}

bool Speller::isCorrect(const QString &word)
{
    return !hasDictionary() || accepted_.contains(word) || accepted_.contains(word.toLower()) ||
           dictionary_->spell(encoded(QString(word).replace(u'’', '\'')));
}

QList<WordSpan> Speller::mistakesIn(const QString &text)
{
    // The first two branches take up what must not be checked.
    static const QRegularExpression token(
        R"((?<!\S)\S*?(?:@|://|www\.)\S*|\b\w*?[\d_ºª]\w*|(\w+(?:['’]\w+)*))",
        QRegularExpression::UseUnicodePropertiesOption);
    QList<WordSpan> mistakes;
    for (const QRegularExpressionMatch &match : token.globalMatch(text)) {
        if (match.capturedLength(1) > 1 && !isCorrect(match.captured(1)))
            mistakes.append({int(match.capturedStart()), int(match.capturedLength())});
    }
    return mistakes;
}

QStringList Speller::suggestions(const QString &word)
{
    QStringList found;
    if (!hasDictionary())
        return found;
    for (const QString &line : linesOf(userFile(Corrections))) {
        if (line.startsWith(word + '='))
            found << line.mid(word.size() + 1);
    }
    for (const std::string &suggestion : dictionary_->suggest(encoded(word)))
        found << (utf8_ ? QString::fromStdString(suggestion) : QString::fromLatin1(suggestion.c_str()));
    found.removeDuplicates();
    return found;
}

void Speller::ignore(const QString &word)
{
    accepted_ << word;
    emit changed();
}

void Speller::addWord(const QString &word)
{
    // Read again, since the user may keep the list with an editor too.
    QStringList words = linesOf(userFile(OwnWords)) << word;
    words.removeDuplicates();
    writeLines(userFile(OwnWords), words);
    ignore(word);
}

void Speller::learn(const QString &word, const QString &correction)
{
    QStringList lines = linesOf(userFile(Corrections));
    lines.removeIf([&](const QString &line) { return line.startsWith(word + '='); });
    writeLines(userFile(Corrections), lines << word + '=' + correction.simplified());
}

void ConfigureSpeller(Speller &speller, const QString &baseName)
{
    if (!baseName.isEmpty())
        speller.configure(baseName, GetAppOptions().AppDataPath());
}

Speller &GetMainSpeller()
{
    Speller &speller = allSpellers().front();
    if (speller.baseName().isEmpty())
        ConfigureSpeller(speller, MainBaseName);
    return speller;
}

std::array<Speller *, 4> GetSpellers()
{
    // It costs nothing while the names stay, and another company may have been opened since.
    ReloadLanguageSpellers();
    auto &spellers = allSpellers();
    return {&GetMainSpeller(), &spellers[1], &spellers[2], &spellers[3]};
}

void ReloadLanguageSpellers()
{
    const bool companyOpen = AppDatabaseExists() && GetAppDatabase().GetConnected();
    for (int language = 1; language < int(allSpellers().size()); ++language) {
        const QString file =
            companyOpen ? GetAppParams().text(QString("soDicoLangue%1").arg(language)) : QString();
        allSpellers()[language].configure(baseNameOf(file), GetAppOptions().AppDataPath());
    }
}

QStringList availableDictionaries()
{
    QStringList names;
    for (const QString &folder : dictionaryFolders(GetAppOptions().AppDataPath())) {
        for (const QFileInfo &file : QDir(folder).entryInfoList({"*.dic"}, QDir::Files)) {
            if (isDictionary(JoinPath(folder, file.completeBaseName())))
                names << file.completeBaseName();
        }
    }
    names.removeDuplicates();
    names.sort(Qt::CaseInsensitive);
    return names;
}

QString describeDictionary(const QString &fileName)
{
    const QString baseName = baseNameOf(fileName);
    const bool isMain = baseName == MainBaseName;
    const QLocale locale(isMain ? MainDictionary : baseName);
    if (!isMain && locale.name() != baseName)
        return baseName;
    // The name of a language may hold its country already: "español de México".
    QString language = locale.nativeLanguageName().section(" de ", 0, 0);
    language.replace(0, 1, language.left(1).toUpper());
    return isMain ? language : language + " (" + locale.nativeTerritoryName() + ')';
}
