#include "business/company/Parameters.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/Dictionary.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"

namespace {

constexpr const char *LanguageNames[] = {"soDefaultLanguage", "soLangue2", "soLangue3"};

QString companyFolder(const QString &companyFile, const QString &name)
{
    const QString company = withExtension(fileNameOf(companyFile), {});
    return JoinPath(JoinPath(GetAppOptions().PathLinkedFile(), company), name);
}

/// A database that is still being created has no tables.
bool canBeLoaded(const TAppParams &params)
{
    return AppDatabaseExists() && GetAppDatabase().GetConnected() &&
           GetAppDatabase().GetDatabaseDictionary().FindTable(params.TableName);
}

} // namespace

QVariant TAppParams::value(const QString &name) const
{
    const TAppObjField *parameter = FieldByName(name);
    return parameter ? parameter->Value() : QVariant();
}

void TAppParams::DeclareFields()
{
    TAppObjDBFlat::DeclareFields();
    if (GetAppVars().HasSpellLanguages())
        declare(languageParameters());
}

void TAppParams::declare(const QList<Parameter> &parameters)
{
    for (const auto &[name, caption, category, byDefault, flag] : parameters) {
        TAppObjField &added = isNothing(byDefault)
                                  ? AddParam(name, caption, category, varString)
                                  : AddParamDefault(name, caption, category, varType(byDefault), byDefault);
        added.Secret = flag == Parameter::Secret;
        if (flag == Parameter::PerWorkstation)
            WorkstationParams += name + ';';
        if (flag == Parameter::Calculated) {
            added.SetKind(fkCalculated);
            added.SetReadOnly(true);
        }
    }
}

QString TAppParams::GetLanguageCodes() const
{
    QStringList languages;
    for (const char *name : LanguageNames)
        languages << text(name).replace(';', ',');
    languages.removeAll(QString());
    return languages.join(';');
}

QString TAppParams::GetLanguageIndexes() const
{
    QStringList numbers;
    for (std::size_t index = 0; index < std::size(LanguageNames); ++index) {
        if (!text(LanguageNames[index]).isEmpty())
            numbers << QString::number(index + 1);
    }
    return numbers.join(';');
}

QString TAppParams::GetDocsFolder() const
{
    const QString folder = companyFolder(GetAppDatabase().FileName(), "Docs");
    return ForceFolders(folder) ? folder : GetAppOptions().PathLinkedFile();
}

QString TAppParams::GetImagesFolder() const
{
    return imagesFolderOf(GetAppDatabase().FileName());
}

QString TAppParams::imagesFolderOf(const QString &companyFile)
{
    return companyFolder(companyFile, "Images");
}

TAppParams &GetAppParams()
{
    if (TAppParams *existing = ProcessWide<TAppParams>::existing())
        return *existing;

    TAppParams &params = ProcessWide<TAppParams>::get();
    // The defaults must never pass for the company's rates and decimals.
    try {
        if (canBeLoaded(params) && !params.Refresh())
            throw Error(params.GetErrors().text());
    } catch (...) {
        FreeAppParams();
        throw;
    }
    return params;
}

void FreeAppParams()
{
    ProcessWide<TAppParams>::end();
}
