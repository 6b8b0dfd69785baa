#include "foundation/installation/Language.h"

#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/Translation.h"
#include "platform/files/IniFile.h"

namespace {

struct Language {
    const char *name;
    int locale;
};

enum LanguageIndex { Native, Spanish };
constexpr Language Languages[] = {{"Native", 1036}, {"Español", 1034}};

constexpr char Section[] = "General";
constexpr char LocaleKey[] = "Locale";

QString localeFileOfInstallation()
{
    const QString besideProgram = withExtension(programFile(), ".int");
    const bool portable = FileExistsQuiet(withExtension(programFile(), ".ini"));
    return portable ? besideProgram : JoinPath(TAppVars::GetAppDataFolder(), fileNameOf(besideProgram));
}

} // namespace

TEDictionary::TEDictionary() : localeFile_(localeFileOfInstallation())
{
    LoadLocale();
    SetCurrentLocale(savedLocale_);
}

TEDictionary::~TEDictionary()
{
    SaveLocale();
}

void TEDictionary::LoadLocale()
{
    savedLocale_ = Languages[Spanish].locale;
    try {
        savedLocale_ = IniFile::load(localeFile_).integer(Section, LocaleKey, savedLocale_);
    } catch (const Error &) {
        // The program can speak its usual language without the file.
    }
}

void TEDictionary::SaveLocale() const
{
    try {
        IniFile ini = IniFile::load(localeFile_);
        if (ini.value(Section, LocaleKey) == QString::number(savedLocale_))
            return;
        ini.setInteger(Section, LocaleKey, savedLocale_);
        ForceFolders(folderOf(localeFile_));
        ini.save(localeFile_);
    } catch (const Error &) {
        // The program is ending; at worst the next start is in the former language.
    }
}

int TEDictionary::GetLanguageIndex() const
{
    if (GetLanguageCount() == 0)
        return -1;
    return captionsAreTranslated() ? Spanish : Native;
}

int TEDictionary::GetLanguageCount() const
{
    return openTextLibrary() ? static_cast<int>(std::size(Languages)) : 0;
}

void TEDictionary::SetLanguageIndex(int index)
{
    setCaptionsTranslated(index != Native && index != NativeLanguage);
}

QString TEDictionary::GetLanguageName(int index) const
{
    return index >= 0 && index < GetLanguageCount() ? Languages[index].name : "";
}

int TEDictionary::LocaleOfLanguage(int index) const
{
    return index >= 0 && index < GetLanguageCount() ? Languages[index].locale : -1;
}

int TEDictionary::IndexOfLocale(int locale) const
{
    for (int index = 0; index < GetLanguageCount(); ++index) {
        if (Languages[index].locale == locale)
            return index;
    }
    return -1;
}

QString TEDictionary::Translate(const QString &text, int number) const
{
    const QByteArray source = QByteArray::number(number);
    const QString translation = tr(source.constData());
    return translation == QLatin1String(source) ? text : translation;
}

IIntrnlDictionary &GetTranslationDictionary()
{
    return ProcessWide<IIntrnlDictionary>::get<TEDictionary>();
}

std::unique_ptr<IIntrnlDictionary> CreateTranslationDictionary()
{
    return ProcessWide<IIntrnlDictionary>::makeAnother<TEDictionary>();
}
