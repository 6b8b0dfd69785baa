#pragma once

// The product's options and variables. Its rights are in ProductRights.h.

#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"

class TAppOptionsVy : public TAppOptions {
    Q_OBJECT
    SETTING(int, PeriodeGraphCA, 13) ///< The period of the turnover chart.
    SETTING_ON(ShowContreValeurs)
    SETTING_ON(ShowHomePage)
    SETTING_ON(ShowMessArticleNotExists)
    SETTING_ON(ShowMessEncoursClt)
    SETTING_ON(ShowMessRuptureArt)
    SETTING_ON(ShowMessageOnQteInfMini)
    SETTING_ON(ShowFactPerio)
    TEXT_SETTING(
        LookupServiceURL) ///< Of the service for maps, routes and solvency; empty when there is none.
    DEFAULT_SETTING(QString, RestoreServerPassword, "QZT", "'QZT'") ///< The one that a restore proposes.

public:
    bool DepositsEnabled() const { return true; }
    bool IsWebLogActive() const override { return GetAppVars().Features.testFlag(Feature::WebShop); }
};

class TAppVarsVy : public TAppVars {
public:
    static QString GetProductFolder() { return "Merxa"; }
    bool HasArchiving() const override { return true; }
    bool HasSpellLanguages() const override { return true; }

protected:
    void Initialize() override;
};

class TAppWebClientHelperVy : public TAppWebClientHelper {
public:
    QString GetProductID() const override { return "B7D03F16-6E28-4C95-9D41-0A8C53E27F64"; }
};

/// Both throw when another class is registered.
TAppOptionsVy &GetAppOptionsVy(const QString &fileName = {});
TAppVarsVy &GetAppVarsVy();

/// Puts the product's options, variables, user and pictures in place of the framework's.
void registerProductObjects();
