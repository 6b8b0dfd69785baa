#include "maintenance/company/ReferenceData.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/exchange/TextFile.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Value.h"

#include <QDir>

namespace {

constexpr TextId FileMissing{3296};
constexpr TextId ReferenceDataTitle{10016};
constexpr TextId CountriesCaption{10017};
constexpr TextId CountriesWorking{10018};
constexpr TextId PostCodesCaption{10019};
constexpr TextId PostCodesWorking{10020};
constexpr TextId ProvincesCaption{10026};
constexpr TextId ProvincesWorking{10027};

constexpr QLatin1String PrefixWithoutProvince("56");

struct ReferenceFile {
    QString name;
    bool hasHeading = false;
    /// False when the line couldn't be taken.
    std::function<bool(const TTextFileFields &line)> insert;
};

QString textAt(const TTextFileFields &line, int index)
{
    return index < line.Count() ? line.GetItem(index).GetValue() : QString();
}

QString spainCode(TAppDatabase &database)
{
    return database.SelectString("SELECT paID FROM Pays WHERE paID=?", {"ES"});
}

/// The lines of one file, each handed to its routine and counted.
class LineReader {
public:
    LineReader(const ReferenceFile &file, WindowId window, QString workingText)
        : file_(file), window_(window), workingText_(std::move(workingText))
    {
    }

    void read(const QString &path)
    {
        TTextFile text;
        text.Separator = ";";
        text.Quote.clear();
        text.Terminator = "\n"; // a carriage return before it goes when the values are trimmed
        text.Options = tfoFieldsPerLine | tfoSkipEmptyLines | tfoEndsWithTerminator;
        text.Open(path);
        total_ = std::max(text.RecordCount() - int(file_.hasHeading), 0);

        for (bool isHeading = file_.hasHeading; !text.Eof(); text.Next()) {
            if (text.Line().trimmed().isEmpty() || std::exchange(isHeading, false))
                continue;
            text.ParseLine();
            refused_ += !file_.insert(text.Fields);
            ++done_;
            sendMessage(window_, DatabaseAddProgress{progressText(), done_});
        }
    }

    void reportEnd() const
    {
        const QString remark = refused_ > 0 ? ' ' + tr("(lignes rejetées : %1)").arg(refused_) : QString();
        sendMessage(window_, DatabaseAddProgress{progressText() + remark});
    }

private:
    QString progressText() const { return workingText_ + QString(" %1/%2").arg(done_).arg(total_); }

    const ReferenceFile &file_;
    WindowId window_;
    QString workingText_;
    int total_ = 0, done_ = 0, refused_ = 0;
};

bool ImportReferenceFile(TAppDatabase &database, const ReferenceFile &file, WindowId window,
                         const QString &workingText)
{
    const QString path = findIgnoringCase(JoinPath(JoinPath(programFolder(), "New"), file.name));
    if (!FileExistsQuiet(path)) {
        showError(FormatText(FileMissing, QDir::toNativeSeparators(path)));
        return false;
    }
    if (!database.StartTransaction())
        return false;

    LineReader reader(file, window, workingText);
    bool complete = true;
    try {
        reader.read(path);
    } catch (const Error &) {
        // The company can do without the rest: the lines read so far stay, and the step is marked as failed.
        complete = false;
    }
    reader.reportEnd();
    return database.Commit() && complete;
}

} // namespace

bool ImportPays(TAppDatabase &database, WindowId window, const QString &workingText)
{
    const auto insert = [&](const TTextFileFields &line) {
        return database.InsertRecord("Pays", {"paID", "paPays", "paCreaDate"},
                                     {textAt(line, 0), textAt(line, 1), now()});
    };
    return ImportReferenceFile(database, {.name = "pays.txt", .insert = insert}, window, workingText);
}

bool ImportDepartements(TAppDatabase &database, WindowId window, const QString &workingText)
{
    const QString spain = spainCode(database);
    const auto insert = [&](const TTextFileFields &line) {
        const int diallingCode = line.Count() > 2 ? line.GetItem(2).AsInteger() : 0;
        return database.InsertRecord("Departement", {"dpID", "dpDep", "dpIndic", "dppaID", "dpCreaDate"},
                                     {textAt(line, 0), textAt(line, 1), diallingCode, spain, now()});
    };
    return ImportReferenceFile(database, {.name = "departement.txt", .insert = insert}, window, workingText);
}

bool ImportCodesPostaux(TAppDatabase &database, WindowId window, const QString &workingText)
{
    const QString spain = spainCode(database);
    const bool hasProvinces = database.SelectInteger("SELECT COUNT(*) FROM Departement") > 0;
    int nextId = 0;
    const auto insert = [&](const TTextFileFields &line) {
        const QString code = textAt(line, 0);
        const bool inProvince = hasProvinces && !code.startsWith(PrefixWithoutProvince);
        return database.InsertRecord(
            "CodePost", {"cpID", "cpCode", "cpVille", "cpdpID", "cppaID", "cpCreaDate"},
            {nextId++, code, textAt(line, 1), inProvince ? code.left(2) : QString(), spain, now()});
    };
    const bool imported = ImportReferenceFile(
        database, {.name = "cp.txt", .hasHeading = true, .insert = insert}, window, workingText);
    // Without its counter the company would give the numbers of these rows again, so this failure is no small
    // one.
    writeCompanySetting(database, "acCodePost", QString::number(nextId));
    return imported;
}

void declareReferenceData(TDatabaseAdds &adds)
{
    adds.Title = LoadText(ReferenceDataTitle);
    adds.Items << TDatabaseAdd{LoadText(CountriesCaption), LoadText(CountriesWorking), true, ImportPays}
               << TDatabaseAdd{LoadText(ProvincesCaption), LoadText(ProvincesWorking), true,
                               ImportDepartements}
               << TDatabaseAdd{LoadText(PostCodesCaption), LoadText(PostCodesWorking), true,
                               ImportCodesPostaux};
}

void writeCompanySetting(TAppDatabase &database, const QString &name, const QString &value)
{
    const KeepEmptyTexts keepEmptyTexts;
    const QString everybody = "";
    if (!database.DoSQLUpdateInsert("Societe", {"soValue"}, {value}, {"soField", "soUser", "soWks"},
                                    {name, everybody, everybody}))
        throw Error(database.LastErrorText());
}
