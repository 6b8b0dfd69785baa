#include "documents/Registration.h"

#include "business/AppObjRegistry.h"
#include "documents/AppObjDBVyArticle.h"
#include "documents/AppObjDBVyPceStock.h"
#include "documents/AppObjVyStock.h"

void registerDocuments()
{
    RegisterTablesInfoClass<TVyTablesInfo>();
    RegisterObjDataClass<TVyArticle>();
    RegisterObjDataClass<TVyPceStockEnt>();
    RegisterObjDataClass<TVyPceStockSor>();
}
