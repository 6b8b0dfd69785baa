#include "business/company/ProductDatabase.h"

#include "business/SharedTexts.h"
#include "business/company/DataUpgrades.h"
#include "business/company/DefaultRows.h"
#include "business/company/ProductParameters.h"
#include "business/company/QuoteStates.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

namespace {

constexpr TextId ApplicationName{10302};
constexpr TextId UnknownCategory{10303};
constexpr TextId TrackStockQuestion{12124};
constexpr TextId TrackStockAdvice{12125};

QString withDecimals(const QString &format, int decimals)
{
    const QString whole = format.contains('.') ? format.left(format.lastIndexOf('.')) : format;
    return decimals > 0 ? whole + '.' + QString(decimals, '0') : whole;
}

std::optional<Currency> versionNumber(const QString &text)
{
    return text.trimmed().isEmpty() ? Currency() : Currency::fromString(text);
}

} // namespace

bool TAppDatabaseVy::isProgramDatabase() const
{
    return AppDatabaseExists() && &GetAppDatabase() == this;
}

void TAppDatabaseVy::SetActive(bool active)
{
    // First, so that parameters which are being edited can still give their lock back.
    if (active != GetConnected() && isProgramDatabase())
        FreeAppParams();
    TAppDatabaseADO::SetActive(active);
    if (active && !GetConnected() && isProgramDatabase())
        FreeAppParams();
}

QString TAppDatabaseVy::GetAppName() const
{
    return LoadText(ApplicationName);
}

void TAppDatabaseVy::CheckDefaultData()
{
    transaction([this] {
        TAppDatabaseADO::CheckDefaultData();
        AddDefaultTitles(*this);
        AddDefaultPaymentTerms(*this);
    });
}

std::optional<Currency> TAppDatabaseVy::GetStoredVersion() const
{
    return versionNumber(Version);
}

bool TAppDatabaseVy::UpgradeDatabase(UpgradeKind kind)
{
    if (kind != ukNewFile && !GetStoredVersion()) {
        showError(
            ::tr("La version du dossier (« %1 ») est illisible. Restaurez une sauvegarde.").arg(Version));
        return false;
    }
    if (!TAppDatabaseADO::UpgradeDatabase(kind))
        return false;
    return !isProgramDatabase() || guarded([this] { applyParameters(); });
}

bool TAppDatabaseVy::reachesCurrentLevel(const Upgrade &upgrade)
{
    return State != dbCreating && upgrade.kind != ukNewFile && upgrade.fromLevel < GetDictionary().Level();
}

bool TAppDatabaseVy::confirmUpgrade(const Upgrade &upgrade)
{
    tracksStock_ = !reachesCurrentLevel(upgrade) ||
                   ask({.text = FormatText(TrackStockQuestion, GetAppVars().ProductName),
                        .buttons = Answer::Yes | Answer::No,
                        .title = LoadText(Text::QuestionTitle)}) == Answer::Yes;
    return true;
}

void TAppDatabaseVy::upgradeData(const Upgrade &upgrade)
{
    const std::optional<Currency> version =
        upgrade.kind == ukNewFile ? Currency() : versionNumber(upgrade.fromVersion);
    CHECK_INVARIANT(version);
    const StoredFormat stored{.version = *version,
                              .otherLevel = upgrade.fromLevel != GetDictionary().Level()};

    if (State == dbCreating)
        CheckDefaultData();
    else if (upgrade.kind != ukNewFile)
        runDataUpgrades(*this, stored);

    if (reachesCurrentLevel(upgrade)) {
        if (tracksStock_)
            GetConnection().afterCommit(
                [] { showInformation(LoadText(TrackStockAdvice), LoadText(Text::InformationTitle)); });
        else
            execute("UPDATE Article SET arSuiviStk=?", {false});
    }
    if (upgrade.kind == ukNewFile || (upgrade.kind == ukOpening && mayLackDepots(stored)))
        EnsureDepotZero(*this);
}

void TAppDatabaseVy::AfterStructureUpdate()
{
    TAppDatabaseADO::AfterStructureUpdate();
    // The upgrade may have changed their rows.
    if (isProgramDatabase())
        FreeAppParams();
}

void TAppDatabaseVy::applyParameters()
{
    ApplyDecimals();
    ApplyQuoteStates();
    UpdateDictionaryValues();
}

void TAppDatabaseVy::ApplyDecimals()
{
    const TAppParamsVy &params = GetAppParamsVy();
    SetCategoryDecimals("Quantite", params.GetQuantityDecimals());
    SetCategoryDecimals("PrixUnitaire", params.GetUnitPriceDecimals());
    SetCategoryDecimals("Montant", params.GetMoneyDecimals());
    SetCategoryDecimals("MontantExch", params.GetExchangeDecimals());
}

void TAppDatabaseVy::SetCategoryDecimals(const QString &categoryName, int decimals)
{
    TroDicoColumnCategory *category = GetDictionary().ColumnCategories().Find(categoryName);
    if (!category)
        throw Error(FormatText(UnknownCategory, categoryName));
    constexpr int MostDecimals = 255;
    decimals = std::min(decimals, MostDecimals);
    category->SetDisplayFormat(withDecimals(category->DisplayFormat(), decimals));
    category->SetEditFormat(withDecimals(category->EditFormat(), decimals));
}

void TAppDatabaseVy::ApplyQuoteStates()
{
    if (TroDicoColumn *state = GetDictionary().FindColumn("PceVenEnt", "veEtat")) {
        QString values = "0;";
        for (int number = 1; number <= QuoteStateCount; ++number)
            values += QString::number(number) + ';';
        state->SetValues(values);
        state->SetDisplayValues(GetAppParamsVy().GetQuoteStates());
    }
}

void TAppDatabaseVy::UpdateDictionaryValues()
{
    if (TroDicoColumnCategory *languages = GetDictionary().ColumnCategories().Find("LangueID")) {
        languages->SetDisplayValues(GetAppParams().GetLanguageCodes());
        languages->SetValues(GetAppParams().GetLanguageIndexes());
    }
}
