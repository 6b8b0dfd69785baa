#include "settlements/web_lookups/MapProviders.h"

namespace {

WebQuery keysOf(const WebMapAddress &address, const QString &prefix)
{
    const QString street =
        address.street2.isEmpty() ? address.street1 : address.street1 + ", " + address.street2;
    return {{prefix + "Name", address.name},
            {prefix + "Street", street},
            {prefix + "ZipCode", address.postCode},
            {prefix + "City", address.city},
            {prefix + "Country", address.country},
            {prefix + "Latitude", {}},
            {prefix + "Longitude", {}}};
}

} // namespace

QString TWebMapProvider::GetMapURL(const WebMapAddress &address) const
{
    return HasMap() ? serviceUrl("/map/", keysOf(address, "Co")) : QString();
}

QString TWebMapProvider::GetRouteURL(const WebMapAddress &from, const WebMapAddress &to) const
{
    return HasRoute() ? serviceUrl("/route/", keysOf(from, "SrcCo") + keysOf(to, "DstCo")) : QString();
}

TWebMapProviders &GetWebMapProviders()
{
    static TWebMapProviders providers;
    return providers;
}
