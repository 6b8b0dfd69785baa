#pragma once

#include "settlements/web_lookups/WebLookup.h"

struct WebMapAddress {
    QString name = {};
    QString street1 = {};
    QString street2 = {};
    QString city = {};
    QString country = {};
    QString postCode = {};
};

/// Builds the addresses of pages that show a place or a route; it opens nothing.
class TWebMapProvider : public WebProvider {
public:
    using WebProvider::WebProvider;

    /// A provider that has no such page gives an empty address for it.
    virtual bool HasMap() const { return true; }
    virtual bool HasRoute() const { return true; }
    QString GetMapURL(const WebMapAddress &address) const;
    virtual QString GetRouteURL(const WebMapAddress &from, const WebMapAddress &to) const;
};

struct TWebMapProviderGoogleMap : TWebMapProvider {
    TWebMapProviderGoogleMap() : TWebMapProvider(102, "GOOGLE", "Google Maps") {}
    /// The service expects this provider's two addresses the other way round.
    QString GetRouteURL(const WebMapAddress &from, const WebMapAddress &to) const override
    {
        return TWebMapProvider::GetRouteURL(to, from);
    }
};

struct TWebMapProviderYahoo : TWebMapProvider {
    TWebMapProviderYahoo() : TWebMapProvider(103, "YAHOO", "Yahoo ! Local Maps") {}
};

struct TWebMapProviderMappy : TWebMapProvider {
    TWebMapProviderMappy() : TWebMapProvider(104, "MAPPY", "Mappy") {}
};

struct TWebMapProviderBing : TWebMapProvider {
    TWebMapProviderBing() : TWebMapProvider(105, "BING", "Bing Maps") {}
};

using TWebMapProviders = WebProviders<TWebMapProvider>;
TWebMapProviders &GetWebMapProviders();
