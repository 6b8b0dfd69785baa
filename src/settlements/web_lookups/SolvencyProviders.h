#pragma once

#include "settlements/web_lookups/WebLookup.h"

struct WebCompany {
    QString name = {};
    QString firstName = {};
    QString lastName = {};
    QString id = {};
    QString city = {};
    QString country = {};
    QString postCode = {};
};

/// Builds the address of a page of information about a company; it opens nothing.
class TWebSolvencyProvider : public WebProvider {
public:
    using WebProvider::WebProvider;

    QString GetURL(const WebCompany &company) const;
};

struct TWebSolvencyProviderSociete : TWebSolvencyProvider {
    TWebSolvencyProviderSociete() : TWebSolvencyProvider(107, "SOCIETE", "Société") {}
};

struct TWebSolvencyProviderManageo : TWebSolvencyProvider {
    TWebSolvencyProviderManageo() : TWebSolvencyProvider(108, "MANAGEO", "Manageo") {}
};

struct TWebSolvencyProviderEchos : TWebSolvencyProvider {
    TWebSolvencyProviderEchos() : TWebSolvencyProvider(109, "ECHOS", "Bilans Gratuits Les Echos") {}
};

using TWebSolvencyProviders = WebProviders<TWebSolvencyProvider>;
TWebSolvencyProviders &GetWebSolvencyProviders();
