#include "settlements/web_lookups/SolvencyProviders.h"

QString TWebSolvencyProvider::GetURL(const WebCompany &company) const
{
    return serviceUrl("/solvency/", {{"CoName", company.name},
                                     {"CoFirstName", company.firstName},
                                     {"CoLastName", company.lastName},
                                     {"CoID", company.id},
                                     {"CoZipCode", company.postCode},
                                     {"CoCity", company.city},
                                     {"CoCountry", company.country}});
}

TWebSolvencyProviders &GetWebSolvencyProviders()
{
    static TWebSolvencyProviders providers;
    return providers;
}
