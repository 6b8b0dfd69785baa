#include "settlements/web_lookups/WebLookup.h"

#include "foundation/options/ProductOptions.h"
#include "foundation/tools/TextTools.h"

QString WebProvider::serviceUrl(const QString &path, const WebQuery &query) const
{
    QString service = GetAppOptionsVy().LookupServiceURL().trimmed();
    if (service.endsWith('/'))
        service.chop(1);
    if (service.isEmpty())
        return {};

    const WebQuery asker{{"ShortName", GetAppVars().ShortName},
                         {"Version", GetAppVars().VersionText},
                         {"CountryID", "ES"},
                         {"LanguageID", "ES"}};
    QStringList pairs;
    for (const auto &[key, value] : asker + query + WebQuery{{"Provider", code_}})
        pairs << key + '=' + UrlEncodeUtf8(value);
    return service + path + '?' + pairs.join('&');
}
