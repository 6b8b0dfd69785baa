#pragma once

#include "foundation/company/DatabaseLocation.h"

/// A company of this product. A new one gets its default rows, and an older one has its data converted, in
/// the transaction that changes its structure and writes its version: all of it happens or none.
///
/// While it is the program's database, `GetAppParams()` never outlives its opening or closing, and the
/// formats and value lists of its dictionary follow the parameters.
class TAppDatabaseVy : public TAppDatabaseADO {
public:
    using TAppDatabaseADO::TAppDatabaseADO;

    void SetActive(bool active) override;
    QString GetAppName() const override;
    /// Also refuses a company whose version is no number.
    bool UpgradeDatabase(UpgradeKind kind) override;
    /// Titles and payment terms are added only to an empty table.
    void CheckDefaultData() override;

    /// `Version` as a number; 0 when it is empty, nothing when it is any other text.
    std::optional<Currency> GetStoredVersion() const;

    /// Runs the next three. They change the dictionary in memory only.
    void applyParameters();
    void ApplyDecimals();
    void ApplyQuoteStates();
    void UpdateDictionaryValues() override;
    /// Throws for a category that doesn't exist.
    void SetCategoryDecimals(const QString &categoryName, int decimals);

protected:
    bool confirmUpgrade(const Upgrade &upgrade) override;
    void upgradeData(const Upgrade &upgrade) override;
    void AfterStructureUpdate() override;

private:
    bool isProgramDatabase() const;
    bool reachesCurrentLevel(const Upgrade &upgrade);

    bool tracksStock_ = true; ///< the user's answer, from the question until the upgrade
};
